const key = "tabOwner";
/** The key for the ids of accounts that were signed out by hand, for their other tabs. */
export const leftKey = "accountsLeft";
/** The same for pages of earlier versions that are still open: the last one alone. */
const lastLeftKey = "accountLeft";

const accountsLeft = () => new Set<string>(localStorage.getItem(leftKey)?.match(/\d+/g));
const keepLeft = (accounts: Set<string>) => localStorage.setItem(leftKey, [...accounts].join());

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

/** Empties this tab, and lets the account's other ones know that its user has signed out by hand. */
export function leaveAllTabs() {
  const owner = sessionStorage.getItem(key);
  leaveTab();
  if (owner === null) return;
  keepLeft(accountsLeft().add(owner));
  localStorage.setItem(lastLeftKey, owner);
}

/** Lets the tabs of an account be its own again, as its user has signed in anew. */
export function comeBack(userId: number) {
  const left = accountsLeft();
  if (left.delete(String(userId))) keepLeft(left);
  if (localStorage.getItem(lastLeftKey) === String(userId)) localStorage.removeItem(lastLeftKey);
}

/** Whether an account was signed out by hand, and its user hasn't been back. */
export const hasLeft = (userId: string) => accountsLeft().has(userId);

/** Whether this tab is an account's whose user has signed out in another one. */
export const isLeftElsewhere = () => hasLeft(sessionStorage.getItem(key) ?? "");
