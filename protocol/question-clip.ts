/** The longest part of its video that a question shows, in seconds. */
const longest = 60;

/** The seconds of a text such as "00:01:30". */
export function secondsOf(time: string) {
  const [hours = 0, minutes = 0, seconds = 0] = time.split(":").map(Number);
  return hours * 3600 + minutes * 60 + seconds;
}

/** What is wrong with a part of a video of so many seconds, or "" if it can be shown. */
export function clipProblem(start: string, end: string, length: number) {
  const [from, to] = [secondsOf(start), secondsOf(end)];
  if (to < from) return "Please select/enter a valid Start time that is less than the End time.";
  if (to > length)
    return "Please select/enter a valid End time. Your video length is less than what you have selected.";
  if (to - from > longest)
    return "Please select a valid video time duration. You can only display maximum 1 minute of video per question.";
  return "";
}

interface Clipped {
  startTimeDuration?: string | null | undefined;
  endTimeDuration?: string | null | undefined;
}

/** The part that plays, in seconds: the chosen one, or else the first minute. */
export function clipOf({ startTimeDuration, endTimeDuration }: Clipped, length: number) {
  const [from, to] = [secondsOf(startTimeDuration ?? ""), secondsOf(endTimeDuration ?? "")];
  return to > from && from < length
    ? { from, to: Math.min(to, from + longest, length) }
    : { from: 0, to: Math.min(longest, length) };
}
