import type { Server } from "socket.io";
import * as v from "valibot";
import type { EventRecord } from "../../protocol/event-record.ts";
import { groupRecord } from "../../protocol/room/group-record.ts";
import { type Acknowledgement, forHosts, Reply } from "../../protocol/room/message.ts";
import type { News } from "../../protocol/room/news.ts";
import { roomRequests, roomSnapshot, type RequestName, type RoomSnapshot } from "../../protocol/room/room.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { Part } from "../brakes/shares.ts";
import { contained } from "../listeners.ts";
import { Attendance } from "./attendance.ts";
import { Audience, keepStageSmall } from "./audience.ts";
import { CampusTrivia } from "./campus-trivia.ts";
import { Captions } from "./captions.ts";
import { Chat } from "./chat.ts";
import { Consumers } from "./consumers.ts";
import { Cricket } from "./cricket.ts";
import { Documents } from "./documents.ts";
import { Floor } from "./floor.ts";
import { Gaming } from "./gaming.ts";
import { GroupSwitches } from "./group-switches.ts";
import { Groups } from "./groups.ts";
import { Hearing } from "./hearing.ts";
import { HostedTrivia } from "./hosted-trivia.ts";
import { ListNews } from "./list-news.ts";
import { hosts, keptMember, keptOf, type Member, memberOf, type Right } from "./member.ts";
import { occurrence, visit } from "./occurrence.ts";
import { Peers } from "./peers.ts";
import { Polls } from "./polls.ts";
import { Producers } from "./producers.ts";
import { Questions } from "./questions.ts";
import { RandomSet } from "./random-set.ts";
import { Reactions } from "./reactions.ts";
import { Recording } from "./recording.ts";
import { expectValid, refuse } from "./refuse.ts";
import { keptRemoved } from "./removed-people.ts";
import { Roles } from "./roles.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { RoomStore } from "./room-store.ts";
import { Room, roomTimes } from "./room.ts";
import { RoomSession } from "./session.ts";
import { Songs } from "./songs.ts";
import { shareOfTime } from "./telling.ts";
import type { Topic } from "./topic.ts";
import { Trivia } from "./trivia.ts";
import { WatchParty } from "./watch-party.ts";
import { Webinar } from "./webinar.ts";
import { Whiteboard } from "./whiteboard.ts";

type Handler = (me: Member, payload: unknown) => unknown;
const nobody: Right = () => false;

/** Milliseconds from a first change until all are stored together. It is later in a room that takes long to write. */
const keepDelay = 200;
/** Milliseconds until the state is stored even without a change, as after a crash it tells when people were lost. */
const keepAnyway = 5 * 60_000;
/** Milliseconds to wait after a state couldn't be stored. */
const fullDiskDelay = 5000;

const beforeJoining = new Set<string>([
  "getRouterRtpCapabilities",
  "createWebRtcTransport",
  "connectWebRtcTransport",
  "joinRoom",
] satisfies RequestName[]);

const keptState = v.object({
  /** When it was stored. After a crash, everybody who was here lost the connection then. */
  keptAt: v.optional(v.number(), () => Date.now()),
  /** People and visits as earlier versions kept them. */
  members: v.optional(v.array(keptMember), []),
  removed: v.fallback(v.array(v.unknown()), []),
  occurrence: v.object({ ...occurrence.entries, visits: v.optional(occurrence.entries.visits, []) }),
  snapshot: v.record(v.string(), v.unknown()),
  /** What topics keep beside the snapshot, by their names. */
  beside: v.record(v.string(), v.unknown()),
});

/** Lists that grow with the room. Each item is stored as a row of its own, when it changes. */
const keptLists = { people: keptMember, visits: visit, groups: groupRecord };
type ListName = keyof typeof keptLists;

/** Letters that an event takes while nothing is written in it, and for some first texts; see `room.memory`. */
export const ownMemory = 100_000;

