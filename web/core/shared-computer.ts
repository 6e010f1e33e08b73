import { leaveTab } from "./tab-owner.ts";

const mark = "sharedComputer";

/** Makes the session end with the browser where others use this computer, too: a cookie without a date goes then. */
export function endWithBrowser(isShared: boolean) {
  if (isShared) localStorage.setItem(mark, "yes");
  else localStorage.removeItem(mark);
  document.cookie = `${mark}=yes; path=/; SameSite=Strict${isShared ? "" : "; max-age=0"}`;
}

/** The token of the session that is stored here, or empty. */
export function storedSession() {
  const isOver = localStorage.getItem(mark) !== null && !document.cookie.includes(`${mark}=`);
  if (isOver) {
    localStorage.removeItem("jwt");
    leaveTab(); // browsers open closed tabs again with all that these have kept
  }
  return localStorage.getItem("jwt") ?? "";
}
