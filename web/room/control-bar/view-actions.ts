import { inject, Injector, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { EventKind, GroupLayout } from "../../../protocol/enumerations.ts";
import { eventKinds, roomModeOf } from "../../../protocol/event-kinds.ts";
import { isMeant } from "../../core/dialogs/named-confirm-dialog.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { Losses } from "../../core/losses.ts";
import { openAnswers } from "../../core/navigation/landing.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { TriviaService } from "../../trivia/trivia-service.ts";
import type { SettingsTab } from "../devices/meeting-settings-dialog.ts";
import { GroupMoves } from "../groups/group-moves.ts";
import { groupsToJoin } from "../groups/room-places.ts";
import { RoomClient } from "../room-client.ts";

/** What the bar does with the view, the side panel, the groups and the kind of event. */
@Service()
export class ViewActions {
  readonly roomClient = inject(RoomClient);
  readonly trivia = inject(TriviaService);
  readonly dialog = inject(MatDialog);
  readonly #injector = inject(Injector);
  readonly #losses = inject(Losses);
  readonly #moves = inject(GroupMoves);
  readonly #toasts = inject(ToastService);

  birdsEyeViewClicked() {
    if (!this.roomClient.resetViewEnable && this.#offersGroups()) return;
    if (!this.roomClient.resetViewEnable) this.roomClient.GS_resetViewClickObserver.next();
    this.roomClient.toggleResetViewEnable();
  }

  fitMyGroupClicked() {
    if (!this.roomClient.myGroupViewEnable && this.#offersGroups()) return;
    if (!this.roomClient.myGroupViewEnable) this.roomClient.GS_myGroupClickObserver.next();
    this.roomClient.toggleMyGroupViewEnable();
  }

  /** Offers groups to a host while there are none, as both views would show the same, but for a honeycomb. */
  #offersGroups() {
    const { areGroupsInUse, isHostOrCoHost, layout } = this.roomClient;
    if (areGroupsInUse || !isHostOrCoHost || layout === GroupLayout.Hexagon) return false;
    const enable = () => void this.roomClient.enableBreakoutRoom();
    this.#toasts.toast("Everybody is in one group. Press to enable groups.", ToastKind.Info, 8000, enable);
    return true;
  }

  toggleLobby() {
    this.roomClient.ME_toggleLobby();
    this.#panelChanged();
  }

  toggleAttendees() {
    this.roomClient.ME_toggleAttendees();
    this.#panelChanged();
  }

  /** Starts grids again that fill the stage, after its width has changed. */
  #panelChanged() {
    const { Event_mode, GS_otherGroups, Event_isBreakoutRoomEnabled } = this.roomClient;
    const fillsStage = Event_mode === EventKind.Conference ? !Event_isBreakoutRoomEnabled : !GS_otherGroups.length;
    if (fillsStage) this.roomClient.GS_groupChangeObserver.next();
  }

  createGroup() {
    return this.#moves.startGroup();
  }

  gotoStage() {
    return this.roomClient.gotoStage();
  }

  toggleBrodcast() {
    return this.roomClient.ME_me?.isBroadcastMode ? this.roomClient.stopBroadcast() : this.roomClient.startBroadcast();
  }

  async switchConferenceEvent() {
    await this.#begin(EventKind.Conference);
  }

  async switchTriviaEvent() {
    await this.#begin(EventKind.Trivia);
  }

  async switchNormalEvent() {
    await this.#begin(EventKind.Normal);
  }

  /** Returns to the event's own kind. */
  async endBreak() {
    await this.#become(roomModeOf(this.roomClient.ME_event ?? {}));
  }

  /** Changes the kind of event. A film that a host has brought along ends for good, so it asks first. */
  async #begin(kind: EventKind) {
    const { shownFilm, sharedTracks } = this.roomClient;
    const endsFilm = shownFilm !== null || sharedTracks.watchPartyVideo !== undefined;
    if (!endsFilm || (await isMeant(this.#injector, "endFilm"))) await this.#become(kind);
  }

  /** Changes the kind of event, and tells its host if people go on in groups, or no longer hear the host. */
  async #become(kind: EventKind) {
    const room = this.roomClient;
    const { Event_mode: before, GS_isMeInPanelGroup: wasOnStage } = room;
    await room.switchEventManage(kind);
    const isApart = room.Event_isBreakoutRoomEnabled && groupsToJoin(room).length > 1;
    if (eventKinds[before].hasBreaks && isApart)
      this.#toasts.tellAbsent("Groups stay as they were. Press to bring everybody together.", () => {
        if (room.Event_mode === kind) void room.disableBreakoutRoom(); // after the break they are wanted
      });
    else if (wasOnStage && !room.GS_isMeInPanelGroup) room.tellOfGroupAudio();
  }

  showOnlyGroupVideo() {
    this.#showVideos(true, this.roomClient.ME_isShowStageOnlyVideo);
  }

  onlyStageVideo() {
    this.#showVideos(this.roomClient.ME_isShowGroupOnlyVideo, true);
  }

  showAllVideoConference() {
    this.#showVideos(false, false);
  }

  #showVideos(groupOnly: boolean, stageOnly: boolean) {
    this.roomClient.ME_isShowGroupOnlyVideo = groupOnly;
    this.roomClient.ME_isShowStageOnlyVideo = stageOnly;
  }

  async onSettings(tab?: SettingsTab) {
    const id = "setting-dialog";
    const { SettingsDialogComponent } = await import("../devices/meeting-settings-dialog.ts");
    const position = { top: "8vh" }; // fixed, so that the tabs stay in place when pages differ in height
    openOnce(this.dialog, SettingsDialogComponent, { id, width: "75rem", position, data: tab });
  }

  /** Opens the help beside the event, which goes on. */
  onHelp() {
    openAnswers();
  }

  /** Ends the event. Asks first if others are in the room, or something would be lost. */
  async endMeeting() {
    const { leadsTournament, _tournamentTeamId: teamId, PS_peers: others } = this.roomClient;
    const also = this.#losses.textOf("end");
    const question = leadsTournament ? "endTournament" : teamId ? "endTeam" : "endMeetingDialog";
    const isMissed = leadsTournament || also !== null || others.length > 0;
    if (!isMissed || (await isMeant(this.#injector, question, also))) await this.roomClient.endMeeting();
  }

  /** Returns to all teams of a tournament. */
  async leaveTeam() {
    const also = this.#losses.textOf("leave");
    if (!also || (await isMeant(this.#injector, "leaveTeam", also))) await this.roomClient.leaveTheater();
  }

  readonly canShareLink = "share" in navigator;

  async shareEventLink() {
    const { ME_event, ME_inviteLink } = this.roomClient;
    try {
      await navigator.share({ title: ME_event?.eventName ?? "", url: ME_inviteLink });
    } catch (error) {
      if (error instanceof DOMException && error.name === "AbortError") return;
      this.roomClient.handleError(error);
      await this.roomClient.ME_copyLink();
    }
  }
}
