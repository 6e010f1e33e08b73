/*
 * Handles raised hands, waves and votes, which are flags on each person's record. A change sets
 * the flag and tells the others; hosts can clear a flag for everybody with one notice. In a
 * webinar, reactions of hidden people are also counted by sign and told as a sum to those who
 * can't see everyone.
 */
import { EventKind, ReactionKind } from "../../protocol/enumerations.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import { flagOfReaction, type ReactionFlag, reactions, reactionSigns } from "../../protocol/room/reactions.ts";
import type { Attendance } from "./attendance.ts";
import type { Groups } from "./groups.ts";
import { hosts, inside, type Member, outsideToo } from "./member.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

/** Milliseconds between two notices of applause, as it comes from many at once. */
const applausePause = 250;

/** Raised hands, waves and votes. */
export class Reactions implements Topic {
  readonly #room: Room;
  readonly #attendance: Attendance;
  /** Applause that isn't told yet to people who may not know whose it is. */
  #applause: Record<string, number> = {};

  constructor(room: Room, groups: Groups, attendance: Attendance) {
    this.#room = room;
    this.#attendance = attendance;
    groups.staged.add((member) => {
      // Without a raised hand there is nothing to lower or to tell.
      if (!member.record.isRaiseHand) return; // otherwise it is their turn now
      this.#setHand(member, false);
      // `#setHand` tells only the others, and this member didn't ask for the change, so they are
      // told apart.
      room.tell(member, "peerRaiseHandChanged", { peerId: member.id, mode: false });
    });
  }

  readonly rights = {
    raiseHand: inside,
    downHand: outsideToo,
    updateReactionsStatus: inside,
    lowerAllHands: hosts,
    lowerAllWaveHands: hosts,
    lowerAllUpVotes: hosts,
    lowerAllDownVotes: hosts,
    clearAllReactions: hosts,
  } satisfies Rights<typeof reactions.requests>;

  readonly requests = {
    raiseHand: (me) => {
      const { record } = me;
      // Raising a hand that is already up keeps its first time, and so its place among the others,
      // and isn't counted again.
      if (record.isRaiseHand) return record.handRaisedAt ?? Date.now();
      this.#applaud(me, "isRaiseHand");
      this.#attendance.visitOf(me).totalHandRaised++;
      // Set before `#setHand`, which reads it for the notice.
      record.handRaisedAt = Date.now();
      this.#setHand(me, true);
      return record.handRaisedAt;
    },
    downHand: (me) => this.#setHand(me, false),
    updateReactionsStatus: (me, { reactionType, status }) => {
      const flag = flagOfReaction[reactionType];
      // A repeated status stops here, so it neither counts as applause again nor reaches the
      // others.
      if (me.record[flag] === status) return;
      if (status && !me.record[flag]) this.#applaud(me, flag);
      me.record[flag] = status;
      // An up vote and a down vote exclude each other. Taking one back leaves the other as it is.
      if (status && reactionType === ReactionKind.UpVote) me.record.isDownVote = false;
      if (status && reactionType === ReactionKind.DownVote) me.record.isUpVote = false;
      this.#room.tellOthers(me, "peerReactionChanged", { peerId: me.id, reactionType, status });
    },
    lowerAllHands: () => this.#lowerAll("lowerAllHands", "isRaiseHand"),
    lowerAllWaveHands: () => this.#lowerAll("lowerAllWaveHands", "isWaveHand"),
    lowerAllUpVotes: () => this.#lowerAll("lowerAllUpVotes", "isUpVote"),
    lowerAllDownVotes: () => this.#lowerAll("lowerAllDownVotes", "isDownVote"),
    clearAllReactions: () => this.#lowerAll("clearAllReactions", "isRaiseHand", "isWaveHand", "isUpVote", "isDownVote"),
  } satisfies Handlers<typeof reactions.requests, Member>;

  #setHand(me: Member, mode: boolean) {
    if (me.record.isRaiseHand === mode) return;
    me.record.isRaiseHand = mode;
    const raisedAt = mode ? me.record.handRaisedAt : undefined;
    this.#room.tellOthers(me, "peerRaiseHandChanged", { peerId: me.id, mode, raisedAt });
  }

  /** Shows applause. A webinar's audience learns that somebody claps, but not who. */
  #applaud(me: Member, flag: ReactionFlag) {
    // Outside a webinar, or for a member who isn't hidden, the notice with the person's id is
    // enough.
    if (this.#room.mode !== EventKind.Webinar || !this.#room.isHidden(me)) return;
    const sign = reactionSigns[flag];
    // Only the first reaction after a quiet time starts the timer; later ones are added to the
    // same sum. Three equal signs within 250 milliseconds thus make one notice with the count 3.
    if (!Object.keys(this.#applause).length)
      this.#room.after(applausePause, () => {
        // The sum is swapped for an empty one before it is told, so the next reaction starts a new
        // timer.
        const applause = this.#applause;
        this.#applause = {};
        this.#room.tellThose((member) => !this.#room.seesAll(member), "audienceReactions", applause);
      });
    this.#applause[sign] = (this.#applause[sign] ?? 0) + 1;
  }

  #lowerAll(notification: Exclude<keyof typeof reactions.notifications, `peer${string}`>, ...lowered: ReactionFlag[]) {
    // Goes through all known people, not just the members, so that a flag is cleared on the
    // records of those who are away too.
    for (const { record } of this.#room.knownPeople) for (const flag of lowered) record[flag] = false;
    this.#room.tellAll(notification);
  }
}
