import { Pipe, type PipeTransform } from "@angular/core";
import { isFoundIn } from "../../../protocol/found-in.ts";

/** A list of its own with the people whose names match. */
@Pipe({ name: "nameSearch" })
export class NameSearch implements PipeTransform {
  transform = <T extends { displayName: string }>(people: readonly T[], searchkey: string) =>
    people.filter(({ displayName }) => isFoundIn(displayName, searchkey));
}
