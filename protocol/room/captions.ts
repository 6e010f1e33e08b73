export const captions = { requests: {}, notifications: {}, snapshot: {} };
