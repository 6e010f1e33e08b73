/*
 * Checks what the user is told of failures that nobody caught. Each test starts a small
 * application with `Failures` as its error handler, presses a button that fails, and looks at the
 * spies on the console and on the toasts. The message comes some time after the press, so the
 * expectations are polled.
 */
import { HttpErrorResponse } from "@angular/common/http";
import {
  type ApplicationRef,
  ChangeDetectionStrategy,
  Component,
  ErrorHandler,
  provideZoneChangeDetection,
} from "@angular/core";
import { bootstrapApplication } from "@angular/platform-browser";
import { afterEach, expect, it, vi } from "vitest";
import { Failures } from "./failures.ts";
import { outdated, RoomError, unreachable } from "./rest/remote.ts";
import { textOfMarkup } from "./toasts/markup.ts";
import { ToastService } from "./toasts/toast-service.ts";

/**
 * Its button fails with whatever `failure` holds. The error comes after an await, so it is a
 * rejected promise that nobody catches, not an error thrown during the click itself.
 */
@Component({
  selector: "app-lock",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `<button (click)="press()">Lock</button>`,
})
class Lock {
  failure: unknown;
  async press() {
    await Promise.resolve();
    throw this.failure;
  }
}

/**
 * Set by `buttonThatFails` and destroyed after each test, so a test must start its application
 * before it ends.
 */
let app: ApplicationRef;
afterEach(() => {
  app.destroy();
  vi.restoreAllMocks();
});

// The last entry of each case is the text the user gets, or null where there must be no toast.
it.each<[string, unknown, string | null]>([
  ["the platform refuses", new HttpErrorResponse({ status: 403, error: { error: "Not yours" } }), "Not yours"],
  ["the room refuses", new RoomError("<b>Ana</b> has the stage", "FULL"), "<b>Ana</b> has the stage"],
  ["nobody answers", new HttpErrorResponse({ status: 0 }), unreachable],
  ["the user has left the room", new RoomError("You have left the event.", "LEFT"), null],
  [
    "a script doesn't come",
    new TypeError("Failed to fetch dynamically imported module: http://127.0.0.1/chunk.js"),
    "This part of Vimo could not be loaded. Reload the page",
  ],
])("a press after which %s tells it once", async (_case, failure, words) => {
  const warned = vi.spyOn(console, "warn").mockReturnValue();
  const toast = vi.spyOn(ToastService.prototype, "toast").mockReturnValue();
  const press = await buttonThatFails(failure);
  // Two presses within the time a message is shown: both failures are logged, but only the first
  // makes a toast.
  press();
  press();
  await expect.poll(() => warned).toHaveBeenCalledTimes(2);
  if (words) await expect.poll(() => toast).toHaveBeenCalled();
  // The markup is turned back into text, so `<b>Ana</b>` comes out with its tags only if they were
  // escaped.
  expect(toast.mock.calls.map(([markup]) => textOfMarkup(markup))).toEqual(words ? [words] : []);
});

it("sends nobody to load the page again while there is no line", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const toast = vi.spyOn(ToastService.prototype, "toast").mockReturnValue();
  (await buttonThatFails(new Error("NG0750")))();
  const told = () => toast.mock.calls.map(([markup]) => textOfMarkup(markup));
  // The first message must have come before the line returns, as the list below holds both in
  // order.
  await expect.poll(told).toEqual([unreachable]);
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(true);
  // Only the event makes the handler take up the same failure again; the changed `onLine` then
  // leads to the other message.
  dispatchEvent(new Event("online"));
  await expect.poll(told).toEqual([unreachable, outdated]);
});

it("leaves a fault of the page's own to the console", async () => {
  const logged = vi.spyOn(console, "error").mockReturnValue();
  const fault = new TypeError("x is undefined");
  (await buttonThatFails(fault))();
  await expect.poll(() => logged).toHaveBeenCalledWith("ERROR", fault);
});

/** A button that fails in a whole application, as tests of single components are told of failures in another way. */
async function buttonThatFails(failure: unknown) {
  // The element has to be in the page before the start, as Angular looks for the component's
  // selector there.
  const place = document.body.appendChild(document.createElement("app-lock"));
  app = await bootstrapApplication(Lock, {
    providers: [provideZoneChangeDetection(), { provide: ErrorHandler, useClass: Failures }],
  });
  // The instance exists only once the application has started, so the failure is handed over
  // afterwards.
  (app.components[0]?.instance as Lock).failure = failure;
  return () => place.querySelector("button")?.click();
}
