/*
 * Presents the compositor's state as words, figures and a link for the template. The getters read
 * the compositor afresh each time, so no figure is stored here that could go stale. The buttons
 * work the other way: they set the compositor's flags for the panel, or ask it to stop the stream.
 * Closing or minimizing therefore leaves the stream alone.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { AppState } from "../../core/app-state.ts";
import { CopyService } from "../../core/copy-service.ts";
import { formatPreferredTime } from "../../core/dates/format.ts";
import { Named } from "../../core/look/named.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { Floating } from "../../room/page/floating.ts";
import { VideoPlayer } from "../../room/tiles/video-player.ts";
import { WebinarCompositor } from "./compositor.ts";
import { isSlowed } from "./quality.ts";
import { elapsedLabel, sentLabel, uploadLabel } from "./stream-labels.ts";

/** The part of the quality's bitrate that counts as enough. */
const enoughUpload = 0.35;

/** How the stream does, in a panel beside the stage or as a small pill. */
@Component({
  selector: "stream-status-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Floating, MatButton, MatIcon, MatIconButton, MatTooltip, Named, VideoPlayer],
  templateUrl: "./status-panel.html",
  styleUrl: "./status-panel.css",
})
export class StreamStatusPanelComponent {
  readonly compositor = inject(WebinarCompositor);
  readonly panel = inject(SidePanel);
  readonly #appState = inject(AppState);
  readonly #copying = inject(CopyService);
  isStopping = false;

  get isLive() {
    return this.compositor.state === "live";
  }

  /**
   * Here reconnecting goes before the state, while in `title` being live goes first.
   */
  get word() {
    return this.compositor.isReconnecting ? "Reconnecting" : this.compositor.state;
  }

  get title() {
    if (this.isLive) return "Live";
    return this.compositor.isReconnecting ? "Reconnecting…" : `Stream ${this.compositor.state}`;
  }

  get elapsed() {
    return this.isLive ? elapsedLabel(this.compositor.elapsedSeconds) : "";
  }

  /**
   * Without a measured upload this is "--", not a zero.
   */
  get upload() {
    return uploadLabel(this.compositor.output.uploadKbps);
  }

  get sent() {
    return sentLabel(this.compositor.bytesSent);
  }

  get targetKbps() {
    return this.compositor.preset.maxBitrate;
  }

  /** Whether the stream is well. Still slides need little, so a low upload only counts when the line is behind. */
  get healthy() {
    const { output, preset } = this.compositor;
    const { uploadKbps } = output;
    // With a target of 4000, 1400 is enough. At 900 the stream is still well unless the output
    // reports trouble for this quality. An upload of 0 counts as well too, since it says nothing
    // about the line.
    return !uploadKbps || uploadKbps >= enoughUpload * this.targetKbps || !output.troubleOf(preset);
  }

  get isSlowed() {
    return isSlowed(this.compositor.preset);
  }

  /** The events, the latest first. */
  get events() {
    // `toReversed` makes a copy, so the compositor's own list keeps its order.
    return this.compositor.streamEvents.toReversed();
  }

  get watchUrl() {
    const { compositor } = this;
    const { endpoint, token, watchUrl } = compositor.whip;
    // Only a live stream that goes out over WHIP has a link. For any other output the address and
    // token in `whip` don't belong to what is running.
    if (!this.isLive || compositor.output !== compositor.whip) return "";
    // A link that the WHIP output already has is preferred to one worked out from its address and
    // token.
    return watchUrl || compositor.watchUrlFor(endpoint, token);
  }

  timeOf(at: number) {
    return formatPreferredTime(at, this.#appState.UserPreference);
  }

  copyLink() {
    return this.#copying.copy(this.watchUrl, "Link copied");
  }

  expand() {
    // The flag lives in the compositor, so everything that reads it there agrees on whether the
    // panel is a pill.
    this.compositor.statusPanelMinimized = false;
  }

  minimize() {
    this.compositor.statusPanelMinimized = true;
  }

  /** Closes the panel. The stream goes on. */
  close() {
    this.compositor.statusPanelVisible = false;
  }

  togglePreview() {
    this.compositor.statusPreviewVisible = !this.compositor.statusPreviewVisible;
  }

  async stopStream() {
    this.isStopping = true;
    await this.compositor.stopRtmp();
    this.isStopping = false;
  }
}
