import * as v from "valibot";
import { EventKind, isOn } from "../../protocol/enumerations.ts";
import { eventKinds } from "../../protocol/event-kinds.ts";
import type { groupSwitches } from "../../protocol/room/group-switches.ts";
import { Reply, type Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import type { Groups } from "./groups.ts";
import { hosts, type Member, others, outsideToo, type Right } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

/** Steps that follow a moment after a host's switch, so that people can read of them. The host's page may be faster. */
const steps = {
  merge: (groups: Groups, hostId: string) => groups.merge(hostId),
  unlock: (groups: Groups) => groups.unlock(),
  place: (groups: Groups) => {
    if (!groups.features.lockLobby) groups.placeAllInGroups();
  },
};
type Step = keyof typeof steps;
const kept = v.optional(v.array(v.tuple([v.picklist(["merge", "unlock", "place"]), v.string()])), []);

/** What hosts allow of groups: whether there are any, whether they are locked, and who comes in from the lobby. */
export class GroupSwitches implements Topic {
  readonly #room: Room;
  readonly #groups: Groups;
  readonly #features: Groups["features"];
  /** Steps that are still to come, with the id of the host who has switched something, and what stops them. */
  readonly #toCome = new Map<Step, { hostId: string; stop: () => void }>();

  constructor(room: Room, groups: Groups) {
    this.#room = room;
    this.#groups = groups;
    this.#features = groups.features;
    room.eventChanged.add(({ lockLobby }) => {
      const isLocked = isOn(room.event.lockLobby);
      if (isLocked !== isOn(lockLobby) && eventKinds[room.mode].hasLobby) this.#lockLobby(null, isLocked);
    });
    room.kindChanged.add(() => {
      if (!eventKinds[room.mode].hasBreaks) return;
      this.#callOff("merge"); // its groups have just come back
      if (this.#features.isLockUnlockGroupEnabled) this.#callOff("unlock");
    });
  }

  readonly rights = {
    enableBreakoutRoom: hosts,
    disableBreakoutRoom: hosts,
    updateLockLobbyStatus: hosts,
    updateLockUnlockGroupFeatureStatus: hosts,
    setPrivateVideoFeatureStatus: hosts,
    setPrivateScreenShareFeatureStatus: hosts,
  } satisfies Rights<typeof groupSwitches.requests>;

  readonly requests = {
    enableBreakoutRoom: (me) => {
      if (this.#toCome.has("merge")) refuse("The groups are being merged. Please wait a moment.", "COOLDOWN");
      this.#features.isBreakoutRoomEnabled = true;
      this.#groups.moved.call();
      this.#room.tellEverybody(others(me), "breakoutRoomStatusChanged", { status: true });
    },
    disableBreakoutRoom: (me) => {
      if (this.#room.game) refuse("You can't disable groups while trivia is running.", "TRIVIA");
      this.#features.isLockUnlockGroupEnabled = false;
      this.#features.isPrivateVideoEnabled = this.#features.isPrivateScreenShareEnabled = false;
      return new Reply(null, { startCooldown: this.#disable(me, others(me)) });
    },
    updateLockLobbyStatus: (me, lockLobby) => {
      if (!eventKinds[this.#room.mode].hasLobby) refuse("This event has no lobby.", "NOT_AVAILABLE");
      this.#lockLobby(me, lockLobby);
    },
    updateLockUnlockGroupFeatureStatus: (me, isEnabled) => {
      if (!this.#features.isBreakoutRoomEnabled) refuse("Groups are switched off.", "GROUPS_OFF");
      if (this.#toCome.has("unlock")) refuse("The groups are being unlocked. Please wait a moment.", "COOLDOWN");
      this.#features.isLockUnlockGroupEnabled = isEnabled;
      this.#room.tellEverybody(others(me), "updateLockUnlockGroupFeatureStatus", isEnabled);
      const startCooldown = !isEnabled && this.#groups.list.records.some(({ lockStatus }) => lockStatus);
      if (startCooldown) {
        this.#room.tellEverybody(others(me), "groupLockFeatureDisabled", {
          message: "Every group will be unlocked in 10 Seconds.",
        });
        this.#takeSoon("unlock", me.id);
      }
      return new Reply(null, { startCooldown });
    },
    setPrivateVideoFeatureStatus: (me, { status }) => {
      this.#features.isPrivateVideoEnabled = status;
      this.#room.tellEverybody(others(me), "privateVideoFeatureStatusChanged", { status });
    },
    setPrivateScreenShareFeatureStatus: (me, { status }) => {
      this.#features.isPrivateScreenShareEnabled = status;
      this.#room.tellEverybody(others(me), "privateScreenShareFeatureStatusChanged", { status });
    },
  } satisfies Handlers<typeof groupSwitches.requests, Member>;

  keep(): v.InferInput<typeof kept> {
    return [...this.#toCome].map(([step, { hostId }]) => [step, hostId]);
  }

  restore(_snapshot: RoomSnapshot, before: unknown) {
    for (const [step, hostId] of v.parse(kept, before)) this.#takeSoon(step, hostId);
  }

  /** Switches groups on for a game, whose host stands alone. Returns whether they were off. */
  beginGame(me: Member) {
    if (this.#callOff("merge")) this.#groups.merge(me.id); // now, as it would come during the game
    if (this.#features.isBreakoutRoomEnabled) return false;
    this.#features.isBreakoutRoomEnabled = true;
    this.#groups.tellFeatures();
    return true;
  }

  /** Switches groups off that were switched on for a game. Of all else that hosts allow in them nothing changes. */
  endGame(me: Member) {
    this.#disable(me, outsideToo);
    this.#groups.tellFeatures();
  }

  /** Switches groups off. Returns whether people are about to be merged. */
  #disable(me: Member, told: Right) {
    this.#features.isBreakoutRoomEnabled = false;
    this.#room.tellEverybody(told, "breakoutRoomStatusChanged", { status: false });
    this.#groups.moved.call();
    // In a conference people listen to the stage from wherever they are.
    const willMerge = this.#room.mode !== EventKind.Conference && this.#groups.list.ground.length > 1;
    if (willMerge) this.#takeSoon("merge", me.id);
    else this.#groups.unlock();
    return willMerge;
  }

  #takeSoon(step: Step, hostId: string) {
    if (this.#toCome.has(step)) return;
    const stop = this.#room.after(this.#room.times.groupNotice, () => {
      this.#toCome.delete(step);
      steps[step](this.#groups, hostId);
    });
    this.#toCome.set(step, { hostId, stop });
  }

  /** Keeps a step from coming. Returns whether it would have come. */
  #callOff(step: Step) {
    this.#toCome.get(step)?.stop();
    return this.#toCome.delete(step);
  }

  /** `me` is null when the host has changed it with the event's settings. */
  #lockLobby(me: Member | null, lockLobby: boolean) {
    this.#features.lockLobby = lockLobby;
    this.#room.tellEverybody(others(me), "updateLockLobbyStatus", lockLobby);
    // The page that unlocks a conference without groups also places its people, unless it loses the connection.
    const isSeatedByPage = me && this.#room.mode === EventKind.Conference && !this.#features.isBreakoutRoomEnabled;
    if (lockLobby || isSeatedByPage) this.#groups.moved.call();
    else this.#groups.placeAllInGroups();
    if (isSeatedByPage) this.#takeSoon("place", me.id);
  }
}
