/** What a reminder says is nearly so until half as long again before the start: 36 hours for "in 24 hours". */
export const isNearlySo = (said: number, untilStart: number) => untilStart <= 1.5 * said;
