import { Pipe, type PipeTransform } from "@angular/core";
import { twoDigits } from "../../core/dates/clock-labels.ts";

/** Minutes and seconds with two digits each. From 100 minutes on, there are more. */
export function minutesAndSeconds(milliseconds: number): [minutes: string, seconds: string] {
  const seconds = Math.floor(milliseconds / 1000);
  return [twoDigits(Math.floor(seconds / 60)), twoDigits(seconds % 60)];
}

/** Milliseconds as "01 minute 35 seconds"; empty for less than a second. */
@Pipe({ name: "timeConverter" })
export class TriviaMinuteSecondsPipe implements PipeTransform {
  transform(milliseconds: number) {
    const [minute, second] = minutesAndSeconds(milliseconds);
    return minute === "00" && second === "00" ? "" : `${minute} minute ${second} seconds`;
  }
}

/** Two letters for a badge: the first two of a text, or the first letters of two texts. */
@Pipe({ name: "groupNameInitial" })
export class TwoInitialsPipe implements PipeTransform {
  transform(value: string | readonly string[] | null | undefined) {
    const [first = "", second = ""] = [...(value ?? [])];
    return ([...first][0] ?? "") + ([...second][0] ?? "");
  }
}
