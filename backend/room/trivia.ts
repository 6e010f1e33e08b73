import * as v from "valibot";
import { EventKind, isOn, TriviaRole } from "../../protocol/enumerations.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import type { trivia } from "../../protocol/room/trivia.ts";
import type { Attendance } from "./attendance.ts";
import type { CampusTrivia } from "./campus-trivia.ts";
import type { GroupSwitches } from "./group-switches.ts";
import type { Groups } from "./groups.ts";
import type { Hearing } from "./hearing.ts";
import type { Framing, HostedTrivia } from "./hosted-trivia.ts";
import { hosts, inside, type Member, personKeyOf, type Right, triviaHost } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";
import { playersIn, type TriviaKind } from "./trivia-kind.ts";

type FramingRequests = Pick<typeof trivia.requests, Framing>;

const kept = v.object({
  running: v.nullish(v.picklist(["hosted", "campus"]), null),
  parted: v.optional(v.record(v.string(), v.string()), {}),
  hadNoGroups: v.optional(v.boolean()),
  /** Earlier versions kept whose page had switched groups on, and `parted` by the ids of pages. */
  groupsSwitchedOnBy: v.optional(v.nullable(v.string())),
});

/** Where trivia games of both kinds begin and end, who plays in them, and what they forbid elsewhere in the room. */
export class Trivia implements Topic {
  readonly #room: Room;
  readonly #groups: Groups;
  readonly #groupSwitches: GroupSwitches;
  readonly #hosted: TriviaKind;
  readonly #campus: TriviaKind;
  readonly #isPlayer: Right;
  readonly #hearing: Hearing;
  readonly #attendance: Attendance;
  /** The groups that people left to host this game, by `personKeyOf`. They go back later. */
  #parted = new Map<string, string>();
  /** Whether groups were switched on for this game. */
  #hadNoGroups = false;
  /** The game that runs. */
  #game: TriviaKind | null = null;

