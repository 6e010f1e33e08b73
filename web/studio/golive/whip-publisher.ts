/*
 * Offers a media stream to a server with one HTTP POST, feeds the answer to a peer connection and
 * then polls that connection for statistics. `publish` runs the whole exchange through `#connect`
 * and `#offer`, while `stop` closes the connection and ends the stream on the server with a
 * DELETE. `#connection` doubles as the mark of the current attempt: code that resumes after a wait
 * compares its own connection with it and gives up if they differ. Connection events and failures
 * go into `state` and `error`, which outlast the promise of `publish`.
 */
import { inject, NgZone, Service } from "@angular/core";
import { PageSettingsRemote } from "../../core/rest/page-settings-remote.ts";
import { type Output, type OutputState, stopped } from "./output.ts";
import { QUALITY_PRESETS, type QualityPreset } from "./quality.ts";
import { preferredCodecs, WHIP_DEFAULTS, type WhipOptions, withBitrateHints } from "./whip-sdp.ts";

const statsInterval = 2000;
/**
 * An upper limit only: `gathered` goes on earlier if the browser reports that it has finished.
 */
const gatheringPatience = 2000;
const connectPatience = 10_000;
/** Milliseconds to wait for an answer to the goodbye, as a lost line never brings it. */
const goodbyePatience = 3000;
const answerPatience = 15_000;
/** The most tries in a row: a page that closed without a goodbye still counts as sending for some seconds. */
const mostTries = 6;
/**
 * With six tries there are five pauses, so a server that keeps answering 409 is given about ten
 * seconds plus the time of the requests.
 */
const triesEvery = 2000;
/** The part of the quality's bitrate that counts as enough. */
const enoughBitrate = 0.35;
/** Milliseconds in which a new connection finds out what its line carries. */
const warmUp = 15_000;

/** The limit for the line, set once. The sender's own limits say how much is really sent. */
const mostBitrate = Math.max(...QUALITY_PRESETS.map(({ maxBitrate }) => maxBitrate));

/**
 * Also the source of the `WhipStats` type, so a new figure has to be added here first. It is
 * spread into a new object at each reset, which leaves this one unchanged.
 */
const emptyStats = { codec: "", kbps: 0, fps: 0, width: 0, height: 0, rtt: 0, limitation: "" };
export type WhipStats = typeof emptyStats;

/** Sends the composed stream to a WHIP address. */
@Service()
export class WhipPublisher implements Output {
  readonly #zone = inject(NgZone);
  readonly #pageSettings = inject(PageSettingsRemote);
  state: OutputState = "idle";
  error = "";
  endpoint = "";
  token = "";
  options: WhipOptions = WHIP_DEFAULTS;
  stats: WhipStats = { ...emptyStats };
  bytesSent = 0;
  readonly lineKbps = 0;
  /** Where the stream can be watched, if the platform tells. */
  watchUrl = "";
  #connection: RTCPeerConnection | null = null;
  /** The address for ending the stream. */
  #resourceUrl: string | null = null;
  #statsTimer: ReturnType<typeof setInterval> | undefined;
  /**
   * The byte counter and the time of the previous poll, from which the next one works out its
   * rate.
   */
  #measured = { bytes: 0, at: 0 };
  #connectedAt = 0;

  constructor() {
    addEventListener("pagehide", () => void this.stop()); // so that viewers needn't find out by waiting
  }

  get isLive() {
    return this.state === "live";
  }

  get uploadKbps() {
    return this.stats.kbps;
  }

