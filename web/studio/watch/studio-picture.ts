import { inject, Injectable, type OnDestroy } from "@angular/core";
import { isOn } from "../../../protocol/enumerations.ts";
import { isStudioParty } from "../../../protocol/party-kinds.ts";
import { AppState } from "../../core/app-state.ts";
import { RoomClient } from "../../room/room-client.ts";
import { ViewersPicture } from "./viewers-picture.ts";

/** Milliseconds that whoever makes the programme may need to reload the page. */
const patience = 30_000;
/** Milliseconds that a sound waits for its picture. After that, it plays with the last one. */
const longestSilence = 2000;

/** The studio's programme, as this viewer sees it. */
@Injectable()
export class StudioPicture implements OnDestroy {
  readonly #room = inject(RoomClient);
  readonly #appState = inject(AppState);
  stream: MediaStream | null = null;
  #shown: ViewersPicture | null = null;
  /** The next picture. Until it shows something, the last one stays. */
  #coming: ViewersPicture | null = null;
  #silentUntil = 0;
  /** The last received track, and the text that is written into it. */
  #received = "";

  /** Whether the last picture stays, as the programme's maker is disconnected or reloads, which looks like leaving. */
  isStill = false;
  #stillUntil = 0;

  follow() {
    const now = performance.now();
    const { studioVideo: picture, studioAudio: sound } = this.#room.sharedTracks;
    const { programmeSender } = this.#room;
    const isMissing = programmeSender !== undefined && this.#room.isMissing(programmeSender);
    if (picture && !isMissing) this.#stillUntil = now + patience;
    const isAway = this.stream !== null && (!picture || isMissing) && now < this.#stillUntil;
    if (!isAway) void this.#receive(picture, now);
    const isBeginning = this.#coming !== null && now < this.#silentUntil;
    this.isStill = isAway || (this.isStill && isBeginning);
    if (!isAway && !isBeginning) this.#play(this.#shown?.track, sound);
  }

  ngOnDestroy() {
    this.#coming?.stop();
    this.#shown?.stop();
    this.#coming = this.#shown = null;
  }

  /** The viewer's address, if the browser can't write it into the picture. */
  get textAbove() {
    return this.#shown?.textAbove ?? "";
  }

  /** The text in a protected picture. Guests have no address. */
  get #text() {
    const event = this.#room.ME_event;
    const isProtected = !!event && isStudioParty(event) && isOn(event.isMakeitPrivate);
    return (isProtected && this.#appState.CurrentUser?.email) || "";
  }

  async #receive(track: MediaStreamTrack | undefined, now: number) {
    const text = this.#text;
    const received = track ? `${track.id} ${text}` : "";
    if (received === this.#received) return;
    this.#received = received;
    this.#coming?.stop();
    const coming = (this.#coming = track ? new ViewersPicture(track) : null);
    if (coming) {
      this.#silentUntil = now + longestSilence;
      await coming.begin(text);
      if (coming !== this.#coming) return;
    }
    this.#shown?.stop();
    this.#shown = coming;
    this.#coming = null;
  }

  #play(...wanted: (MediaStreamTrack | undefined)[]) {
    const { stream } = this;
    const tracks = wanted.filter((track) => track !== undefined);
    const played = stream?.getTracks() ?? [];
    if (tracks.length === played.length && tracks.every((track) => played.includes(track))) return;
    const isPicture = ({ kind }: MediaStreamTrack) => kind === "video";
    if (stream && played.some(isPicture) && tracks.some(isPicture)) {
      // In the same stream, as a new one would be black until its first picture.
      for (const track of tracks) stream.addTrack(track);
      for (const track of played) if (!tracks.includes(track)) stream.removeTrack(track);
      const hasNewSound = tracks.some((track) => !isPicture(track) && !played.includes(track));
      if (hasNewSound) void this.#room.soundChanged(stream);
    } else this.stream = tracks.length ? new MediaStream(tracks) : null;
  }
}
