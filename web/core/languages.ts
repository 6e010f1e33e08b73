/** The user's languages, the preferred one first. On a bare machine the browser only says "C", which isn't one. */
export const languagesOfUser = () => navigator.languages.filter(isLanguage);

function isLanguage(name: string) {
  try {
    return Intl.DateTimeFormat.supportedLocalesOf(name).length > 0;
  } catch {
    return false;
  }
}
