import { Pipe, type PipeTransform } from "@angular/core";

const order = new Intl.Collator();

/** Sorts people by name, as in a telephone book. */
@Pipe({ name: "attendeesSort" })
export class AttendeesSort implements PipeTransform {
  transform<T extends { displayName: string }>(people: readonly T[]) {
    return people.toSorted((a, b) => order.compare(a.displayName, b.displayName));
  }
}
