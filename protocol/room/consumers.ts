import * as v from "valibot";
import { ProducerKind } from "../enumerations.ts";
import { anyId, between, count, shortList } from "../texts.ts";
import { request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

const consumer = v.object({ consumerId: anyId });
const layer = count(2);
const layers = v.object({ consumerId: anyId, spatialLayer: layer, temporalLayer: v.optional(layer) });

/** Many of them: whoever comes into a crowd, or looks around in it, wants hundreds of voices and pictures. */
const frequentRequest = requestUpTo({ times: 1000 });

export const consumers = {
  requests: {
    /** Refused with an `errorCode` if that person sends nothing of this kind. */
    connectConsumer: frequentRequest(
      v.object({ peerId: shortId, connectionType: v.enum(ProducerKind) }),
      v.object({
        id: v.string(),
        producerId: v.string(),
        kind: v.picklist(["audio", "video"]),
        rtpParameters: v.custom<object>((value) => typeof value === "object" && value !== null),
        type: v.picklist(["simple", "simulcast"]),
        producerPaused: v.boolean(),
        appData: v.object({ peerId: shortId, sourceType: v.enum(ProducerKind) }),
        /** In how many sizes it is sent. Not every platform says it. */
        sizes: v.optional(v.number()),
      }),
    ),
    pauseConsumer: frequentRequest(consumer),
    resumeConsumer: frequentRequest(consumer),
    setConsumerPreferredLayers: frequentRequest(layers),
    setConsumersPreferredLayers: requestUpTo({ letters: 100_000, times: 1000 })(
      v.object({ consumersLayerData: shortList(layers, 1000) }),
    ),
    /** `isBeside`: what both want, as both may press at once. Older pages leave it out, and change what is. */
    changeEchoCancellationState: request(v.object({ peerId: shortId, isBeside: v.optional(v.boolean()) })),
    getConsumerStats: request(consumer, v.unknown()),
    getDataConsumerStats: request(v.object({ dataConsumerId: anyId }), v.unknown()),
    setNetworkThrottle: request(
      v.object({ uplink: between(0, 1e9), downlink: between(0, 1e9), rtt: between(0, 1e9), secret: anyId }),
    ),
    resetNetworkThrottle: request(v.object({ secret: anyId })),
  },
  notifications: {
    consumerClosed: consumer,
    consumerPaused: consumer,
    consumerResumed: consumer,
    echoCancellationStateChanged: v.object({ peerID: shortId }),
  },
  snapshot: {
    /** People who sit beside me, even if they are away for the moment. I must not hear them twice. */
    neighbours: v.array(shortId),
  },
};
