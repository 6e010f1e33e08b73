import { inject, Service } from "@angular/core";
import { EventKind, ProducerKind } from "../../../protocol/enumerations.ts";
import { Consumers } from "../../room/client/consumers.ts";
import { RoomSocket } from "../../room/client/room-socket.ts";
import { Session } from "../../room/client/session.ts";
import { WatchPartyTopic } from "../../watchparty/watch-party-topic.ts";

const programme: readonly ProducerKind[] = [ProducerKind.StudioVideo, ProducerKind.StudioAudio];

/** The programme of a studio, as its audience receives it. */
@Service()
export class ProgrammeTopic {
  readonly #socket = inject(RoomSocket);
  readonly #session = inject(Session);
  readonly #consumers = inject(Consumers);
  readonly #party = inject(WatchPartyTopic);

  /** A studio's programme has the large place, or will have it. */
  get hasProgramme() {
    const isStudioEvent = this.#session.Event_mode === EventKind.Studio;
    return isStudioEvent || this.#party.watchesStudio || this.#consumers.sharedTracks.studioVideo !== undefined;
  }

  /** The programme rests while I watch something of my own in its place. */
  async _pauseCricketLiveStudioConsumer() {
    for (const consumer of this.#programme)
      if (!consumer.paused && (await this.#socket.attempt("pauseConsumer", { consumerId: consumer.id })))
        consumer.pause();
  }

  async _resumeCricketLiveStudioConsumer() {
    for (const consumer of this.#programme)
      if (consumer.paused && (await this.#socket.insist("resumeConsumer", { consumerId: consumer.id })))
        consumer.resume();
  }

  get #programme() {
    return [...this.#consumers._consumers.values()].filter(({ appData }) => programme.includes(appData.sourceType));
  }
}
