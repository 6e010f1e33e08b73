/*
 * Declares the messages that put people out, let them in again, and give or take roles. The room's
 * topic list merges these groups with those of other topics by `Object.assign`, so a name that a
 * later topic repeats would replace the one here.
 */
import * as v from "valibot";
import { EventKind, RecordAccessRole } from "../enumerations.ts";
import { nothing, request } from "./message.ts";
import { shortId } from "./peer-record.ts";

const peer = v.object({ peerId: shortId });
/**
 * Has no peer id, so a receiver can't tell from the data whom it concerns;
 * `peerPresenterStatusChanged` names the person.
 */
const status = v.object({ status: v.boolean() });
/** `recValue`: whether the recording access that came with the role is lost, too. `recRole`: what is left of it. */
const coHostStatus = { status: v.boolean(), recValue: v.optional(v.boolean()), recRole: v.enum(RecordAccessRole) };

/**
 * The keys are the message names, so respelling one changes the protocol for both ends. The
 * snapshot adds nothing, as role marks such as `isCoHost` arrive with the peer records.
 */
export const roles = {
  requests: {
    kickOutPeer: request(peer),
    /** Takes that back: they can join again. */
    letInAgain: request(peer),
    makeCoHost: request(peer),
    removeCoHost: request(v.object({ peerId: shortId, recValue: v.boolean() })),
    makeTriviaHost: request(v.object({ peerId: shortId, triviahostId: shortId })),
    removeTriviaHost: request(peer),
    makePresenter: request(peer),
    removePresenter: request(peer),
    switchEventManage: request(v.enum(EventKind)),
  },
  notifications: {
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
  snapshot: {},
};
