import { inject, NgZone, Service } from "@angular/core";
import { addLoss } from "../../core/losses.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { RoomSocket } from "../../room/client/room-socket.ts";
import { RoomSession } from "../../room/client/session.ts";
import { AutomaticQuality } from "./automatic-quality.ts";
import { Composition } from "./composition.ts";
import { LiveState } from "./live-state.ts";
import { type Output, type OutputState, stopped, wasStopped } from "./output.ts";
import { DEFAULT_QUALITY_PRESET, pickAutoPreset, presetOf, type QualityPreset } from "./quality.ts";
import { RtmpStreamer } from "./rtmp-streamer.ts";
import { SavedEndpoints } from "./saved-endpoints.ts";
import { TestClip } from "./test-clip.ts";
import { WhipPublisher } from "./whip-publisher.ts";
import { WHIP_DEFAULTS } from "./whip-sdp.ts";

export interface StreamEvent {
  at: number;
  text: string;
  kind: "info" | "warn" | "error";
}

const mostEvents = 40;
const watchInterval = 3000;
const longestPause = 30_000;
/** Milliseconds without a line after which its host is told, who may look elsewhere. Most breaks are shorter. */
const toldOutage = 15_000;
/** Milliseconds without a line after which a stream is over, as nobody waits for it any more. */
const longestOutage = 600_000;
const interrupted = "Your live stream is interrupted. Vimo connects it again as soon as it can";

/** What the host wants to be live, and how to start it, at first and each time that the line breaks. */
interface Wish {
  output: Output;
  /** `elapsed`: seconds since it began. */
  start: (stream: MediaStream, elapsed: number) => Promise<void>;
  startedAt: number;
}

const limitsOf = ({ maxBitrate, fps: maxFramerate }: QualityPreset) => ({ maxBitrate, maxFramerate });

/** Brings the composed stream to a platform and keeps it there. */
@Service()
export class LiveStream {
  readonly #composition = inject(Composition);
  readonly #endpoints = inject(SavedEndpoints);
  readonly #live = inject(LiveState);
  readonly #clip = inject(TestClip);
  readonly #zone = inject(NgZone);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);
  readonly #quality = new AutomaticQuality();
  readonly whip = inject(WhipPublisher);
  readonly rtmp = inject(RtmpStreamer);
  preset = DEFAULT_QUALITY_PRESET;
  /** The codec for WHIP. */
  codec = WHIP_DEFAULTS.codec;
  /** The events of the last stream, oldest first. */
  streamEvents: StreamEvent[] = [];
  #wish: Wish | null = null;
  /** Settles when the wanted stream has begun, or won't. Changes wait for it, as they would end the start. */
  #begun = Promise.resolve();
  #isChangingQuality = false;
  #watchdog: ReturnType<typeof setInterval> | undefined;
  #liveSince = 0;
  /** Bytes that were sent before the last interruption. */
  #sentBefore = 0;
  #attempts = 0;
  #pausedTicks = 0;
  #downSince = 0;
  #isOutageTold = false;
  #resumes = 0;

  constructor() {
    this.#live.liveStream = this;
    addLoss({ text: () => this.#wish && "Your live stream will end.", asks: ["page", "leave", "end"] });
    this.#composition.secondPassed.subscribe((now) => this.#adapt(now));
    this.#composition.started.subscribe(() => this.#quality.changed(performance.now()));
    this.#composition.stopped.subscribe(() => void this.#end());
    const beginAgain = () => {
      if (this.#liveSince && !this.#isChangingQuality) void this.#resume();
    };
    this.#composition.renewed.subscribe(beginAgain);
    const session = inject(RoomSession);
    session.entered.subscribe(() => {
      if (this.isReconnecting) beginAgain(); // there is a line again
    });
    session.woke.subscribe(() => void this.#giveUp("because this computer went to sleep"));
  }

  /** The output that is used, or was last used. */
  get output(): Output {
    return this.#wish?.output ?? (this.whip.state === "idle" ? this.rtmp : this.whip);
  }

  /** The stream's state. After a lost line it isn't over, but starting again. */
  get state(): OutputState {
    const { state } = this.output;
    return this.#wish && state !== "live" ? "starting" : state;
  }

  get isPublishing() {
    return this.state === "live";
  }

  get isReconnecting() {
    return this.#liveSince > 0 && !this.isPublishing;
  }

  /** Whether the platform only forwards the stream, so that all viewers get the size that is sent. */
  get #isForwarded() {
    return this.#endpoints.isOwn(this.whip.endpoint);
  }

  /** Seconds since it went live, with all interruptions. */
  get elapsedSeconds() {
    return this.#liveSince ? Math.floor((Date.now() - this.#liveSince) / 1000) : 0;
  }

  get bytesSent() {
    return this.#sentBefore + this.output.bytesSent;
  }

  get autoReducedTo() {
    return this.#quality.autoReducedTo;
  }

  /** Goes live over RTMP. Resolves when the platform has the picture; rejects with words for the user. */
  async startRtmp(url: string, key: string) {
    this.#endpoints.saveRtmpEndpoint(url, key);
    await this.#goOnAir(this.rtmp, (stream, elapsed) =>
      this.rtmp.start(stream, url, key, this.preset.maxBitrate, elapsed),
    );
  }

  async stopRtmp() {
    await this.#takeOffAir();
  }

  async goLive(url: string, token = "") {
    await this.#goOnAir(this.whip, async (stream) => {
      const { maxBitrate } = this.preset;
      const rates = { startBitrate: Math.round(0.6 * maxBitrate), minBitrate: Math.min(1500, maxBitrate) };
      await this.whip.publish(stream, url, token, { codec: this.codec, ...limitsOf(this.preset), ...rates });
    });
  }

