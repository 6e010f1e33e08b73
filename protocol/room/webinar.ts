export const webinar = { requests: {}, notifications: {}, snapshot: {} };
