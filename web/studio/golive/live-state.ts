import { inject, Service } from "@angular/core";
import { desktopBridge } from "../../core/bridge.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import type { OutputState } from "./output.ts";

const sending = "sendsLiveStream";

/** What the room's page shows of a stream. All that makes one is loaded when it is wanted. */
@Service()
export class LiveState {
  readonly #panel = inject(SidePanel);
  /** Tells how the stream does, once that is loaded. */
  stream: { readonly state: OutputState; closeStage(): void } | null = null;
  /** A start or stop is under way. */
  streamingBusy = false;
  previewVisible = false;
  /** The status panel shows the stream itself too. */
  statusPreviewVisible = false;

  #isPill = false;

  constructor() {
    // A browser tells of crashes itself, and copies what is noted into a second window.
    if (desktopBridge() && sessionStorage.getItem(sending))
      inject(ToastService).toast("Your live stream has ended, as its page crashed", ToastKind.Warning, 8000);
    this.isSending = false;
    addEventListener("pagehide", () => (this.isSending = false));
    // Another panel has taken the place beside the stage.
    this.#panel.replaced.subscribe((name) => {
      if (name === "stream") this.#isPill = true;
    });
  }

  /** Noted for the page that comes after a crash: it alone finds it. */
  set isSending(isSending: boolean) {
    if (isSending) sessionStorage.setItem(sending, "yes");
    else sessionStorage.removeItem(sending);
  }

  /** The stage is left, and the stream ends with it. */
  close() {
    this.previewVisible = false;
    this.stream?.closeStage();
  }

  get streamState(): OutputState {
    return this.stream?.state ?? "idle";
  }

  /** The stream begins or runs. */
  get isStreaming() {
    return this.streamState === "live" || this.streamState === "starting";
  }

  get statusPanelVisible() {
    return this.#isPill || this.#panel.shown === "stream";
  }

  /** It opens in full size. */
  set statusPanelVisible(isVisible: boolean) {
    this.#isPill = false;
    if (isVisible) this.#panel.show("stream");
    else this.#panel.close("stream");
  }

  /** A pill stands in the panel's place. */
  get statusPanelMinimized() {
    return this.#isPill;
  }

  set statusPanelMinimized(isPill: boolean) {
    this.statusPanelVisible = !isPill;
    this.#isPill = isPill;
  }
}
