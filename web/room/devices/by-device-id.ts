/** Devices ordered by id, so that a list stays put while devices come and go. */
export const byDeviceId = (devices: Map<string, MediaDeviceInfo>) =>
  [...devices.values()].sort((a, b) => (a.deviceId < b.deviceId ? -1 : 1));
