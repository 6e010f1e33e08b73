/*
 * Handles both ways into a group, asking for a place in a locked one and inviting somebody into
 * one's own, each with its withdrawal and its answer. Before the room is asked, an id made here is
 * stored, by group for a request and by person for an invitation. Later notifications with that id
 * clear the entry, which allows asking or inviting again. Questions from others go to the notices;
 * an answer is sent to the room, and the question is then settled. A yes also hands the groups
 * that come back to `Groups`.
 */
import { inject, Service } from "@angular/core";
import type { MatDialogRef } from "@angular/material/dialog";
import { codeOf, reasonOf } from "../../core/rest/remote.ts";
import type { NotificationItem } from "../../core/toasts/notification-item.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { GroupList } from "./group-list.ts";
import { Groups } from "./groups.ts";
import { Notices } from "./notices.ts";
import { RoomSocket } from "./room-socket.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";

/**
 * Stands apart from the service so that `clear` can copy a fresh instance over it. A field added
 * here is reset without further code.
 */
class GroupRequestsFields {
  /** My requests by group: whether each was sent, and its id. */
  GS_groupsJoinRequestStatus: Record<string, boolean> = {};
  groupIDNotificationIDMap: Record<string, string> = {};
  reqGrpId = "";
  destinationGroupID = "";
  /** Whether I have invited a person and they haven't answered, by their ids. */
  PS_peersGroupInviteStatus: Record<string, boolean> = {};
}

type Answer = "accept" | "decline";
/** Codes of refusals after which a question can't be answered any more. */
const over = ["ANSWERED_ALREADY", "GROUP_GONE"];

/** Asking to join a locked group, inviting into one's own, and the answers to both. */
@Service()
export class GroupRequests extends GroupRequestsFields implements Topic {
  readonly #session = inject(RoomSession);
  readonly #list = inject(GroupList);
  readonly #groups = inject(Groups);
  readonly #notices = inject(Notices);
  readonly #toast = inject(ToastService);
  readonly #socket = inject(RoomSocket);
  /** My invitations by person, as withdrawing one repeats it. */
  readonly #invitations = new Map<string, { notificationID: string; destGroupId: string; destGroupName: string }>();

  /** The open question whether to ask for a place in a locked group. */
  dialogRefGroupJoinRequest: MatDialogRef<unknown> | null = null;

