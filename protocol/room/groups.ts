import * as v from "valibot";
import { EventKind } from "../enumerations.ts";
import { eventKinds } from "../event-kinds.ts";
import { readableName } from "../person-name.ts";
import { anyId, shortList, shortText } from "../texts.ts";
import { groupNews } from "./group-news.ts";
import { groupList, type GroupRecord } from "./group-record.ts";
import { nothing, request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";
import { type Leader, leads } from "./rules.ts";

const notificationID = anyId;
const groupName = v.pipe(
  v.string(),
  v.transform(readableName),
  v.nonEmpty("Enter a name"),
  v.maxLength(50, "Use a shorter name"),
);
/** A name that the page itself gets back. The room knows its people and groups without it. */
const someName = shortText(200);
const answerToRequest = v.object({ notificationID, destGroupId: shortId, srcPeerId: shortId, srcPeerName: someName });
const invitation = v.object({ notificationID, destPeerId: shortId, destGroupId: shortId, destGroupName: someName });
/** Asks somebody about a group: whether a person may come in, or whether they want to. */
const joinQuestion = v.object({
  notificationID,
  message: v.string(),
  srcPeerId: shortId,
  srcPeerName: v.string(),
  destGroupId: shortId,
});

/** For what interrupts somebody: few of them. */
const notice = requestUpTo({ times: 5 });

export const groups = {
  requests: {
    /** Asked after each notice of a change that doesn't say what has changed. */
    getAllGroups: requestUpTo({ times: 200 })(nothing, groupList),
    createGroup: request(v.object({ id: shortId, isPanelGroup: v.optional(v.boolean()) }), groupList),
    joinGroup: request(v.object({ id: shortId }), groupList),
    changeGroup: request(v.object({ myGid: shortId, newGid: shortId }), groupList),
    leaveAndCreateGroup: request(v.object({ myGid: shortId, newGid: shortId }), groupList),
    leaveGroup: request(v.object({ id: shortId }), groupList),
    addPeerToGroup: request(
      v.object({ gId: shortId, peerId: shortId, isPanelGroup: v.optional(v.boolean()) }),
      groupList,
    ),
    /** Lets many people in from the lobby at once: into one group, or each into their own. */
    addPeersToGroup: requestUpTo({ letters: 100_000 })(
      v.object({ gId: v.nullable(shortId), peerIds: shortList(shortId, 5000) }),
      groupList,
    ),
    setGroupLockStatus: notice(v.object({ id: shortId, lockStatus: v.boolean() }), groupList),
    setGroupAnonymousStatus: request(v.object({ id: shortId, status: v.boolean() }), groupList),
    changeGroupName: request(v.object({ id: shortId, name: groupName }), groupList),
    requestToJoinGroup: notice(v.object({ notificationID, destGroupId: shortId })),
    cancelJoinRequest: request(v.object({ notificationID, destGroupId: shortId, srcPeerId: shortId })),
    getNotificationStatus: request(v.object({ notificationID }), v.boolean()),
    /** Says yes, and the room brings people together. Said again, it does nothing. */
    acceptGroupJoinRequest: request(answerToRequest, groupList),
    declineGroupJoinRequest: request(answerToRequest),
    /** Invites somebody into my group. */
    joinGroupInvitation: notice(invitation),
    cancelJoinGroupInvitation: request(invitation),
    acceptJoinGroupInvitation: request(answerToRequest, groupList),
    declineJoinGroupInvitation: request(answerToRequest),
  },
  notifications: {
    /** People who aren't told of everybody get no news here, and ask for the groups. */
    groupsChanged: v.nullish(groupNews, null),
    newrequestToJoinGroup: joinQuestion,
    newJoinGroupInvitation: joinQuestion,
    simpleGroupNotification: v.object({
      notificationID,
      message: v.string(),
      color: v.optional(v.string()),
      destGroupId: v.optional(shortId),
      excludedPeerID: v.optional(shortId),
      bLockStatusRelatedNotification: v.optional(v.boolean()),
    }),
    removeGroupNotification: v.object({ notificationID, peerID: v.optional(shortId) }),
  },
  snapshot: { groups: groupList },
};

/** What decides whether there may be several groups. */
export interface GroupRules {
  mode: EventKind;
  /** Whether its host has switched them on. */
  isBreakoutRoomEnabled: boolean;
}

/** Whether there may be several groups between which people walk. Otherwise they are all together. */
export const mayBeApart = ({ mode, isBreakoutRoomEnabled }: GroupRules) =>
  isBreakoutRoomEnabled || eventKinds[mode].groups !== "optional";

/** Whether somebody may ask people into their group who stand on the stage: elsewhere the others would lose a speaker. */
export const mayInviteFromStage = (me: Leader | null, mode: EventKind) => leads(me) || mode === EventKind.WatchParty;

/** Whether a newcomer may open a group, or the stage. */
export function mayOpenGroup(rules: GroupRules, groups: readonly GroupRecord[], isPanelGroup: boolean) {
  if (rules.isBreakoutRoomEnabled) return true;
  switch (eventKinds[rules.mode].groups) {
    case "always":
      return true;
    case "optional":
      return !groups.length;
    case "assigned":
      return groups.every((group) => group.isPanelGroup !== isPanelGroup);
  }
}
