/*
 * Carries out what hosts do to people: muting, hiding video, banning from chat, removing, and
 * giving or taking the roles of co-host, trivia host and presenter. A request needs the right of
 * the same name in `rights`; its handler then changes records and tells those concerned. Listeners
 * added in the constructor keep marks and roles in step when people arrive or go, or when the
 * invite list changes. Marks on one person live on the record, while the rules for the whole room
 * live in `#state`, which goes out with the snapshot and is read back by `restore`.
 */
import * as v from "valibot";
import { DeviceKind, EventKind, isOn, RecordAccessRole } from "../../protocol/enumerations.ts";
import { eventKinds } from "../../protocol/event-kinds.ts";
import { addressesOf } from "../../protocol/event-record.ts";
import { mostPresenters } from "../../protocol/room/audience.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import { moderation } from "../../protocol/room/moderation.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import type { Attendance } from "./attendance.ts";
import { presentersOf } from "./audience.ts";
import type { Groups } from "./groups.ts";
import { expectTakesPart, host, hosts, isOnePerson, type Member, others, outsideToo, triviaHost } from "./member.ts";
import type { Producers } from "./producers.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import { restored, type Rights, type Topic } from "./topic.ts";

/** What a host can take from a person: the mark on the record, and the words of both sides. */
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

/** What a host can take from all at once. */
const restrictionsOfAll = {
  mute: { state: "isMutedAll", on: "muteAll", off: "allowToUnmuteAll" },
  video: { state: "isAllVideoDisabled", on: "disableAllVideo", off: "allowToEnableAllVideo" },
} as const;

const recordingRoles = v.record(v.string(), v.enum(RecordAccessRole));

