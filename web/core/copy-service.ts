import { inject, Service } from "@angular/core";
import { getAppBaseUrl, openAnswers, opensHereOnly } from "./navigation/landing.ts";
import { asSentence } from "./sentence.ts";
import { ToastKind, ToastService } from "./toasts/toast-service.ts";

export const notCopied = "Your browser doesn't allow copying here";
const hereOnly = "It opens on this computer only. Press to let others in.";

/** Puts text where people paste from, and says so. A link that leads nobody else in is told at once. */
@Service()
export class CopyService {
  readonly #toast = inject(ToastService);

  async copy(text: string, said: string, duration = 3000) {
    if (!text) this.#toast.toast("There is nothing to copy yet", ToastKind.Info, duration);
    else if (!(await isCopied(text))) this.#toast.toast(notCopied, ToastKind.Danger, duration);
    else if (opensHereOnly() && text.includes(getAppBaseUrl()))
      this.#toast.toast(`${asSentence(said)} ${hereOnly}`, ToastKind.Warning, 8000, openAnswers);
    else this.#toast.toast(said, ToastKind.Success, duration);
  }
}

/** Puts text where people paste from: true when it is there. */
export async function isCopied(text: string) {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return isCopiedAsSelection(text);
  }
}

/** The way without the browser's clipboard, which pages lack over plain http and in some frames. */
function isCopiedAsSelection(text: string) {
  const focused = document.activeElement;
  const field = Object.assign(document.createElement("textarea"), { value: text, readOnly: true });
  field.style.cssText = "position: fixed; top: 0; opacity: 0";
  // What lies behind a modal dialog can't be selected.
  ([...document.querySelectorAll("dialog:modal")].at(-1) ?? document.body).append(field);
  field.select();
  const isDone = document.execCommand("copy");
  field.remove();
  if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  return isDone;
}
