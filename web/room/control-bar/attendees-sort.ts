import { Pipe, type PipeTransform } from "@angular/core";

const order = new Intl.Collator();

/** Sorts people by name, as in a telephone book, after those whose ids are in `first`. */
@Pipe({ name: "attendeesSort" })
export class AttendeesSort implements PipeTransform {
  transform<T extends { id: string; displayName: string }>(people: readonly T[], first = "") {
    const places = new Map(first.split(" ").map((id, index) => [id, index]));
    const placeOf = ({ id }: T) => places.get(id) ?? places.size;
    return people.toSorted((a, b) => placeOf(a) - placeOf(b) || order.compare(a.displayName, b.displayName));
  }
}
