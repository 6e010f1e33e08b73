import { randomBytes } from "node:crypto";
import * as v from "valibot";
import type { WebSocket } from "ws";
import type { CaptionSessionConfig } from "../../protocol/rest/caption-calls.ts";
import { speechRate, speechRequest } from "../../protocol/speech.ts";
import { Shares } from "../brakes/shares.ts";
import type { SocketKind } from "../upgrades.ts";
import type { Listening, SpeechEngine } from "./speech-engine.ts";

const tokenLife = 60_000;
/** Sessions of one person: one that hears, one that takes over, and one that still writes its last words. */
const mostAtOnce = 3;
const sessionLife = 600_000;
const goodbye = 30_000;
/** Milliseconds between signs of life: proxies end a connection that is silent for a minute, as while nobody speaks. */
const pulse = 25_000;
/** Seconds of sound that may come at once, after a pause of the network. */
const mostAhead = 15;
/** Seconds that even the shortest message counts as. */
const leastSound = 0.02;

export interface Speaker {
  id: string;
  payer: string;
  /** The host who pays. Their speakers have `most` sessions together, and one payer half of what the others leave. */
  among: string;
  most: number;
  /** Counts each minute that is heard, the first one with the token. Throws when the host has used up theirs. */
  payMinute?: () => void;
}
interface Session extends Speaker {
  socket: WebSocket;
}

/** The pages' sockets to the speech recognition: one for each speaker, opened by a token that works once. */
export class SpeechSessions implements SocketKind {
  static readonly path = "/speech/";
  readonly longestMessage = 64_000;
  readonly #engine: SpeechEngine;
  readonly #tokens = new Map<string, Speaker>();
  readonly #open = new Set<Session>();

  constructor(engine: SpeechEngine) {
    this.#engine = engine;
  }

  /** What a page needs to speak. Only for somebody whom the room has recognised. */
  configFor(speaker: Speaker): CaptionSessionConfig {
    const token = randomBytes(24).toString("base64url");
    this.#tokens.set(token, speaker);
    setTimeout(() => this.#tokens.delete(token), tokenLife).unref();
    this.#engine.warmUp?.();
    const { model, languageCodes } = this.#engine;
    const expireTime = new Date(Date.now() + tokenLife).toISOString();
    return { token, model, languageCodes, address: SpeechSessions.path, expireTime };
  }

  admit(token: string) {
    const speaker = this.#tokens.get(token);
    if (!speaker) return null;
    this.#tokens.delete(token);
    return (socket: WebSocket) => {
      if (!this.#makeRoomFor(speaker)) {
        socket.close(1008, "Too many sessions");
        return;
      }
      const session = { ...speaker, socket };
      this.#open.add(session);
      socket.once("close", () => this.#open.delete(session));
      this.#serve(socket, speaker);
    };
  }

  /** Ends a session that somebody else only has ready, for a speaker without any. Nobody who is heard is cut off. */
  #makeRoomFor({ id, payer, among, most }: Speaker) {
    const open = [...this.#open].filter((one) => one.among === among);
    const of = (speaker: string) => open.filter((one) => one.id === speaker);
    const places = new Shares(most);
    for (const one of open) places.change(one.payer, 1);
    const isFull = !places.fits(payer, 1);
    const tooMany = of(id).length >= mostAtOnce ? of(id)[0] : undefined;
    const spare = isFull && !of(id).length ? open.findLast((one) => of(one.id).length > 1) : undefined;
    const given = tooMany ?? spare;
    given?.socket.close(1008, "Too many sessions");
    if (given) this.#open.delete(given);
    return !isFull || given !== undefined;
  }

  #serve(socket: WebSocket, { among, payMinute }: Speaker) {
    const startedAt = Date.now();
    let heard = 0;
    let paid = 60;
    const isPaid = () => {
      try {
        for (; heard > paid; paid += 60) payMinute?.();
        return true;
      } catch {
        return false;
      }
    };
    let listening: Listening | undefined;
    const answer = (message: object) => socket.send(JSON.stringify(message), () => {});
    const goAway = setTimeout(() => answer({ goAway: { timeLeft: `${String(goodbye / 1000)}s` } }), sessionLife);
    const end = setTimeout(() => socket.close(1000, "Session limit"), sessionLife + goodbye);
    const timer = setInterval(() => socket.ping(), pulse);

    socket.on("message", (data) => {
      const request = readRequest(data as Buffer);
      if (!request) {
        socket.close(1007, "Not understood");
        return;
      }
      if ("setup" in request) {
        listening ??= this.#engine.listen(answer, () => socket.close(1011, "The recognition ended"), among);
        return;
      }
      const { realtimeInput } = request;
      const sound = "audio" in realtimeInput ? Buffer.from(realtimeInput.audio.data, "base64") : null;
      heard += Math.max(leastSound, (sound?.length ?? 0) / 2 / speechRate);
      if (heard > (Date.now() - startedAt) / 1000 + mostAhead) socket.close(1008, "Too much at once");
      else if (!isPaid()) socket.close(1008, "Too much today");
      else if (!sound) listening?.end();
      else if (sound.length % 2 === 0) listening?.hear(sound);
    });
    socket.on("error", () => {}); // too long a message, for one: it closes the socket
    socket.on("close", () => {
      clearTimeout(goAway);
      clearTimeout(end);
      clearInterval(timer);
      listening?.close();
      listening = undefined;
    });
  }
}

function readRequest(data: Buffer) {
  try {
    const request = v.safeParse(speechRequest, JSON.parse(data.toString()));
    return request.success ? request.output : null;
  } catch {
    return null;
  }
}
