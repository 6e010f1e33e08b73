import { inject, Service } from "@angular/core";
import { EventKind, ProducerKind } from "../../../protocol/enumerations.ts";
import { Consumers } from "../../room/client/consumers.ts";
import { Receiving } from "../../room/client/receiving.ts";
import { RoomSession } from "../../room/client/session.ts";
import { WatchPartyTopic } from "../../watchparty/watch-party-topic.ts";

/** A studio's programme, as its audience receives it. */
@Service()
export class ProgrammeTopic {
  readonly #session = inject(RoomSession);
  readonly #consumers = inject(Consumers);
  readonly #receiving = inject(Receiving);
  readonly #party = inject(WatchPartyTopic);

  /** Whether a studio's programme has the large place, or will have it. */
  get hasProgramme() {
    const isStudioEvent = this.#session.Event_mode === EventKind.Studio;
    return isStudioEvent || this.#party.watchesStudio || this.#consumers.sharedTracks.studioVideo !== undefined;
  }

  /** The id of whoever sends the programme. */
  get programmeSender() {
    return this.#receiving.sharedSenders.get(ProducerKind.StudioVideo);
  }

  /** Pauses the programme while I watch something of my own in its place. */
  _pauseCricketLiveStudioConsumer() {
    this.#receiving.hasOwnFilm = true;
  }

  _resumeCricketLiveStudioConsumer() {
    this.#receiving.hasOwnFilm = false;
  }
}
