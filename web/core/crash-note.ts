import { inject } from "@angular/core";
import { desktopBridge } from "./bridge.ts";
import { ToastService } from "./toasts/toast-service.ts";

/**
 * Notes in the window's storage that something runs that ends with its page, so that after a crash or a reload the next
 * page tells of it. Only in the desktop app: a browser tells of crashes itself, and would copy the note into a second
 * window.
 */
export class CrashNote {
  readonly #name: string;

  constructor(name: string, text: string) {
    this.#name = name;
    if (desktopBridge() && sessionStorage.getItem(name)) inject(ToastService).tellAtOnce(text);
    this.isRunning = false;
  }

  set isRunning(isRunning: boolean) {
    if (isRunning) sessionStorage.setItem(this.#name, "yes");
    else sessionStorage.removeItem(this.#name);
  }
}
