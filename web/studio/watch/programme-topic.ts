import { inject, Service } from "@angular/core";
import { EventKind, ProducerKind } from "../../../protocol/enumerations.ts";
import { Consumers } from "../../room/client/consumers.ts";
import { Session } from "../../room/client/session.ts";
import { WatchPartyTopic } from "../../watchparty/watch-party-topic.ts";

const programme: readonly ProducerKind[] = [ProducerKind.StudioVideo, ProducerKind.StudioAudio];

/** The programme of a studio, as its audience receives it. */
@Service()
export class ProgrammeTopic {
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
    await this.#wantProgramme(false);
  }

  async _resumeCricketLiveStudioConsumer() {
    await this.#wantProgramme(true);
  }

  async #wantProgramme(isWanted: boolean) {
    const consumers = [...this.#consumers._consumers.values()];
    const received = consumers.filter(({ appData }) => programme.includes(appData.sourceType));
    await Promise.all(received.map((consumer) => this.#consumers.want(consumer, isWanted)));
  }
}
