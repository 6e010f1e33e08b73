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
const sentMarks = ["isProducingAudio", "isProducingVideo", "isSharingScreen", "isProducingPresentationVideo"] as const;
/** Minutes before the end at which people on the stage are told. */
const warnings = [5, 1];
/** The longest timer, as they don't reach further than some weeks. */
const longestWait = 24 * 60 * minute;

/** What a webinar has beyond its audience: a stage that waits for its people, and an end. */
export class Webinar implements Topic {
  readonly #room: Room;
  readonly #attendance: Attendance;
  readonly #streams: WebinarStreams;
  /** The event's times as its host planned them. */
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
      if (answersAudience(member) || mayHaveLostStage(member)) this.#followRole(member); // others may have it now
    });
    room.left.add((member) => room.removed.all.some(({ id }) => id === member.id) && this.#endStream(member));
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
    this.#followTime(); // the event may have begun before a restart
    for (const member of this.#room.knownPeople)
      if (this.#isWebinar && answersAudience(member)) this.#streams.allow(this.#room.id, streamerOf(member));
    for (const { id } of this.#room.removed.all) {
      const member = this.#room.knownPerson(id);
      if (member) this.#endStream(member);
    }
  }

  get #isWebinar() {
    return this.#room.mode === EventKind.Webinar;
  }

  /** Lets somebody go live while they are on the stage on any page, and ends it after that. */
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

  /** Tells who is away, or back: a studio's audience of its broadcaster, the broadcaster of the actors. */
  #tellAway(member: Member, isAway: boolean) {
    const away = { peerId: member.id, isAway };
    const isMissed = !isAway || !this.#isSecondPage(member); // a page that comes back sends nothing yet
    if (broadcaster(member) || (this.#isWebinar && panelists(member) && isMissed))
      this.#room.tellOthers(member, "presenterAway", away);
    else if (member.record.isStudioActor) this.#room.tellThose(broadcaster, "presenterAway", away);
  }

  /** Whether another page of the same person sends all that this one does, so that nobody misses it. */
  #isSecondPage(member: Member) {
    const { members } = this.#room;
    const isOther = (page: Member) => page !== member && page.socket !== null && members.has(page.id);
    const sendsAll = ({ record }: Member) => sentMarks.every((mark) => record[mark] || !member.record[mark]);
    return this.#room.pagesOf(member).some((page) => isOther(page) && sendsAll(page));
  }

  /** Follows the event's times. A webinar that began late still has its full length, and pages are told of its end. */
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

  /** Whether people may stay after the end. Whoever paid gets the whole of it. */
  get #goesOn() {
    return isPaidEvent(this.#room.event);
  }
}

/** Whether somebody may have a key to lose. Some of these people never were on the stage. */
const mayHaveLostStage = (member: Member) =>
  !answersAudience(member) && (member.markedAt.isWebinarPresenter !== undefined || member.invitedAs.isPresenter);

const streamerOf = ({ identity: { userId, accessCode, secretHash } }: Member) =>
  userId === null ? accessCode || secretHash : `account ${String(userId)}`;