  readonly notifications = {
    newrequestToJoinGroup: ({ notificationID, message, ...from }) =>
      this.#notices.ask({ notificationId: notificationID, text: message, ...from, isQuestion: true }),
    newJoinGroupInvitation: ({ notificationID, message, ...from }) =>
      this.#notices.ask({
        notificationId: notificationID,
        text: message,
        ...from,
        isQuestion: true,
        isInvitation: true,
      }),
    removeGroupNotification: ({ notificationID, peerID }) => {
      // The message names no group, so my own request is looked up by its id. `Object.entries`
      // gives a copy, so entries may be deleted during the loop.
      for (const [groupId, own] of Object.entries(this.groupIDNotificationIDMap))
        if (own === notificationID) this.#forgetRequest(groupId);
      this.#notices.removeGroupNotification(notificationID, peerID);
    },
    simpleGroupNotification: (notice) => {
      // For the excluded person nothing happens at all: no entry is cleared and no notice is
      // shown.
      if (notice.excludedPeerID === this.#session.ME_me?.id) return;
      const { notificationID, destGroupId = "" } = notice;
      // A notice with the id of my own open request or invitation ends that one. With other ids
      // both checks find nothing, and the notice is just shown.
      if (this.groupIDNotificationIDMap[destGroupId] === notificationID) this.#forgetRequest(destGroupId);
      for (const [peerId, invitation] of this.#invitations)
        if (invitation.notificationID === notificationID) this.#forgetInvitation(peerId);
      this.#notices.tell(notice.message, {
        notificationId: notificationID,
        destGroupId,
        ...(notice.color && { color: notice.color }),
        isLockStatusRelatedNotification: notice.bLockStatusRelatedNotification ?? false,
      });
    },
    // Somebody who has left can't answer any more. If the entry stayed, `inviteToGroup` would
    // return early when they come back.
    peerClosed: ({ peerId }) => this.#forgetInvitation(peerId),
  } satisfies NotificationHandlers;

  clear() {
    this.#invitations.clear();
    this.dialogRefGroupJoinRequest?.close();
    this.dialogRefGroupJoinRequest = null;
    // This covers the inherited fields alone, so the invitations and the dialog are dealt with by
    // hand above.
    Object.assign(this, new GroupRequestsFields());
  }

  async requestToJoinGroup(destGroupId: string) {
    const group = this.#lockedGroup(destGroupId);
    // The id is there from the first press on, so a second one sends nothing while the request is
    // open.
    if (!group || this.groupIDNotificationIDMap[destGroupId]) return;
    const notificationID = this.#notices.generateNewGroupNotificationId();
    // Stored before the room is asked, as its notification may come before its reply. Say "n1" is
    // stored and a notification removes it meanwhile: the check after the wait then finds nothing
    // instead of "n1", and the request isn't shown as open.
    this.groupIDNotificationIDMap[destGroupId] = notificationID;
    const request = this.#socket.request("requestToJoinGroup", { notificationID, destGroupId });
    if (await this.#goesWell(request, `Your request to join ${group.name} could not be sent. Please try again.`)) {
      if (this.groupIDNotificationIDMap[destGroupId] !== notificationID) return; // hosts are let in at once
      this.GS_groupsJoinRequestStatus[destGroupId] = true;
      // Holds one group, the one asked last, which `cancelThenJoinGroup` withdraws from.
      this.reqGrpId = destGroupId;
      this.#notices.tell(`You asked to join ${group.name}.`);
    } else Reflect.deleteProperty(this.groupIDNotificationIDMap, destGroupId);
  }

  async cancelJoinGroup(destGroupId: string) {
    const notificationID = this.groupIDNotificationIDMap[destGroupId];
    const srcPeerId = this.#session.ME_me?.id;
    if (!this.#lockedGroup(destGroupId) || !notificationID || !srcPeerId) return;
    const request = this.#socket.request("cancelJoinRequest", { notificationID, destGroupId, srcPeerId });
    if (await this.#goesWell(request, "Your request could not be withdrawn. Please try again."))
      this.#forgetRequest(destGroupId);
  }

  async cancelThenJoinGroup(groupId: string) {
    // A refused withdrawal is told as a notice and doesn't throw, so the new request goes out all
    // the same.
    if (this.reqGrpId) await this.cancelJoinGroup(this.reqGrpId);
    await this.requestToJoinGroup(groupId);
  }

  async inviteToGroup(destPeerId: string) {
    const mine = this.#list.GS_Groups.find(({ id }) => id === this.#list.GS_myGroupId);
    // There is one open invitation for a person at a time, whichever group it was for.
    if (!mine || this.#invitations.has(destPeerId)) return;
    const notificationID = this.#notices.generateNewGroupNotificationId();
    const invitation = { notificationID, destGroupId: mine.id, destGroupName: mine.name };
    // Set before the wait, so that a second call stops above. A failure takes it out again.
    this.#invitations.set(destPeerId, invitation);
    const request = this.#socket.request("joinGroupInvitation", { ...invitation, destPeerId });
    if (await this.#goesWell(request, "Error while sending join group invitation."))
      this.PS_peersGroupInviteStatus[destPeerId] = true;
    else this.#forgetInvitation(destPeerId);
  }

  async cancelGroupJoinInvitation(destPeerId: string) {
    const invitation = this.#invitations.get(destPeerId);
    if (!invitation) return;
    const request = this.#socket.request("cancelJoinGroupInvitation", { ...invitation, destPeerId });
    if (await this.#goesWell(request, "Your invitation could not be withdrawn. Please try again."))
      this.#forgetInvitation(destPeerId);
  }

  /** Says yes, after which the room brings us together. */
  async acceptGroupJoinRequest(item: NotificationItem) {
    // A failure throws here, so the question stays open for another try, unless `#answer` has
    // settled it. Without groups somebody else was faster, and there is nothing to do but settle.
    const groups = await this.#answer(item, "accept");
    if (groups) this.#groups.moved(groups);
    this.#notices.settle(item);
  }

  async declineGroupJoinRequest(item: NotificationItem) {
    await this.#answer(item, "decline");
    this.#notices.settle(item);
  }

  /** Locks or unlocks a group. Unlocking lets people in who have asked. */
  async setGroupLockStatus(id: string, lockStatus: boolean, silent = false) {
    if (!id) return;
    const action = lockStatus ? "lock" : "unlock";
    const request = this.#socket.request("setGroupLockStatus", { id, lockStatus });
    if (!(await this.#goesWell(request, `Request to ${action} the group failed. Please try again.`))) return;
    // Waits for the same promise a second time to get its value; no second request is sent.
    this.#list.GS_Groups = await request;
    this.#list.updateGroupsDetails();
    if (!silent) this.#notices.tell(`You have ${action}ed the group successfully.`);
    // Invitations are left out, as they ask me to go elsewhere and unlocking doesn't answer them.
    const asked = this.#toast.groupNotifications.filter((item) => item.isQuestion && !item.isInvitation);
    if (!lockStatus) await Promise.all(asked.map((item) => this.acceptGroupJoinRequest(item)));
  }

  /** Resolves with whether a request worked. A refusal also stays in the notification history. */
  async #goesWell(request: Promise<unknown>, otherwise: string) {
    // Turns a refusal into false, so callers can undo what they stored before the request without
    // a `try` of their own.
    try {
      await request;
      return true;
    } catch (error) {
      console.warn("[room]", error);
      this.#notices.tell(reasonOf(error, otherwise), { color: "orange" });
      return false;
    }
  }

  async #answer(item: NotificationItem, answer: Answer) {
    try {
      return await this.#send(item, answer);
    } catch (error) {
      // After these codes no answer can succeed, so the question goes. After others it stays, and
      // in both cases the caller still gets the error.
      if (over.includes(codeOf(error) ?? "")) this.#notices.settle(item); // such as a question answered before
      throw error;
    }
  }

  /** Answers a question. Resolves with the groups after a yes, or with nothing if somebody else has answered. */
  async #send(item: NotificationItem, answer: Answer) {
    const { notificationId: notificationID, srcPeerId, srcPeerName } = item;
    if (item.isInvitation) {
      // The inviter may have walked on. If the invitation named group A and they are in B now, B
      // is sent; if they are in no group, A is.
      const destGroupId = this.#list.groupOf(srcPeerId)?.id ?? item.destGroupId;
      const name = answer === "accept" ? "acceptJoinGroupInvitation" : "declineJoinGroupInvitation";
      return this.#socket.request(name, { notificationID, destGroupId, srcPeerId, srcPeerName });
    }
    // Several people may have been asked the same, so the room is first asked whether the question
    // is still open. If not, null tells the caller that no answer was sent.
    if (!(await this.#socket.request("getNotificationStatus", { notificationID }))) return null;
    const name = answer === "accept" ? "acceptGroupJoinRequest" : "declineGroupJoinRequest";
    const { destGroupId } = item;
    return this.#socket.request(name, { notificationID, destGroupId, srcPeerId, srcPeerName });
  }

  #lockedGroup(groupId: string) {
    return this.#list.GS_Groups.find((group) => group.id === groupId && group.lockStatus);
  }

  #forgetRequest(groupId: string) {
    Reflect.deleteProperty(this.groupIDNotificationIDMap, groupId);
    this.GS_groupsJoinRequestStatus[groupId] = false;
    // Cleared just for this group, so that a later request to another one isn't lost.
    if (this.reqGrpId === groupId) this.reqGrpId = "";
    if (this.destinationGroupID === groupId) this.destinationGroupID = "";
  }

  /**
   * Does nothing for somebody without an invitation, so it can be called for each person who
   * leaves.
   */
  #forgetInvitation(peerId: string) {
    this.#invitations.delete(peerId);
    Reflect.deleteProperty(this.PS_peersGroupInviteStatus, peerId);
  }
}
