/*
 * Keeps the questions that are open between people and groups, and moves people when the answer is
 * yes. #ask() notes a question under its notification id and tells those who can answer; an
 * answer, a withdrawal, a move or a lost connection takes it out of #open again. Who is asked is
 * not stored but looked up each time, so a request follows the group's present people. Answers are
 * checked before anything is changed, so a refused one leaves the question open.
 */
import type { GroupList } from "./group-list.ts";
import type { Member } from "./member.ts";
import type { GroupRecord } from "../../protocol/room/group-record.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";

/** A question that waits for its answer: "May I join you?" or "Will you join us?" */
interface OpenQuestion {
  kind: "request" | "invitation";
  asker: string;
  groupId: string;
  /**
   * Only invitations have this. Where it is missing, #askedBy() turns to the whole group.
   */
  invited?: string;
}

interface Question {
  notificationID: string;
  destGroupId: string;
}
/** Refuses somebody who may not bring this person into this group. */
type MayBring = (me: Member, person: Member, group: GroupRecord) => void;
type Answered = Question & { srcPeerId: string };

/** Requests to join a locked group, and invitations into one's own. A yes brings people in. */
export class JoinRequests {
  readonly #room: Room;
  readonly #list: GroupList;
  readonly #expectMayBring: MayBring;
  readonly #open = new Map<string, OpenQuestion>();

  constructor(room: Room, list: GroupList, expectMayBring: MayBring) {
    this.#room = room;
    this.#list = list;
    this.#expectMayBring = expectMayBring;
    // A page that comes back has forgotten its questions, and may ask again.
    room.connectionLost.add(({ id }) => {
      // Deleting from a Map during its own loop is fine in JavaScript: the remaining entries are
      // still visited.
      for (const [notificationID, question] of this.#open)
        if (question.asker === id) this.#withdraw(notificationID, question);
    });
    room.left.add(({ id }) => {
      // Only somebody who has left for good loses their invitations; after a mere loss of
      // connection askAgain() can bring them back.
      for (const [notificationID, { invited }] of this.#open) if (invited === id) this.#open.delete(notificationID);
    });
  }

  /** Asks again what waits for somebody's answer: their line was lost at the time, or they have reloaded the page. */
  askAgain(member: Member) {
    const waiting = [...this.#open].filter(([, question]) => this.#askedBy(question).includes(member.id));
    this.#room.tellAtOnce(
      [member],
      waiting.flatMap((entry) => this.#asked(...entry)),
    );
  }

  has(notificationID: string) {
    return this.#open.has(notificationID);
  }

  /** Whether a yes was heard already. It comes again when its answer was lost, and has nothing left to do. */
  isDone(me: Member, { notificationID, srcPeerId }: Answered) {
    // Done means that the question is gone and its asker is in my group. #expect() would refuse
    // such a repeated yes as answered already.
    return !this.has(notificationID) && this.#list.of(me.id)?.peers.includes(srcPeerId) === true;
  }

  request(me: Member, { notificationID, destGroupId }: Question) {
    const group = this.#lockedGroup(destGroupId);
    this.#ask(notificationID, { kind: "request", asker: me.id, groupId: group.id });
  }

  /** Lets somebody in whom nobody inside has to admit. */
  admit(me: Member, { notificationID, destGroupId }: Question) {
    // Nothing is noted in #open, as nobody has to answer: the person moves at once and gets the
    // same message as after a yes.
    const group = this.#lockedGroup(destGroupId);
    this.#list.move(me.id, group);
    this.#tellAnswer(me, notificationID, group, true);
  }

  withdrawRequest(me: Member, { notificationID }: Question) {
    this.#withdraw(
      notificationID,
      this.#expect(notificationID, ({ kind, asker }) => kind === "request" && asker === me.id),
    );
  }

  answerRequest(me: Member, { notificationID }: Question, accepted: boolean) {
    // Anybody who is in the group now may answer, also people who came after the question was
    // asked.
    const isMine = ({ kind, groupId }: OpenQuestion) => kind === "request" && this.#list.of(me.id)?.id === groupId;
    const { asker, groupId } = this.#expect(notificationID, isMine);
    const [person, group] = [this.#room.person(asker), this.#list.existing(groupId)];
    // May refuse, so it comes before the question is deleted; a no needs no such right.
    if (accepted) this.#expectMayBring(me, person, group);
    this.#open.delete(notificationID);
    // Taken before the move, so that the newcomer isn't among those whose notification is removed.
    const others = group.peers.filter((peer) => peer !== me.id);
    if (accepted) this.#list.move(asker, group);
    this.#room.tellEach(others, "removeGroupNotification", { notificationID });
    this.#tellAnswer(person, notificationID, group, accepted);
  }

  #tellAnswer(person: Member, notificationID: string, group: GroupRecord, accepted: boolean) {
    this.#room.tell(person, "simpleGroupNotification", {
      notificationID,
      message: `Your request to join ${group.name} was ${accepted ? "accepted" : "declined"}.`,
      color: accepted ? "green" : "orange",
      destGroupId: group.id,
    });
  }

