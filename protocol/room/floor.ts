/*
 * Declares the messages by which sound, video and chat are taken from people and given back, for
 * one person or, except for chat, for the whole room. Notifications without a payload name nobody,
 * so they can only be about whoever receives them. The snapshot holds just the two room-wide
 * switches.
 */
import * as v from "valibot";
import { nothing, request } from "./message.ts";
import { shortId } from "./peer-record.ts";

const peer = v.object({ peerId: shortId });
const mode = v.object({ peerId: shortId, mode: v.boolean() });
/**
 * The id is spelled `peerID` here but `peerId` in the two schemas above, so a request's payload
 * passed on unchanged fails this check. A missing `isByName` is read as false.
 */
const changedByHost = v.object({
  peerID: shortId,
  mode: v.boolean(),
  name: v.optional(v.string()),
  /** Whether a host did it only to this person, who then has to be told. */
  isByName: v.optional(v.boolean(), false),
});

export const floor = {
  requests: {
    muteAllPeers: request(),
    allowToUnmuteAll: request(),
    disableAllVideo: request(),
    allowToEnableAllVideo: request(),
    mutePeer: request(peer),
    allowToUnmutePeer: request(peer),
    disablePeerVideo: request(peer),
    allowToEnablePeerVideo: request(peer),
    banPeerFromChat: request(peer),
    unbanPeerFromChat: request(peer),
    /** Mutes me. Only hosts take it back. */
    setMutedByHostMode: request(mode),
    /** The same for my video. */
    setVideoDisabledByHostMode: request(mode),
  },
  notifications: {
    mutePeer: nothing,
    allowToUnmutePeer: nothing,
    disablePeerVideo: nothing,
    allowToEnablePeerVideo: nothing,
    banPeerFromChat: nothing,
    unbanPeerFromChat: nothing,
    peerMutedByHostModeChanged: changedByHost,
    peerVideoDisabledByHostModeChanged: changedByHost,
    peerChatBannedByHostModeChanged: changedByHost,
    muteAll: nothing,
    allowToUnmuteAll: nothing,
    disableAllVideo: nothing,
    allowToEnableAllVideo: nothing,
  },
  snapshot: {
    isMutedAll: v.boolean(),
    isAllVideoDisabled: v.boolean(),
  },
};
