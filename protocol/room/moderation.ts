/*
 * Declares the valibot schemas for messages that mute people, stop their video, ban them from
 * chat, remove them or change their roles. Requests name the person concerned, notifications
 * report the outcome, and the snapshot holds two switches for the whole room. The schemas check
 * only the shape of a message: whether its sender may do this isn't decided here.
 */
import * as v from "valibot";
import { EventKind, RecordAccessRole } from "../enumerations.ts";
import { nothing, request } from "./message.ts";
import { shortId } from "./peer-record.ts";

const peer = v.object({ peerId: shortId });
/**
 * One message serves both directions, so `mode` is required: leaving it out is an error and
 * doesn't count as false.
 */
const mode = v.object({ peerId: shortId, mode: v.boolean() });
const status = v.object({ status: v.boolean() });
/**
 * The key is `peerID` here but `peerId` in the requests. `{ peerID: "ab12cd34", mode: true }`
 * passes without a name, while the same data under `peerId` fails, as the required key is missing.
 */
const changedByHost = v.object({ peerID: shortId, mode: v.boolean(), name: v.optional(v.string()) });
/** `recValue`: the recording access that came with the role goes too. `recRole`: what is left of it. */
const coHostStatus = { status: v.boolean(), recValue: v.optional(v.boolean()), recRole: v.enum(RecordAccessRole) };

/**
 * `removeCoHost` must say `recValue`, though the notifications may omit it. `switchEventManage`
 * takes the bare kind, but its notification wraps it in `eventType`.
 */
export const moderation = {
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
    kickOutPeer: request(peer),
    setMutedByHostMode: request(mode),
    setVideoDisabledByHostMode: request(mode),
    makeCoHost: request(peer),
    removeCoHost: request(v.object({ peerId: shortId, recValue: v.boolean() })),
    makeTriviaHost: request(v.object({ peerId: shortId, triviahostId: shortId })),
    removeTriviaHost: request(peer),
    makePresenter: request(peer),
    removePresenter: request(peer),
    switchEventManage: request(v.enum(EventKind)),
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
    setCoHostStatus: v.object(coHostStatus),
    peerCoHostStatusChanged: v.object({ peerId: shortId, ...coHostStatus }),
    setTriviaHostStatus: v.object({ peerId: shortId, status: v.boolean() }),
    peerTriviaHostStatusChanged: v.object({ peerId: shortId, status: v.boolean(), triviahostId: v.optional(shortId) }),
    setPresentertStatus: status,
    peerPresenterStatusChanged: v.object({ peerId: shortId, status: v.boolean() }),
    setAttendeesHideByHostMode: nothing,
    setAttendeesShowByHostMode: nothing,
    switchEventManageChanged: v.object({ eventType: v.enum(EventKind) }),
  },
  snapshot: {
    isMutedAll: v.boolean(),
    isAllVideoDisabled: v.boolean(),
  },
};
