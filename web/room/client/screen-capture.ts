import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";
import type { CaptureSource, DesktopBridge } from "../../../protocol/bridge.ts";
import { desktopBridge } from "../../core/bridge.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";

/** What the browser knows of a captured screen, window or tab. */
const known = "mediaDevices" in navigator ? navigator.mediaDevices.getSupportedConstraints() : {};

/**
 * Whether my track shows a whole screen, and so this page, too: shown here, it would repeat itself without end. Firefox
 * doesn't say so: there it is a picture of the screen's own size, with a name, which those of players don't have.
 */
export function isWholeScreen(track: MediaStreamTrack | null | undefined) {
  if (!track) return false;
  const { displaySurface, width = 0, height = 0 } = track.getSettings();
  if ("displaySurface" in known) return displaySurface === "monitor";
  const isAsLarge = (length: number, whole: number) => Math.abs(length - whole * devicePixelRatio) < 2;
  return track.label !== "" && isAsLarge(width, screen.width) && isAsLarge(height, screen.height);
}

/**
 * Sound as it is, in stereo, without the voices that this page plays. Browsers that can't leave these out take them away
 * as an echo, and treat the rest as a voice, too.
 */
const wholeSound: boolean | (MediaTrackConstraints & { restrictOwnAudio: boolean }) =
  "restrictOwnAudio" in known
    ? { restrictOwnAudio: true, autoGainControl: false, echoCancellation: false, noiseSuppression: false }
    : true;

/** Lets the user choose a screen or window to show. */
@Service()
export class ScreenCapture {
  readonly #dialog = inject(MatDialog);

  /** Null when the user cancels. All but a film is sent sharp; with sound it also moves well, as a tab may play a film. */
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
      if (!(error instanceof DOMException) || error.name !== "NotAllowedError") throw error;
      if (/by system/i.test(error.message)) throw error; // a Mac forbids it, and Chrome says so in these words alone
      return null;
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
