import { ChangeDetectionStrategy, Component } from "@angular/core";

@Component({
  selector: "app-logo",
  changeDetection: ChangeDetectionStrategy.Eager,
  styles: ":host { display: inline-flex; } svg { stroke: currentColor; }",
  template: `
    <svg width="80" height="26" viewBox="0 0 80 26" role="img" aria-label="Vimo">
      <g fill="none" stroke-width="4.6" stroke-linecap="round" stroke-linejoin="round">
        <path d="M3 9.5L9.5 22L16 9.5" />
        <path d="M24.5 10.5V22" />
        <path d="M33 22V10.5M33 14.5C33 8.5 43 8.5 43 14.5V22M43 14.5C43 8.5 53 8.5 53 14.5V22" />
        <circle cx="68.5" cy="15.7" r="6.4" />
      </g>
      <circle cx="24.5" cy="3.6" r="3.1" fill="#ff8a66" stroke="none" />
    </svg>
  `,
})
export class Logo {}
