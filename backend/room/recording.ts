/*
 * Decides who in a room may record and tracks who does. Each person's role and recording flag sit
 * in their member record; this topic itself holds just the room-wide permission and the roles that
 * co-hosts fall back to. Requests, changes of the saved event and the room's arrivals and losses
 * all alter these, and the pages concerned are then told. Over a restart the permission travels in
 * the snapshot, and the fall-back roles through `keep` and `restore`.
 */
import * as v from "valibot";
import { isOn, RecordAccessRole } from "../../protocol/enumerations.ts";
import { Reply, type Handlers } from "../../protocol/room/message.ts";
import { recording } from "../../protocol/room/recording.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { mayRecord } from "../../protocol/room/rules.ts";
import { hosts, inside, type Member, others, outsideToo, personKeyOf } from "./member.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

const kept = v.optional(v.array(v.tuple([v.string(), v.enum(RecordAccessRole)])), []);

/** Who may record, and who does. */
export class Recording implements Topic {
  readonly #room: Room;
  /**
   * Gives newcomers Access while true, and is what `endLead` goes by when a person has no entry
   * below.
   */
  #isPermitted: boolean;
  /** What co-hosts may do once they aren't co-hosts any more, by `personKeyOf`. */
  #withoutRole = new Map<string, RecordAccessRole>();

