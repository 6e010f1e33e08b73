/*
 * Drives the stream preview: its methods pass the work on to the shared `WebinarCompositor`, and
 * only the state of the screen is kept here. Starting, stopping and changing quality or codec go
 * through `#whileBusy`, which lets one of them run at a time, while going live has its own flag,
 * `rtmpBusy`. The getters read the compositor afresh, so their numbers and labels need no copies.
 * The RTMP fields are filled once the saved endpoint has been read, and `isLocked` stays true
 * until then.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { insist } from "../../core/insist.ts";
import { Named } from "../../core/look/named.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { untilDestroyed } from "../../core/until-destroyed.ts";
import { VideoPlayer } from "../../room/tiles/video-player.ts";
import { WebinarCompositor } from "./compositor.ts";
import { type ImageOverlay, logoUrl, overlayAnchors } from "./image-overlays.ts";
import { wasStopped } from "./output.ts";
import { presetOf, QUALITY_PRESETS } from "./quality.ts";
import { elapsedLabel, sentLabel } from "./stream-labels.ts";
import { WHIP_DEFAULTS } from "./whip-sdp.ts";

const MAX_LOGO_BYTES = 2 * 1024 * 1024;

/** What viewers would see, before anything is live, with a choice of quality, a test clip and logos. */
@Component({
  selector: "broadcast-preview",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatIconButton, MatTooltip, Named, VideoPlayer],
  templateUrl: "./broadcast-preview.html",
  styleUrl: "./broadcast-preview.css",
  host: { role: "region", "aria-label": "Stream preview" },
})
export class BroadcastPreview {
  readonly compositor = inject(WebinarCompositor);
  readonly #toast = inject(ToastService);
  readonly rtmp = this.compositor.rtmp;
  readonly presets = QUALITY_PRESETS;
  readonly codecs = [WHIP_DEFAULTS.codec, "VP9", "VP8", "AV1"];
  readonly anchors = overlayAnchors;
  /** Whether the picture is starting, stopping or changing its quality. */
  busy = false;
  rtmpBusy = false;
  /** Whether the saved address and key are in their fields. */
  #areEndpointsRead = false;
  showRtmpKey = false;
  overlayError = "";
  rtmpUrl = "";
  rtmpKey = "";

  constructor() {
    void insist(() => this.compositor.readEndpoints(), untilDestroyed()).then(() => {
      // The fields are filled before the flag is set, so `isLocked` can't turn false while they
      // still hold their empty start values.
      const { url, key } = this.compositor.loadRtmpEndpoint();
      Object.assign(this, { rtmpUrl: url, rtmpKey: key });
      this.#areEndpointsRead = true;
    });
  }

  get outputLine() {
    const { running, options, stats } = this.compositor;
    if (!running) return "";
    const cameras = `${String(stats.cams)} camera${stats.cams === 1 ? "" : "s"}`;
    const share = stats.hasShare ? " and a screen" : "";
    return `${String(options.width)}x${String(options.height)} - ${String(stats.fps)} fps - ${cameras}${share}`;
  }

  /**
   * The level is tripled, rounded and capped: 0.12 gives 36, while 0.5 would give 150 and stays at
   * 100.
   */
  get levelPercent() {
    return Math.min(100, Math.round(300 * this.compositor.stats.audioLevel));
  }

  get isLocked() {
    return !this.#areEndpointsRead || this.rtmpBusy || this.compositor.isStreaming;
  }

  /**
   * Looks at the stored endpoint, not at the field, so a key that is typed but not yet saved
   * doesn't count.
   */
  get rtmpKeySaved() {
    return this.compositor.loadRtmpEndpoint().key !== "";
  }

  /** The state, also while a lost line comes back. */
  get liveState() {
    const { state, elapsedSeconds, isReconnecting } = this.compositor;
    if (isReconnecting) return "reconnecting";
    return state === "live" ? `live ${elapsedLabel(elapsedSeconds)}` : state;
  }

