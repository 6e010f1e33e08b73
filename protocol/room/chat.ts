export const chat = { requests: {}, notifications: {}, snapshot: {} };
