import { inject, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { linkTypeOf } from "../../../protocol/party-kinds.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { addLoss } from "../../core/losses.ts";
import { codeOf, RoomError } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { screenLayers } from "../../room/client/camera-layers.ts";
import { Consumers } from "../../room/client/consumers.ts";
import { Producers } from "../../room/client/producers.ts";
import { RoomSession } from "../../room/client/session.ts";
import type { Topic } from "../../room/client/topic.ts";

const sending = {
  video: {
    kind: ProducerKind.WatchPartyVideo,
    options: { encodings: screenLayers, codecOptions: { videoGoogleStartBitrate: 1000 } },
  },
  audio: { kind: ProducerKind.WatchPartyAudio, options: { codecOptions: { opusStereo: true } } },
};

/** What a host shows in the film's place: a screen, or a video file. */
@Service()
export class SharedFilm implements Topic {
  readonly #session = inject(RoomSession);
  readonly #consumers = inject(Consumers);
  readonly #producers = inject(Producers);
  readonly #toast = inject(ToastService);
  #sent: types.Producer[] = [];
  /** The film that I show. It goes on after a lost connection. */
  shownFilm: MediaStream | null = null;
  /** The address of my video file in this page: while there is one, the stage has a player whose picture is shown. */
  filmFile: string | null = null;

  readonly notifications = {
    setCoHostStatus: ({ status }) => {
      if (!status) void this.endFilm(); // for the others it has ended
    },
  } satisfies NotificationHandlers;

  constructor() {
    this.#session.entered.subscribe(() => void this.#send());
    this.#session.woke.subscribe(() => this.forget());
    const lost = "The film that you show will end for everyone.";
    addLoss({ text: () => (this.shownFilm ? lost : null), asks: ["page", "leave"] });
  }

  /** A party waits for somebody to show it. */
  get awaitsFilm() {
    const isExpected = linkTypeOf(this.#session.ME_event ?? {}) === "BROADCASTER";
    return isExpected && !this.shownFilm && !this.#consumers.sharedTracks.watchPartyVideo;
  }

  clear() {
    for (const producer of this.#sent.splice(0)) producer.close();
  }

  forget() {
    this.#stop();
    if (this.filmFile) URL.revokeObjectURL(this.filmFile);
    this.filmFile = null;
  }

  async showFilm(film: MediaStream) {
    this.shownFilm = film;
    film.getVideoTracks()[0]?.addEventListener("ended", () => {
      // By the browser's own "Stop sharing"; or a file is over, and can be played again.
      if (this.shownFilm === film) void this.#endSending();
    });
    await this.#send();
  }

  async endFilm() {
    this.forget();
    await this.#endSending();
  }

  async #endSending() {
    this.#stop();
    for (const producer of this.#sent.splice(0)) await this.#producers.endSending(producer);
  }

  #stop() {
    for (const track of this.shownFilm?.getTracks() ?? []) track.stop();
    this.shownFilm = null;
  }

  async #send() {
    const film = this.shownFilm;
    try {
      for (const track of film?.getTracks() ?? []) {
        const { kind, options } = sending[track.kind as keyof typeof sending];
        // As VP8 the colours of a video file would arrive too bright.
        const codec = track.kind === "video" ? this.#producers.codec("video/h264") : {};
        const producer = await this.#producers.send(track.clone(), kind, { ...options, ...codec });
        if (this.shownFilm !== film) return await this.#producers.endSending(producer); // it was ended while it began
        this.#sent.push(producer);
      }
    } catch (error) {
      this.#session.handleError(error);
      if (this.shownFilm !== film || codeOf(error) === "LEFT") return; // ended, or sent again from inside
      await this.endFilm();
      this.#toast.toast(
        error instanceof RoomError ? error.message : "The film could not be shown. Try again",
        ToastKind.Danger,
        5000,
      );
    }
  }
}
