// People without browsers who send and receive pictures in events.
import { once } from "node:events";
import { Worker } from "node:worker_threads";
import type { DtlsParameters, RtpCapabilities } from "mediasoup-client/types";
import type { MediaTransport } from "../../backend/media/media-engine.ts";
import { DeviceKind, type ProducerKind } from "../../protocol/enumerations.ts";
import type { Extra } from "../crowd.ts";

/** Joins again as a page that can receive pictures. It never says how much its line takes, so there is no limit. */
export async function takePart(extra: Extra) {
  const { rtpCapabilities } = (await extra.ask("getRouterRtpCapabilities")) as unknown as Capable;
  const codecs = rtpCapabilities.codecs?.map((codec) => ({ ...codec, rtcpFeedback: [] })) ?? [];
  const device = { flag: DeviceKind.Web };
  await extra.ask("joinRoom", { device, rtpCapabilities: { ...rtpCapabilities, codecs }, isViewOnly: false });
}

interface Capable {
  rtpCapabilities: RtpCapabilities;
}

/** A thread that plays people's media connections. */
export class MediaCrowd {
  readonly #worker = new Worker(new URL("./crowd.ts", import.meta.url));
  readonly #dtlsParameters = this.#answer<DtlsParameters>();
  static #ssrc = 1;

  async connect(extra: Extra, direction: "send" | "recv") {
    const parameters = (await extra.ask("createWebRtcTransport", { direction })) as MediaTransport["parameters"];
    const dtlsParameters = await this.#dtlsParameters;
    await extra.ask("connectWebRtcTransport", { transportId: parameters.id, dtlsParameters });
    this.#worker.postMessage({ task: "join", parameters });
    await this.#answer();
    return parameters.id;
  }

  async send(extra: Extra, kinds: ProducerKind[]) {
    const transportId = await this.connect(extra, "send");
    for (const sourceType of kinds) {
      // In two sizes, as pages do, though nobody here wants the smaller one.
      const [smaller, ssrc] = [MediaCrowd.#ssrc++, MediaCrowd.#ssrc++];
      const encodings = [smaller, ssrc].map((one) => ({ ssrc: one, scalabilityMode: "L1T3" }));
      const codecs = [{ mimeType: "video/VP8", payloadType: 96, clockRate: 90_000 }];
      const rtpParameters = { codecs, encodings };
      await extra.ask("produce", { transportId, kind: "video", rtpParameters, appData: { sourceType } });
      this.#worker.postMessage({ task: "send", transportId, ssrc });
    }
  }

  count() {
    this.#worker.postMessage({ task: "measure" });
    return this.#answer<{ packets: number; delay: number }>();
  }

  /** Stands still. What reaches these people meanwhile is lost. */
  rest(milliseconds: number) {
    this.#worker.postMessage({ task: "rest", milliseconds });
    return this.#answer();
  }

  end() {
    return this.#worker.terminate();
  }

  async #answer<Answer>() {
    return ((await once(this.#worker, "message")) as [Answer])[0];
  }
}
