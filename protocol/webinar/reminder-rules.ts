/** Whether a reminder is still about right: "in 24 hours" may be said up to 36 hours before. */
export const isNearlySo = (said: number, untilStart: number) => untilStart <= 1.5 * said;
