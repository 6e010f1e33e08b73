import { type EventKind, isOn } from "../../protocol/enumerations.ts";
import { floor } from "../../protocol/room/floor.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { floorOf, hasFloor } from "../../protocol/room/rules.ts";
import type { Hearing } from "./hearing.ts";
import { expectTakesPart, hosts, type Member, others, outsideToo } from "./member.ts";
import type { Producers } from "./producers.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import { restored, type Rights, type Topic } from "./topic.ts";

/** What a host can take from one person: the flag on their record, and how they and the others are told. */
const restrictions = {
  mute: { flag: "isMutedByHost", on: "mutePeer", off: "allowToUnmutePeer", told: "peerMutedByHostModeChanged" },
  video: {
    flag: "isVideoDisabledByHost",
    on: "disablePeerVideo",
    off: "allowToEnablePeerVideo",
    told: "peerVideoDisabledByHostModeChanged",
  },
  chat: {
    flag: "isChatBannedByHost",
    on: "banPeerFromChat",
    off: "unbanPeerFromChat",
    told: "peerChatBannedByHostModeChanged",
  },
} as const;
type Restriction = keyof typeof restrictions;

/** What a host can take from all at once. People who have the floor keep it. */
const restrictionsOfAll = {
  mute: { state: "isMutedAll", byName: "isMuted", sends: "sound", on: "muteAll", off: "allowToUnmuteAll" },
  video: {
    state: "isAllVideoDisabled",
    byName: "isVideoDisabled",
    sends: "video",
    on: "disableAllVideo",
    off: "allowToEnableAllVideo",
  },
} as const;
type RestrictionOfAll = keyof typeof restrictionsOfAll;
const ofAll = Object.keys(restrictionsOfAll) as RestrictionOfAll[];

/**
 * Who may speak, show themselves and write to all. For sound and video that follows from what a host did to this person
 * by name, else from what holds for all and who has the floor.
 */
