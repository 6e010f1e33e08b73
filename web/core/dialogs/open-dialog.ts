import type { ComponentType } from "@angular/cdk/overlay";
import type { MatDialog, MatDialogConfig, MatDialogRef } from "@angular/material/dialog";
import { fields } from "../keys.ts";

/**
 * Opens any dialog. Its first field has the focus at once, and keeps it: Material would take it back there after the
 * animation, from whoever has typed on. Who was typing elsewhere answers nothing by it: then the dialog itself has it.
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
    ...config,
  });
  returnFocus(opened);
  return opened;
}

const hasFocus = () => document.activeElement !== document.body;

/**
 * Where the focus came from shows when it moves: by then a menu has given it back to the button that opened the menu.
 * Some buttons show only while what they stand in is pointed at or has the focus: then that gets it.
 */
function returnFocus(opened: MatDialogRef<unknown>) {
  let before: EventTarget | null = null;
  const content = opened.componentRef?.location.nativeElement as HTMLElement | undefined;
  const note = ({ relatedTarget }: FocusEvent) => (before = relatedTarget);
  content?.closest<HTMLElement>("mat-dialog-container")?.addEventListener("focusin", note, { once: true });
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
