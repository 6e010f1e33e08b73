import type { Injector } from "@angular/core";
import { isMeant } from "../dialogs/named-confirm-dialog.ts";

const [question, answer] = ["whoIsInEvent", "isInEvent"];
/** Milliseconds that other windows have to answer. */
const patience = 200;

/**
 * Lets this window tell the others that its user is in an event. A lock would keep the browser's way back from here.
 */
export function tellOfEvent(isInside: () => boolean) {
  addEventListener("storage", ({ key, newValue }) => {
    if (key === question && newValue && isInside()) localStorage.setItem(answer, newValue);
  });
}

/** Whether to sign out. Asks if that takes another window of this browser out of its event. */
export const maySignOut = async (injector: Injector) => !(await isInEvent()) || isMeant(injector, "signOut");

async function isInEvent() {
  const asked = crypto.randomUUID();
  localStorage.setItem(question, asked);
  await new Promise((over) => setTimeout(over, patience));
  return localStorage.getItem(answer) === asked;
}