  invite(me: Member, { notificationID, destGroupId, destPeerId }: Question & { destPeerId: string }) {
    // The group need not be locked, but the inviter has to be in it.
    const group = this.#list.existing(destGroupId);
    if (!group.peers.includes(me.id)) refuse("You can only invite people into your own group.", "NOT_ALLOWED");
    const invited = this.#room.listener(destPeerId);
    this.#ask(notificationID, { kind: "invitation", asker: me.id, groupId: group.id, invited: invited.id });
  }

  withdrawInvitation(me: Member, { notificationID }: Question) {
    this.#withdraw(
      notificationID,
      this.#expect(notificationID, ({ kind, asker }) => kind === "invitation" && asker === me.id),
    );
  }

  /** Ends the invitations of somebody who has moved: they have chosen, and a late yes mustn't move them on. */
  endQuestionsTo({ id, name }: Member) {
    // Invitations to this person end and their askers are told why; the person's own requests end
    // and vanish from their own page, too. Invitations they sent stay open, since these lead to
    // wherever they are now.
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

  answerInvitation(me: Member, { notificationID, destGroupId }: Question, accepted: boolean) {
    const { asker } = this.#expect(notificationID, ({ invited }) => invited === me.id);
    const inviter = this.#room.person(asker);
    if (accepted) {
      // The group comes from the answer and is looked up only for a yes, so an invitation can be
      // declined even if its group is gone.
      const group = this.#list.existing(destGroupId);
      // An invitation leads to wherever the person is now who sent it.
      if (!group.peers.includes(asker)) refuse("This group no longer exists.", "GROUP_GONE");
      // It is the inviter's right to bring somebody that counts here, not that of the person who
      // says yes.
      this.#expectMayBring(inviter, me, group);
      this.#list.move(me.id, group);
    }
    this.#open.delete(notificationID);
    this.#room.tell(inviter, "simpleGroupNotification", {
      notificationID,
      message: `${me.name} ${accepted ? "accepted" : "declined"} your invitation.`,
      color: accepted ? "green" : "orange",
    });
  }

  #withdraw(notificationID: string, question: OpenQuestion) {
    this.#open.delete(notificationID);
    const asked = this.#askedBy(question);
    this.#room.tellEverybody(({ id }) => asked.includes(id), "removeGroupNotification", { notificationID });
  }

  #ask(notificationID: string, question: OpenQuestion) {
    // A new id doesn't make a new question: if Ana asks to join "g1" twice, the second is refused.
    // Her invitation of Bo into "g1" differs by `invited` and may stand beside her request.
    const isSame = ({ asker, groupId, invited }: OpenQuestion) =>
      asker === question.asker && groupId === question.groupId && invited === question.invited;
    if (this.#open.has(notificationID) || this.#open.values().some(isSame))
      refuse("You have asked this already.", "ASKED_ALREADY");
    this.#open.set(notificationID, question);
    // People without a connection are skipped here and get the question through askAgain().
    const asked = this.#askedBy(question).flatMap((id) => this.#room.members.get(id) ?? []);
    this.#room.tellAtOnce(asked, this.#asked(notificationID, question));
  }

  #askedBy({ groupId, invited }: OpenQuestion) {
    // A group that no longer exists has nobody to ask.
    return invited === undefined ? (this.#list.get(groupId)?.peers ?? []) : [invited];
  }

  #asked(notificationID: string, { kind, asker, groupId }: OpenQuestion) {
    const [person, group] = [this.#room.members.get(asker), this.#list.get(groupId)];
    // Gives a list of one message or none, so that askAgain() can join the lists of several
    // questions and leave out those whose asker or group is gone.
    if (!person || !group) return [];
    const [type, message] =
      kind === "request"
        ? (["newrequestToJoinGroup", `${person.name} asks to join your group.`] as const)
        : (["newJoinGroupInvitation", `${person.name} invites you to join ${group.name}.`] as const);
    const from = { srcPeerId: asker, srcPeerName: person.name, destGroupId: groupId };
    return [[type, { notificationID, message, ...from }] as const];
  }

  /**
   * Tells two failures apart: an id that isn't open gives ANSWERED_ALREADY, an open question that
   * fails `isMine` gives NOT_ALLOWED. If two people in a group answer the same request, the slower
   * one gets the first.
   */
  #expect(notificationID: string, isMine: (question: OpenQuestion) => boolean) {
    const question = this.#open.get(notificationID);
    if (!question) refuse("This was answered or withdrawn already.", "ANSWERED_ALREADY");
    if (!isMine(question)) refuse("This question is not yours to answer.", "NOT_ALLOWED");
    return question;
  }

  #lockedGroup(id: string) {
    const group = this.#list.existing(id);
    // Requests make sense only for locked groups; others can be joined without asking.
    return group.lockStatus ? group : refuse("This group is open, you can join it.", "GROUP_OPEN");
  }
}
