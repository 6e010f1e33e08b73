export const idLength = 15;
export const passcodeLength = 15;

/** What is wrong with a typed event ID, or empty. */
export function eventIdError(text: string) {
  if (!text) return "Enter an event ID.";
  return /^[A-Za-z0-9]+$/.test(text) ? "" : "Please do not include special character in event id.";
}

/** What is wrong with a typed passcode, or empty. */
export function passcodeError(text: string) {
  if (!text) return "Please enter passcode.";
  return /^[A-Za-z0-9.]+$/.test(text) ? "" : "Please do not include special character in passcode.";
}
