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

  /** Who sends the programme that comes in. */
  get programmeSender() {
    return this.#received.findLast(({ appData }) => appData.sourceType === ProducerKind.StudioVideo)?.appData.peerId;
  }

  /** The programme rests while I watch something of my own in its place. */
  async _pauseCricketLiveStudioConsumer() {
    await this.#wantProgramme(false);
  }

  async _resumeCricketLiveStudioConsumer() {
    await this.#wantProgramme(true);
  }

  get #received() {
    const consumers = [...this.#consumers._consumers.values()];
    return consumers.filter(({ appData }) => programme.includes(appData.sourceType));
  }

  async #wantProgramme(isWanted: boolean) {
    await Promise.all(this.#received.map((consumer) => this.#consumers.want(consumer, isWanted)));
  }
}