  constructor(room: Room) {
    this.#room = room;
    this.#isPermitted = isOn(room.event.isRecordPermission);
    // The passed event is compared with the room's current one, since `#permitAll` would overwrite
    // roles given to single people on a save that has nothing to do with recording.
    room.eventChanged.add(({ isRecordPermission }) => {
      const isPermitted = isOn(room.event.isRecordPermission);
      if (isPermitted !== isOn(isRecordPermission)) this.#permitAll(null, isPermitted);
    });
    room.arrived.add((member, isNew) => {
      const isTaken = member.record.recordingRole === RecordAccessRole.Remove;
      if (hosts(member) || (isNew && this.#isPermitted && !isTaken))
        member.record.recordingRole = RecordAccessRole.Access;
    });
    // New hosts also see the requests from before.
    room.roleChanged.add((member) => {
      if (!hosts(member)) return;
      for (const { id: peerId, record } of room.people)
        if (record.recordingRole === RecordAccessRole.Request) room.tell(member, "newRecordAccessRequest", { peerId });
    });
    // The recorder runs in the page, so its recording ends with the connection.
    room.connectionLost.add((member) => {
      if (member.record.isRecording) this.#setRecording(member, false);
    });
  }

  readonly rights = {
    enableRecording: ({ record }) => mayRecord(record),
    disableRecording: outsideToo,
    recordAccessRequest: inside,
    cancleRecordAccessRequest: outsideToo,
    recordHostAccess: hosts,
    recordAllow: hosts,
  } satisfies Rights<typeof recording.requests>;

  /** Hosts see people who wait, and so does their recording. */
  readonly isToldOutside = true;

  readonly requests = {
    enableRecording: (me) => this.#setRecording(me, true),
    disableRecording: (me) => this.#setRecording(me, false),
    recordAccessRequest: (me) => {
      const { Access, Request } = RecordAccessRole;
      // Otherwise somebody with Access would drop back to Request, and a second press would
      // announce the same request again.
      if (me.record.recordingRole === Request || me.record.recordingRole === Access) return; // allowed just now
      me.record.recordingRole = Request;
      this.#room.tellThose((other) => other !== me && hosts(other), "newRecordAccessRequest", { peerId: me.id });
    },
    cancleRecordAccessRequest: (me) => {
      // A role that a host has set meanwhile stays; the others are told whatever it is now.
      if (me.record.recordingRole === RecordAccessRole.Request) me.record.recordingRole = RecordAccessRole.Initial;
      this.#tellRole(me);
    },
    recordHostAccess: (me, { value }) => this.#permitAll(me, value),
    recordAllow: (_me, { id, value }) => {
      const person = this.#room.person(id);
      person.noteMark("recordingRole");
      // For a co-host this outlasts the role: `endLead` reads it later.
      this.#withoutRole.set(personKeyOf(person), value);
      for (const page of this.#room.pagesOf(person)) {
        page.record.recordingRole = value;
        this.#room.tell(page, "recordAllow", { value });
        this.#tellRole(page);
      }
    },
  } satisfies Handlers<typeof recording.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    // With `me` the flag is about that person's own role; without, it is the room's setting, which
    // `restore` reads back.
    const isRecordPermission = me ? me.record.recordingRole === RecordAccessRole.Access : this.#isPermitted;
    return { isRecordPermission, totalRecordCount: this.#count };
  }

  keep(): v.InferInput<typeof kept> {
    return [...this.#withoutRole];
  }

  restore({ isRecordPermission = false }: RoomSnapshot, before: unknown) {
    // Not through `#permitAll`, which would overwrite people's roles.
    this.#isPermitted = isRecordPermission;
    this.#withoutRole = new Map(v.parse(kept, before));
  }

  /** Lets somebody record who now leads. */
  beginLead(person: Member) {
    // Noted before the next line overwrites it.
    this.#withoutRole.set(personKeyOf(person), person.record.recordingRole);
    person.record.recordingRole = RecordAccessRole.Access;
  }

  /** Ends what somebody may do as a host. Their recording goes on, unless the host wants it to end, too. */
  endLead(person: Member, endsRecording: boolean) {
    const { Access, Initial, Remove } = RecordAccessRole;
    const usual = this.#isPermitted ? Access : Initial;
    // Somebody who is recording keeps Access so that they can go on. Otherwise the noted role
    // counts; with none noted and recording closed to all, the result is Initial, not Remove.
    const without = person.record.isRecording ? Access : (this.#withoutRole.get(personKeyOf(person)) ?? usual);
    person.record.recordingRole = endsRecording ? Remove : without;
    person.noteMark("recordingRole");
  }

  /** Lets everybody record, or nobody. `me` is null when the host has saved it with the event. */
  #permitAll(me: Member | null, value: RecordAccessRole | number | boolean) {
    // 0 and false close recording; Remove needs its own test, being truthy.
    this.#isPermitted = Boolean(value) && value !== RecordAccessRole.Remove;
    const role = this.#isPermitted ? RecordAccessRole.Access : RecordAccessRole.Remove;
    // Hosts keep their role; only their fall-back changes.
    for (const member of this.#room.knownPeople)
      if (hosts(member)) this.#withoutRole.set(personKeyOf(member), role);
      else member.record.recordingRole = role;
    this.#room.tellThose(others(me), "recordHostAccess", { value });
  }

  get #count() {
    return this.#room.people.filter(({ record }) => record.isRecording).length;
  }

  #setRecording(member: Member, isRecording: boolean) {
    // A repeated request tells nobody, but still gets the count as its answer.
    if (member.record.isRecording !== isRecording) {
      member.record.isRecording = isRecording;
      const change = isRecording ? "recordingStarted" : "recordingStopped";
      // Counted after the flag has changed: when the only recorder stops, the others hear 0.
      const totalRecordCount = this.#count;
      this.#room.tellOthers(member, change, { peerId: member.id, totalRecordCount });
      // Those who don't know of this member get the total without the ID.
      this.#room.tellThose((other) => !this.#room.knows(other, member), change, { totalRecordCount });
    }
    return new Reply(null, { totalRecordCount: this.#count });
  }

  /** Tells everybody, as each of them may lead later and then sees who may record. */
  #tellRole(person: Member) {
    const { id: peerId, recordingRole: recRole } = person.record;
    this.#room.tellOthers(person, "recordAccessRequestCancelled", { peerId, recRole });
  }
}
