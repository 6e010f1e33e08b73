/** Whether a reminder would come far too early: "in 24 hours" may be said up to 36 hours before. */
export const isTooEarly = (said: number, untilStart: number) => untilStart > 1.5 * said;

/** Whether it would come far too late: "in 24 hours" may be said until 12 hours before. */
export const isTooLate = (said: number, untilStart: number) => untilStart < said / 2;
