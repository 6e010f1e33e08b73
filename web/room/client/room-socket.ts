import { inject, NgZone, Service } from "@angular/core";
import { io, type Socket } from "socket.io-client";
import * as v from "valibot";
import type { Acknowledgement, DataOf, RoomRequest } from "../../../protocol/room/message.ts";
import {
  roomRequests,
  SOCK_NOTIFICATION,
  type RequestArguments,
  type RequestName,
  type RequestOf,
} from "../../../protocol/room/room.ts";
import type { ConnectionAuth, ConnectionQuery } from "../../../protocol/room/session.ts";
import { Drawing } from "../../core/drawing.ts";
import { insist } from "../../core/insist.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { RoomTopics } from "./room-topics.ts";
import { Stay } from "./stay.ts";

const timeLimit = 15_000;
/** Milliseconds that the room's regular sign of life may be late. */
const lateness = 1500;

/** Requests that pages make by themselves. Nobody is told of a refusal, so none that follows a press may be here. */
type AskedUnbidden =
  | "ccSessionState"
  | "disableRecording"
  | "enableRecording"
  | "fetchAllWBData"
  | "getAllGroups"
  | "getCCCounts"
  | "getCampusTriviaLeaderboardData"
  | "getCorrectAnswerDataCase"
  | "getEarlierMessages"
  | "getGameStreamKey"
  | "getKaraokeVideoLinkForPeer"
  | "getLeaderboardData"
  | "getServerTime"
  | "getTeamsInfo"
  | "getlastProgressOfCampusTrivia"
  | "registerCC"
  | "remainsToCompleteCampusTrivia"
  | "setConsumersPreferredLayers"
  | "setOnAir"
  | "shareCursorToPeer"
  | "voiceActivity";

type WholeReply<R extends RoomRequest> = { data: DataOf<R> } & v.InferOutput<R["beside"]>;

/** The signalling connection: requests with their answers, and notifications. */
@Service()
export class RoomSocket {
  readonly #topics = inject(RoomTopics);
  readonly #stay = inject(Stay);
  readonly #zone = inject(NgZone);
  readonly #drawing = inject(Drawing);
  #redraw: ReturnType<typeof setTimeout> | undefined;
  #silence: ReturnType<typeof setTimeout> | undefined;
  socket: Socket | null = null;
  /** Whether the connection stands, but nothing comes through it. */
  isSilent = false;

  constructor() {
    // Tells others at once that a window was closed, so that they don't wait for it to come back.
    addEventListener("pagehide", () => this.socket?.disconnect());
    // The browser's way back shows the page as it was left.
    addEventListener("pageshow", ({ persisted }) => persisted && this.socket?.connect());
  }

  /** Opens the connection. The token is asked for each time that it connects. */
  open(address: string, query: ConnectionQuery, token: () => string | null) {
    this.close();
    const auth = (tell: (auth: ConnectionAuth) => void) => tell({ token: token() });
    const socket = this.#zone.runOutsideAngular(() =>
      io(address, { query, auth, transports: ["websocket"], forceNew: true, reconnectionDelayMax: 2000 }),
    );
    socket.on(SOCK_NOTIFICATION, ({ type, data }: { type: string; data: unknown }) => {
      if (this.#topics.isDrawnApart(type)) this.#topics.notify(type, data);
      else if (this.#topics.isFrequent(type, data)) {
        this.#topics.notify(type, data);
        this.#redrawSoon();
      } else this.#zone.run(() => this.#topics.notify(type, data));
    });
    let pingInterval = 25_000;
    socket.io.engine.on("handshake", (agreed) => (pingInterval = agreed.pingInterval));
    socket.on("connect", () => this.#expectPing(pingInterval));
    socket.io.on("ping", () => this.#expectPing(pingInterval));
    socket.io.on("close", () => this.#expectPing(null));
    this.socket = socket;
    return socket;
  }

  close() {
    this.socket?.removeAllListeners().disconnect();
    this.socket = null;
    this.#expectPing(null);
  }

  /** Breaks the connection, which comes back by itself with everything that depends on it. */
  startAnew() {
    this.socket?.io.engine.close();
  }

  #expectPing(interval: number | null) {
    clearTimeout(this.#silence);
    if (this.isSilent) this.#zone.run(() => (this.isSilent = false));
    if (interval === null) return;
    this.#silence = this.#zone.runOutsideAngular(() =>
      setTimeout(() => this.#zone.run(() => (this.isSilent = true)), interval + lateness),
    );
  }

  /** Redraws for frequent news together: the longer the room takes to draw, the more at once. */
  #redrawSoon() {
    if (this.#redraw) return;
    const redraw = () => {
      this.#redraw = undefined;
      this.#zone.run(() => {});
    };
    this.#redraw = this.#zone.runOutsideAngular(() => setTimeout(redraw, this.#drawing.pause(0.1, 50, 250)));
  }

  /** Asks for something that the page can do without. Null after a refusal, or when the answer is lost. */
  attempt<N extends AskedUnbidden>(name: N, ...payload: RequestArguments<N>) {
    return this.#quietly(name, this.requestWhole(name, ...payload));
  }

  /** Asks for something that the page needs, until the room answers. Null after a refusal, or when this stay ends. */
  requestUntilAnswered<N extends AskedUnbidden>(name: N, ...payload: RequestArguments<N>) {
    const answer = insist(() => this.requestWhole(name, ...payload), this.#stay.signal);
    return this.#quietly(name, answer);
  }

  /** Logs a failure that nobody is told, as nobody has pressed anything. */
  async #quietly<T>(name: string, answer: Promise<T>) {
    try {
      return await answer;
    } catch (error) {
      console.warn(`[room] ${name}:`, error);
      return null;
    }
  }

  /** For everything that follows a press. Rejects with a `RoomError` if it is refused, unanswered or disconnected. */
  async request<N extends RequestName>(name: N, ...payload: RequestArguments<N>): Promise<DataOf<RequestOf<N>>> {
    return (await this.requestWhole(name, ...payload)).data;
  }

  /** The same, with the fields that a few answers have beside their data. */
  async requestWhole<N extends RequestName>(
    name: N,
    ...payload: RequestArguments<N>
  ): Promise<WholeReply<RequestOf<N>>> {
    const { socket } = this;
    if (!socket) throw new RoomError("You have left the event.", "LEFT");
    if (!socket.connected) throw new RoomError("You are not connected to the event.", "NOT_CONNECTED");
    const { signal } = this.#stay;
    const reply = await socket
      .timeout(timeLimit)
      .emitWithAck(name, ...payload)
      .then((answer) => answer as Acknowledgement)
      .catch((): Acknowledgement => ({
        success: false,
        error: "The event did not answer. Try again",
        errorCode: "NO_ANSWER",
      }));
    if (signal.aborted)
      throw this.socket?.connected === false
        ? new RoomError("The connection was lost. If your last step isn't done, try again", "LOST")
        : new RoomError("You have left the event.", "LEFT");
    if (!reply.success) throw new RoomError(reply.error, reply.errorCode, reply.details);
    const schema: RoomRequest = roomRequests[name];
    return { ...v.parse(schema.beside, reply), data: v.parse(schema.data, reply.data) } as WholeReply<RequestOf<N>>;
  }
}
