import type { ComponentType } from "@angular/cdk/overlay";
import type { MatDialog, MatDialogConfig, MatDialogRef } from "@angular/material/dialog";
import { fields } from "../keys.ts";

/** What had the focus. A menu is gone by the time its dialog closes: the button that opened it takes the item's place. */
function opener() {
  let element = document.activeElement;
  for (let menu; (menu = element?.closest("[role=menu]"));)
    element = document.querySelector(`[aria-controls="${menu.id}"]`);
  return element as HTMLElement | null;
}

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
  return dialog.open<Component, Data, Result>(component, {
    delayFocusTrap: false,
    autoFocus: document.activeElement?.matches(fields) ? "dialog" : "first-tabbable",
    restoreFocus: opener() ?? true,
    ...config,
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
