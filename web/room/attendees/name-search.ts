import { Pipe, type PipeTransform } from "@angular/core";
import { isFoundIn } from "../../../protocol/found-in.ts";

/** The people whose names match, as a new list. */
@Pipe({ name: "nameSearch" })
export class NameSearch implements PipeTransform {
  transform = <T extends { displayName: string }>(people: readonly T[], searchkey: string) =>
    people.filter(({ displayName }) => isFoundIn(displayName, searchkey));
}
