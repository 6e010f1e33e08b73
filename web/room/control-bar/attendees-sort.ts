import { Pipe, type PipeTransform } from "@angular/core";

/** Orders people by name: capitals don't count. */
@Pipe({ name: "attendeesSort" })
export class AttendeesSort implements PipeTransform {
  transform<T extends { displayName: string }>(people: readonly T[]) {
    const key = ({ displayName }: T) => displayName.toLowerCase();
    return people.toSorted((a, b) => (key(a) < key(b) ? -1 : key(a) > key(b) ? 1 : 0));
  }
}
