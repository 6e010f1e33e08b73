const mark = "sharedComputer";

/** A cookie without a date goes when the browser is closed, and with it the session: others use this computer, too. */
export function endWithBrowser(isShared: boolean) {
  if (isShared) localStorage.setItem(mark, "yes");
  else localStorage.removeItem(mark);
  document.cookie = `${mark}=yes; path=/; SameSite=Strict${isShared ? "" : "; max-age=0"}`;
}

/** The token of the session that goes on here; empty without one. */
export function storedSession() {
  const isOver = localStorage.getItem(mark) !== null && !document.cookie.includes(`${mark}=`);
  if (isOver) localStorage.removeItem("jwt");
  return localStorage.getItem("jwt") ?? "";
}
