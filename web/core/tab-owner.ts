const key = "tabOwner";

/**
 * Makes this tab an account's. What it has kept of another one goes, such as notes, half-filled forms and a place in an
 * event. A guest's things stay, as they may have signed in.
 */
export function takeTab(userId: number) {
  const owner = sessionStorage.getItem(key);
  if (owner !== null && owner !== String(userId)) sessionStorage.clear();
  sessionStorage.setItem(key, String(userId));
}

/** Whether this tab is an account's. It still is after a session has ended, until its user signs out. */
export const isTabOwned = () => sessionStorage.getItem(key) !== null;

/** Empties this tab if it is an account's. */
export function leaveTab() {
  if (isTabOwned()) sessionStorage.clear();
}
