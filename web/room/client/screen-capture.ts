import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";
import type { CaptureSource, DesktopBridge } from "../../../protocol/bridge.ts";
import { desktopBridge } from "../../core/bridge.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";

/** Whether a track shows a whole screen, and so this page, too: shown here, it would repeat itself without end. */
export const isWholeScreen = (track: MediaStreamTrack | null | undefined) =>
  track?.getSettings().displaySurface === "monitor";

/**
 * Sound as it is, in stereo, without the voices that this page plays. Browsers that can't leave these out take them away
 * as an echo, and treat the rest as a voice, too.
 */
const wholeSound: boolean | (MediaTrackConstraints & { restrictOwnAudio: boolean }) =
  "mediaDevices" in navigator && "restrictOwnAudio" in navigator.mediaDevices.getSupportedConstraints()
    ? { restrictOwnAudio: true, autoGainControl: false, echoCancellation: false, noiseSuppression: false }
    : true;

/** Lets the user choose a screen or window to show. */
@Service()
export class ScreenCapture {
  readonly #dialog = inject(MatDialog);

  /** Null when the user cancels. All but a film has to be sharp first. With its sound, a tab may play one, too. */
  async choose({ withSound, isFilm = false }: { withSound: boolean; isFilm?: boolean }) {
    const desktop = desktopBridge();
    const source = desktop && (await this.#pick(desktop));
    if (desktop && !source) return null;
    try {
      const stream = await navigator.mediaDevices.getDisplayMedia({
        video: {
          frameRate: { ideal: withSound ? 30 : 15, max: 30 },
          // For one of several monitors the browser asks again, and should only offer these.
          ...(source?.startsWith("screen:") && { displaySurface: "monitor" }),
        },
        audio: withSound && wholeSound,
      });
      for (const track of stream.getVideoTracks()) track.contentHint = isFilm ? "motion" : "detail";
      return stream;
    } catch (error) {
      if (error instanceof DOMException && error.name === "NotAllowedError") return null;
      throw error;
    }
  }

  /** Asks in the desktop app, which doesn't by itself. */
  async #pick(desktop: DesktopBridge) {
    const [{ ScreenPicker }, sources] = await Promise.all([
      import("../../core/dialogs/screen-picker.ts"),
      desktop.listCaptureSources(),
    ]);
    const data: readonly CaptureSource[] = sources;
    const picker = openDialog<unknown, typeof data, string>(this.#dialog, ScreenPicker, { width: "46rem", data });
    const id = await firstValueFrom(picker.afterClosed());
    return id && (await desktop.chooseCaptureSource(id)) ? id : null;
  }
}
