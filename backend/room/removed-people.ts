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
    /** Of their window; empty if an earlier version put them out. */
    secretHash: text,
    network: text,
  }),
);
type Removed = v.InferOutput<typeof keptRemoved>;

/**
 * Whether somebody at the door was removed: as this place's owner, as the same person, or in the same window. A host who
 * was taken for a guest can still sign in there.
 */
const isThem = (removed: Removed, id: string, identity: Omit<Removed, "id" | "name">) =>
  removed.id === id ||
  isOnePerson(removed, identity) ||
  (identity.userId === null && removed.secretHash !== "" && removed.secretHash === identity.secretHash);

/** People whom hosts have put out, for as long as the room is open. */
export class RemovedPeople {
  all: Removed[] = [];

  add({ id, name, identity: { userId, email, accessCode, secretHash, network } }: Member) {
    this.all.push({ id, name, userId, email, accessCode, secretHash, network });
    if (this.all.length > mostRemoved) this.all.shift();
  }

  has(peerId: string, identity: Identity) {
    return this.all.some((removed) => isThem(removed, peerId, identity));
  }

  /** Lets somebody come in again, on all their pages. */
  forgive(peerId: string) {
    const them = this.all.filter(({ id }) => id === peerId);
    this.all = this.all.filter((removed) => !them.some((one) => isThem(removed, one.id, one)));
  }
}