export class Floor implements Topic {
  readonly #room: Room;
  readonly #hearing: Hearing;
  readonly #producers: Producers;
  #state = {
    isMutedAll: false,
    isAllVideoDisabled: false,
  };
  /** While no host is left who could switch them off, the switches hold for nobody. */
  #rests = false;
  /** Why each person who is here has the floor. */
  readonly #floors = new Map<Member, ReturnType<typeof floorOf>>();
  /** The kind of event in which they had it. */
  #mode: EventKind;

  constructor(room: Room, hearing: Hearing, producers: Producers) {
    this.#room = room;
    this.#hearing = hearing;
    this.#producers = producers;
    this.#mode = room.mode;
    this.#state.isMutedAll = isOn(room.event.muteAll);
    this.#state.isAllVideoDisabled = isOn(room.event.disableAllVideo);
    hearing.changed.add(() => this.#follow());
    room.arrived.add((member) => {
      if (hosts(member)) this.#followLeaders();
      this.#floors.set(member, floorOf(member.record, hearing.sound));
      for (const restriction of ofAll) this.#mark(member, restriction, this.#isTaken(member, restriction));
    });
    room.left.add((member) => this.#floors.delete(member));
    room.gone.add((member) => {
      if (hosts(member)) this.#followLeaders();
    });
  }

  readonly rights = {
    muteAllPeers: hosts,
    allowToUnmuteAll: hosts,
    disableAllVideo: hosts,
    allowToEnableAllVideo: hosts,
    mutePeer: hosts,
    allowToUnmutePeer: hosts,
    disablePeerVideo: hosts,
    allowToEnablePeerVideo: hosts,
    banPeerFromChat: hosts,
    unbanPeerFromChat: hosts,
    setMutedByHostMode: outsideToo,
    setVideoDisabledByHostMode: outsideToo,
  } satisfies Rights<typeof floor.requests>;

  readonly requests = {
    muteAllPeers: (me) => this.#restrictAll(me, "mute", true),
    allowToUnmuteAll: (me) => this.#restrictAll(me, "mute", false),
    disableAllVideo: (me) => this.#restrictAll(me, "video", true),
    allowToEnableAllVideo: (me) => this.#restrictAll(me, "video", false),
    mutePeer: (_me, { peerId }) => this.#restrictOne(peerId, "mute", true),
    allowToUnmutePeer: (_me, { peerId }) => this.#restrictOne(peerId, "mute", false),
    disablePeerVideo: (_me, { peerId }) => this.#restrictOne(peerId, "video", true),
    allowToEnablePeerVideo: (_me, { peerId }) => this.#restrictOne(peerId, "video", false),
    banPeerFromChat: (_me, { peerId }) => this.#ban(peerId, true),
    unbanPeerFromChat: (_me, { peerId }) => this.#ban(peerId, false),
    setMutedByHostMode: (me, { mode }) => this.#restrictMyself(me, "mute", mode),
    setVideoDisabledByHostMode: (me, { mode }) => this.#restrictMyself(me, "video", mode),
  } satisfies Handlers<typeof floor.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    return me && this.#rests ? { isMutedAll: false, isAllVideoDisabled: false } : { ...this.#state };
  }

  restore(snapshot: RoomSnapshot) {
    this.#state = restored(this.#state, snapshot);
    this.#mode = this.#room.mode;
    this.#rests = this.#hasNoLeader;
    for (const member of this.#room.members.values()) {
      this.#floors.set(member, floorOf(member.record, this.#hearing.sound));
      for (const restriction of ofAll) {
        const { state, byName } = restrictionsOfAll[restriction];
        const isMarked = member.record[restrictions[restriction].flag] && !this.#state[state];
        if (isMarked) member.byName = { ...member.byName, [byName]: true }; // earlier versions kept only the flag
      }
    }
  }

  /** Whether hosts have come and all are gone. Before the first one comes, what the event was saved with holds. */
  get #hasNoLeader() {
    const leaders = this.#room.knownPeople.filter((member) => member.hasBeenIn && hosts(member));
    return leaders.length > 0 && leaders.every(({ life }) => life === "gone");
  }

  #isTaken(member: Member, restriction: RestrictionOfAll) {
    const { state, byName, sends } = restrictionsOfAll[restriction];
    const holds = this.#state[state] && !this.#rests;
    return member.byName[byName] ?? (holds && !hasFloor(this.#floors.get(member) ?? [], sends));
  }

  /** Gives and takes what follows from having the floor, for those who got or lost it. */
  #follow() {
    const { sound } = this.#hearing;
    const isNewKind = sound.mode !== this.#mode;
    this.#mode = sound.mode;
    for (const [member, before] of this.#floors) {
      const now = floorOf(member.record, sound);
      this.#floors.set(member, now);
      // A studio's cast, and who is back after a break, are on the stage by themselves: nobody has given them the floor.
      const isByItself = isNewKind || before.includes("cast");
      const given = now.filter((by) => !before.includes(by) && !(by === "stage" && isByItself));
      for (const restriction of ofAll) {
        if (hasFloor(given, restrictionsOfAll[restriction].sends)) this.#noteByName(member, restriction, null);
        const mode = this.#isTaken(member, restriction);
        if (this.#bring(member, restriction, mode)) this.#tellRestriction(member, restriction, mode);
      }
    }
  }

  /** Tells pages that the last host is gone or one is back, as if a host had pressed the switches. */
  #followLeaders() {
    if (this.#rests === this.#hasNoLeader) return;
    this.#rests = !this.#rests;
    for (const restriction of ofAll) {
      const { state, byName, on, off } = restrictionsOfAll[restriction];
      if (!this.#state[state]) continue;
      this.#room.tellAll(this.#rests ? off : on);
      for (const member of this.#floors.keys()) {
        const mode = this.#isTaken(member, restriction);
        this.#bring(member, restriction, mode);
        if (member.byName[byName] !== null) this.#tellRestriction(member, restriction, mode); // for them nothing has changed
      }
    }
    if (this.#rests) this.#hearing.endListening();
  }

  #restrictAll(me: Member, restriction: RestrictionOfAll, mode: boolean) {
    const { state, byName, on, off } = restrictionsOfAll[restriction];
    this.#state[state] = mode;
    for (const member of this.#room.knownPeople) member.byName = { ...member.byName, [byName]: null };
    for (const member of this.#floors.keys()) this.#bring(member, restriction, this.#isTaken(member, restriction));
    this.#room.tellThose(others(me), mode ? on : off);
  }

  #restrictOne(peerId: string, restriction: RestrictionOfAll, mode: boolean) {
    const person = this.#room.anyoneButHost(peerId); // often only one of their devices echoes
    this.#noteByName(person, restriction, mode);
    this.#restrict(person, restriction, mode);
    this.#tellRestriction(person, restriction, mode, true);
  }

  /** Lets somebody write to all or not, on all their devices. */
  #ban(peerId: string, mode: boolean) {
    const person = this.#room.anyoneButHost(peerId);
    person.noteMark("isChatBannedByHost");
    for (const page of this.#room.allPagesOf(person)) {
      this.#restrict(page, "chat", mode);
      this.#tellRestriction(page, "chat", mode, true);
    }
  }

  #noteByName(member: Member, restriction: RestrictionOfAll, mode: boolean | null) {
    member.byName = { ...member.byName, [restrictionsOfAll[restriction].byName]: mode };
    member.noteMark("byName");
  }

  /** Changes a restriction. False when it was so already. */
  #bring(member: Member, restriction: RestrictionOfAll, mode: boolean) {
    if (member.record[restrictions[restriction].flag] === mode) return false;
    this.#restrict(member, restriction, mode);
    return true;
  }

  #restrict(member: Member, restriction: Restriction, mode: boolean) {
    const { on, off } = restrictions[restriction];
    this.#mark(member, restriction, mode);
    if (!member.isViewer) this.#room.tell(member, mode ? on : off);
  }

  /** Sets the flag. Whoever is shown as muted isn't heard, either. */
  #mark(member: Member, restriction: Restriction, mode: boolean) {
    member.record[restrictions[restriction].flag] = mode;
    if (mode && restriction === "mute") this.#producers.silence(member);
    if (mode && restriction === "video") this.#producers.hide(member);
  }

  /** Restricts a page by its own wish, as when it joins while everyone is muted. Only a host takes it back. */
  #restrictMyself(me: Member, restriction: RestrictionOfAll, mode: boolean) {
    expectTakesPart(me);
    if (!mode) refuse("Only hosts can do this.", "NOT_ALLOWED");
    if (me.record[restrictions[restriction].flag]) return;
    me.byName = { ...me.byName, [restrictionsOfAll[restriction].byName]: true }; // without `noteMark`: no host has said it
    this.#mark(me, restriction, true);
    this.#tellRestriction(me, restriction, true, true);
  }

  #tellRestriction(member: Member, restriction: Restriction, mode: boolean, isByName = false) {
    if (member.isViewer) return; // nobody sees them
    const { told } = restrictions[restriction];
    this.#room.tellOthers(member, told, { peerID: member.id, mode, name: member.name, isByName });
  }
}
