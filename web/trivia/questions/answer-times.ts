const seconds = [5, 10, 15, 20, 25, 30, 60, 90, 120, 150, 180, 210, 240, 270, 300];

function durationLabel(duration: number) {
  if (duration < 60) return `${String(duration)} Sec`;
  return `${String(Math.floor(duration / 60))} Min${duration % 60 ? " 30 Sec" : ""}`;
}

/** The times that a question may have, in milliseconds. */
export const answerTimes = seconds.map((duration) => ({
  value: String(duration * 1000),
  label: durationLabel(duration),
}));