  get sent() {
    return sentLabel(this.compositor.bytesSent);
  }

  /**
   * Reads the value of the field that sent the event. The event is optional because this method
   * also replaces `Object.prototype.valueOf`, which takes no arguments; without an event the
   * result is an empty string.
   */
  valueOf(event?: Event) {
    return (event?.target as HTMLInputElement | undefined)?.value ?? "";
  }

  /**
   * While the stream is being sent, a press on a running picture does nothing; the stream has to
   * be ended first.
   */
  toggleRunning() {
    const { compositor } = this;
    return this.#whileBusy(async () => {
      if (!compositor.running) await compositor.start();
      else if (!compositor.isStreaming) {
        // A clip that is still recording is saved before the picture it records goes away.
        if (compositor.recording) await compositor.downloadTestClip();
        compositor.stop();
      }
    });
  }

  async changePreset(event: Event) {
    const preset = presetOf(this.valueOf(event));
    if (preset) await this.#whileBusy(() => this.compositor.applyQualityChoice(preset.id));
  }

  async changeCodec(event: Event) {
    const codec = this.valueOf(event);
    if (codec) await this.#whileBusy(() => this.compositor.setCodec(codec));
  }

  async toggleRecording() {
    if (this.compositor.recording) await this.compositor.downloadTestClip();
    else this.compositor.startTestRecording();
  }

  async toggleRtmp() {
    // A second press during a start is dropped. Once `isStreaming` is true the press goes through
    // and stops the stream, even if `rtmpBusy` is still set.
    if (this.rtmpBusy && !this.compositor.isStreaming) return;
    this.rtmpBusy = true;
    try {
      if (this.compositor.isStreaming) await this.compositor.stopRtmp();
      else await this.compositor.startRtmp(this.rtmpUrl, this.rtmpKey);
    } catch (error) {
      if (!wasStopped(error)) console.error("Going live failed", error); // the output's own text is shown below
    } finally {
      this.rtmpBusy = false;
    }
  }

  rememberRtmpEndpoint() {
    this.compositor.saveRtmpEndpoint(this.rtmpUrl, this.rtmpKey);
  }

  forgetRtmpKey() {
    this.rtmpKey = "";
    this.rememberRtmpEndpoint();
  }

  async onLogoPicked(input: HTMLInputElement) {
    const [file] = input.files ?? [];
    this.overlayError = "";
    if (!file) return;
    if (!file.type.startsWith("image/")) this.overlayError = "Pick an image file.";
    else if (file.size > MAX_LOGO_BYTES) this.overlayError = "This logo is larger than 2 MB. Use a smaller one.";
    else {
      try {
        await this.compositor.addImageOverlay(await logoUrl(file));
      } catch (error) {
        console.error("A logo could not be added", error);
        this.overlayError = "This picture can't be shown. Try another one.";
      }
    }
    input.value = ""; // the same file can be picked again
  }

  setAnchor({ id }: ImageOverlay, event: Event) {
    this.compositor.updateOverlay(id, { anchor: this.valueOf(event) });
  }

  /** Closes it. A running stream goes on. */
  async close() {
    this.compositor.previewVisible = false;
    await this.compositor.restIfUnused();
  }

  /**
   * Runs one job at a time: a call during another is dropped, not queued. An error that
   * `wasStopped` recognizes ends quietly, others are logged and shown as a toast, so callers get
   * no rejection from `run`. `busy` is cleared in each case, as `finally` also runs after the
   * early `return`.
   */
  async #whileBusy(run: () => Promise<void>) {
    if (this.busy) return;
    this.busy = true;
    try {
      await run();
    } catch (error) {
      if (wasStopped(error)) return;
      console.error("The merged stream", error);
      this.#toast.toast("The stream's picture could not be made. Try again", ToastKind.Danger, 5000);
    } finally {
      this.busy = false;
    }
  }
}
