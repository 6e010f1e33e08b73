import { inject, Injector, Service } from "@angular/core";
import { getAppBaseUrl, opensHereOnly } from "./navigation/landing.ts";
import { asSentence } from "./sentence.ts";
import { ToastKind, ToastService } from "./toasts/toast-service.ts";

export const notCopied = "Your browser doesn't allow copying here";
const hereOnly = "It opens on this computer only. Press to let others in.";

/** Copies text, and says so. For a link that only works on this computer, it says that, too. */
@Service()
export class CopyService {
  readonly #toast = inject(ToastService);
  readonly #injector = inject(Injector);

  async copy(text: string, said: string, duration = 3000) {
    if (!text) this.#toast.toast("There is nothing to copy yet", ToastKind.Info, duration);
    else if (!(await isCopied(text))) this.#toast.toast(notCopied, ToastKind.Danger, duration);
    else if (opensHereOnly() && text.includes(getAppBaseUrl()))
      this.#toast.toast(`${asSentence(said)} ${hereOnly}`, ToastKind.Warning, 8000, () => void this.#tellLettingIn());
    else this.#toast.toast(said, ToastKind.Success, duration);
  }

  async #tellLettingIn() {
    const { tellLettingIn } = await import("./dialogs/tell-letting-in.ts");
    tellLettingIn(this.#injector);
  }
}

/** Copies text to the clipboard. Resolves with whether that worked. */
export async function isCopied(text: string) {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return isCopiedAsSelection(text);
  }
}

/** Copies without the browser's clipboard, which pages lack over plain http and in some frames. */
function isCopiedAsSelection(text: string) {
  const focused = document.activeElement;
  const field = Object.assign(document.createElement("textarea"), { value: text, readOnly: true });
  field.style.cssText = "position: fixed; top: 0; opacity: 0";
  // Inside the open dialog, as nothing behind it can be selected.
  ([...document.querySelectorAll("dialog:modal")].at(-1) ?? document.body).append(field);
  field.select();
  const isDone = document.execCommand("copy");
  field.remove();
  if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  return isDone;
}
