import { Pipe, type PipeTransform } from "@angular/core";

/** Milliseconds as "01 minute 35 seconds"; nothing for less than a second. */
@Pipe({ name: "timeConverter" })
export class TriviaMinuteSecondsPipe implements PipeTransform {
  transform(milliseconds: number) {
    const seconds = Math.floor(milliseconds / 1000);
    const [minute, second] = [Math.floor(seconds / 60) % 60, seconds % 60].map((part) => String(part).padStart(2, "0"));
    return minute === "00" && second === "00" ? "" : `${minute ?? ""} minute ${second ?? ""} seconds`;
  }
}

/** Two letters for a badge: the first two of a text, or those that the first two of several texts begin with. */
@Pipe({ name: "groupNameInitial" })
export class TwoInitialsPipe implements PipeTransform {
  transform(value: string | readonly string[] | null | undefined) {
    const [first = "", second = ""] = [...(value ?? [])];
    return ([...first][0] ?? "") + ([...second][0] ?? "");
  }
}
