export const gaming = { requests: {}, notifications: {}, snapshot: {} };
