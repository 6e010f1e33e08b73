import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { EventKind, ReactionKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { flagOfReaction, type ReactionFlag, reactionSigns } from "../../../protocol/room/reactions.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { Peers } from "./peers.ts";
import { RoomSocket } from "./room-socket.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";

type Reacting = Record<ReactionFlag, boolean> & Pick<PeerRecord, "handRaisedAt">;
type LoweringRequest = "clearAllReactions" | `lowerAll${"Hands" | "WaveHands" | "UpVotes" | "DownVotes"}`;
const flags = Object.keys(reactionSigns) as ReactionFlag[];
/** The most reactions of one kind that rise at once. Nobody could tell more apart. */
const mostApplause = 12;
/**
 * Only votes exclude each other. A hand or a wave has no entry here, so #set leaves the other
 * flags alone for them.
 */
const opposite: Partial<Record<ReactionFlag, ReactionFlag>> = { isUpVote: "isDownVote", isDownVote: "isUpVote" };

/** Hands, waves and votes. The counts are of the whole room, me included. */
@Service()
export class Reactions implements Topic {
  readonly #session = inject(RoomSession);
  readonly #peers = inject(Peers);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);

  /** Emits a new reaction, to float over the room. */
  readonly triggerFloatingReaction$ = new Subject<string>();

  /** My own reactions that have risen already, and that the room will tell among others'. */
  #risen: string[] = [];

  readonly frequent = ["peerRaiseHandChanged", "peerReactionChanged"] as const;
  readonly notifications = {
    peerRaiseHandChanged: ({ peerId, mode, raisedAt }) => {
      const me = this.#session.ME_me;
      // The room may tell of my own hand too, for instance that it was lowered, so my id is
      // compared before the peers are searched.
      const peer = me?.id === peerId ? me : this.#peers.peerOf(peerId);
      if (peer) {
        peer.handRaisedAt = raisedAt;
        this.#set(peer, "isRaiseHand", mode);
        if (mode && this.#session.isHostOrCoHost) {
          const text = `${peer.displayName} has raised a hand.`;
          this.#toast.say(text);
          this.#toast.notifySystem("Vimo", text, "hands");
        }
      }
      // Raised hands come first. The sort is stable and changes the list in place, so people with
      // equal flags keep their order among themselves.
      if (this.#session.Event_mode === EventKind.Webinar)
        this.#peers.PS_peers.sort((a, b) => Number(b.isRaiseHand) - Number(a.isRaiseHand));
    },
    peerReactionChanged: ({ peerId, reactionType, status }) => {
      const peer = this.#peers.peerOf(peerId);
      if (peer) this.#set(peer, flagOfReaction[reactionType], status);
    },
    audienceReactions: (applause) => {
      for (const [sign, count] of Object.entries(applause)) {
        const others = count - this.#risen.filter((mine) => mine === sign).length;
        for (let risen = 0; risen < Math.min(others, mostApplause); risen++) this.triggerFloatingReaction$.next(sign);
      }
      // The list starts anew with each message, so a reaction of mine is subtracted once.
      this.#risen = [];
    },
    lowerAllHands: () => this.#lower("isRaiseHand"),
    lowerAllWaveHands: () => this.#lower("isWaveHand"),
    lowerAllUpVotes: () => this.#lower("isUpVote"),
    lowerAllDownVotes: () => this.#lower("isDownVote"),
    clearAllReactions: () => this.#lower(...flags),
  } satisfies NotificationHandlers;

  /** Shows newcomers the reactions that are up already. */
  applySnapshot() {
    for (const flag of flags)
      for (const peer of this.#peers.PS_peers) if (peer[flag]) this.triggerFloatingReaction$.next(reactionSigns[flag]);
  }

  get raiseHandCount() {
    return this.#count("isRaiseHand");
  }
  get waveHandCount() {
    return this.#count("isWaveHand");
  }
  get upVoteCount() {
    return this.#count("isUpVote");
  }
  get downVoteCount() {
    return this.#count("isDownVote");
  }

  /** Whose turn it is to speak: 1 for the first raised hand, 2 for the second, and so on. */
  turnOf({ handRaisedAt = 0 }: Pick<PeerRecord, "handRaisedAt">) {
    // Counts the hands raised strictly earlier. With hands at 10, 20 and 30, the one at 20 gets 1
    // + 1 = 2. Equal times share a turn, and a missing time counts as 0.
    return 1 + this.#everyone.filter((other) => other.isRaiseHand && (other.handRaisedAt ?? 0) < handRaisedAt).length;
  }

  async raiseHand() {
    // The answer is the time that turnOf compares. If the request rejects, neither the time nor
    // the flag changes.
    const raisedAt = await this.#socket.request("raiseHand");
    if (this.#session.ME_me) this.#session.ME_me.handRaisedAt = raisedAt;
    this.#setMine("isRaiseHand", true);
  }

  async downHand() {
    await this.#socket.request("downHand");
    this.#setMine("isRaiseHand", false);
  }

  async updateWaveHandStatus(on: boolean) {
    await this.#react(ReactionKind.WaveHand, on);
  }

  async updateUpVoteStatus(on: boolean) {
    await this.#react(ReactionKind.UpVote, on);
  }

  async updateDownVoteStatus(on: boolean) {
    await this.#react(ReactionKind.DownVote, on);
  }

  async lowerAllHands() {
    await this.#lowerForAll("lowerAllHands", "isRaiseHand");
  }

  async lowerAllWaveHands() {
    await this.#lowerForAll("lowerAllWaveHands", "isWaveHand");
  }

  async lowerAllUpVotes() {
    await this.#lowerForAll("lowerAllUpVotes", "isUpVote");
  }

  async lowerAllDownVotes() {
    await this.#lowerForAll("lowerAllDownVotes", "isDownVote");
  }

  async clearAllReactions() {
    await this.#lowerForAll("clearAllReactions", ...flags);
  }

  /** Removes my reactions, on this page only. */
  clearMyReactions() {
    for (const flag of flags) this.#setMine(flag, false);
  }

  async #react(reactionType: ReactionKind, status: boolean) {
    await this.#socket.request("updateReactionsStatus", { reactionType, status });
    this.#setMine(flagOfReaction[reactionType], status);
  }

  #setMine(flag: ReactionFlag, on: boolean) {
    const { ME_me: me } = this.#session;
    if (!me) return;
    // This must come before #set, as it needs the old flag: a reaction that is up already doesn't
    // float again and may not be noted twice.
    if (on && !me[flag] && me.isWebinarAttendeesHide) this.#risen.push(reactionSigns[flag]);
    this.#set(me, flag, on);
  }

  /** Sets somebody's reaction. An up-vote replaces a down-vote, and the other way round. */
  #set(who: Reacting, flag: ReactionFlag, on: boolean) {
    // A repeated state ends here, so a notification that confirms what is set already floats
    // nothing.
    if (who[flag] === on) return;
    who[flag] = on;
    if (!on) return;
    this.triggerFloatingReaction$.next(reactionSigns[flag]);
    const other = opposite[flag];
    // Cleared directly and on this page only: no request is sent for the vote that gives way.
    if (other) who[other] = false;
  }

  async #lowerForAll(request: LoweringRequest, ...lowered: ReactionFlag[]) {
    if (!this.#session.isHostOrCoHost) return;
    await this.#socket.request(request);
    this.#lower(...lowered);
  }

  #lower(...lowered: ReactionFlag[]) {
    for (const who of this.#everyone) for (const flag of lowered) who[flag] = false;
  }

  #count(flag: ReactionFlag) {
    let count = 0;
    for (const who of this.#everyone) if (who[flag]) count++;
    return count;
  }

  /**
   * Without me the peers' own array is handed out, not a copy, so callers may only read it.
   */
  get #everyone(): Reacting[] {
    const me = this.#session.ME_me;
    return me ? [me, ...this.#peers.PS_peers] : this.#peers.PS_peers;
  }
}
