import { inject, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { linkTypeOf } from "../../../protocol/party-kinds.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { addLoss } from "../../core/losses.ts";
import { codeOf, RoomError } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { Consumers } from "../../room/client/consumers.ts";
import { copyOf, Producers } from "../../room/client/producers.ts";
import { RoomSession } from "../../room/client/session.ts";
import type { Topic } from "../../room/client/topic.ts";

/** The film that a host shows from their own computer: a screen or a video file. */
@Service()
export class SharedFilm implements Topic {
  readonly #session = inject(RoomSession);
  readonly #consumers = inject(Consumers);
  readonly #producers = inject(Producers);
  readonly #toast = inject(ToastService);
  #sent: types.Producer[] = [];
  /** The film that I show, which goes on after a lost connection. */
  shownFilm: MediaStream | null = null;
  /** The address of my video file in this page, which the stage plays and shows to everybody. */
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

  /** Whether the party waits for somebody to show its film. */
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
      // The browser's own "Stop sharing" ends it, or a file is over, which can be played again.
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
        const kind = track.kind === "video" ? ProducerKind.WatchPartyVideo : ProducerKind.WatchPartyAudio;
        const producer = await this.#producers.send(copyOf(track), kind);
        if (this.shownFilm !== film) return await this.#producers.endSending(producer); // it was ended while it began
        this.#sent.push(producer);
      }
    } catch (error) {
      this.#session.handleError(error);
      if (this.shownFilm !== film || codeOf(error) === "LEFT") return; // ended meanwhile, or sent again after a new entry
      await this.endFilm();
      this.#toast.toast(
        error instanceof RoomError ? error.message : "The film could not be shown. Try again",
        ToastKind.Danger,
        5000,
      );
    }
  }
}
