import { Service } from "@angular/core";
import { isCopied, notCopied } from "../../core/copy-service.ts";
import type { LineIconName } from "../text/line-icons.ts";

export interface StudioToast {
  id: number;
  message: string;
  tone: "info" | "success" | "warning" | "error";
  actionLabel?: string;
  action?: () => void;
}

interface NameDialog {
  kind: "name";
  mode: "download" | "rename";
  icon: LineIconName;
  title: string;
  hint: string;
  value: string;
  defaultValue: string;
  /** The end of the file's name, which can't be changed. */
  suffix: string;
  confirmLabel: string;
  /** Whether it offers not to ask again. */
  allowSkip: boolean;
  resolve: (name: string | null) => void;
}
interface ConfirmDialog {
  kind: "confirm";
  icon: LineIconName;
  title: string;
  /** The thing that the question is about. */
  item?: { icon: LineIconName; name: string; meta: string };
  message: string;
  confirmLabel: string;
  danger: boolean;
  resolve: (isWanted: boolean) => void;
}
export type StudioDialog = NameDialog | ConfirmDialog;

const skipKey = "ccStudio.skipNamePrompt";
const mostToasts = 3;

/** What the transcript studio tells and asks its user, in its own place. */
@Service()
export class StudioDialogs {
  toasts: StudioToast[] = [];
  dialog: StudioDialog | null = null;
  #lastToast = 0;

  /** Shows a toast. One with a button stays longer. */
  toast(message: string, tone: StudioToast["tone"] = "info", options?: Pick<StudioToast, "action" | "actionLabel">) {
    const id = ++this.#lastToast;
    this.toasts = [...this.toasts.slice(1 - mostToasts), { id, message, tone, ...options }];
    setTimeout(() => this.dismissToast(id), options ? 7000 : 4000);
  }

  dismissToast(id: number) {
    this.toasts = this.toasts.filter((toast) => toast.id !== id);
  }

  /** Asks for a name. Resolves with null when it was cancelled. */
  askName(title: string, value: string, defaultValue: string, hint = "") {
    const wanted = { title, value, defaultValue, hint, suffix: "", confirmLabel: "Save name", allowSkip: false };
    return this.#askName({ ...wanted, mode: "rename", icon: "edit" });
  }

  /** Asks for a file's name. Resolves with null when it was cancelled. */
  async askFileName(title: string, proposed: string, suffix: string) {
    if (this.skipsNamePrompt) return proposed;
    const hint = "It is saved where your browser puts downloads.";
    const wanted = { title, value: proposed, defaultValue: proposed, hint, suffix, confirmLabel: "Download" };
    return this.#askName({ ...wanted, mode: "download", icon: "download", allowSkip: true });
  }

  confirm({
    danger = false,
    ...options
  }: Omit<ConfirmDialog, "kind" | "icon" | "danger" | "resolve"> & { danger?: boolean }) {
    return new Promise<boolean>((resolve) => {
      this.#open({ kind: "confirm", icon: danger ? "delete_outline" : "info", ...options, danger, resolve });
    });
  }

  /** Closes the dialog. `answer`: the typed name, or whether the question was confirmed; null when it was cancelled. */
  closeDialog(answer: string | boolean | null, skipNext = false) {
    const { dialog } = this;
    this.dialog = null;
    if (dialog?.kind === "confirm") dialog.resolve(answer === true);
    if (dialog?.kind !== "name") return;
    const name = typeof answer === "string" ? answer.trim() || dialog.defaultValue : null;
    if (skipNext && name !== null) this.setSkipNamePrompt(true);
    dialog.resolve(name);
  }

  /** Whether downloads get the proposed name without a question. */
  get skipsNamePrompt() {
    try {
      return localStorage.getItem(skipKey) === "1";
    } catch {
      return false;
    }
  }

  setSkipNamePrompt(on: boolean) {
    try {
      if (on) localStorage.setItem(skipKey, "1");
      else localStorage.removeItem(skipKey);
    } catch {
      // the question comes again
    }
  }

  async copy(text: string, label: string) {
    if (await isCopied(text)) this.toast(`${label} copied to clipboard`, "success");
    else this.toast(notCopied, "error");
  }

  #askName(dialog: Omit<NameDialog, "kind" | "resolve">) {
    return new Promise<string | null>((resolve) => this.#open({ kind: "name", ...dialog, resolve }));
  }

  #open(dialog: StudioDialog) {
    this.closeDialog(null);
    this.dialog = dialog;
  }
}
