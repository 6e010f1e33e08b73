import { captions, type ReceivedCaption } from "../../protocol/room/captions.ts";
import { isMeantFor } from "../../protocol/room/hearing.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { firstOfMost } from "../brakes/shares.ts";
import type { Hearing } from "./hearing.ts";
import { inside, type Member, outsideToo } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

type Line = Omit<ReceivedCaption, "group_id">;
interface Sentence {
  line: Line;
  stopWaiting: () => void;
  /** The group in which each person was who heard it. */
  groups: Map<string, string | null>;
  letters: number;
}

/** Milliseconds for which a sentence is kept for people who have lost the connection. */
const patience = 60_000;
const longest = 2000;
/** How many sentences of one person are kept for that time. */
const mostSentences = 60;
/** Letters of all kept sentences, with those who heard each. */
const mostKept = 4_000_000;
const lettersOfHearer = 20;

/** What people say, as text, only for those who hear them and read captions. None of it is stored. */
export class Captions implements Topic {
  readonly #room: Room;
  readonly #hearing: Hearing;
  readonly #platform: RoomPlatform;
  readonly #readers = new Set<Member>();
  /** People whose words somebody reads. */
  #read = new Set<Member>();
  readonly #lookSoon: () => void;
  /** Open streams to the speech recognition, by speaker. */
  readonly #streams = new Map<Member, number>();
  /** When each speaker began their current sentence. */
  readonly #begun = new Map<Member, { id: string; time: number }>();
  /** The last finished sentences. */
  readonly #sentences = new Map<string, Sentence>();
  #letters = 0;

  constructor(room: Room, hearing: Hearing, platform: RoomPlatform) {
    this.#room = room;
    this.#hearing = hearing;
    this.#platform = platform;
    this.#lookSoon = room.soon(0, () => this.#look());
    hearing.changed.add(() => {
      if (this.#readers.size) this.#lookSoon();
    });
    room.connectionLost.add((member) => this.#streams.delete(member));
    room.left.add((member) => {
      this.#begun.delete(member);
      this.#stopReading(member);
    });
  }

  readonly rights = {
    enableCC: inside,
    disableCC: outsideToo,
    registerCC: inside,
    getCCCounts: outsideToo,
    ccSessionState: outsideToo,
    sendCC: inside,
  } satisfies Rights<typeof captions.requests>;

  readonly changesNothing = [
    "enableCC",
    "disableCC",
    "registerCC",
    "getCCCounts",
    "ccSessionState",
    "sendCC",
  ] satisfies (keyof typeof captions.requests)[];

  readonly requests = {
    enableCC: (me) => this.#startReading(me),
    disableCC: (me) => this.#stopReading(me),
    registerCC: (me) => {
      const source = this.#startReading(me);
      for (const { line, groups } of this.#sentences.values()) {
        const group_id = groups.get(me.id);
        if (group_id !== undefined) this.#room.tell(me, "newCC", { ...line, group_id });
      }
      return source;
    },
    getCCCounts: (me) => ({ totalCCCount: this.#readers.size, groupCCCount: this.#readersOf(me).length }),
    ccSessionState: (me, { openStreams }) => {
      this.#streams.set(me, openStreams);
      const totalOpenStreams = [...this.#streams.values()].reduce((total, count) => total + count, 0);
      return { totalOpenStreams, ccEnabled: this.#readers.size };
    },
    sendCC: (me, { id, text, is_final }) => {
      // A sentence that was heard may end after its speaker was muted, as its text comes a moment later.
      const isHeard = is_final && this.#begun.get(me)?.id === id;
      if (me.record.isMutedByHost && !isHeard) refuse("You are muted by the host.", "MUTED");
      const key = `${me.id} ${id}`;
      const sent = this.#sentences.get(key);
      if (sent) return { time: sent.line.time }; // a page that did not hear the answer sends it again

      const begun = this.#begun.get(me);
      const time = begun?.id === id ? begun.time : Date.now();
      this.#begun.set(me, { id, time });
      const line = { id, peerId: me.id, peerName: me.name, text: text.slice(0, longest), is_final, time };
      if (is_final) {
        const groups = new Map(this.#hearersOf(me).map((member) => [member.id, member.record.iGroupId]));
        const letters = line.text.length + lettersOfHearer * groups.size;
        const stopWaiting = this.#room.after(patience, () => this.#forget(key));
        this.#keep(key, { line, groups, letters, stopWaiting });
      }
      for (const [group_id, readers] of Map.groupBy(this.#readersOf(me), ({ record }) => record.iGroupId))
        this.#room.tellEach(
          readers.map((reader) => reader.id),
          "newCC",
          { ...line, group_id },
        );
      return { time };
    },
  } satisfies Handlers<typeof captions.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    return me ? { isCaptioned: this.#isRead(me) } : {};
  }

  /** Keeps a sentence. Where there is no room, whoever has said most loses their first one. */
  #keep(key: string, sentence: Sentence) {
    const own = [...this.#sentences].filter(([, { line }]) => line.peerId === sentence.line.peerId);
    if (own.length >= mostSentences) this.#forget(own[0]?.[0]);
    this.#sentences.set(key, sentence);
    this.#grow(sentence.letters);
    while (this.#sentences.size && (this.#letters > mostKept || !this.#room.memory.fits())) {
      const kept = [...this.#sentences];
      const first = firstOfMost(
        kept,
        ([, { line }]) => line.peerId,
        ([, { letters }]) => letters,
      );
      this.#forget(first?.[0]);
    }
  }

  #forget(key = "") {
    const sentence = this.#sentences.get(key);
    if (!sentence) return;
    sentence.stopWaiting();
    this.#sentences.delete(key);
    this.#grow(-sentence.letters);
  }

  #grow(letters: number) {
    this.#letters += letters;
    this.#room.memory.grow(letters);
  }

  #startReading(me: Member) {
    const captionSource = this.#platform.captionSourceOf(this.#room.event);
    this.#readers.add(me);
    this.#lookSoon();
    return captionSource;
  }

  #stopReading(member: Member) {
    if (this.#readers.delete(member)) this.#lookSoon();
  }

  /** Whether anybody who hears them reads captions. */
  #isRead(speaker: Member) {
    const { sound } = this.#hearing;
    for (const reader of this.#readers)
      if (reader !== speaker && isMeantFor(reader.record, speaker.record, sound)) return true;
    return false;
  }

  #hearersOf(speaker: Member, among: Iterable<Member> = this.#room.people) {
    const { sound } = this.#hearing;
    return [...among].filter((member) => member !== speaker && isMeantFor(member.record, speaker.record, sound));
  }

  #readersOf(speaker: Member) {
    return this.#readers.size ? this.#hearersOf(speaker, this.#readers) : [];
  }

  /** Tells people that somebody begins to read their words, or that nobody does any more. */
  #look() {
    const before = this.#read;
    this.#read = new Set(this.#room.people.filter((speaker) => this.#isRead(speaker)));
    for (const speaker of this.#read) if (!before.has(speaker)) this.#room.tell(speaker, "startCC");
    for (const speaker of before)
      if (!this.#read.has(speaker)) this.#room.tell(speaker, "stopCC", { totalCC: this.#readers.size });
  }
}
