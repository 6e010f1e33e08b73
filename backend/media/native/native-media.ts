import { ortc } from "mediasoup";
import type { MediaAddresses, MediaEngine, MediaRouter } from "../media-engine.ts";
import { codecs } from "../small/codecs.ts";
import { MediaProcess } from "./media-process.ts";
import { NativeTransport } from "./native-transport.ts";

type Direction = "send" | "recv";

/** Pictures that a room's pages in one process watch together. Further pages need another, which costs more sending. */
const picturesTogether = 240;
/** How many pictures one process can forward in time. */
const picturesOfProcess = 800;
/** Bits a second that the engine expects of a new line: without it, newcomers would see small pictures first. */
const expectedBitrate = 2_000_000;

/** The engine that large events need: processes of their own forward, one for each core. */
export class NativeMedia implements MediaEngine {
  readonly mostPictures: number;
  readonly isInThread = false;
  readonly ports: string;
  readonly #processes: MediaProcess[];
  readonly #addresses: MediaAddresses;

  /** Starts the processes. Each takes a port from the first one on, or any if none is given. */
  static async start(processes: number, addresses: MediaAddresses, firstPort?: number) {
    const media = new NativeMedia(processes, addresses, firstPort);
    try {
      await Promise.all(media.#processes.map((process) => process.started));
      return media;
    } catch (error) {
      media.close();
      throw error;
    }
  }

  constructor(processes: number, addresses: MediaAddresses, firstPort = 0) {
    this.#addresses = addresses;
    this.mostPictures = processes * picturesOfProcess;
    this.#processes = Array.from(
      { length: processes },
      (_, index) => new MediaProcess(addresses, firstPort && firstPort + index),
    );
    const lastPort = firstPort + processes - 1;
    this.ports = firstPort
      ? `the UDP and TCP ports ${String(firstPort)} to ${String(lastPort)}`
      : "any UDP or TCP port";
  }

  get summary() {
    return `native engine, ${String(this.#processes.length)} processes`;
  }

  openRoom(picturesEach = 15) {
    return new NativeRoom(this.#processes, this.#addresses, this.ports, Math.floor(picturesTogether / picturesEach));
  }

  close() {
    for (const process of this.#processes) process.close();
  }
}

class NativeRoom implements MediaRouter {
  readonly rtpCapabilities = ortc.generateRouterRtpCapabilities(codecs);
  readonly ports: string;
  readonly #processes: MediaProcess[];
  readonly #addresses: MediaAddresses;
  readonly #seatsTogether: number;
  readonly #parts = new Map<MediaProcess, ReturnType<MediaProcess["openRouter"]>>();
  /** This room's own connections in each process that it uses. */
  readonly #seats = new Map<MediaProcess, { send: number; recv: number }>();
  #isClosed = false;

  constructor(processes: MediaProcess[], addresses: MediaAddresses, ports: string, seatsTogether: number) {
    this.ports = ports;
    this.#processes = processes;
    this.#addresses = addresses;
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
      const opened = new NativeTransport(direction, router, transport, this.#addresses);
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

  /** The process with the fewest connections, as in a large meeting all come before anybody watches. */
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
