export const trivia = { requests: {}, notifications: {}, snapshot: {} };
