import { ChangeDetectionStrategy, Component } from "@angular/core";
import { RouterOutlet } from "@angular/router";

@Component({
  selector: "app-root",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [RouterOutlet],
  template: "<router-outlet />",
})
export class AppRoot {}
