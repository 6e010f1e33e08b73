import { Pipe, type PipeTransform } from "@angular/core";

/** Whether a name contains what is looked for: capitals don't count. */
export const nameMatches = (name: string, searchkey: string) => name.toLowerCase().includes(searchkey.toLowerCase());

/** A list of its own with the people whose names match. */
@Pipe({ name: "nameSearch" })
export class NameSearch implements PipeTransform {
  transform = <T extends { displayName: string }>(people: readonly T[], searchkey: string) =>
    people.filter(({ displayName }) => nameMatches(displayName, searchkey));
}
