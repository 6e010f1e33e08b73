import { HttpErrorResponse } from "@angular/common/http";
import { ErrorHandler, inject, Injector, NgZone } from "@angular/core";
import { codeOf, lostScriptOf, outdated, refusalOf, unreachable } from "./rest/remote.ts";

const shownFor = 5000;

/** Loads toasts while the line still works, as one has to tell when it is lost. */
export const loadToasts = () => Promise.all([import("./toasts/toast-service.ts"), import("./toasts/markup.ts")]);

/** Handles every failure that nobody caught, such as that of a press, and tells the user. */
export class Failures extends ErrorHandler {
  readonly #injector = inject(Injector);
  readonly #zone = inject(NgZone);
  readonly #shown = new Set<string>();

  override handleError(error: unknown) {
    const words = wordsFor(error);
    if (words === undefined) {
      super.handleError(error);
      return;
    }
    console.warn("[failure]", error);
    if (words && !this.#shown.has(words)) this.#tell(words).catch((failure: unknown) => super.handleError(failure));
    if (words === unreachable && isPartOfPage(error))
      addEventListener("online", () => this.handleError(error), { once: true });
  }

  async #tell(words: string) {
    this.#shown.add(words);
    setTimeout(() => this.#shown.delete(words), shownFor);
    const [{ ToastKind, ToastService }, { escapeMarkup }] = await loadToasts();
    const toasts = this.#injector.get(ToastService);
    this.#zone.run(() =>
      words === outdated ? toasts.askToReload(words) : toasts.toast(escapeMarkup(words), ToastKind.Danger, shownFor),
    );
  }
}

/** Whether a part of the page is missing. Angular loads a `@defer` only once, until the page is loaded again. */
const isPartOfPage = (error: unknown) => error instanceof Error && error.message.includes("NG0750");

/** What to tell the user. Empty if they know or don't care; undefined for a fault of the page itself. */
function wordsFor(error: unknown) {
  if (codeOf(error) === "LEFT" || (error instanceof DOMException && error.name === "AbortError")) return "";
  return (
    refusalOf(error).message ?? lostScriptOf(error) ?? (error instanceof HttpErrorResponse ? unreachable : undefined)
  );
}
