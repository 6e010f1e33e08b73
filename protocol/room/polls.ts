export const polls = { requests: {}, notifications: {}, snapshot: {} };
