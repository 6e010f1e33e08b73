/*
 * Sends a host's switches for groups, group locking and the lobby to the room, and applies them
 * again when the room reports what another host has switched. A method that asks waits for its
 * answer before it writes the new state, so a refused request leaves the old state standing.
 * Whether groups are on is written in one place, #setEnabled, which both the requests and the
 * notifications go through. The switch states live in GroupList; only the two cool-down flags are
 * kept here, and Stay runs the timers that end them.
 */
import { inject, Service } from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { GroupList } from "./group-list.ts";
import { GroupRequests } from "./group-requests.ts";
import { Groups } from "./groups.ts";
import { GroupSharing } from "./group-sharing.ts";
import { OkayNotice } from "./okay-notice.ts";
import { RoomSocket } from "./room-socket.ts";
import { RoomSession } from "./session.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";
import { View } from "./view.ts";

/**
 * Milliseconds. At 12 seconds it outlasts the 10 seconds that the texts name, so a switch comes
 * back only after the announced change is due.
 */
const cooldown = 12_000;
/**
 * Both tellAbsent and takeAway get this text, so they must go on sharing the one constant.
 */
const lobbyIsOpen = "The lobby is open: anyone with the link comes in. Press here to lock it.";
const willMerge = "Every group will be merged into single group in 10 Seconds.";

/** What hosts allow of groups: that there are any, that they can be locked, and who comes in from the lobby. */
@Service()
export class GroupSwitches implements Topic {
  readonly #session = inject(RoomSession);
  readonly #list = inject(GroupList);
  readonly #groups = inject(Groups);
  readonly #requests = inject(GroupRequests);
  readonly #sharing = inject(GroupSharing);
  readonly #notice = inject(OkayNotice);
  readonly #toast = inject(ToastService);
  readonly #socket = inject(RoomSocket);
  readonly #stay = inject(Stay);
  readonly #view = inject(View);

  Event_isDisableGroupsOnCooldown = false;
  Event_isDisableGroupLockUnlockOnCooldown = false;

