/** Those of the browser's user, the first one before the others. On a bare machine the only one is "C", which is none. */
export const languagesOfUser = () => navigator.languages.filter(isLanguage);

function isLanguage(name: string) {
  try {
    return Intl.DateTimeFormat.supportedLocalesOf(name).length > 0;
  } catch {
    return false;
  }
}
