import { inject, Injectable, type OnDestroy } from "@angular/core";
import { isOn } from "../../../protocol/enumerations.ts";
import { isStudioParty } from "../../../protocol/party-kinds.ts";
import { AppState } from "../../core/app-state.ts";
import { RoomClient } from "../../room/room-client.ts";
import { TextStamp } from "./text-stamp.ts";

/** Whoever makes the programme needs so long to load the page again. */
const patience = 15_000;

/** What the studio sends, as this viewer sees it: where the event is protected, with their address in the picture. */
@Injectable()
export class StudioPicture implements OnDestroy {
  readonly #room = inject(RoomClient);
  readonly #appState = inject(AppState);
  stream: MediaStream | null = null;
  /** The viewer's address, where the browser can't write it into the picture. */
  textAbove = "";
  #tracks = "";
  #stamp: TextStamp | null = null;
  /** A copy of the received track: the room may end that one before the last picture can be held, which turns it black. */
  #picture: MediaStreamTrack | undefined;

  /** Whoever makes the programme has lost the connection, or begins again: the last picture stays. */
  isStill = false;
  #stillUntil = 0;

  follow() {
    const { studioVideo, studioAudio: sound } = this.#room.sharedTracks;
    const picture = studioVideo?.muted && this.stream ? undefined : studioVideo; // the next one's first picture isn't there
    const maker = this.#room.PS_peers.find((peer) => peer.isCricketStudioBroadcaster);
    const isMissing = maker !== undefined && this.#room.isMissing(maker.id);
    if (picture && !isMissing) this.#stillUntil = performance.now() + patience;
    this.isStill = this.stream !== null && (!picture || isMissing) && performance.now() < this.#stillUntil;
    if (this.isStill) return;
    const tracks = `${picture?.id ?? ""} ${sound?.id ?? ""} ${this.#text}`;
    if (tracks === this.#tracks) return;
    this.#tracks = tracks;
    void this.#show(picture, sound);
  }

  ngOnDestroy() {
    this.#stamp?.stop();
    this.#picture?.stop();
  }

  /** What is written into a protected picture: guests have no address. */
  get #text() {
    const event = this.#room.ME_event;
    const isProtected = !!event && isStudioParty(event) && isOn(event.isMakeitPrivate);
    return (isProtected && this.#appState.CurrentUser?.email) || "";
  }

  async #show(received: MediaStreamTrack | undefined, sound: MediaStreamTrack | undefined) {
    this.#picture?.stop();
    const picture = (this.#picture = received?.clone());
    const [tracks, text] = [this.#tracks, this.#text];
    const streamOf = (shown?: MediaStreamTrack) => {
      const all = [shown, sound].filter((track) => track !== undefined);
      this.stream = all.length ? new MediaStream(all) : null;
    };
    this.#stamp?.stop();
    this.#stamp = null;
    this.textAbove = "";
    if (!picture || !text) {
      streamOf(picture);
      return;
    }
    this.stream = null;
    try {
      if (!TextStamp.isSupported) throw new Error("This browser can't write into pictures");
      const stamp = (this.#stamp = new TextStamp());
      await stamp.start(picture, text);
      if (tracks === this.#tracks) streamOf(stamp.track);
    } catch (error) {
      if (tracks !== this.#tracks) return; // stopped for another picture
      this.#room.handleError(error);
      this.textAbove = text;
      streamOf(picture);
    }
  }
}
