import type { GroupList } from "./group-list.ts";
import type { Member } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";

/** A question that waits for its answer: may I join you, or will you join us? */
interface OpenQuestion {
  kind: "request" | "invitation";
  asker: string;
  groupId: string;
  invited?: string;
  /** The invited waited outside a locked lobby: with their yes they are in. */
  isAdmission?: boolean;
}

interface Question {
  notificationID: string;
  destGroupId: string;
}

/** Asking to join a locked group, and inviting someone into one's own. */
export class JoinRequests {
  readonly #room: Room;
  readonly #list: GroupList;
  readonly #open = new Map<string, OpenQuestion>();
  /** Answered with yes, and not yet used: person and group. */
  readonly #passes = new Set<string>();

  constructor(room: Room, list: GroupList) {
    this.#room = room;
    this.#list = list;
    // A page that comes back knows of no question, and may ask again.
    room.connectionLost.add(({ id }) => {
      for (const [notificationID, question] of this.#open)
        if (question.asker === id) this.#withdraw(notificationID, question);
    });
    room.left.add(({ id }) => {
      for (const [notificationID, { invited }] of this.#open) if (invited === id) this.#open.delete(notificationID);
    });
  }

  has(notificationID: string) {
    return this.#open.has(notificationID);
  }

  mayEnter(member: Member, groupId: string) {
    return this.#passes.has(`${member.id} ${groupId}`);
  }

  usePass(member: Member, groupId: string) {
    this.#passes.delete(`${member.id} ${groupId}`);
  }

  request(me: Member, { notificationID, destGroupId }: Question) {
    const group = this.#group(destGroupId);
    if (!group.lockStatus) refuse("This group is open, you can join it.", "GROUP_OPEN");
    this.#ask(notificationID, { kind: "request", asker: me.id, groupId: group.id });
    this.#room.tellEach(group.peers, "newrequestToJoinGroup", {
      notificationID,
      message: `${me.name} asks to join your group.`,
      srcPeerId: me.id,
      srcPeerName: me.name,
      destGroupId: group.id,
    });
  }

  withdrawRequest(me: Member, { notificationID }: Question) {
    this.#withdraw(
      notificationID,
      this.#take(notificationID, ({ kind, asker }) => kind === "request" && asker === me.id),
    );
  }

  answerRequest(me: Member, { notificationID }: Question, accepted: boolean) {
    const { asker, groupId } = this.#take(
      notificationID,
      ({ kind, groupId }) => kind === "request" && this.#list.of(me.id)?.id === groupId,
    );
    const group = this.#group(groupId);
    if (accepted) this.#passes.add(`${asker} ${groupId}`);
    const others = group.peers.filter((peer) => peer !== me.id);
    this.#room.tellEach(others, "removeGroupNotification", { notificationID });
    this.#room.tell(this.#room.person(asker), "simpleGroupNotification", {
      notificationID,
      message: `Your request to join ${group.name} was ${accepted ? "accepted" : "declined"}.`,
      color: accepted ? "green" : "orange",
      destGroupId: groupId,
    });
  }

  invite(me: Member, { notificationID, destGroupId, destPeerId }: Question & { destPeerId: string }) {
    const group = this.#group(destGroupId);
    if (!group.peers.includes(me.id)) refuse("You can only invite people into your own group.", "NOT_ALLOWED");
    const invited = this.#room.person(destPeerId);
    const isAdmission = this.#room.isWaiting(invited);
    this.#ask(notificationID, {
      kind: "invitation",
      asker: me.id,
      groupId: group.id,
      invited: invited.id,
      isAdmission,
    });
    this.#room.tell(invited, "newJoinGroupInvitation", {
      notificationID,
      message: `${me.name} invites you to join ${group.name}.`,
      srcPeerId: me.id,
      srcPeerName: me.name,
      destGroupId: group.id,
    });
  }

  withdrawInvitation(me: Member, { notificationID }: Question) {
    this.#withdraw(
      notificationID,
      this.#take(notificationID, ({ kind, asker }) => kind === "invitation" && asker === me.id),
    );
  }

  /** Who has moved can be invited again, and has chosen: nobody's late yes takes them on from there. */
  endQuestionsTo({ id, name }: Member) {
    for (const [notificationID, question] of this.#open)
      if (question.invited === id) {
        this.#withdraw(notificationID, question);
        const message = `${name} has changed groups.`;
        this.#room.tellEach([question.asker], "simpleGroupNotification", { notificationID, message });
      } else if (question.kind === "request" && question.asker === id) {
        this.#withdraw(notificationID, question);
        this.#room.tellEach([id], "removeGroupNotification", { notificationID });
      }
  }

  /** The group into which the yes of somebody who waited lets them. */
  answerInvitation(me: Member, { notificationID, destGroupId }: Question, accepted: boolean) {
    const { asker, isAdmission } = this.#take(notificationID, ({ invited }) => invited === me.id);
    // Who invited may have moved on: the invitation is into the group where they are now.
    if (accepted && this.#list.of(asker)?.id !== destGroupId) refuse("This group is gone.", "GROUP_GONE");
    if (accepted) this.#passes.add(`${me.id} ${destGroupId}`);
    this.#room.tell(this.#room.person(asker), "simpleGroupNotification", {
      notificationID,
      message: `${me.name} ${accepted ? "accepted" : "declined"} your invitation.`,
      color: accepted ? "green" : "orange",
    });
    return accepted && isAdmission ? this.#list.get(destGroupId) : undefined;
  }

  #withdraw(notificationID: string, { groupId, invited }: OpenQuestion) {
    this.#open.delete(notificationID);
    const asked = invited === undefined ? (this.#list.get(groupId)?.peers ?? []) : [invited];
    this.#room.tellEverybody(({ id }) => asked.includes(id), "removeGroupNotification", { notificationID });
  }

  #ask(notificationID: string, question: OpenQuestion) {
    const isSame = ({ asker, groupId, invited }: OpenQuestion) =>
      asker === question.asker && groupId === question.groupId && invited === question.invited;
    if (this.#open.has(notificationID) || this.#open.values().some(isSame))
      refuse("You have asked this already.", "ASKED_ALREADY");
    this.#open.set(notificationID, question);
  }

  #take(notificationID: string, isMine: (question: OpenQuestion) => boolean) {
    const question = this.#open.get(notificationID);
    if (!question) refuse("This was answered or withdrawn already.", "ANSWERED_ALREADY");
    if (!isMine(question)) refuse("This question is not yours to answer.", "NOT_ALLOWED");
    this.#open.delete(notificationID);
    return question;
  }

  #group(id: string) {
    return this.#list.get(id) ?? refuse("This group is gone.", "GROUP_GONE");
  }
}
