/*
 * Runs one mediasoup worker with its WebRTC server and opens routers in it. Everything goes
 * through one promise of that running pair: the constructor sets it, `openRouter` and `close` wait
 * for it, and a death replaces it, so a router asked for during a restart waits for the new
 * worker. A failed first start rejects the promise and is not tried again; only a restart after a
 * death retries.
 */
import { setTimeout } from "node:timers/promises";
import { createWorker, type types } from "mediasoup";
import { WrongSetting } from "../../settings.ts";
import type { MediaAddresses } from "../media-engine.ts";
import { codecs } from "../small/codecs.ts";

const restartInterval = 1000;

interface Running {
  worker: types.Worker;
  webRtcServer: types.WebRtcServer;
}

/** One process of the engine, which keeps one core busy. If it dies it is started again. */
export class MediaProcess {
  /** The number of pages' connections that it carries. */
  readonly seats = { send: 0, recv: 0 };
  readonly #addresses: MediaAddresses;
  readonly #port: number;
  #running: Promise<Running>;
  #isClosed = false;

  /** `port` is 0 for any free ones. */
  constructor(addresses: MediaAddresses, port: number) {
    this.#addresses = addresses;
    this.#port = port;
    this.#running = this.#start();
  }

  get started(): Promise<unknown> {
    return this.#running;
  }

  /** Opens a part of a room, which closes if the process dies. */
  async openRouter() {
    const { worker, webRtcServer } = await this.#running;
    return { router: await worker.createRouter({ mediaCodecs: codecs }), worker, webRtcServer };
  }

  close() {
    this.#isClosed = true;
    // A start may still be under way, so its worker is closed as soon as it is there. A start that
    // failed leaves nothing to close.
    this.#running.then(
      ({ worker }) => worker.close(),
      () => {},
    );
  }

  async #start(): Promise<Running> {
    const worker = await createWorker();
    worker.once("died", (error) => {
      console.error("media: a process ended and is started again", error.message);
      this.#running = this.#startAgain();
    });
    // Each own address gets both protocols at the same port, so two addresses give four entries.
    const listenInfos = this.#addresses
      .own()
      .flatMap((ip) => (["udp", "tcp"] as const).map((protocol) => ({ protocol, ip, port: this.#port })));
    try {
      return { worker, webRtcServer: await worker.createWebRtcServer({ listenInfos }) };
    } catch (error) {
      // The worker already runs here and would stay behind without its server.
      worker.close();
      const isTaken = error instanceof Error && error.message.includes("address already in use");
      throw isTaken
        ? new WrongSetting(`Port ${String(this.#port)} is in use, and media needs it. Choose others with VIMO_PORT`)
        : error;
    }
  }

  async #startAgain(): Promise<Running> {
    try {
      return await this.#start();
    } catch (error) {
      console.error("media: a process does not start", error);
      await setTimeout(restartInterval);
      // Closing ends the retries, though only after the pause in progress.
      return this.#isClosed ? Promise.reject(error) : this.#startAgain();
    }
  }
}