/** What hosts do with the people of the room. */
export class Moderation implements Topic {
  readonly #room: Room;
  readonly #groups: Groups;
  readonly #producers: Producers;
  readonly #attendance: Attendance;
  /** What co-hosts might record before they were co-hosts. */
  #earlierRecordingRoles: v.InferOutput<typeof recordingRoles> = {};
  /**
   * The rule for the room as a whole, which newcomers get. Letting one person speak leaves it as
   * it is: after `muteAllPeers` and then `allowToUnmutePeer` for Bo, Bo's mark is off,
   * `isMutedAll` is still true, and the next new guest arrives muted.
   */
  #state = {
    isMutedAll: false,
    isAllVideoDisabled: false,
  };

  constructor(room: Room, groups: Groups, producers: Producers, attendance: Attendance) {
    this.#room = room;
    this.#groups = groups;
    this.#producers = producers;
    this.#attendance = attendance;
    this.#state.isMutedAll = isOn(room.event.muteAll);
    this.#state.isAllVideoDisabled = isOn(room.event.disableAllVideo);
    room.arrived.add((member, isNew) => {
      this.#takeTriviaHost(member);
      if (!isNew || hosts(member)) return;
      const { record } = member;
      // `||=` can add a mark but not lift one: a guest who arrives with `isMutedByHost` true stays
      // muted though `isMutedAll` is false.
      record.isMutedByHost ||= this.#state.isMutedAll;
      record.isVideoDisabledByHost ||= this.#state.isAllVideoDisabled;
    });
    room.arrived.add((member, isNew) => {
      if (isNew) this.#tellOfReturn(member);
    });
    // Compares the lists before and after: from [a, b] to [b, c], `takenOff` is [a], and c needs
    // nothing here. `knownPeople` is searched rather than `members`, so that somebody who is away
    // loses the stage too.
    room.eventChanged.add((before) => {
      const listed = addressesOf(room.event.presenterInviteList);
      const takenOff = addressesOf(before.presenterInviteList).filter((address) => !listed.includes(address));
      for (const person of takenOff.length ? room.knownPeople : [])
        if (person.invitedAs.isPresenter && takenOff.includes(person.identity.email)) this.#uninvite(person);
    });
    // Another page of the same person comes before a host as heir. With neither, the mark stays on
    // the record of the one who left, where `#takeTriviaHost` can find it when somebody arrives.
    room.gone.add((member) => {
      if (!triviaHost(member)) return;
      const ownPage = room.people.find(({ identity }) => isOnePerson(identity, member.identity));
      const heir = ownPage ?? room.people.find(host);
      if (heir) this.#passTriviaHost(member, heir); // else the role waits for one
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
    kickOutPeer: hosts,
    setMutedByHostMode: outsideToo,
    setVideoDisabledByHostMode: outsideToo,
    makeCoHost: hosts,
    removeCoHost: hosts,
    makeTriviaHost: triviaHost,
    removeTriviaHost: host,
    makePresenter: host,
    removePresenter: host,
    switchEventManage: hosts,
  } satisfies Rights<typeof moderation.requests>;

  readonly requests = {
    muteAllPeers: (me) => this.#restrictAll(me, "mute", true),
    allowToUnmuteAll: (me) => this.#restrictAll(me, "mute", false),
    disableAllVideo: (me) => this.#restrictAll(me, "video", true),
    allowToEnableAllVideo: (me) => this.#restrictAll(me, "video", false),
    mutePeer: (_me, { peerId }) => this.#restrictOne(peerId, "mute", true),
    allowToUnmutePeer: (_me, { peerId }) => this.#restrictOne(peerId, "mute", false),
    disablePeerVideo: (_me, { peerId }) => this.#restrictOne(peerId, "video", true),
    allowToEnablePeerVideo: (_me, { peerId }) => this.#restrictOne(peerId, "video", false),
    banPeerFromChat: (_me, { peerId }) => this.#restrictOne(peerId, "chat", true),
    unbanPeerFromChat: (_me, { peerId }) => this.#restrictOne(peerId, "chat", false),
    kickOutPeer: (_me, { peerId }) => {
      const person = this.#guest(peerId);
      this.#attendance.visitOf(person).isKickedOut = true;
      this.#room.remove(person, "You were removed from this event by the host.");
    },
    setMutedByHostMode: (me, { mode }) => this.#restrictMyself(me, "mute", mode),
    setVideoDisabledByHostMode: (me, { mode }) => this.#restrictMyself(me, "video", mode),
    makeCoHost: (_me, { peerId }) => this.#makeCoHost(this.#guest(peerId)),
    removeCoHost: (_me, { peerId, recValue }) => {
      const person = this.#room.person(peerId);
      // `#passTriviaHost` sees to it that a trivia host is a host of the event too. Taking the
      // co-host role first would leave somebody who hosts the game but not the event.
      if (triviaHost(person)) refuse("Take the trivia host's role back first.", "TRIVIA_HOST");
      this.#removeCoHost(person, recValue);
    },
    makeTriviaHost: (me, { peerId }) => {
      this.#expectNoGame();
      this.#handOver(me, this.#room.person(peerId));
    },
    removeTriviaHost: (me, { peerId }) => {
      this.#expectNoGame();
      const holder = this.#room.person(peerId);
      if (triviaHost(holder)) this.#handOver(holder, me);
    },
    makePresenter: (_me, { peerId }) => this.#setPresenter(peerId, true),
    removePresenter: (_me, { peerId }) => this.#setPresenter(peerId, false),
    switchEventManage: (me, eventType) => {
      this.#expectNoGame();
      if (!eventKinds[this.#room.mode].becomes.includes(eventType))
        refuse("This event can't be switched to this kind.", "NOT_AVAILABLE");
      // The mode changes before anybody is told or sent away, and the groups follow last. Viewers
      // have their place in a watch party, so a switch to another kind sends them out.
      this.#room.mode = eventType;
      this.#room.tellEverybody(others(me), "switchEventManageChanged", { eventType });
      if (eventType !== EventKind.WatchParty)
        for (const member of this.#room.members.values())
          if (member.isViewer) this.#room.sendAway(member, "The watch party is over. Join the event to go on.");
      this.#groups.followMode(me);
    },
  } satisfies Handlers<typeof moderation.requests, Member>;

  snapshot(): RoomSnapshot {
    return { ...this.#state };
  }

  /**
   * Hands out the object itself, not a copy: later calls of `#makeCoHost` go on writing to it.
   * `restore` takes it as its second argument and throws if a value isn't a `RecordAccessRole`.
   */
  keep() {
    return this.#earlierRecordingRoles;
  }

  restore(snapshot: RoomSnapshot, earlierRecordingRoles: unknown) {
    this.#state = restored(this.#state, snapshot);
    this.#earlierRecordingRoles = v.parse(recordingRoles, earlierRecordingRoles);
  }

  /**
   * Guards what people ask for. When the trivia host leaves, the role passes to an heir even
   * during a game, since that path doesn't come through here.
   */
  #expectNoGame() {
    if (this.#room.game) refuse("Trivia is running. Stop the game first.", "TRIVIA");
  }

  /** Who has no account can come again under another name: hosts learn who it may be. */
  #tellOfReturn(member: Member) {
    const { id, name, identity } = member;
    // The latest removal from this address counts. An address can be shared, so this warns the
    // hosts and keeps nobody out; whoever has an email on their identity is passed over.
    const removed = this.#room.removed.findLast(({ address }) => address === identity.address);
    if (!removed || identity.email) return;
    this.#room.tellThose(hosts, "simpleGroupNotification", {
      notificationID: `return_${id}`,
      message: `${name} came from the same network as ${removed.name}, who was removed.`,
      color: "orange",
    });
  }

  /** Nobody takes the event from its host. */
  #guest(peerId: string) {
    const person = this.#room.person(peerId);
    return host(person) ? refuse("This is the host of the event.", "NOT_ALLOWED") : person;
  }

  /**
   * Sets the room's rule first, then goes through the people it knows. Hosts are spared when a
   * restriction begins, but not when it ends, so somebody who was muted and then became a co-host
   * is freed too. Ending it also lifts marks set one by one: after `mutePeer` for Bo,
   * `allowToUnmuteAll` clears Bo's mark.
   */
  #restrictAll(me: Member, restriction: keyof typeof restrictionsOfAll, mode: boolean) {
    const { state, on, off } = restrictionsOfAll[restriction];
    this.#state[state] = mode;
    for (const member of this.#room.knownPeople) {
      if (mode && hosts(member)) continue;
      if (member.record[restrictions[restriction].flag] !== mode) this.#restrict(member, restriction, mode);
    }
    this.#room.tellThose(others(me), mode ? on : off);
  }

  /**
   * Unlike `#restrictAll`, this repeats the messages even if the mark stands already, and it sets
   * `markedAt`, which `#restrictAll` and `#restrictMyself` leave alone.
   */
  #restrictOne(peerId: string, restriction: Restriction, mode: boolean) {
    const person = this.#guest(peerId);
    person.markedAt = Date.now();
    this.#restrict(person, restriction, mode);
    this.#tellRestriction(person, restriction, mode);
  }

  #restrict(member: Member, restriction: Restriction, mode: boolean) {
    const { on, off } = restrictions[restriction];
    this.#mark(member, restriction, mode);
    if (!member.isViewer) this.#room.tell(member, mode ? on : off);
  }

  /** Who is shown as muted isn't heard. */
  #mark(member: Member, restriction: Restriction, mode: boolean) {
    // Putting the mark on also stops sound or picture at the producers. Lifting it changes the
    // flag alone, so neither comes back from here. For chat the flag is all that is set.
    member.record[restrictions[restriction].flag] = mode;
    if (mode && restriction === "mute") this.#producers.silence(member);
    if (mode && restriction === "video") this.#producers.hide(member);
  }

  /** A page that joins with everyone muted says so of itself. Only a host takes it back. */
  #restrictMyself(me: Member, restriction: Restriction, mode: boolean) {
    expectTakesPart(me);
    if (!mode) refuse("Only the host can do this.", "NOT_ALLOWED");
    if (me.record[restrictions[restriction].flag]) return;
    this.#mark(me, restriction, true);
    this.#tellRestriction(me, restriction, true);
  }

  #tellRestriction(member: Member, restriction: Restriction, mode: boolean) {
    this.#room.tellOthers(member, restrictions[restriction].told, { peerID: member.id, mode, name: member.name });
  }

  #makeCoHost(person: Member) {
    if (hosts(person)) return;
    // Saved before the next line overwrites it. The early return matters here: saving again for
    // somebody who is already a co-host would store `Access` as the earlier role, and the real one
    // would be lost.
    this.#earlierRecordingRoles[person.id] = person.record.recordingRole;
    person.record.recordingRole = RecordAccessRole.Access;
    this.#setCoHost(person, true);
  }

  #removeCoHost(person: Member, recValue: boolean) {
    const { id, record } = person;
    if (!record.isCoHost) return;
    // A recording goes on, unless the host wants it to end too.
    const earlier = record.isRecording ? RecordAccessRole.Access : this.#earlierRecordingRoles[id];
    // `recValue` wins, then a running recording, then the saved role, then `Initial`. With
    // `Initial` saved, no recording and `recValue` false, the role goes from `Access` back to
    // `Initial`; with `recValue` true it becomes `Remove`, recording or not.
    record.recordingRole = recValue ? RecordAccessRole.Remove : (earlier ?? RecordAccessRole.Initial);
    record.isBroadcastMode = false;
    this.#setCoHost(person, false, recValue);
  }

  #setCoHost(person: Member, status: boolean, recValue?: boolean) {
    person.record.isCoHost = status;
    person.markedAt = Date.now();
    const change = { status, recRole: person.record.recordingRole, ...(recValue !== undefined && { recValue }) };
    this.#room.tell(person, "setCoHostStatus", change);
    this.#room.tellOthers(person, "peerCoHostStatusChanged", { peerId: person.id, ...change });
    this.#room.roleChanged.call(person);
  }

  /** Of nobody, of a host who is gone, or the own one from another page, with the voice that goes to all groups. */
  #takeTriviaHost(member: Member) {
    const holder = this.#room.knownPeople.find(triviaHost);
    if (holder === member) return;
    const isOwn = holder && isOnePerson(holder.identity, member.identity);
    if (isOwn && holder.life === "here") {
      const isOnPhone = holder.record.device.flag === DeviceKind.Mobile; // no game can be begun there
      if (isOnPhone && !this.#room.game) this.#passTriviaHost(holder, member);
      return;
    }
    // Left here are three cases: no holder, somebody else's role, or the member's own from a page
    // that isn't here. The own one is taken over; otherwise the member must be a host and the
    // holder missing or gone. While another person is merely away, the role stays theirs.
    if (!isOwn && !(host(member) && (!holder || holder.life === "gone"))) return;
    member.record.isTriviaHost = true;
    if (!holder) return;
    member.record.isBroadcastMode = holder.record.isBroadcastMode;
    holder.record.isTriviaHost = holder.record.isBroadcastMode = false;
  }

  /** Trivia and the event: who hosts the one is a host of the other. */
  #handOver(from: Member, to: Member) {
    // Without this, a trivia host who names themselves would lose the co-host role in the last
    // step. For somebody else the role passes first, and `#removeCoHost` then does nothing if
    // `from` has no `isCoHost` mark.
    if (from === to) return;
    this.#passTriviaHost(from, to);
    this.#removeCoHost(from, false);
  }

  #passTriviaHost(from: Member, to: Member) {
    // The co-host role comes first, so that nobody holds the trivia role without being a host of
    // the event. `from` keeps theirs here; taking it away is `#handOver`'s part.
    this.#makeCoHost(to);
    from.record.isTriviaHost = false;
    to.record.isTriviaHost = true;
    this.#room.tell(from, "setTriviaHostStatus", { peerId: from.id, status: false });
    this.#room.tell(to, "setTriviaHostStatus", { peerId: from.id, status: true });
    this.#room.tellOthers(to, "peerTriviaHostStatusChanged", { peerId: to.id, triviahostId: from.id, status: true });
    for (const person of [from, to]) this.#room.roleChanged.call(person);
  }

  /** Off the stage, also while they are away. Invited anew, they come back onto it. */
  #uninvite(person: Member) {
    person.invitedAs = { ...person.invitedAs, isPresenter: false };
    // `#setPresenter` brings people to their group and sends messages, which is for somebody in
    // the room. For one who is away the record alone changes.
    if (this.#room.members.has(person.id)) this.#setPresenter(person.id, false);
    else if (person.record.isWebinarPresenter) {
      person.record.isWebinarPresenter = false;
      person.markedAt = Date.now();
      this.#room.roleChanged.call(person);
    }
  }

  #setPresenter(peerId: string, status: boolean) {
    const person = this.#room.person(peerId);
    if (person.record.isWebinarPresenter === status) return;
    // Checked after the return above, so that naming somebody who is on the stage already isn't
    // refused when it is full. The count doesn't include the newcomer: at `mostPresenters` minus
    // one there is room for one more, at `mostPresenters` for none.
    if (status && presentersOf(this.#room).length >= mostPresenters)
      refuse("The stage is full. Make a presenter an attendee first.", "STAGE_FULL");
    person.record.isWebinarPresenter = status;
    person.markedAt = Date.now();
    this.#groups.bring(person, status);
    this.#room.tell(person, "setPresentertStatus", { status });
    this.#room.tellOthers(person, "peerPresenterStatusChanged", { peerId, status });
    this.#room.roleChanged.call(person);
  }
}