  /** Publishes the stream. Resolves when the platform has the picture. */
  async publish(stream: MediaStream, endpoint: string, token = "", options: Partial<WhipOptions> = {}) {
    // Waits for the goodbye to the former stream, for at most `goodbyePatience`, so that the
    // server can release the address before the new offer.
    if (this.#connection) await this.stop();
    this.endpoint = endpoint.trim();
    this.token = token.trim();
    this.options = { ...WHIP_DEFAULTS, ...options };
    this.error = this.watchUrl = "";
    this.state = "connecting";
    this.bytesSent = 0;
    // Set before the first wait, so that a `stop` or another `publish` during the exchange can
    // close this connection and be noticed by it.
    const connection = (this.#connection = new RTCPeerConnection());
    try {
      await this.#connect(connection, stream);
    } catch (error) {
      // Someone stopped or replaced this attempt, so whatever error that caused is not shown as a
      // failure, and the state of the newer attempt stays untouched.
      if (connection !== this.#connection) throw stopped();
      // Must come before `#fail`: up to its first wait `stop` runs at once and sets the state to
      // "idle", which `#fail` then turns into "error". The other way round the error state would
      // be lost.
      void this.stop(); // otherwise it may still go on air
      this.#fail(error instanceof Error ? error.message : String(error));
      throw error;
    }
  }

  /** Ends it. Never rejects. */
  async stop() {
    clearInterval(this.#statsTimer);
    const [connection, resourceUrl] = [this.#connection, this.#resourceUrl];
    // Cleared before anything is awaited, so a second call finds nothing left to end, and late
    // events of the old connection are ignored.
    this.#connection = this.#resourceUrl = null;
    this.state = "idle";
    this.stats = { ...emptyStats };
    connection?.close();
    if (resourceUrl) await this.#end(resourceUrl);
  }

  /** Changes what the encoder may send. The stream goes on. */
  async limit(limits: Partial<Pick<WhipOptions, "maxBitrate" | "maxFramerate">>) {
    // `#tune` reads the merged options, so a limit that isn't named keeps its value. The next
    // `publish` starts from the defaults again.
    this.options = { ...this.options, ...limits };
    for (const sender of this.#connection?.getSenders() ?? [])
      if (sender.track?.kind === "video") await this.#tune(sender);
  }

  /** Whether nothing holds the encoder back, neither line nor computer. */
  get hasRoom() {
    return this.stats.limitation === "none";
  }

  /** Only the browser's own estimate tells of a slow line, as still slides need little. */
  troubleOf({ maxBitrate }: QualityPreset) {
    const { kbps, limitation } = this.stats;
    if (performance.now() - this.#connectedAt < warmUp) return null;
    // For a maximum of 6000 the threshold is 0.35 * 6000 = 2100: 1800 kbps with the limitation
    // "bandwidth" is reported, 2100 is not. A rate of 0 is no trouble here either, as it also
    // stands for missing figures.
    if (!this.isLive || limitation !== "bandwidth" || !kbps || kbps >= enoughBitrate * maxBitrate) return null;
    return `uplink carrying ${String(kbps)} of ${String(maxBitrate)} kbps`;
  }

  /** Ends the stream on the platform, even from a page that closes. */
  async #end(resourceUrl: string) {
    // `keepalive` lets the request outlive the page, which the "pagehide" listener relies on.
    const goodbye = fetch(resourceUrl, { method: "DELETE", keepalive: true, headers: this.#authorization });
    // The `catch` keeps a failed request from rejecting the race, and so `stop` as well. After the
    // timeout the request itself may still be under way.
    await Promise.race([goodbye.catch(() => {}), new Promise((done) => setTimeout(done, goodbyePatience))]);
  }

  get #authorization(): Record<string, string> {
    return this.token ? { Authorization: `Bearer ${this.token}` } : {};
  }

  async #connect(connection: RTCPeerConnection, stream: MediaStream) {
    for (const track of stream.getTracks()) {
      const transceiver = connection.addTransceiver(track, { direction: "sendonly", streams: [stream] });
      // Codec preferences shape the offer, so they have to be set before `setLocalDescription`.
      if (track.kind === "video") this.#preferVideoCodec(transceiver);
    }
    const connected = Promise.withResolvers<void>();
    // An earlier step may throw before the promise is awaited. Without this handler its later
    // rejection would be reported as unhandled.
    connected.promise.catch(() => {}); // awaited below, if necessary
    connection.onconnectionstatechange = () => {
      if (connection !== this.#connection) return;
      const { connectionState: state } = connection;
      if (state === "connected") {
        this.state = "live";
        this.#startStats();
        connected.resolve();
      } else if (["failed", "disconnected", "closed"].includes(state)) {
        // While `publish` is waiting, the rejection below ends it. Once live, the promise is
        // settled already, and only `state` and `error` tell of the loss.
        this.#fail(`connection ${state}`);
        connected.reject(new Error(this.error));
      }
    };
    const { liveStreams } = await this.#pageSettings.getPageSettings();
    // Has to precede `setLocalDescription`, which starts the search for addresses.
    if (liveStreams.stun) connection.setConfiguration({ iceServers: [{ urls: liveStreams.stun }] });
    await connection.setLocalDescription();
    // The offer is posted once and no addresses are sent later, so it must contain those found by
    // now.
    await gathered(connection);
    const answer = await this.#offer(connection);
    if (answer.status === 409) throw new Error("This stream is live already, from another window.");
    if (answer.status === 401 || answer.status === 403) throw new Error("The streaming server refused the stream key.");
    if (!answer.ok)
      throw new Error(`The server didn't accept the stream: ${String(answer.status)} ${answer.statusText}`);
    // Servers may send relative addresses. With the endpoint "/whip/a", a location "b" becomes
    // "/whip/b" on the same host; the endpoint itself may be relative to the page.
    const addressOf = (path: string) => new URL(path, new URL(this.endpoint, document.baseURI)).href;
    const location = answer.headers.get("Location");
    const resourceUrl = location && addressOf(location);
    const [, watched] = /<([^<>]+)>; rel="alternate"/.exec(answer.headers.get("Link") ?? "") ?? [];
    // A `stop` during the request couldn't know the resource address yet, so the stream that the
    // server has just opened is ended here.
    if (connection !== this.#connection) {
      if (resourceUrl) void this.#end(resourceUrl);
      throw stopped();
    }
    this.#resourceUrl = resourceUrl;
    if (watched) this.watchUrl = addressOf(watched);
    await connection.setRemoteDescription({
      type: "answer",
      sdp: withBitrateHints(await answer.text(), { ...this.options, maxBitrate: mostBitrate }),
    });
    // Changes no option; it hands the current ones to the video sender, including limits set while
    // connecting.
    await this.limit({});
    // The timer isn't cleared after success, as rejecting a settled promise does nothing.
    setTimeout(() => connected.reject(new Error("The server doesn't take the stream.")), connectPatience);
    await connected.promise;
  }

  async #offer(connection: RTCPeerConnection) {
    for (let tries = 1; ; tries++) {
      const answer = await fetch(this.endpoint, {
        method: "POST",
        headers: { "Content-Type": "application/sdp", ...this.#authorization },
        body: connection.localDescription?.sdp ?? "",
        signal: AbortSignal.timeout(answerPatience),
      }).catch((cause: unknown) => {
        // Covers both a failed request and the timeout of `answerPatience`. Neither is tried
        // again; only a 409 is.
        throw new Error("The streaming server can't be reached. Check your connection and try again.", { cause });
      });
      // The last 409 is returned too, and `#connect` turns it into a message. If the attempt was
      // stopped meanwhile, `publish` replaces that error with `stopped()`.
      if (answer.status !== 409 || tries === mostTries || connection !== this.#connection) return answer;
      await new Promise((again) => setTimeout(again, triesEvery));
    }
  }

  #preferVideoCodec(transceiver: RTCRtpTransceiver) {
    const { codec } = this.options;
    const codecs = preferredCodecs(RTCRtpSender.getCapabilities("video")?.codecs ?? [], codec);
    if (codecs) transceiver.setCodecPreferences(codecs);
    else console.warn(`WHIP: ${codec} not available in this browser, using default codec order`);
  }

  async #tune(sender: RTCRtpSender) {
    // `setParameters` accepts only the object from the latest `getParameters`, so that one is
    // changed and handed back.
    const parameters = sender.getParameters();
    const [encoding] = parameters.encodings;
    if (!encoding) return;
    const { maxBitrate, maxFramerate } = this.options;
    // The options are in kbit/s and the encoder wants bit/s: 6000 becomes 6,000,000.
    Object.assign(encoding, {
      maxBitrate: maxBitrate * 1000,
      maxFramerate,
      scaleResolutionDownBy: 1,
      priority: "high",
      networkPriority: "high",
    });
    // When short of bandwidth or computing power, the browser lowers the resolution before the
    // frame rate.
    parameters.degradationPreference = "maintain-framerate";
    // A refusal is only logged, as the stream can go on with its former limits.
    await sender.setParameters(parameters).catch((error: unknown) => console.warn("WHIP: limits", error));
  }

  #startStats() {
    clearInterval(this.#statsTimer);
    this.#connectedAt = performance.now();
    this.#measured = { bytes: 0, at: this.#connectedAt };
    // Otherwise each tick of the timer would set off Angular's change detection.
    this.#zone.runOutsideAngular(() => {
      this.#statsTimer = setInterval(() => void this.#pollStats().catch(() => {}), statsInterval);
    });
  }

  async #pollStats() {
    const connection = this.#connection;
    const report = [...((await connection?.getStats()) ?? new Map<string, unknown>()).values()] as StatsEntry[];
    // The connection may have been stopped during the wait; its figures would then overwrite the
    // emptied ones.
    if (!connection || connection !== this.#connection) return;
    const picture = report.findLast(({ type, kind }) => type === "outbound-rtp" && kind === "video");
    if (!picture) return;
    const pair = report.findLast(({ type, state }) => type === "candidate-pair" && state === "succeeded");
    const { bytesSent = 0, framesPerSecond = 0, frameWidth: width = 0, frameHeight: height = 0 } = picture;
    const now = performance.now();
    const grown = Math.max(0, bytesSent - this.#measured.bytes);
    this.bytesSent += grown;
    // Bits per millisecond equal kbit/s: 750,000 bytes more after 2000 ms are 8 * 750,000 / 2000 =
    // 3000 kbps. The codec's name is in an entry of its own, found by `codecId`.
    this.stats = {
      codec: report.find(({ id }) => id === picture.codecId)?.mimeType?.replace("video/", "") ?? "",
      kbps: Math.round((8 * grown) / (now - this.#measured.at)),
      fps: Math.round(framesPerSecond),
      width,
      height,
      rtt: Math.round((pair?.currentRoundTripTime ?? 0) * 1000),
      limitation: picture.qualityLimitationReason ?? "",
    };
    // Only now, as the rate above needs the previous values.
    this.#measured = { bytes: bytesSent, at: now };
  }

  #fail(message: string) {
    // The connection is left in `#connection`, so that a later `stop` or `publish` still closes
    // it.
    clearInterval(this.#statsTimer);
    this.state = "error";
    this.error = message;
    console.error("WHIP:", message);
  }
}

/**
 * One shape for all kinds of entries in the report. Each kind carries only some of the figures, so
 * all but `id` and `type` are optional.
 */
interface StatsEntry {
  id: string;
  type: string;
  kind?: string;
  state?: string;
  codecId?: string;
  mimeType?: string;
  bytesSent?: number;
  framesPerSecond?: number;
  frameWidth?: number;
  frameHeight?: number;
  qualityLimitationReason?: string;
  currentRoundTripTime?: number;
}

/** Resolves with the connection's description. Addresses that take too long to find are left out. */
function gathered(connection: RTCPeerConnection) {
  return new Promise<void>((done) => {
    const look = () => {
      if (connection.iceGatheringState === "complete") done();
    };
    connection.addEventListener("icegatheringstatechange", look);
    // Whichever comes first wins, the event or the timer; a second `done` has no effect. The
    // promise never rejects.
    setTimeout(done, gatheringPatience);
    // Gathering may be complete already, and then no further event would come.
    look();
  });
}
