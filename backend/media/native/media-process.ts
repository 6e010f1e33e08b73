import { setTimeout } from "node:timers/promises";
import { createWorker, type types } from "mediasoup";
import { WrongSetting } from "../../settings.ts";
import { codecs } from "../small/codecs.ts";

const restartInterval = 1000;

interface Running {
  worker: types.Worker;
  webRtcServer: types.WebRtcServer;
}

/** One process of the engine, which keeps one core busy. One that dies is started again. */
export class MediaProcess {
  /** How many connections of pages it carries. */
  readonly seats = { send: 0, recv: 0 };
  readonly #listenInfos: types.TransportListenInfo[];
  #running: Promise<Running>;
  #isClosed = false;

  constructor(listenInfos: types.TransportListenInfo[]) {
    this.#listenInfos = listenInfos;
    this.#running = this.#start();
  }

  get started(): Promise<unknown> {
    return this.#running;
  }

  /** A part of a room. It closes when the process dies. */
  async openRouter() {
    const { worker, webRtcServer } = await this.#running;
    return { router: await worker.createRouter({ mediaCodecs: codecs }), worker, webRtcServer };
  }

  close() {
    this.#isClosed = true;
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
    try {
      return { worker, webRtcServer: await worker.createWebRtcServer({ listenInfos: this.#listenInfos }) };
    } catch (error) {
      worker.close();
      const isTaken = error instanceof Error && error.message.includes("address already in use");
      const port = String(this.#listenInfos[0]?.port);
      throw isTaken
        ? new WrongSetting(`Port ${port} is in use, and media needs it. Choose others with VIMO_PORT`)
        : error;
    }
  }

  async #startAgain(): Promise<Running> {
    try {
      return await this.#start();
    } catch (error) {
      console.error("media: a process does not start", error);
      await setTimeout(restartInterval);
      return this.#isClosed ? Promise.reject(error) : this.#startAgain();
    }
  }
}
