export const watchParty = { requests: {}, notifications: {}, snapshot: {} };
