/*
 * Changes people's roles on request, and also by itself when somebody arrives, when somebody is
 * gone or when the event's settings change. A request is gated by its entry in the rights; its
 * handler then finds the person through the room and leaves the work to a private method. These
 * methods write the role into the member's record first, then tell the person and the others, and
 * call roleChanged last, so that listeners find the new state. The trivia role moves either with
 * messages, in the passing method, or silently, when an arriving person takes it over.
 */
import * as v from "valibot";
import { DeviceKind, EventKind } from "../../protocol/enumerations.ts";
import { mayBecome } from "../../protocol/event-kinds.ts";
import { mostPresenters } from "../../protocol/room/audience.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { roles } from "../../protocol/room/roles.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import type { Attendance } from "./attendance.ts";
import { presentersOf } from "./audience.ts";
import { invitedRolesOf } from "./entrance.ts";
import type { Groups } from "./groups.ts";
import type { Hearing } from "./hearing.ts";
import { hosts, isOnePerson, type Member, onlyHost, others, personKeyOf, type Right, triviaHost } from "./member.ts";
import type { Recording } from "./recording.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

/**
 * A snapshot without this part reads as null, like one in which nobody stood in. Anything else
 * that isn't a string makes the parse throw.
 */
const kept = v.nullish(v.string(), null);

/** Trivia games can't be begun or led on a phone. */
const isOnPhone: Right = ({ record }) => record.device.flag === DeviceKind.Mobile;

/** Who hosts, presents and leads the trivia, who is put out, and which kind of event this is. */
export class Roles implements Topic {
  readonly #room: Room;
  readonly #groups: Groups;
  readonly #hearing: Hearing;
  readonly #attendance: Attendance;
  readonly #recording: Recording;
  readonly #platform: RoomPlatform;
  /** The host whose game a co-host leads on. They have it again when they are back. */
  #standsInFor: Member | null = null;