/** One event while it takes place: its topics, put together. */
export class RunningEvent {
  readonly room: Room;
  readonly gaming: Gaming;
  readonly webinar: Webinar;
  readonly #store: RoomStore;
  readonly #attempts: Attempts;
  readonly #attendance: Attendance;
  /** Topics by the names under which their data are stored. Keep a name even if its class gets another. */
  readonly #topics: Readonly<Record<string, Topic>>;
  readonly #handlers: Map<string, { handle: Handler; right: Right; changesNothing: boolean }>;
  readonly #told: Record<ListName, ListNews<{ id: string }>> = {
    people: new ListNews(),
    visits: new ListNews(),
    groups: new ListNews(),
  };
  /** What each topic last gave to be stored. Where one fails, this is stored again. */
  readonly #parts: Record<string, { snapshot: RoomSnapshot | undefined; beside: unknown }> = {};
  #willKeep = false;
  #keepDelay = keepDelay;

  constructor(id: string, event: EventRecord, io: Server, platform: RoomPlatform, payer: string, times = roomTimes) {
    const room = new Room(id, event, io, times, new Part(platform.memory, payer, ownMemory));
    const attendance = new Attendance(room, platform.roomStore);
    keepStageSmall(room);
    const groups = new Groups(room);
    const groupSwitches = new GroupSwitches(room, groups);
    const hearing = new Hearing(room, groups);
    const audience = new Audience(room, groups, hearing);
    // Before Producers: people are told who is lost, and then what ends with them.
    this.webinar = new Webinar(room, attendance, platform.webinarStreams);
    const producers = new Producers(room, groups, audience, platform.media);
    const recording = new Recording(room);
    const randomSet = new RandomSet(room, platform);
    const hostedTrivia = new HostedTrivia(room, groups, randomSet, platform);
    const campusTrivia = new CampusTrivia(room, groups, platform);
    this.gaming = new Gaming(room, platform.games);
    this.#topics = {
      Session: new RoomSession(room, groups, attendance, (me) => this.#snapshot(me)),
      Peers: new Peers(room),
      Producers: producers,
      Groups: groups,
      GroupSwitches: groupSwitches,
      Hearing: hearing,
      Audience: audience,
      Consumers: new Consumers(room, groups, hearing, producers, platform.forwarding, payer),
      Recording: recording,
      Whiteboard: new Whiteboard(room, producers, platform),
      Roles: new Roles(room, groups, hearing, attendance, recording, platform), // before Floor, which mutes newcomers
      Floor: new Floor(room, hearing, producers),
      Reactions: new Reactions(room, groups, attendance),
      Chat: new Chat(room, groups, audience, attendance, platform),
      Polls: new Polls(room, platform),
      Questions: new Questions(room, audience, platform),
      Documents: new Documents(room, platform),
      Captions: new Captions(room, hearing, platform),
      RandomSet: randomSet,
      HostedTrivia: hostedTrivia,
      CampusTrivia: campusTrivia,
      Trivia: new Trivia(room, groups, groupSwitches, hearing, attendance, hostedTrivia, campusTrivia),
      WatchParty: new WatchParty(room),
      Cricket: new Cricket(room, platform),
      Songs: new Songs(room, platform),
      Webinar: this.webinar,
      Gaming: this.gaming,
    };
    this.#handlers = new Map(
      Object.values(this.#topics).flatMap(({ requests, rights, changesNothing = [] }) =>
        Object.entries(requests as Record<string, Handler>).map(([name, handle]) => [
          name,
          {
            handle,
            right: (rights as Record<string, Right | undefined>)[name] ?? nobody,
            changesNothing: changesNothing.includes(name),
          },
        ]),
      ),
    );
    this.room = room;
    this.#store = platform.roomStore;
    this.#attempts = platform.attempts;
    this.#attendance = attendance;
    for (const change of [room.arrived, room.left, room.gone, groups.moved]) change.add(() => this.#keepSoon());
    const keepRegularly = () => {
      this.#keepSoon();
      room.after(keepAnyway, keepRegularly);
    };
    room.after(keepAnyway, keepRegularly);
    room.closed.add(() => this.#store.forgetRoom(id));
  }

  /** Answers a request. Rejects with the reason if it is refused. */
  async answer(me: Member, name: string, payload: unknown): Promise<Acknowledgement> {
    const { handle, right, changesNothing } = this.#handlers.get(name) ?? refuse("This request is unknown.", "UNKNOWN");
    if (!this.room.members.has(me.id) && !beforeJoining.has(name)) refuse("Join the event first.", "NOT_JOINED");
    this.room.expectMay(me, right);
    const request = roomRequests[name as RequestName];
    this.#attempts.expectOf(me, name, {
      most: request.limits.times * (hosts(me) ? forHosts : 1),
      within: 10_000,
    });
    if (!changesNothing && !beforeJoining.has(name)) this.room.catchUp(me);
    const answer = await handle(me, expectValid(request.payload, payload));
    if (!changesNothing) this.#keepSoon();
    if (answer instanceof Reply) return { success: true, data: answer.data, ...(answer.beside as object) };
    return { success: true, data: answer ?? null };
  }

  /** Goes on where an earlier run of the back end stopped. People have a while to come back. */
  restore(state: unknown) {
    const { keptAt, members, removed, occurrence, snapshot: kept, beside } = v.parse(keptState, state);
    this.#attendance.restore({ ...occurrence, visits: [...occurrence.visits, ...this.#keptList("visits")] });
    this.room.removed.all.push(...readable(keptRemoved, removed));
    this.room.expect(
      [...members, ...this.#keptList("people")].map((kept) =>
        memberOf({ ...kept, lostAt: kept.lostAt ?? (kept.life === "here" ? keptAt : null) }),
      ),
    );
    const snapshot = readableParts({ groups: this.#keptList("groups"), ...kept });
    for (const [name, topic] of Object.entries(this.#topics))
      void contained(`room ${this.room.id}: what was kept of ${name}`, () => topic.restore?.(snapshot, beside[name]));
  }

  #keptList<N extends ListName>(name: N): v.InferOutput<(typeof keptLists)[N]>[] {
    const rows = this.#store.keptEntries(this.room.id, name);
    this.#told[name].newsIn(rows.map(([id, item]) => ({ ...(item as object), id })));
    return readable(
      keptLists[name],
      rows.map(([, item]) => item),
    );
  }

  /** Keeps the event while the back end stops. It goes on afterwards. */
  suspend() {
    this.room.suspend();
    this.#keep();
  }

  #snapshot(me: Member): RoomSnapshot {
    const waits = this.room.isWaiting(me);
    const told = Object.values(this.#topics).filter(({ isToldOutside }) => !waits || isToldOutside);
    return Object.assign({}, ...told.map((topic) => topic.snapshot?.(me))) as RoomSnapshot;
  }

  #keepSoon() {
    if (this.#willKeep) return;
    this.#willKeep = true;
    this.room.after(this.#keepDelay, () => this.#keep());
  }

  #keep() {
    const began = performance.now();
    const news: Partial<Record<ListName, News<{ id: string }> | null>> = {};
    try {
      for (const [name, topic] of Object.entries(this.#topics))
        void contained(`room ${this.room.id}: keeping ${name}`, () => {
          this.#parts[name] = { snapshot: topic.snapshot?.(), beside: topic.keep?.() };
        });
      const parts = Object.entries(this.#parts);
      const { groups = [], ...snapshot } = Object.assign({}, ...parts.map(([, part]) => part.snapshot)) as RoomSnapshot;
      const { visits, ...occurrence } = this.#attendance.occurrence;
      news.people = this.#told.people.newsIn(
        this.room.keptPeople.map((member) => ({
          ...keptOf(member),
          id: `${member.life === "here" ? "here" : "away"} ${member.id}`, // the last to leave come last
        })),
      );
      news.visits = this.#told.visits.newsIn(visits.map((one) => ({ ...one, id: one.peerId })));
      news.groups = this.#told.groups.newsIn(groups);
      const state: v.InferInput<typeof keptState> = {
        keptAt: Date.now(),
        removed: this.room.removed.all,
        occurrence,
        snapshot,
        beside: Object.fromEntries(parts.map(([name, { beside }]) => [name, beside])),
      };
      this.#store.keepRoom(this.room.id, state, news);
      this.#willKeep = false;
      this.#keepDelay = Math.max(keepDelay, (performance.now() - began) / shareOfTime);
    } catch (error) {
      console.error("room: state not kept", error); // the meeting goes on with a full disk
      for (const name of Object.keys(news) as ListName[]) if (news[name]) this.#told[name].takeBack(news[name]);
      this.room.after(fullDiskDelay, () => this.#keep());
    }
  }
}

const readable = <Schema extends v.GenericSchema>(schema: Schema, items: unknown[]) =>
  items.flatMap((item) => {
    const read = v.safeParse(schema, item);
    return read.success ? [read.output] : [];
  });

/** The parts of the snapshot that can be read. For any other, only its topic begins anew. */
const readableParts = (kept: Record<string, unknown>): RoomSnapshot =>
  Object.fromEntries(
    Object.entries<v.GenericSchema>(roomSnapshot).flatMap(([name, schema]) => {
      const part = v.safeParse(schema, kept[name]);
      return part.success ? [[name, part.output]] : [];
    }),
  );
