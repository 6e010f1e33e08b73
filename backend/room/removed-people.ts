import * as v from "valibot";
import { type Identity, isOnePerson, type Member, namedAnew } from "./member.ts";

/** How many of them a room remembers: the last ones. */
const mostRemoved = 500;

const text = v.optional(v.string(), "");
/** Somebody whom a host has put out. Each new field needs a default, so that they stay out after an update. */
export const keptRemoved = v.pipe(
  namedAnew,
  v.object({
    id: text,
    name: text,
    userId: v.optional(v.nullable(v.number()), null),
    /** From the account or the registration; empty without one. */
    email: text,
    /** Empty for people who came without one. */
    accessCode: text,
    network: text,
  }),
);
type Removed = v.InferOutput<typeof keptRemoved>;

/** People whom hosts have put out, for as long as the room is open. */
export class RemovedPeople {
  readonly all: Removed[] = [];

  add({ id, name, identity: { userId, email, accessCode, network } }: Member) {
    this.all.push({ id, name, userId, email, accessCode, network });
    if (this.all.length > mostRemoved) this.all.shift();
  }

  has(peerId: string, identity: Identity) {
    return this.all.some(({ id, ...removed }) => id === peerId || isOnePerson(removed, identity));
  }
}
