const key = "secretInRooms";

/**
 * A secret of this window, by which a room knows somebody again who has no account. In the desktop app the dashboard
 * hands its own to each event's window, as a new one opens each time.
 */
export function windowSecret() {
  const secret = sessionStorage.getItem(key) ?? crypto.randomUUID();
  sessionStorage.setItem(key, secret);
  return secret;
}