  readonly notifications = {
    updateLockLobbyStatus: (locked) => {
      // Locking clears the toast for everybody, host or not, since a role may have changed while
      // it stood there.
      if (locked) this.#toast.takeAway(lobbyIsOpen);
      else if (this.#session.isHostOrCoHost) this.#toast.tellAbsent(lobbyIsOpen, () => void this.lockLobby(true));
    },
    breakoutRoomStatusChanged: ({ status }) => this.setBreakoutRoomStatus(status),
    updateLockUnlockGroupFeatureStatus: (on) => {
      this.#list.Event_isLockUnlockGroupEnabled = on;
      // Closes an open join request whichever way the feature was switched.
      this.#requests.dialogRefGroupJoinRequest?.close();
      if (on) this.#notice.prepareOkayPopup({ heading: "Host has enabled group lock/unlock feature" });
    },
    groupLockFeatureDisabled: ({ message }) =>
      this.#notice.prepareOkayPopup({
        heading: "Host has disabled group lock/unlock feature",
        text: message,
        countsDown: true,
      }),
    // The order matters: #setEnabled(false) clears the lock flag, so the reported value is written
    // after it. With groups off and locking on, the flag must end as true.
    groupFeaturesChanged: ({ isBreakoutRoomEnabled, isLockUnlockGroupEnabled }) => {
      this.#setEnabled(isBreakoutRoomEnabled);
      this.#list.Event_isLockUnlockGroupEnabled = isLockUnlockGroupEnabled;
    },
  } satisfies NotificationHandlers;

  clear() {
    this.Event_isDisableGroupsOnCooldown = this.Event_isDisableGroupLockUnlockOnCooldown = false;
  }

  async enableBreakoutRoom() {
    if (this.Event_isDisableGroupsOnCooldown) return;
    await this.#socket.request("enableBreakoutRoom");
    this.#setEnabled(true);
  }

  async disableBreakoutRoom() {
    // Stops before anything is sent, so the room hears nothing of the attempt.
    if (this.#session.isTriviaRunning) {
      this.#toast.toast("You can't disable groups while trivia is running.");
      return;
    }
    // Asks for the whole reply, because startCooldown stands beside the data.
    const reply = await this.#socket.requestWhole("disableBreakoutRoom");
    if (reply.startCooldown) {
      this.Event_isDisableGroupsOnCooldown = true;
      this.#stay.after(cooldown, () => (this.Event_isDisableGroupsOnCooldown = false));
      this.#notice.prepareOkayPopup({
        heading: "You have disabled groups",
        text: willMerge,
        countsDown: true,
      });
    }
    // Groups count as off from the reply on, not from the end of the countdown.
    this.#setEnabled(false);
    await this.#sharing.endWithGroups("You have disabled groups");
  }

  /** Follows what a host has switched. */
  setBreakoutRoomStatus(on: boolean) {
    // Panel groups don't count. One panel group and one other give 1, so there is nothing to
    // merge; two others give 2.
    const isApart = this.#list.GS_Groups.filter(({ isPanelGroup }) => !isPanelGroup).length > 1;
    // A conference is matched before isApart, so its people are told even when they all sit in one
    // group. Elsewhere a single group is switched off without a word.
    if (on) this.#tell("Host has enabled groups. You can start one, or join that of others.", 5000);
    else if (this.#session.Event_mode === EventKind.Conference)
      this.#tell("Host has disabled groups. You hear only the stage now.", 10_000, ToastKind.Warning);
    else if (isApart) this.#tell(`Host has disabled groups. ${willMerge}`, 10_000, ToastKind.Warning);
    this.#setEnabled(on);
    if (!on) void this.#sharing.endWithGroups("Host has disabled groups");
  }

  /** Tells people, except those who still wait in the lobby. */
  #tell(text: string, duration: number, kind: ToastKind = ToastKind.Info) {
    if (this.#list.isAdmitted) this.#toast.toast(text, kind, duration);
  }

  async lockUnlockGroupFeatureToggle(on: boolean) {
    // Locking depends on groups being on, just as #setEnabled(false) takes it away.
    if (!this.#list.Event_isBreakoutRoomEnabled) return;
    const reply = await this.#socket.requestWhole("updateLockUnlockGroupFeatureStatus", on);
    void this.#groups.getAllGroups();
    if (reply.startCooldown) {
      this.Event_isDisableGroupLockUnlockOnCooldown = true;
      this.#notice.prepareOkayPopup({
        heading: "You have disabled group lock/unlock feature",
        text: "Every group will be unlocked in 10 Seconds.",
        countsDown: true,
      });
      this.#stay.after(cooldown, () => {
        this.Event_isDisableGroupLockUnlockOnCooldown = false;
        this.#requests.dialogRefGroupJoinRequest?.close();
      });
    }
    this.#list.Event_isLockUnlockGroupEnabled = on;
  }

  async lockLobby(locked: boolean) {
    await this.#socket.request("updateLockLobbyStatus", locked);
    this.#list.ME_lockLobby = locked;
    // Only opening the lobby of a conference without groups brings the waiting people in at once.
    if (locked || this.#session.Event_mode !== EventKind.Conference || this.#list.Event_isBreakoutRoomEnabled) return;
    const waiting = this.#list.GS_nonGroupedPeers.map(({ id }) => id);
    // A host on the stage lets each person into a group of their own, as joining the host's group
    // would put them on the stage too. Nobody waiting means no request.
    if (this.#list.GS_isMeInPanelGroup) void this.#groups.addPeersApart(...waiting);
    else void this.#groups.addPeerToMyGroup(...waiting);
  }

  /**
   * Writes the flags first, so that whatever the calls below set off finds the new values.
   * Switching groups on leaves the lock flag alone.
   */
  #setEnabled(on: boolean) {
    this.#list.Event_isBreakoutRoomEnabled = on;
    if (!on) this.#list.Event_isLockUnlockGroupEnabled = false;
    this.#list.updateGroupsDetails();
    this.#list.announceChange();
    this.#view.hearersChanged.next();
  }
}
