import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { EventKind, ReactionKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { Peers } from "./peers.ts";
import { RoomSocket } from "./room-socket.ts";
import { Session } from "./session.ts";
import type { Topic } from "./topic.ts";

const emoji = { isRaiseHand: "✋", isWaveHand: "👋", isUpVote: "👍", isDownVote: "👎" } as const;
type Flag = keyof typeof emoji;
type Reacting = Record<Flag, boolean> & Pick<PeerRecord, "handRaisedAt">;
const flags = Object.keys(emoji) as Flag[];
const flagOf = {
  [ReactionKind.WaveHand]: "isWaveHand",
  [ReactionKind.UpVote]: "isUpVote",
  [ReactionKind.DownVote]: "isDownVote",
} as const;
const opposite: Partial<Record<Flag, Flag>> = { isUpVote: "isDownVote", isDownVote: "isUpVote" };

/** Hands, waves and votes. The counts are of the whole room, me included. */
@Service()
export class Reactions implements Topic {
  readonly #session = inject(Session);
  readonly #peers = inject(Peers);
  readonly #socket = inject(RoomSocket);

  /** A new reaction, to float over the room. */
  readonly triggerFloatingReaction$ = new Subject<string>();

  readonly frequent = ["peerRaiseHandChanged", "peerReactionChanged"] as const;
  readonly notifications = {
    peerRaiseHandChanged: ({ peerId, mode, raisedAt }) => {
      const peer = this.#peers.peerOf(peerId);
      if (peer) {
        peer.handRaisedAt = raisedAt;
        this.#set(peer, "isRaiseHand", mode);
      }
      if (this.#session.Event_mode === EventKind.Webinar)
        this.#peers.PS_peers.sort((a, b) => Number(b.isRaiseHand) - Number(a.isRaiseHand));
    },
    peerReactionChanged: ({ peerId, reactionType, status }) => {
      const peer = this.#peers.peerOf(peerId);
      if (peer) this.#set(peer, flagOf[reactionType], status);
    },
    lowerAllHands: () => this.#lower("isRaiseHand"),
    lowerAllWaveHands: () => this.#lower("isWaveHand"),
    lowerAllUpVotes: () => this.#lower("isUpVote"),
    lowerAllDownVotes: () => this.#lower("isDownVote"),
    clearAllReactions: () => this.#lower(...flags),
  } satisfies NotificationHandlers;

  /** Newcomers see what is up already. */
  applySnapshot() {
    for (const flag of flags)
      for (const peer of this.#peers.PS_peers) if (peer[flag]) this.triggerFloatingReaction$.next(emoji[flag]);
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

  /** Who is to be heard first, second, … */
  turnOf({ handRaisedAt = 0 }: Pick<PeerRecord, "handRaisedAt">) {
    return 1 + this.#everyone.filter((other) => other.isRaiseHand && (other.handRaisedAt ?? 0) < handRaisedAt).length;
  }

  async raiseHand() {
    const reply = await this.#socket.attempt("raiseHand");
    if (!reply) return;
    if (this.#session.ME_me) this.#session.ME_me.handRaisedAt = reply.data;
    this.#setMine("isRaiseHand", true);
  }

  async downHand() {
    if (await this.#socket.attempt("downHand")) this.#setMine("isRaiseHand", false);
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
    if (this.#session.isHostOrCoHost && (await this.#socket.attempt("lowerAllHands"))) this.#lower("isRaiseHand");
  }

  async lowerAllWaveHands() {
    if (this.#session.isHostOrCoHost && (await this.#socket.attempt("lowerAllWaveHands"))) this.#lower("isWaveHand");
  }

  async lowerAllUpVotes() {
    if (this.#session.isHostOrCoHost && (await this.#socket.attempt("lowerAllUpVotes"))) this.#lower("isUpVote");
  }

  async lowerAllDownVotes() {
    if (this.#session.isHostOrCoHost && (await this.#socket.attempt("lowerAllDownVotes"))) this.#lower("isDownVote");
  }

  async clearAllReactions() {
    if (this.#session.isHostOrCoHost && (await this.#socket.attempt("clearAllReactions"))) this.#lower(...flags);
  }

  /** On this page only. */
  clearMyReactions() {
    for (const flag of flags) this.#setMine(flag, false);
  }

  async #react(reactionType: ReactionKind, status: boolean) {
    if (await this.#socket.attempt("updateReactionsStatus", { reactionType, status }))
      this.#setMine(flagOf[reactionType], status);
  }

  #setMine(flag: Flag, on: boolean) {
    if (this.#session.ME_me) this.#set(this.#session.ME_me, flag, on);
  }

  /** An up-vote and a down-vote of one person never stand together. */
  #set(who: Reacting, flag: Flag, on: boolean) {
    if (who[flag] === on) return;
    who[flag] = on;
    if (!on) return;
    this.triggerFloatingReaction$.next(emoji[flag]);
    const other = opposite[flag];
    if (other) who[other] = false;
  }

  #lower(...lowered: Flag[]) {
    for (const who of this.#everyone) for (const flag of lowered) who[flag] = false;
  }

  #count(flag: Flag) {
    let count = 0;
    for (const who of this.#everyone) if (who[flag]) count++;
    return count;
  }

  get #everyone(): Reacting[] {
    const me = this.#session.ME_me;
    return me ? [me, ...this.#peers.PS_peers] : this.#peers.PS_peers;
  }
}
