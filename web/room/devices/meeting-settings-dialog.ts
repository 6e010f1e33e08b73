/*
 * Backs a tabbed dialog whose state lives mostly in the room client: getters work out from the
 * user's flags and the event mode what is offered. Opening asks for the permitted devices first
 * and starts the camera preview after that. Closing sets a flag that an opening still in progress
 * checks. As the tabs vary, the index of the first one shown is counted from the same getters.
 */
import { ChangeDetectionStrategy, Component, inject, type OnDestroy, type OnInit } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatIconButton } from "@angular/material/button";
import { MatCheckbox } from "@angular/material/checkbox";
import { MAT_DIALOG_DATA, MatDialogClose, MatDialogContent, MatDialogTitle } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatTab, MatTabGroup } from "@angular/material/tabs";
import { EventKind } from "../../../protocol/enumerations.ts";
import { AppState } from "../../core/app-state.ts";
import { RecordingContributors } from "../../recording/recording-contributors.ts";
import { canChooseSpeaker } from "../client/speaker-choice.ts";
import { PrivateSwitch } from "../control-bar/private-switch.ts";
import { isAdmitted } from "../page/room-screen.ts";
import { RoomClient } from "../room-client.ts";
import { StreamKeyPane } from "../../gaming/stream-key-pane.ts";
import { VideoSharePane } from "../../watchparty/songs/video-share-pane.ts";
import { MediaTrack } from "../tiles/media-track.ts";
import { BackgroundTiles } from "./background-tiles.ts";
import { DeviceSelect } from "./device-select.ts";
import { MicrophoneTest } from "./microphone-test.ts";
import { MissingDevice } from "./missing-device.ts";
import { SpeakerTest } from "./speaker-test.ts";
import { VbService } from "./virtual-background.ts";

/** The tab on which the settings open. By default the first. */
export type SettingsTab = "videos" | "game";

/** Devices, background and what others see of me. Everything acts at once. */
@Component({
  selector: "meeting-settings-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    BackgroundTiles,
    DeviceSelect,
    FormsModule,
    MatCheckbox,
    MatDialogClose,
    MatDialogContent,
    MatDialogTitle,
    MatIcon,
    MatIconButton,
    MatTab,
    MatTabGroup,
    MediaTrack,
    MicrophoneTest,
    MissingDevice,
    PrivateSwitch,
    RecordingContributors,
    SpeakerTest,
    StreamKeyPane,
    VideoSharePane,
  ],
  templateUrl: "./meeting-settings-dialog.html",
  styleUrl: "./meeting-settings-dialog.css",
})
export class SettingsDialogComponent implements OnInit, OnDestroy {
  readonly roomClient = inject(RoomClient);
  readonly appState = inject(AppState);
  readonly vbService = inject(VbService);
  #isClosed = false;
  /**
   * Optional, since the component can also be created without a dialog, as its spec does. Null
   * leads to the first tab.
   */
  readonly tab = inject<SettingsTab | null>(MAT_DIALOG_DATA, { optional: true });
  readonly speakerSelectionSupported = canChooseSpeaker;

  ngOnInit() {
    // Keeps an earlier choice. Only an empty one becomes "id0", the entry "None" in VbService.
    this.roomClient.selectedImageId ||= "id0";
    void this.#open();
  }

  /** Asks for permission to use microphone and camera, if that wasn't done yet. */
  async #open() {
    const wanted = [this.hasMicrophone && "microphone", this.hasCamera && "camera"] as const;
    await this.roomClient.askForDevices(wanted.filter((kind) => kind !== false));
    // The answer to the permission request can take long, and the dialog may be gone by then.
    // Without the check of #isClosed the camera would start with no preview to show it.
    if (this.hasCamera && this.roomClient._webcams.size && !this.#isClosed) await this.showCamera();
  }

  async showCamera() {
    await this.vbService.setVideoTrack();
  }

  ngOnDestroy() {
    // Set before anything else, so that an #open still waiting for permission finds it.
    this.#isClosed = true;
    void this.roomClient.disableWebcam(true);
  }

  /** A webinar's audience has no microphone or camera, unless the host lets them. */
  get hasMicrophone() {
    // As long as ME_me is missing the flag reads as undefined, so the microphone counts as
    // available.
    return !this.roomClient.ME_me?.isWebinarMicHide;
  }

  get hasCamera() {
    return !this.roomClient.ME_me?.isWebinarVideoHide;
  }

  /** Whether I may play videos to everyone. */
  get hasVideos() {
    const { Event_mode, ME_me: me } = this.roomClient;
    // Outside a webinar everyone may; in one, only the host or a presenter, and nobody while ME_me
    // is missing.
    return Event_mode !== EventKind.Webinar || me?.isHost === true || me?.isWebinarPresenter === true;
  }

  /**
   * Counts the tabs that come before the wanted one, so it must keep to their order in the
   * template. With camera and videos, "videos" is 2 and "game" is 3; without a camera they are 1
   * and 2. A tab that the user may not have falls back to 0.
   */
  get firstTab() {
    const videos = 1 + Number(this.hasCamera);
    if (this.tab === "videos" && this.hasVideos) return videos;
    return this.tab === "game" && this.roomClient.mayPlay ? videos + Number(this.hasVideos) : 0;
  }

  get leadsMeeting() {
    return this.roomClient.isHostOrCoHost && this.roomClient.Event_mode !== EventKind.Webinar;
  }

  get isAdmitted() {
    return isAdmitted(this.roomClient);
  }
}
