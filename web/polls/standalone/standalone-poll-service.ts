import { inject, Service } from "@angular/core";
import { io, type Socket } from "socket.io-client";
import * as v from "valibot";
import type { PollLetter } from "../../../protocol/poll-record.ts";
import {
  type StandalonePollData,
  standalonePollAnswer,
  standalonePollData,
  standalonePollDetailsChanged,
  standalonePollNotification,
} from "../../../protocol/standalone-polls.ts";
import { AppState } from "../../core/app-state.ts";
import { newShortId } from "../../room/client/short-id.ts";
import { PollRemote } from "../poll-remote.ts";

const changed = v.object({ pollData: standalonePollData });

/** A room's poll as pages outside the room see it: the running one, its placement, and the votes by link. */
@Service()
export class StandalonePollService {
  readonly #appState = inject(AppState);
  readonly #remote = inject(PollRemote);
  #socket: Socket | null = null;
  _saRoomId = "";
  /** Null until the platform has answered. */
  data: StandalonePollData | null = null;
  /** Whether the link leads to no event any more. */
  isGone = false;
  /** The letters of all votes. */
  standalonePollDetailResults: PollLetter[] = [];

  get poll() {
    return this.data?.pollQuestionBank?.[0] ?? null;
  }

  socketConnection() {
    const query = { peerId: newShortId(), roomId: this._saRoomId };
    this.#socket = io(`${this.#appState.RestUrl}/polls`, { query, transports: ["websocket"] });
    this.#socket.on("connect", () => void this.fetchDataForStandAlonePoll());
    this.#socket.on(standalonePollNotification, (type: string, data: unknown) => {
      const news = v.safeParse(changed, data);
      if (type === standalonePollDetailsChanged && news.success) void this.#take(news.output.pollData);
    });
  }

  async fetchDataForStandAlonePoll() {
    const sent: unknown = await this.#socket?.emitWithAck("fetchStandAlonePollData", { roomId: this._saRoomId });
    const answer = v.safeParse(standalonePollAnswer, sent);
    if (!answer.success) return;
    this.isGone = !answer.output.success;
    if (this.isGone) this.data = null;
    else await this.#take(answer.output.pollData ?? {});
  }

  /** Tells other pages of a vote, through the platform, as they may have to load the results. */
  standalonePollDetails(vote: object) {
    this.#socket?.emit("standalonePollDetails", { roomId: this._saRoomId, ...vote }, () => {});
  }

  socketDisconnect() {
    this.#socket?.disconnect();
    this.#socket = null;
  }

  async #take(data: StandalonePollData) {
    this.data = data;
    const eventId = this.poll?.eventId;
    if (!eventId) return;
    const { standalonePollResults: results } = data.standalonePollResults
      ? data
      : await this.#remote.getStandalonePollResultsVote(eventId).catch(() => ({ standalonePollResults: null }));
    if (results && this.data === data)
      this.standalonePollDetailResults = results.flatMap(({ voteOption, votes }) =>
        Array<PollLetter>(votes).fill(voteOption),
      );
  }
}
