export const whiteboard = { requests: {}, notifications: {}, snapshot: {} };
