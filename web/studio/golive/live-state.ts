import { inject, Service } from "@angular/core";
import { CrashNote } from "../../core/crash-note.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import type { OutputState } from "./output.ts";

/** What the room's page shows of a stream. The code that makes one loads only when it is needed. */
@Service()
export class LiveState {
  readonly #panel = inject(SidePanel);
  readonly #note = new CrashNote("sendsLiveStream", "Your live stream has ended because the page was loaded again");
  /** The stream, once its code has loaded. */
  liveStream: { readonly state: OutputState; closeStage(): void } | null = null;
  /** Whether it is being started or stopped. */
  streamingBusy = false;
  previewVisible = false;
  /** Whether the status panel also shows the stream itself. */
  statusPreviewVisible = false;

  #isPill = false;

  constructor() {
    // Closes the status panel when another one takes its place.
    this.#panel.replaced.subscribe((name) => {
      if (name === "stream") this.#isPill = true;
    });
  }

  /** Notes that a stream is sent, so that the page can tell of it after a crash. */
  set isSending(isSending: boolean) {
    this.#note.isRunning = isSending;
  }

  /** Ends the stream when the stage is left. */
  close() {
    this.previewVisible = false;
    this.liveStream?.closeStage();
  }

  get streamState(): OutputState {
    return this.liveStream?.state ?? "idle";
  }

  /** Whether the stream is starting or running. */
  get isStreaming() {
    return this.streamState === "live" || this.streamState === "starting";
  }

  get statusPanelVisible() {
    return this.#isPill || this.#panel.shown === "stream";
  }

  /** Opens the panel in full size, or closes it. */
  set statusPanelVisible(isVisible: boolean) {
    this.#isPill = false;
    if (isVisible) this.#panel.show("stream");
    else this.#panel.close("stream");
  }

  /** Whether the panel is reduced to a pill. */
  get statusPanelMinimized() {
    return this.#isPill;
  }

  set statusPanelMinimized(isPill: boolean) {
    this.statusPanelVisible = !isPill;
    this.#isPill = isPill;
  }
}
