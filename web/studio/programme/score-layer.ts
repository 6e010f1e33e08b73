import { inject, NgZone, Service } from "@angular/core";
import { noScore, oldScore } from "../../../protocol/live-scores.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../../room/room-client.ts";
import { type Painting, paintingOfImage } from "../mix/painting.ts";
import { type LoadedPicture, loadPicture } from "./loaded-pictures.ts";
import { boxInScene, type StageLayer, wholeStage } from "./studio-frame.ts";

const overlayPage = "/assets/stumpline/index.html?matchId=";
/** The size for which the score's page is made, whatever the stream's. */
const layout = { width: 1920, height: 1080 };

const missing = "This match has no score yet. Check both IDs, or wait until it starts.";
const standing = "The live score isn't updating. It will continue on its own.";

/** A match's live score over the picture. A hidden page of its own draws it, and sends a picture every few seconds. */
@Service()
export class ScoreLayer {
  readonly #zone = inject(NgZone);
  readonly #room = inject(RoomClient);
  readonly #toast = inject(ToastService);
  scoreOverlayIframe: HTMLIFrameElement | null = null;
  /** The match whose score is shown. */
  match: { clubId: string; matchId: string } | null = null;
  /** Why there is no score, or no newer one; or empty. */
  scoreTrouble = "";
  #latest: LoadedPicture | null = null;
  #listening = new AbortController();

  addScoreOverlay(clubId: string, matchId: string) {
    this.removeScoreOverlay();
    this.match = { clubId, matchId };
    void this.#room.shareClubAndMatchToPeers(clubId.trim(), matchId.trim()); // the viewers get its score card, too
    const { width, height } = layout;
    const frame = document.createElement("iframe");
    const [match, club] = [matchId, clubId].map((id) => encodeURIComponent(id.trim()));
    frame.src = `${overlayPage}${match ?? ""}&clubId=${club ?? ""}&width=${String(width)}&height=${String(height)}`;
    frame.style.cssText = `position: fixed; left: -${String(2 * width)}px; width: ${String(width)}px; height: ${String(height)}px`;
    frame.inert = true;
    document.body.append(frame);
    this.scoreOverlayIframe = frame;
    this.#listening = new AbortController();
    const { signal } = this.#listening;
    const take = ({ source, data }: MessageEvent<unknown>) => {
      if (source !== frame.contentWindow) return;
      const trouble = data === noScore ? missing : data === oldScore ? standing : "";
      if (this.scoreTrouble !== trouble) this.#zone.run(() => this.#tell(trouble));
      if (typeof data !== "string" || !data.startsWith("data:image/")) return;
      const show = (picture: LoadedPicture) => {
        if (!signal.aborted) this.#latest = picture;
      };
      loadPicture(data).then(show, (error: unknown) => console.warn("[studio] no score", error));
    };
    this.#zone.runOutsideAngular(() => addEventListener("message", take, { signal }));
  }

  removeScoreOverlay() {
    this.#listening.abort();
    this.scoreOverlayIframe?.remove();
    this.scoreOverlayIframe = this.match = null;
    this.scoreTrouble = "";
    this.#latest = null;
  }

  /** Tells the host of trouble. An old score needs a toast, as the audience sees it wherever the host looks. */
  #tell(trouble: string) {
    this.scoreTrouble = trouble;
    if (trouble === standing) this.#toast.toast(trouble, ToastKind.Warning, 8000);
  }

  paintScore(scale: number): StageLayer {
    if (!this.#latest) return { items: [], paintings: new Map() };
    const box = boxInScene(wholeStage, scale);
    const painting = paintingOfImage(this.#latest.name, this.#latest.image, box.w, box.h);
    return {
      items: [{ source: painting.name, box, fit: "fill" }],
      paintings: new Map<string, Painting>([[painting.name, painting]]),
    };
  }
}
