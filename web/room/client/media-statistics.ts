/*
 * Gives access to the statistics of what this page sends and receives. The local methods return
 * the browser's own figures, or undefined while the object in question doesn't exist. The remote
 * ones return nothing: they emit a request with the object's id, and do nothing without the
 * object. Two further methods set and reset a network throttle through the room.
 */
import { inject, Service } from "@angular/core";
import type { RequestArguments } from "../../../protocol/room/room.ts";
import { Consumers } from "./consumers.ts";
import { Producers } from "./producers.ts";
import { RoomSocket } from "./room-socket.ts";

/** Statistics of the media connections, for engineers. No screen shows them. */
@Service()
export class MediaStatistics {
  readonly #producers = inject(Producers);
  readonly #consumers = inject(Consumers);
  readonly #socket = inject(RoomSocket);

  async getSendTransportLocalStats() {
    return this.#producers._sendTransport?.getStats();
  }
  async getRecvTransportLocalStats() {
    return this.#consumers._recvTransport?.getStats();
  }
  async getAudioLocalStats() {
    return this.#producers._micProducer?.getStats();
  }
  async getVideoLocalStats() {
    // Covers whichever picture the getter below picks, the camera or the shared screen.
    return this.#video?.getStats();
  }
  async getConsumerLocalStats(consumerId: string) {
    return this.#consumers._consumers.get(consumerId)?.getStats();
  }

  getSendTransportRemoteStats() {
    this.#tell("getTransportStats", "transportId", this.#producers._sendTransport);
  }
  getRecvTransportRemoteStats() {
    this.#tell("getTransportStats", "transportId", this.#consumers._recvTransport);
  }
  getAudioRemoteStats() {
    this.#tell("getProducerStats", "producerId", this.#producers._micProducer);
  }
  getVideoRemoteStats() {
    this.#tell("getProducerStats", "producerId", this.#video);
  }
  getChatDataProducerRemoteStats() {
    this.#tell("getDataProducerStats", "dataProducerId", this.#producers._chatDataProducer);
  }
  getBotDataProducerRemoteStats() {
    this.#tell("getDataProducerStats", "dataProducerId", this.#producers._botDataProducer);
  }
  getConsumerRemoteStats(consumerId: string) {
    // An id that isn't among the current consumers sends nothing.
    this.#tell("getConsumerStats", "consumerId", this.#consumers._consumers.get(consumerId));
  }
  getDataConsumerRemoteStats(dataConsumerId: string) {
    this.#tell("getDataConsumerStats", "dataConsumerId", this.#consumers._dataConsumers.get(dataConsumerId));
  }

  /** Makes this page's connection as poor as asked, for anybody with the secret. */
  async applyNetworkThrottle(throttle: RequestArguments<"setNetworkThrottle">[0]) {
    await this.#socket.request("setNetworkThrottle", throttle);
  }

  async resetNetworkThrottle({ silent = false, secret }: { silent?: boolean; secret: string }) {
    // When silent, a refusal or a missing answer is swallowed; otherwise it rejects for the caller
    // to handle.
    if (silent) await this.#socket.request("resetNetworkThrottle", { secret }).catch(() => {});
    else await this.#socket.request("resetNetworkThrottle", { secret });
  }

  get #video() {
    // The camera goes first, so the shared screen is measured only while no camera is being sent.
    return this.#producers._webcamProducer ?? this.#producers._shareProducer;
  }

  /** Asks for statistics, which the room only writes into its own log. */
  #tell(request: string, idName: string, object: { id: string } | null | undefined) {
    // The id's name becomes the key, as in { producerId: "7" } for a producer with the id 7.
    // Without a socket the request is dropped, and no answer is awaited.
    if (object) this.#socket.socket?.emit(request, { [idName]: object.id });
  }
}
