/*
 * Takes a press of the go-live button through to a running or a stopped stream. A press stops a
 * running stream, does nothing while a start is under way, and otherwise leads through the design
 * dialog, the question for a destination where RTMP is supported, and the compositor's start. The
 * compositor holds the shared state, as isStreaming and streamingBusy decide what a press does.
 * Leaving a dialog unfinished ends the start quietly.
 */
import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { reasonOf, unreachable } from "../../core/rest/remote.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { StreamStudioDialogComponent, type StudioMode } from "../design/dialog/stream-studio-dialog.ts";
import { StreamDesignStore } from "../design/design-store.ts";
import { WebinarCompositor } from "./compositor.ts";
import { type GoLiveChoice, YoutubeGoLiveDialogComponent } from "./go-live-dialog.ts";
import { wasStopped } from "./output.ts";

const unsaved = "Your design could not be saved on this device: it lasts until this window closes.";

/** What the go-live button does, from the press to the picture on the platform. */
@Service()
export class GoLiveFlow {
  readonly #compositor = inject(WebinarCompositor);
  readonly #dialog = inject(MatDialog);
  readonly #toast = inject(ToastService);
  readonly #store = inject(StreamDesignStore);

  /** Opens the design that lies over the running stream. */
  async openStreamDesign() {
    await this.#design("edit");
  }

  /** Never rejects, but tells the user what went wrong. */
  async toggleYoutubeLive() {
    const compositor = this.#compositor;
    try {
      if (compositor.isStreaming) await this.#stop();
      else if (!compositor.streamingBusy) await this.#start();
    } catch (error) {
      if (wasStopped(error)) return;
      console.error("Going live failed", error);
      // The message below is markup, so the reason has to be escaped before it is put in.
      const reason = escapeMarkup(reasonOf(error, unreachable));
      this.#toast.toast(`<b>Your stream could not start.</b><br/>${reason}`, ToastKind.Danger, 8000);
    }
  }

  async #stop() {
    // Read before the stop and used twice, so that the call and the message agree even if stopping
    // changes the output.
    const isOnRtmp = this.#compositor.output === this.#compositor.rtmp;
    await (isOnRtmp ? this.#compositor.stopRtmp() : this.#compositor.stopStreaming());
    this.#toast.toast(isOnRtmp ? "YouTube stream stopped" : "Stream stopped");
  }

  async #start() {
    const compositor = this.#compositor;
    // Set before the first await, so that a second press while a dialog is open changes nothing.
    compositor.streamingBusy = true;
    try {
      const isAsked = compositor.rtmp.supported;
      if (!(await this.#design(isAsked ? "go-live" : "go-live-at-once"))) return;
      if (isAsked) {
        const choice = await this.#askForDestination();
        if (!choice) return;
        await compositor.applyQualityChoice(choice.qualityId);
        await compositor.startRtmp(choice.rtmpUrl, choice.streamKey);
      } else await compositor.goLiveWithSavedEndpoint();
      if (this.#store.saveFailed) this.#warn(`Your stream is live. ${unsaved}`);
      else this.#toast.toast("Your stream is live", ToastKind.Success);
    } finally {
      // Reached after a success, a cancelled dialog and an error alike. Without it, one cancelled
      // start would leave the button without effect.
      compositor.streamingBusy = false;
      await compositor.restIfUnused();
    }
  }

  /** Opens the design, and resolves with whether the host has finished it. */
  async #design(mode: StudioMode) {
    const config = StreamStudioDialogComponent.configFor(mode);
    const dialog = openOnce<StudioMode, boolean>(this.#dialog, StreamStudioDialogComponent, config);
    // A dialog that is dismissed without a result gives undefined, which counts as not finished.
    const isDone = (await firstValueFrom(dialog.afterClosed())) === true;
    if (isDone && this.#store.saveFailed) this.#warn(unsaved);
    return isDone;
  }

  #warn(text: string) {
    this.#toast.toast(text, ToastKind.Warning, 8000);
  }

  async #askForDestination() {
    // Has to be awaited first, as loadRtmpEndpoint answers at once and can't wait for what is read
    // here.
    await this.#compositor.readEndpoints();
    const { url, key, qualityId } = this.#compositor.loadRtmpEndpoint();
    const data: GoLiveChoice = { rtmpUrl: url, streamKey: key, qualityId };
    const dialog = openDialog<unknown, GoLiveChoice, GoLiveChoice | null>(this.#dialog, YoutubeGoLiveDialogComponent, {
      width: "420px",
      data,
      autoFocus: "#ytKey",
    });
    return firstValueFrom(dialog.afterClosed());
  }
}