  constructor(
    room: Room,
    groups: Groups,
    groupSwitches: GroupSwitches,
    hearing: Hearing,
    attendance: Attendance,
    hosted: HostedTrivia,
    campus: CampusTrivia,
  ) {
    this.#room = room;
    this.#groups = groups;
    this.#groupSwitches = groupSwitches;
    this.#hearing = hearing;
    this.#attendance = attendance;
    this.#hosted = hosted;
    this.#campus = campus;
    this.#isPlayer = playersIn(groups);
    room.showsQuestion = (questionId, isOption) => (this.#game ?? hosted).shows(questionId, isOption);
    room.arrived.add((member) => {
      if (!this.#game || member.isViewer) return;
      this.#giveRole(member);
      if (triviaHost(member)) this.#part(member);
    });
    room.roleChanged.add((member) => {
      if (!this.#game || !room.members.has(member.id)) return;
      if (triviaHost(member)) this.#takeOver(member);
      else if (member.record.triviaRole === TriviaRole.TriviaHost) this.#playAgain(member);
    });
  }

  readonly rights = {
    startTrivia: triviaHost,
    getbacktoMainmenuStatusCase: triviaHost,
    getexitTriviaStatusStatusCase: triviaHost,
    getParticipantTriviaStatus: inside,
  } satisfies Rights<FramingRequests>;

  readonly requests = {
    startTrivia: (me, { triviaStatus }) => {
      if (triviaStatus) this.#start(me);
      else if (this.#game) this.#end(me, this.#game);
    },
    getbacktoMainmenuStatusCase: (_me, status) => this.#room.tellAll("getbacktoMainmenuStatusChanged", status),
    getexitTriviaStatusStatusCase: (_me, status) => this.#room.tellAll("getexittriviaStatusChanged", status),
    getParticipantTriviaStatus: (me) => {
      if (triviaHost(me)) refuse("Stop the game for everyone, or pass your role on.", "NOT_ALLOWED");
      this.#game?.stopPlaying(me);
      me.record.triviaRole = TriviaRole.TriviaNotPlaying;
      this.#room.tell(me, "getParticipantTriviaStatus", { participantTriviaStatus: false });
    },
  } satisfies Handlers<FramingRequests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    return me ? { isTriviaRunning: this.#game !== null } : {};
  }

  keep(): v.InferInput<typeof kept> {
    return {
      running: this.#game && (this.#game === this.#campus ? "campus" : "hosted"),
      parted: Object.fromEntries(this.#parted),
      hadNoGroups: this.#hadNoGroups,
    };
  }

  restore(_snapshot: RoomSnapshot, before: unknown) {
    const { running, parted = {}, groupsSwitchedOnBy, hadNoGroups } = v.parse(v.nullish(kept), before) ?? {};
    if (!running) return;
    for (const [key, groupId] of Object.entries(parted)) {
      const page = this.#room.knownPerson(key);
      this.#parted.set(page ? personKeyOf(page) : key, groupId);
    }
    this.#hadNoGroups = hadNoGroups ?? typeof groupsSwitchedOnBy === "string";
    const isCampusTriviaMode = running === "campus";
    this.#room.event = { ...this.#room.event, isCampusTriviaMode };
    this.#run(isCampusTriviaMode ? this.#campus : this.#hosted);
  }

  #start(me: Member) {
    if (this.#room.mode !== EventKind.Trivia) refuse("This isn't a trivia event.", "NOT_AVAILABLE");
    if (this.#game) refuse("A game is running already.", "NOT_NOW");
    const isInside = (member: Member) => member !== me && this.#groups.list.of(member.id) !== undefined;
    if (!this.#room.people.some(isInside)) refuse("Please wait until someone joins the meeting.", "NO_PLAYERS");
    const game = isOn(this.#room.event.isCampusTriviaMode) ? this.#campus : this.#hosted;
    game.begin();
    for (const { record } of this.#room.knownPeople) record.triviaRole = undefined;
    for (const member of this.#room.people) this.#giveRole(member);
    this.#run(game);
    this.#hadNoGroups = this.#groupSwitches.beginGame(me);
    this.#parted.clear();
    this.#part(me);
    if (game === this.#campus) this.#hearing.announce(me, true); // for the other kind their page asks for it
    this.#tellStatus(me, true, game);
  }

  #run(game: TriviaKind) {
    this.#game = game;
    const isHeld: Right = (member) => this.#isPlayer(member) && !hosts(member);
    this.#room.game = {
      holds: isHeld,
      silences: (member) => isHeld(member) && !game.isOver,
      isolates: (member) => game === this.#campus && isHeld(member) && !game.isOver,
    };
  }

  /** Ends a game, and gives back what it took. */
  #end(me: Member, game: TriviaKind) {
    const { startedAt } = game;
    this.#hearing.announce(me, false);
    this.#hearing.endListenAll(); // while the game runs, as pages then say nothing of it
    this.#tellStatus(me, false, game);
    this.#game = this.#room.game = null;
    game.end();
    this.#room.changeEvent();
    for (const page of this.#room.knownPeople) this.#bringBack(page);
    if (this.#hadNoGroups) this.#groupSwitches.endGame(me);
    else this.#gatherLatecomers(me, startedAt);
  }

  /**
   * Takes the game's host out of their group, so that no group has them among its players. They go back to the first one
   * that they left, as on a further page they come into any.
   */
  #part(member: Member) {
    const left = this.#groups.part(member);
    const key = personKeyOf(member);
    if (left && !this.#parted.has(key)) this.#parted.set(key, left);
  }

  #bringBack(page: Member) {
    const left = this.#parted.get(personKeyOf(page));
    if (left) this.#groups.bringBack(page, left);
  }

  /** Brings whoever first came during the game, and is still alone, to `me`, as if they were let in now. */
  #gatherLatecomers(me: Member, startedAt: number) {
    const { list } = this.#groups;
    const mine = list.of(me.id);
    if (!mine || mine.lockStatus) return;
    const isLate = (page: Member) =>
      this.#room.allPagesOf(page).every((one) => this.#attendance.cameAt(one) > startedAt);
    for (const person of this.#room.people)
      if (list.of(person.id)?.peers.length === 1 && isLate(person)) this.#groups.bringBack(person, mine.id);
  }

  #tellStatus({ name }: Member, triviaStatus: boolean, { startedAt }: TriviaKind) {
    for (const triviaRole of Object.values(TriviaRole)) {
      const status = { triviaStatus, name, triviaRole, isShowTriviaDialog: true, startedAt };
      this.#room.tellThose(({ record }) => record.triviaRole === triviaRole, "startTrivia", status);
    }
  }

  /** Makes somebody a player. Latecomers play, too, but nobody who has stopped begins again by a reload. */
  #giveRole({ record }: Member) {
    if (record.isTriviaHost) record.triviaRole = TriviaRole.TriviaHost;
    else if (record.triviaRole !== TriviaRole.TriviaNotPlaying) record.triviaRole = TriviaRole.TriviaPlaying;
  }

  /** Lets somebody lead the game whose host has left. */
  #takeOver(member: Member) {
    this.#giveRole(member);
    this.#part(member);
    this.#hearing.announce(member, true); // as the former host's voice did, theirs goes to all groups
    this.#game?.takeOver(member);
  }

  /** Lets somebody play who has led the game until its host came back. Their page loads it anew, as players see it. */
  #playAgain(member: Member) {
    this.#giveRole(member);
    this.#bringBack(member);
    this.#room.tell(member, "letIn");
  }
}
