import { ortc, type types } from "mediasoup";
import type { MediaEngine, MediaRouter } from "../media-engine.ts";
import { codecs } from "../small/codecs.ts";
import { MediaProcess } from "./media-process.ts";
import { NativeTransport } from "./native-transport.ts";

type Direction = "send" | "recv";

/** A process takes pages of a room until they watch so many together. Each further one gets all that is sent as well. */
const picturesTogether = 240;
/** What the engine expects of a new line: without it newcomers would see small pictures first. */
const expectedBitrate = 2_000_000;

/** The engine that large events need: processes of their own forward, one for each core. */
export class NativeMedia implements MediaEngine {
  readonly #processes: MediaProcess[];

  /** Each process listens in its own way. */
  static async start(listenInfos: types.TransportListenInfo[][]) {
    const media = new NativeMedia(listenInfos);
    try {
      await Promise.all(media.#processes.map((process) => process.started));
      return media;
    } catch (error) {
      media.close();
      throw error;
    }
  }

  constructor(listenInfos: types.TransportListenInfo[][]) {
    this.#processes = listenInfos.map((infos) => new MediaProcess(infos));
  }

  get summary() {
    return `native engine, ${String(this.#processes.length)} processes`;
  }

  openRoom(picturesEach = 15) {
    return new NativeRoom(this.#processes, Math.floor(picturesTogether / picturesEach));
  }

  close() {
    for (const process of this.#processes) process.close();
  }
}

class NativeRoom implements MediaRouter {
  readonly rtpCapabilities = ortc.generateRouterRtpCapabilities(codecs);
  readonly #processes: MediaProcess[];
  readonly #seatsTogether: number;
  readonly #parts = new Map<MediaProcess, ReturnType<MediaProcess["openRouter"]>>();
  /** This room's own seats, in each process that it has come to. */
  readonly #seats = new Map<MediaProcess, { send: number; recv: number }>();
  #isClosed = false;

  constructor(processes: MediaProcess[], seatsTogether: number) {
    this.#processes = processes;
    this.#seatsTogether = seatsTogether;
  }

  async createTransport(direction: Direction) {
    if (this.#isClosed) throw new Error("The room is closed"); // a part opened now would never close
    const process = this.#processFor(direction);
    const own = this.#seats.get(process) ?? { send: 0, recv: 0 };
    this.#seats.set(process, own);
    const take = (seats: number) => {
      own[direction] += seats;
      process.seats[direction] += seats;
    };
    take(1);
    try {
      const { router, worker, webRtcServer } = await this.#partIn(process);
      const transport = await router.createWebRtcTransport({
        webRtcServer,
        enableSctp: direction === "send",
        initialAvailableOutgoingBitrate: expectedBitrate,
      });
      const opened = new NativeTransport(direction, router, transport);
      opened.closed.add(() => {
        take(-1);
        if (worker.died) opened.lost.call();
      });
      return opened;
    } catch (error) {
      take(-1);
      throw error;
    }
  }

  close() {
    this.#isClosed = true;
    for (const part of this.#parts.values())
      part.then(
        ({ router }) => router.close(),
        () => {},
      );
  }

  /** Seats are what counts, not what is received on them: in a large meeting all come before anybody watches. */
  #processFor(direction: Direction) {
    for (const [process, own] of this.#seats) if (own[direction] < this.#seatsTogether) return process;
    return this.#processes.reduce((a, b) => (b.seats[direction] < a.seats[direction] ? b : a));
  }

  #partIn(process: MediaProcess) {
    const opened = this.#parts.get(process);
    if (opened) return opened;
    const part = process.openRouter();
    this.#parts.set(process, part);
    const forget = () => this.#parts.delete(process);
    part.then(({ router }) => router.observer.once("close", forget), forget);
    return part;
  }
}
