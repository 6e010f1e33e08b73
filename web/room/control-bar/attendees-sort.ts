import { Pipe, type PipeTransform } from "@angular/core";

const order = new Intl.Collator();

/** Orders people by name, as a telephone book does. */
@Pipe({ name: "attendeesSort" })
export class AttendeesSort implements PipeTransform {
  transform<T extends { displayName: string }>(people: readonly T[]) {
    return people.toSorted((a, b) => order.compare(a.displayName, b.displayName));
  }
}
