/*
 * Opens the media library's device and transports and answers their events with requests to the
 * room. Loading comes first, as a transport is created from the loaded device. From then on each
 * transport is watched: a broken connection gets an ICE restart, and one that finds no way in time
 * is counted as blocked until it connects or closes.
 */
import { inject, Service } from "@angular/core";
import type { Device, types } from "mediasoup-client";
import type { ProducerKind } from "../../../protocol/enumerations.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { openDevice } from "./media-device.ts";
import { RoomSocket } from "./room-socket.ts";
import { Stay } from "./stay.ts";

/**
 * Milliseconds that a dropped connection gets to recover by itself; also the tolerance for late
 * timers, and doubled, the pause between restarts.
 */
const patience = 2000;
/** Milliseconds until a browser has tried all ways to connect. */
export const longestWay = 10_000;
export const noWay =
  "Sound and pictures don't get through: your network or the platform's firewall blocks them. Try another network, or write to your host.";

/** The media library's device and its two transports, connected to the room's requests. */
@Service()
export class MediaConnection {
  readonly #socket = inject(RoomSocket);
  readonly #stay = inject(Stay);
  device: Device | null = null;
  /**
   * Transports with a restart under way or in the pause after it, so that two events don't start
   * two loops.
   */
  readonly #restarting = new WeakSet<types.Transport>();
  readonly #blocked = new Set<types.Transport>();

  /** Whether the room answers, but what people send doesn't arrive. */
  get isBlocked() {
    return this.#blocked.size > 0;
  }

  /** Resolves with the stream parameters that the room sends beside its capabilities. */
  async load() {
    const { rtpCapabilities, streamParameters } = await this.#socket.request("getRouterRtpCapabilities");
    const device = await openDevice();
    await device.load({ routerRtpCapabilities: rtpCapabilities as types.RtpCapabilities });
    // Set only after loading has succeeded, so an unloaded device is never used for a transport.
    this.device = device;
    return streamParameters;
  }

  async openTransport(direction: "send" | "recv"): Promise<types.Transport> {
    if (!this.device) throw new Error("The media device is not loaded");
    const options = (await this.#socket.request("createWebRtcTransport", { direction })) as types.TransportOptions;
    const transport =
      direction === "send" ? this.device.createSendTransport(options) : this.device.createRecvTransport(options);
    const transportId = transport.id;

    // The library waits until one of the two callbacks is called, so a refused request fails the
    // connection instead of leaving it hanging.
    transport.on("connect", ({ dtlsParameters }, done, failed) => {
      this.#expectWay(transport);
      this.#socket.request("connectWebRtcTransport", { transportId, dtlsParameters }).then(done, failed);
    });
    transport.on("produce", ({ kind, rtpParameters, appData }, done, failed) => {
      const payload = {
        transportId,
        kind,
        rtpParameters,
        appData: appData as { sourceType: ProducerKind; isPrivate?: boolean },
      };
      // The room's answer goes to the library as it is, which takes the new producer's id from it.
      this.#socket.request("produce", payload).then(done, failed);
    });
    transport.on("producedata", ({ sctpStreamParameters, label = "", protocol = "" }, done, failed) => {
      this.#socket.request("produceData", { transportId, sctpStreamParameters, label, protocol }).then(done, failed);
    });
    transport.observer.on("close", () => this.#blocked.delete(transport));
    transport.on("connectionstatechange", (state) => {
      if (state === "connected") this.#blocked.delete(transport);
      if (state === "disconnected") this.#expectWay(transport);
      // A failed connection doesn't heal by itself, so this restarts at once, while a disconnected
      // one is looked at again after the wait below.
      if (state === "failed") void this.#restartIce(transport);
      if (state === "disconnected")
        this.#stay.after(patience, () => {
          if (transport.connectionState === "disconnected") void this.#restartIce(transport);
        });
    });
    // Leaving closes the transport, which also takes it out of the blocked ones.
    this.#stay.signal.addEventListener("abort", () => transport.close(), { once: true });
    return transport;
  }

  #expectWay(transport: types.Transport) {
    const since = performance.now();
    this.#stay.after(longestWay, () => {
      if (transport.closed || transport.connectionState === "connected") return;
      // Timers stand still while a computer sleeps. If 60,000 ms have passed instead of about
      // 10,000, that is over the limit of 12,000, and the transport gets a full new wait before it
      // counts as blocked.
      const hasSlept = performance.now() - since > longestWay + patience;
      if (hasSlept) this.#expectWay(transport);
      else this.#blocked.add(transport);
    });
  }

  /** Finds a new way after the network has changed, again and again if necessary. The media goes on. */
  async #restartIce(transport: types.Transport) {
    if (transport.closed || this.#restarting.has(transport)) return;
    this.#restarting.add(transport);
    try {
      const iceParameters = await this.#socket.request("restartIce", { transportId: transport.id });
      if (!transport.closed) await transport.restartIce({ iceParameters: iceParameters as types.IceParameters });
    } catch (error) {
      // The room has given up this transport, so we have to join again.
      if (error instanceof RoomError && error.errorCode === "TRANSPORT_GONE") this.#socket.startAnew();
    }
    // Runs after a failed request too, which makes this a loop with 4 seconds between attempts.
    // The mark has to go first, or the next call would return at once. A closed transport ends the
    // loop at the check on top.
    this.#stay.after(patience * 2, () => {
      this.#restarting.delete(transport);
      if (transport.connectionState !== "connected") void this.#restartIce(transport);
    });
  }
}