  constructor(
    room: Room,
    groups: Groups,
    hearing: Hearing,
    attendance: Attendance,
    recording: Recording,
    platform: RoomPlatform,
  ) {
    this.#room = room;
    this.#groups = groups;
    this.#hearing = hearing;
    this.#attendance = attendance;
    this.#recording = recording;
    this.#platform = platform;
    room.arrived.add((member, isNew) => {
      this.#takeTriviaHost(member);
      if (isNew) this.#tellOfReturn(member);
    });
    room.eventChanged.add(() => {
      for (const person of room.knownPeople) if (Object.values(person.invitedAs).includes(true)) this.#uninvite(person);
    });
    room.gone.add((member) => {
      if (!triviaHost(member)) return;
      const ownPage = room.people.find(({ identity }) => isOnePerson(identity, member.identity));
      // The order is the preference: another page of the same person, then the host, then whoever
      // may take the trivia. During a game the first one not on a phone wins. With the host on a
      // phone and a co-host on a laptop, the co-host gets it; if all are on phones, the first in
      // the list does.
      const heirs = [ownPage, room.people.find(onlyHost), room.people.find(this.#mayTakeTrivia)].filter((one) => !!one);
      const heir = heirs.find((one) => !room.game || !isOnPhone(one)) ?? heirs[0];
      if (!heir) return; // the role waits for one
      // Read before the role is passed, as passing clears the field. If co-host B stood in for
      // host A and now leaves to co-host C, the owner stays A, not B.
      const owner = this.#standsInFor ?? member;
      this.#passTriviaHost(member, heir);
      if (!onlyHost(heir)) this.#standsInFor = owner;
    });
  }

  readonly rights = {
    kickOutPeer: hosts,
    letInAgain: hosts,
    makeCoHost: hosts,
    removeCoHost: hosts,
    makeTriviaHost: triviaHost,
    removeTriviaHost: onlyHost,
    makePresenter: onlyHost,
    removePresenter: onlyHost,
    switchEventManage: hosts,
  } satisfies Rights<typeof roles.requests>;

  readonly requests = {
    kickOutPeer: (_me, { peerId }) => {
      const person = this.#room.anyoneButHost(peerId);
      this.#attendance.visitOf(person).isKickedOut = true;
      this.#room.remove(person, "REMOVED");
    },
    letInAgain: (_me, { peerId }) => {
      // Forgiven by id even if the room no longer knows the person, in which case there is no
      // visit to correct.
      this.#room.removed.forgive(peerId);
      const person = this.#room.knownPerson(peerId);
      if (person) this.#attendance.visitOf(person).isKickedOut = false;
    },
    makeCoHost: (_me, { peerId }) => this.#makeCoHost(this.#room.anyoneButHost(peerId)),
    removeCoHost: (_me, { peerId, recValue }) => {
      const person = this.#room.person(peerId);
      // Looks at all the person's pages, because the trivia may be led from another one than the
      // page named in the request.
      if (this.#room.pagesOf(person).some(triviaHost)) refuse("Take the trivia host's role back first.", "TRIVIA_HOST");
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
    makePresenter: (_me, { peerId }) => this.#setPresenter(this.#room.person(peerId), true),
    removePresenter: (_me, { peerId }) => {
      for (const page of this.#room.pagesOf(this.#room.person(peerId))) this.#takeOffStage(page);
    },
    switchEventManage: (me, eventType) => {
      this.#expectNoGame();
      if (!mayBecome(this.#room.event, eventType))
        refuse("This event can't be switched to this kind.", "NOT_AVAILABLE");
      this.#room.tellEverybody(others(me), "switchEventManageChanged", { eventType });
      this.#room.become(eventType, me);
      // Viewers belong to a watch party, so they stay if the event becomes one and are sent away
      // otherwise.
      if (eventType !== EventKind.WatchParty)
        for (const member of this.#room.members.values())
          if (member.isViewer) this.#room.sendAway(member, "PARTY_OVER");
    },
  } satisfies Handlers<typeof roles.requests, Member>;

  /** Keeps the id of the host whose game a co-host leads on. */
  keep(): v.InferInput<typeof kept> {
    return this.#standsInFor?.id ?? null;
  }

  restore(_snapshot: RoomSnapshot, before: unknown) {
    // Finds the person by id among those the room knows, so these have to be restored before this
    // runs. An id that isn't found counts as nobody standing in.
    this.#standsInFor = this.#room.knownPerson(v.parse(kept, before) ?? "") ?? null;
  }

  #expectNoGame() {
    if (this.#room.game) refuse("Trivia is running. Stop the game first.", "TRIVIA");
  }

  /** Tells hosts that somebody without an account may be a person whom they put out, under another name. */
  #tellOfReturn(member: Member) {
    const { id, name, identity } = member;
    // Takes the latest removal from the same network. Somebody with an email address is passed
    // over, as the network is a hint about people without an account.
    const removed = this.#room.removed.all.findLast(({ network }) => network === identity.network);
    if (!removed || identity.email) return;
    this.#room.warnHosts(`return_${id}`, `${name} came from the same network as ${removed.name}, who was removed.`);
  }

  #makeCoHost(person: Member) {
    if (hosts(person)) return;
    // The recording comes first because the message about the new role carries the recordingRole
    // that the record has by then. Taking the role away keeps the same order.
    this.#recording.beginLead(person);
    this.#setCoHost(person, true);
  }

  /** Takes the role of host from somebody on all their pages, except one that hosts the trivia. */
  #removeCoHost(person: Member, recValue: boolean) {
    for (const page of this.#room.pagesOf(person)) {
      if (!page.record.isCoHost || triviaHost(page)) continue;
      this.#recording.endLead(page, recValue);
      page.record.isBroadcastMode = false;
      this.#setCoHost(page, false, recValue);
    }
  }

  #setCoHost(person: Member, status: boolean, recValue?: boolean) {
    person.record.isCoHost = status;
    person.noteMark("isCoHost");
    const change = { status, recRole: person.record.recordingRole, ...(recValue !== undefined && { recValue }) };
    this.#room.tell(person, "setCoHostStatus", change);
    this.#room.tellOthers(person, "peerCoHostStatusChanged", { peerId: person.id, ...change });
    this.#room.roleChanged.call(person);
  }

  /** Who may take over the trivia. During a game co-hosts may, too, as nobody else could end it. */
  readonly #mayTakeTrivia: Right = (member) =>
    onlyHost(member) || (!!this.#room.game && hosts(member) && !isOnPhone(member));

  /** Makes somebody the trivia's host, if it has none, one who is gone, or themselves on another page. */
  #takeTriviaHost(member: Member) {
    // The holder may be somebody who has left, since the search covers all known people. That is
    // how the role can wait for its holder, and how a later arrival finds out whom to take it
    // from.
    const holder = this.#room.knownPeople.find(triviaHost);
    if (holder === member) return;
    const isOwn = holder && isOnePerson(holder.identity, member.identity);
    if (isOwn && holder.life === "here") {
      // With two pages open the role stays where it is, except that it moves from a phone to a
      // page that isn't on one.
      if (isOnPhone(holder) && !isOnPhone(member)) this.#passTriviaHost(holder, member);
      return;
    }
    const owner = this.#standsInFor;
    const isOwner = owner && (owner === member || isOnePerson(owner.identity, member.identity));
    const canLead = hosts(member) && !(this.#room.game && isOnPhone(member));
    if (holder && !isOwn && isOwner && canLead) {
      this.#passTriviaHost(holder, member);
      return;
    }
    // What remains is a person returning to their own role, or somebody entitled to a role that
    // has no holder or whose holder is gone.
    if (!isOwn && !(this.#mayTakeTrivia(member) && (!holder || holder.life === "gone"))) return;
    member.record.isTriviaHost = true;
    if (!holder) return;
    // A host takes the role for good. A co-host stands in: for the earlier owner if there is one,
    // otherwise for the holder who is gone. So if B and later C take over from host A, both stand
    // in for A.
    if (!isOwn) this.#standsInFor = onlyHost(member) ? null : (owner ?? holder);
    // Read before the next line clears it, so that the broadcast can go on with the new leader.
    const { isBroadcastMode } = holder.record;
    holder.record.isTriviaHost = holder.record.isBroadcastMode = false;
    if (isBroadcastMode) this.#hearing.announce(member, true);
  }

  /** Makes somebody else the trivia's host, and with it a host of the event. */
  #handOver(from: Member, to: Member) {
    if (from === to) return;
    this.#passTriviaHost(from, to);
    // Has to follow the passing, because pages that still host the trivia are skipped when the
    // co-host role is taken. Between two pages of one person the role is kept.
    if (!isOnePerson(from.identity, to.identity)) this.#removeCoHost(from, false);
  }

  #passTriviaHost(from: Member, to: Member) {
    this.#standsInFor = null;
    this.#makeCoHost(to);
    from.record.isTriviaHost = false;
    if (this.#room.game) this.#hearing.announce(from, false); // it belonged to the game
    to.record.isTriviaHost = true;
    this.#room.tell(from, "setTriviaHostStatus", { peerId: from.id, status: false });
    this.#room.tell(to, "setTriviaHostStatus", { peerId: from.id, status: true });
    this.#room.tellOthers(to, "peerTriviaHostStatusChanged", { peerId: to.id, triviahostId: from.id, status: true });
    // Called once both records are final, so no listener finds two trivia hosts or none.
    for (const person of [from, to]) this.#room.roleChanged.call(person);
  }

  /** Takes the roles of people whom the event doesn't list any more. Invited anew, they get them again. */
  #uninvite(person: Member) {
    const { event } = this.#room;
    const { accessCode, provedEmail } = person.identity;
    const attendee = accessCode
      ? this.#platform.attendeeByAccessCode(event.eventNumber ?? "", accessCode, person.identity)
      : null;
    const now = invitedRolesOf(event, { isHost: person.record.isHost, provedEmail }, attendee);
    const was = person.invitedAs;
    // A role stays if it was given by invitation and is still listed; this step adds none. With an
    // actor struck off and the same person newly listed as a player, isActor becomes false and
    // isPlayer stays false. It is set before the cast is updated, which reads it.
    person.invitedAs = {
      isPresenter: was.isPresenter && now.isPresenter,
      isBroadcaster: was.isBroadcaster && now.isBroadcaster,
      isActor: was.isActor && now.isActor,
      isPlayer: was.isPlayer && now.isPlayer,
    };
    // Compares with the earlier invitation, so somebody whom the host put on stage without one
    // stays there.
    if (was.isPresenter && !now.isPresenter) this.#takeOffStage(person);
    if ((was.isBroadcaster && !now.isBroadcaster) || (was.isActor && !now.isActor)) this.#takeOutOfCast(person);
  }

  #takeOutOfCast(person: Member) {
    const { record, invitedAs } = person;
    // `&&=` can clear the mark but not set it, so a person who had no such role doesn't gain one
    // here.
    record.isCricketStudioBroadcaster &&= invitedAs.isBroadcaster;
    record.isStudioActor &&= invitedAs.isActor;
    person.noteMark("isCricketStudioBroadcaster");
    person.noteMark("isStudioActor");
    if (!this.#room.members.has(person.id)) return;
    const isInCast = record.isCricketStudioBroadcaster || record.isStudioActor;
    if (!isInCast && this.#room.mode === EventKind.Studio) this.#groups.bring(person, false);
    this.#room.roleChanged.call(person);
    // No message says this to others: so they are told that the person left and came, and the page loads the room anew.
    this.#room.tellOthers(person, "peerClosed", { peerId: person.id });
    this.#room.tellOthers(person, "newPeer", record);
    this.#room.tell(person, "letIn");
  }

  #takeOffStage(person: Member) {
    // For somebody who isn't in the room, the record changes without messages or a move between
    // groups.
    if (this.#room.members.has(person.id)) this.#setPresenter(person, false);
    else if (person.record.isWebinarPresenter) {
      person.record.isWebinarPresenter = false;
      person.noteMark("isWebinarPresenter");
      this.#room.roleChanged.call(person);
    }
  }

  #setPresenter(person: Member, status: boolean) {
    if (person.record.isWebinarPresenter === status) return;
    const presenters = presentersOf(this.#room);
    // Seats are counted by person, not by page. On a full stage a presenter's second page still
    // gets in, while a new person is refused before anything is changed.
    if (status && presenters.size >= mostPresenters && !presenters.has(personKeyOf(person)))
      refuse("The stage is full. Make a presenter an attendee first.", "STAGE_FULL");
    person.record.isWebinarPresenter = status;
    person.noteMark("isWebinarPresenter");
    this.#groups.bring(person, status);
    this.#room.tell(person, "setPresentertStatus", { status });
    this.#room.tellOthers(person, "peerPresenterStatusChanged", { peerId: person.id, status });
    this.#room.roleChanged.call(person);
  }
}
