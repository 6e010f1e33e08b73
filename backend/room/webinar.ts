import { EventKind } from "../../protocol/enumerations.ts";
import { isPaidEvent } from "../../protocol/event-record.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import { webinar } from "../../protocol/room/webinar.ts";
import type { WebinarStreams } from "../media/webinar-streams.ts";
import type { Attendance } from "./attendance.ts";
import { answersAudience, broadcaster, hosts, type Member, panelists } from "./member.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

const minute = 60_000;
/** Minutes before the end at which the stage is told. */
const warnings = [5, 1];
/** Timers don't reach further than some weeks. */
const longestWait = 24 * 60 * minute;

/** What a webinar has beyond its audience: a stage that waits for its people, and an end. */
export class Webinar implements Topic {
  readonly #room: Room;
  readonly #attendance: Attendance;
  readonly #streams: WebinarStreams;
  /** The times as the host planned them. */
  #planned;
  #stopWaiting = () => {};

  constructor(room: Room, attendance: Attendance, streams: WebinarStreams) {
    this.#room = room;
    this.#attendance = attendance;
    this.#streams = streams;
    this.#planned = room.event;
    room.eventChanged.add(() => {
      this.#planned = room.event;
      this.#followTime();
    });
    room.connectionLost.add((member) => {
      if (room.members.has(member.id)) this.#tellAway(member, true);
    });
    room.returned.add((member) => this.#tellAway(member, false));
    room.roleChanged.add((member) => this.#followRole(member));
    room.arrived.add((member) => {
      if (answersAudience(member) || mayHaveLostStage(member)) this.#followRole(member); // others took the place meanwhile
    });
    room.left.add((member) => room.removed.some(({ id }) => id === member.id) && this.#endStream(member));
    room.closed.add(() => {
      for (const member of room.knownPeople) if (answersAudience(member)) this.#endStream(member);
    });
    this.#followTime();
  }

  readonly rights = {
    endWebinarEvent: hosts,
    getLiveStreamKey: (member) => this.#isWebinar && answersAudience(member),
  } satisfies Rights<typeof webinar.requests>;

  readonly changesNothing = ["getLiveStreamKey"] satisfies (keyof typeof webinar.requests)[];

  readonly requests = {
    endWebinarEvent: (me) => this.#room.end(me, "The webinar has been ended by host."),
    getLiveStreamKey: (me) => this.#streams.keyOf(this.#room.id, streamerOf(me)),
  } satisfies Handlers<typeof webinar.requests, Member>;

  restore() {
    this.#followTime(); // the event began with an earlier run
    for (const member of this.#room.knownPeople)
      if (this.#isWebinar && answersAudience(member)) this.#streams.allow(this.#room.id, streamerOf(member));
    for (const { id } of this.#room.removed) {
      const member = this.#room.knownPerson(id);
      if (member) this.#endStream(member);
    }
  }

  get #isWebinar() {
    return this.#room.mode === EventKind.Webinar;
  }

  /** Who is on the stage on one of their pages may go live. */
  #followRole(member: Member) {
    if (!this.#isWebinar) return;
    const streamer = streamerOf(member);
    if (this.#room.people.some((one) => answersAudience(one) && streamerOf(one) === streamer))
      this.#streams.allow(this.#room.id, streamer);
    else this.#endStream(member);
  }

  #endStream(member: Member) {
    this.#streams.end(this.#room.id, streamerOf(member));
  }

  /** A studio's audience waits for whoever broadcasts alone, who in turn waits for the actors. */
  #tellAway(member: Member, isAway: boolean) {
    const away = { peerId: member.id, isAway };
    if (broadcaster(member) || (this.#isWebinar && panelists(member)))
      this.#room.tellOthers(member, "presenterAway", away);
    else if (member.record.isStudioActor) this.#room.tellThose(broadcaster, "presenterAway", away);
  }

  /** A webinar that began late has its full length all the same. Pages are told of the end that holds. */
  #followTime() {
    const { startTime, endTime, plannedEnd } = this.#planned;
    if (!this.#isWebinar || !startTime || !endTime) return;
    const end = (plannedEnd ?? endTime) + Math.max(0, this.#attendance.occurrence.startTime - startTime);
    this.#room.event = { ...this.#room.event, endTime: end };
    this.#stopWaiting();
    this.#waitFor(end);
  }

  #waitFor(end: number) {
    const left = end - Date.now();
    const minutes = warnings.find((before) => left > before * minute) ?? 0;
    this.#stopWaiting = this.#room.after(Math.min(left - minutes * minute, longestWait), () => {
      const isDue = end - Date.now() <= minutes * minute;
      if (isDue && minutes === 0) this.#timeIsOver();
      else {
        if (isDue) this.#warn(minutes);
        this.#waitFor(end);
      }
    });
  }

  #warn(minutesLeft: number) {
    const message = this.#goesOn ? "The planned time is nearly over" : "The webinar ends soon for everyone";
    this.#room.tellThose(panelists, "WEBINAR_TIME_WARNING", { message, minutesLeft });
  }

  #timeIsOver() {
    if (!this.#goesOn) this.#room.end(undefined, "The webinar is over: its time was up.");
  }

  /** When it ends for everyone, whoever is there; null where people may stay. */
  get lastMoment() {
    return this.#isWebinar && !this.#goesOn ? (this.#room.event.endTime ?? null) : null;
  }

  /** Whoever paid gets the whole of it. */
  get #goesOn() {
    return isPaidEvent(this.#room.event);
  }
}

/** Some of them never were on it, and have no key to lose. */
const mayHaveLostStage = (member: Member) =>
  !answersAudience(member) && (member.markedAt > 0 || member.invitedAs.isPresenter);

const streamerOf = ({ identity: { userId, accessCode, secretHash } }: Member) =>
  userId === null ? accessCode || secretHash : `account ${String(userId)}`;
