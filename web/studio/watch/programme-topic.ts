import { inject, Service } from "@angular/core";
import { EventKind, ProducerKind } from "../../../protocol/enumerations.ts";
import { Consumers } from "../../room/client/consumers.ts";
import { Receiving } from "../../room/client/receiving.ts";
import { RoomSession } from "../../room/client/session.ts";
import { WatchPartyTopic } from "../../watchparty/watch-party-topic.ts";

/** The programme of a studio, as its audience receives it. */
@Service()
export class ProgrammeTopic {
  readonly #session = inject(RoomSession);
  readonly #consumers = inject(Consumers);
  readonly #receiving = inject(Receiving);
  readonly #party = inject(WatchPartyTopic);

  /** A studio's programme has the large place, or will have it. */
  get hasProgramme() {
    const isStudioEvent = this.#session.Event_mode === EventKind.Studio;
    return isStudioEvent || this.#party.watchesStudio || this.#consumers.sharedTracks.studioVideo !== undefined;
  }

  /** Who sends the programme. */
  get programmeSender() {
    return this.#receiving.sharedSenders.get(ProducerKind.StudioVideo);
  }

  /** The programme rests while I watch something of my own in its place. */
  _pauseCricketLiveStudioConsumer() {
    this.#receiving.hasOwnFilm = true;
  }

  _resumeCricketLiveStudioConsumer() {
    this.#receiving.hasOwnFilm = false;
  }
}
