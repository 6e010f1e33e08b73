import { Service } from "@angular/core";
import type { MatDialogRef } from "@angular/material/dialog";
import { Subject } from "rxjs";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { notBuilt } from "./not-built.ts";

type ByGroup<T> = Record<string, T | undefined>;

/** Breakout groups, the stage and the lobby. */
@Service()
export class Groups {
  /** The room's list, only ever replaced by a reply. The fields below follow from it. */
  GS_Groups: GroupRecord[] = [];
  GS_myGroupId: string | null = null;
  GS_myGroupPeers: PeerRecord[] = [];
  GS_otherGroups: GroupRecord[] = [];
  GS_panelGroups: GroupRecord[] = [];
  GS_panelGroupPeers: PeerRecord[] = [];
  GS_nonPanelGroupPeers: PeerRecord[] = [];
  GS_groupedPeers: PeerRecord[] = [];
  /** They wait in the lobby. */
  GS_nonGroupedPeers: PeerRecord[] = [];
  GS_isMeInPanelGroup = false;
  GS_triviahostGroupId: string | null = null;

  /** The group grid's cells as group ids. */
  groupLayoutIndex: string[] = [];
  groupWidth: ByGroup<number> = {};
  readonly GS_groupChangeObserver = new Subject<void>();
  readonly GS_groupBorderObserver = new Subject<void>();

  /** My pending request to join a locked group. */
  GS_groupsJoinRequestStatus: ByGroup<boolean> = {};
  groupIDNotificationIDMap: ByGroup<string> = {};
  reqGrpId = "";
  destinationGroupID = "";
  dialogRefGroupJoinRequest: MatDialogRef<unknown> | null = null;
  PS_peersGroupInviteStatus: Record<string, boolean> = {};

  Event_isBreakoutRoomEnabled = false;
  Event_isLockUnlockGroupEnabled = true;
  Event_isPrivateVideoEnabled = true;
  Event_isPrivateScreenShareEnabled = true;
  Event_isDisableGroupsOnCooldown = false;
  Event_isDisableGroupLockUnlockOnCooldown = false;
  ME_lockLobby = false;

  ME_isShowGroupOnlyVideo = false;
  ME_isShowStageOnlyVideo = false;
  readonly _privateVideoShareDialogSubject = new Subject<boolean>();
  readonly _privateScreenShareDialogSubject = new Subject<boolean>();

  updateGroupsDetails = notBuilt as () => Promise<void>;
  updateGroupLayoutIndex = notBuilt as () => Promise<void>;
  getAllGroups = notBuilt as () => Promise<void>;
  joinGroup = notBuilt as (groupId: string) => Promise<void>;
  changeGroup = notBuilt as (groupId: string) => Promise<void>;
  createGroup = notBuilt as (isPanelGroup?: boolean) => Promise<void>;
  leaveAndCreateGroup = notBuilt as () => Promise<void>;
  leaveGroup = notBuilt as () => Promise<void>;
  gotoStage = notBuilt as () => Promise<void>;
  addPeerToMyGroup = notBuilt as (peerId: string) => Promise<void>;
  addPeerToNewGroundGroup = notBuilt as (peerId: string) => Promise<void>;
  addPeerToStageGroup = notBuilt as (peerId: string) => Promise<void>;

  setGroupLockStatus = notBuilt as (groupId: string, locked: boolean, silent?: boolean) => Promise<void>;
  setGroupAnonymousStatus = notBuilt as (groupId: string, on: boolean) => Promise<void>;
  changeGroupName = notBuilt as (groupId: string, name: string) => Promise<void>;

  requestToJoinGroup = notBuilt as (groupId: string) => Promise<void>;
  cancelJoinGroup = notBuilt as (groupId: string) => Promise<void>;
  cancelThenJoinGroup = notBuilt as (groupId: string) => Promise<void>;
  inviteToGroup = notBuilt as (peerId: string) => Promise<void>;
  cancelGroupJoinInvitation = notBuilt as (peerId: string) => Promise<void>;

  enableBreakoutRoom = notBuilt as () => Promise<void>;
  disableBreakoutRoom = notBuilt as () => Promise<void>;
  setBreakoutRoomStatus = notBuilt as (on: boolean) => Promise<void>;
  lockUnlockGroupFeatureToggle = notBuilt as (on: boolean) => Promise<void>;
  privateVideoFeatureToggle = notBuilt as (on: boolean) => Promise<void>;
  privateScreenShareFeatureToggle = notBuilt as (on: boolean) => Promise<void>;
  setPrivateVideoFeatureStatus = notBuilt as (on: boolean) => Promise<void>;
  setPrivateScreenShareFeatureStatus = notBuilt as (on: boolean) => Promise<void>;
  lockLobby = notBuilt as (locked: boolean) => Promise<void>;

  checkVideoVisibleStatus = notBuilt as (force?: boolean) => void;
  prepareOkayPopup = notBuilt as (header: string, text?: string) => void;
  GS_clearGroupDetails = notBuilt as () => void;
}
