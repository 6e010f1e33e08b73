import { ChangeDetectionStrategy, Component } from "@angular/core";
import { MatIcon } from "@angular/material/icon";

/** Stands in place of the page where browsers open no camera: at plain http addresses of other machines. */
@Component({
  selector: "insecure-address",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  styleUrl: "./notice-page.css",
  styles: `
    .empty p {
      max-width: 440px;
    }
    code {
      overflow-wrap: anywhere;
    }
  `,
  template: `
    <main class="empty">
      <span class="art"><mat-icon>no_photography</mat-icon></span>
      <b>Browsers can't meet at this address</b>
      <p class="muted">They open cameras and microphones only where the address begins with https.</p>
      <p>Ask your host for such an address, or join with Vimo's desktop app. On a computer that has it, run</p>
      <code>VIMO_BACKEND={{ address }} npm start</code>
    </main>
  `,
})
export class InsecureAddress {
  readonly address = location.origin;
}