  /** Goes live at the platform's own address, or the one that was last used. */
  async goLiveWithSavedEndpoint() {
    await this.#endpoints.readEndpoints();
    const { url, token } = this.#endpoints.loadEndpoint();
    await this.goLive(url, this.#endpoints.isOwn(url) ? await this.#socket.request("getLiveStreamKey") : token);
  }

  async stopStreaming() {
    await this.#takeOffAir();
    this.#live.previewVisible = false;
    await this.restIfUnused();
  }

  async setCodec(codec: string) {
    this.codec = codec;
    await this.#begun;
    if (this.#wish?.output === this.whip) await this.#resume();
  }

  /** `choice`: "auto", or the id of a quality that then stays. */
  async applyQualityChoice(choice: string) {
    this.#endpoints.saveQualityChoice(choice);
    const isAutomatic = !choice || choice === "auto";
    const preset = isAutomatic ? pickAutoPreset() : presetOf(choice);
    if (!preset) return;
    this.#quality.adaptiveQuality = isAutomatic;
    this.#quality.qualityCeiling = isAutomatic ? null : preset;
    await this.setPreset(preset);
  }

  /** Changes the quality. Over RTMP the stream stops for some seconds, as platforms take one size for each. */
  async setPreset(preset: QualityPreset) {
    if (this.#wish) this.noteStreamEvent(`Changed to ${preset.label}`);
    await this.#change(preset);
  }

  async #change(preset: QualityPreset) {
    this.#quality.changed(performance.now());
    const { id, maxBitrate } = this.preset;
    this.preset = preset;
    if (preset.id === id && preset.maxBitrate === maxBitrate) return;
    if (this.#clip.recording) await this.#clip.downloadTestClip(); // an encoder keeps its first size
    await this.#begun;
    this.#isChangingQuality = true;
    try {
      const wish = this.#wish;
      const { videoTrack } = this.#composition;
      const goesOn = wish?.output === this.whip && this.whip.isLive;
      if (!goesOn) await wish?.output.stop();
      await this.#composition.resize(preset);
      if (goesOn && videoTrack === this.#composition.videoTrack) await this.whip.limit(limitsOf(preset));
      else if (wish && wish === this.#wish) await this.#resume();
    } finally {
      this.#isChangingQuality = false;
    }
  }

  noteStreamEvent(text: string, kind: StreamEvent["kind"] = "info") {
    this.streamEvents = [...this.streamEvents, { at: Date.now(), text, kind }].slice(-mostEvents);
  }

  closeStage() {
    this.#composition.stop();
  }

  /** Ends the composition if nobody uses it. A test clip ends with its preview. */
  async restIfUnused() {
    if (!this.#live.previewVisible) await this.#clip.downloadTestClip();
    if (!this.#wish && !this.#live.previewVisible) this.#composition.stop();
  }

  async #goOnAir(output: Output, start: Wish["start"]) {
    const former = this.#wish;
    const wish: Wish = { output, start, startedAt: Date.now() };
    this.#want(wish);
    this.preset = presetOf(this.preset.id) ?? this.preset; // the line may carry more than it did for the last stream
    this.streamEvents = [];
    this.#sentBefore = 0;
    this.noteStreamEvent(`Going live at ${this.preset.label}`);
    this.#live.statusPanelVisible = true;
    this.#composition.streamElements.restartAnimations();
    const beginning = Promise.resolve(former?.output.stop()).then(() => this.#begin(wish, 0));
    this.#begun = beginning.catch(() => {});
    try {
      await beginning;
      this.#liveSince = Date.now();
      this.#quality.startAnew(performance.now());
      this.noteStreamEvent("Live");
      this.#watch();
    } catch (error) {
      if (wish !== this.#wish) throw error;
      this.#want(null);
      if (!wasStopped(error)) this.noteStreamEvent(error instanceof Error ? error.message : String(error), "error");
      await this.restIfUnused();
      throw error;
    }
  }

  /** Starts what the host wants, unless they change their mind meanwhile. */
  async #begin(wish: Wish, elapsed: number) {
    const stream = await this.#composition.start();
    if (wish !== this.#wish) throw stopped();
    await wish.start(stream, elapsed);
    if (wish !== this.#wish) throw stopped();
  }

  async #takeOffAir() {
    const { output } = this;
    this.noteStreamEvent("Stream stopped");
    this.#live.statusPanelVisible = false;
    this.#forget();
    await output.stop();
    await this.restIfUnused();
  }

  async #giveUp(why: string) {
    if (!this.#wish) return;
    this.#toast.tellAtOnce(`Your live stream has ended ${why}`);
    await this.#takeOffAir();
  }

  /** Ends the composition, and everything that needs it. */
  async #end() {
    const { output } = this;
    this.#forget();
    this.#live.statusPanelVisible = false;
    this.#clip.drop();
    await output.stop();
  }

  #want(wish: Wish | null) {
    this.#wish = wish;
    this.#live.isSending = wish !== null;
  }

  #forget() {
    this.#want(null);
    this.#liveSince = 0;
    clearInterval(this.#watchdog);
    this.#toast.takeAway(interrupted);
  }

  /** Starts the stream again. Failures are left to `#look`. Of several calls only the last one goes on. */
  async #resume() {
    const wish = this.#wish;
    if (!wish) return;
    const turn = ++this.#resumes;
    try {
      await wish.output.stop();
      if (wish !== this.#wish || turn !== this.#resumes) return;
      this.#sentBefore += wish.output.bytesSent;
      await this.#begin(wish, (Date.now() - wish.startedAt) / 1000);
      this.#isBack();
    } catch (error) {
      if (!wasStopped(error)) console.warn("WebinarCompositor: reconnect failed, will try again", error);
    }
  }

  #watch() {
    clearInterval(this.#watchdog);
    this.#attempts = this.#pausedTicks = this.#downSince = 0;
    this.#isOutageTold = false;
    this.#zone.runOutsideAngular(() => {
      this.#watchdog = setInterval(() => void this.#look(), watchInterval);
    });
  }

  /** Brings a broken line back: first at once, and then after longer and longer pauses. */
  async #look() {
    const { state } = this.output;
    if (this.#isChangingQuality) return;
    if (state === "live") {
      this.#isBack();
      return;
    }
    if (this.#downSince && Date.now() - this.#downSince > toldOutage) this.#tellOutage();
    if (state === "starting" || state === "connecting") return;
    this.#downSince ||= Date.now();
    if (Date.now() - this.#downSince > longestOutage) {
      const why = escapeMarkup(this.output.error);
      await this.#zone.run(() => this.#giveUp(`because it was interrupted for ten minutes. ${why}`));
      return;
    }
    const pause = Math.min(watchInterval * 2 ** this.#attempts, longestPause);
    if (watchInterval * this.#pausedTicks < pause) {
      this.#pausedTicks++;
      return;
    }
    this.#pausedTicks = 0;
    this.#attempts++;
    this.noteStreamEvent(`Reconnecting (attempt ${String(this.#attempts)}): ${this.output.error}`, "error");
    await this.#resume();
  }

  #tellOutage() {
    if (this.#isOutageTold) return;
    this.#isOutageTold = true;
    this.#zone.run(() => this.#toast.tellAtOnce(interrupted));
  }

  #isBack() {
    const seconds = Math.round((Date.now() - this.#downSince) / 1000);
    if (this.#downSince) this.noteStreamEvent(`Live again after ${String(seconds)} s`);
    if (this.#isOutageTold) {
      this.#zone.run(() => this.#toast.takeAway(interrupted));
      this.#toast.notifyAtOnce("Your live stream is back");
    }
    this.#isOutageTold = false;
    this.#attempts = this.#pausedTicks = this.#downSince = 0;
  }

  #adapt(now: number) {
    if (this.#clip.recording || this.#isChangingQuality) return;
    const { output, preset, isPublishing } = this;
    const isUnsettled = this.#wish !== null && !isPublishing;
    const mayRise = isPublishing && output === this.whip && this.whip.hasRoom && !this.#isForwarded;
    const uplinkTrouble = output.troubleOf(preset);
    const { lineKbps } = output;
    const { fps } = this.#composition.stats;
    const step = this.#quality.adaptQuality(now, { preset, fps, mayRise, isUnsettled, uplinkTrouble, lineKbps });
    if (!step) return;
    console.warn("WebinarCompositor:", step.text);
    this.noteStreamEvent(step.text, step.kind);
    this.#change(step.preset).catch((error: unknown) => console.error("WebinarCompositor: quality", error));
  }
}
