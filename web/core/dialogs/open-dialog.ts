import type { ComponentType } from "@angular/cdk/overlay";
import type { MatDialog, MatDialogConfig, MatDialogRef } from "@angular/material/dialog";
import { fields, textFields } from "../keys.ts";
import { Losses, unsaved } from "../losses.ts";

/**
 * Opens any dialog. Its first field has the focus at once, and keeps it: Material would take it back there after the
 * animation, from whoever has typed on. Who was typing elsewhere answers nothing by it: then the dialog itself has it.
 * Once somebody has typed in it, only its own buttons close it. The way back is for `closeTopmost`.
 */
export function openDialog<Component, Data, Result>(
  dialog: MatDialog,
  component: ComponentType<Component>,
  config?: MatDialogConfig<Data>,
): MatDialogRef<Component, Result> {
  // eslint-disable-next-line no-restricted-syntax -- The one place.
  const opened = dialog.open<Component, Data, Result>(component, {
    delayFocusTrap: false,
    autoFocus: document.activeElement?.matches(fields) ? "dialog" : "first-tabbable",
    restoreFocus: false,
    closeOnNavigation: false,
    ...config,
  });
  returnFocus(opened);
  guardText(opened);
  return opened;
}

const containerOf = ({ componentRef }: MatDialogRef<unknown>) =>
  (componentRef?.location.nativeElement as HTMLElement | undefined)?.closest<HTMLElement>("mat-dialog-container");

/** The text fields in which somebody has typed. */
const typed = new WeakMap<MatDialogRef<unknown>, Set<HTMLElement>>();
export const hasTypedText = (dialog: MatDialogRef<unknown>) =>
  [...(typed.get(dialog) ?? [])].some(
    (field) => field.isConnected && ("value" in field ? field.value : field.textContent),
  );

/** Call it where a dialog stays open after its text was saved. */
export const textIsSaved = (dialog: MatDialogRef<unknown>) => typed.get(dialog)?.clear();

function guardText(opened: MatDialogRef<unknown>) {
  const written = new Set<HTMLElement>();
  typed.set(opened, written);
  containerOf(opened)?.addEventListener("input", ({ target }) => {
    if (target instanceof HTMLElement && target.matches(textFields)) written.add(target);
  });
  let { disableClose: staysAnyway } = opened;
  Object.defineProperty(opened, "disableClose", {
    get: () => staysAnyway || hasTypedText(opened), // a form that was saved is gone, and its text with it
    set: (stays: boolean) => (staysAnyway = stays),
  });
  const lost = { text: () => (hasTypedText(opened) ? unsaved : null), asks: ["page", "leave"] } as const;
  const forget = opened.componentRef?.injector.get(Losses).add(lost);
  opened.afterClosed().subscribe(forget);
}

const hasFocus = () => document.activeElement !== document.body;

/**
 * Where the focus came from shows when it moves: by then a menu has given it back to the button that opened the menu.
 * Some buttons show only while what they stand in is pointed at or has the focus: then that gets it.
 */
function returnFocus(opened: MatDialogRef<unknown>) {
  let before: EventTarget | null = null;
  const note = ({ relatedTarget }: FocusEvent) => (before = relatedTarget);
  containerOf(opened)?.addEventListener("focusin", note, { once: true });
  opened.afterClosed().subscribe(() => {
    for (let place = before as HTMLElement | null; place && !hasFocus(); place = place.parentElement) place.focus();
  });
}

let asked = 0;

/** Opens a question or notice: screen readers read it out with its title. */
export function openQuestion<Component, Data, Result = string>(
  dialog: MatDialog,
  component: ComponentType<Component>,
  data: Data,
  config?: MatDialogConfig<Data>,
) {
  const id = config?.id ?? `question-${String(++asked)}`;
  const described = { id, role: "alertdialog", ariaDescribedBy: `${id}-text` } as const;
  return openDialog<Component, Data, Result>(dialog, component, { width: "28rem", data, ...config, ...described });
}
