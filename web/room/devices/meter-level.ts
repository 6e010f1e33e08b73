/** The test meter's level for a loudness in decibels: 0, or 2 to 9. A sound of 0 dB or more is noise, not a voice. */
export function meterLevel(decibels: number) {
  if (!(decibels >= -80 && decibels < 0)) return 0;
  return Math.floor((decibels + 80) / 10) + 2;
}
