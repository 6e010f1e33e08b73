/*
 * Lets someone check and set microphone, camera, speaker and background before joining. The screen
 * works on the room client directly: getters derive button states and captions from it, and the
 * buttons call its methods. Each change detection compares the room's audio track with the
 * measured one and moves the level meter when they differ. Readings pass through meterLevel into
 * audioVolume, which the bars show.
 */
import {
  ChangeDetectionStrategy,
  Component,
  type DoCheck,
  inject,
  type OnDestroy,
  type OnInit,
  ViewChild,
} from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggle, MatButtonToggleGroup } from "@angular/material/button-toggle";
import { MatIcon } from "@angular/material/icon";
import { Avatar } from "../../core/look/avatar.ts";
import { AppState } from "../../core/app-state.ts";
import { canChooseSpeaker } from "../client/speaker-choice.ts";
import { LevelMeter } from "../level-meter.ts";
import { RoomExit } from "../page/room-exit.ts";
import { RoomClient } from "../room-client.ts";
import { MediaTrack } from "../tiles/media-track.ts";
import { BackgroundTiles } from "./background-tiles.ts";
import { DeviceSelect } from "./device-select.ts";
import { MeterBars } from "./meter-bars.ts";
import { meterLevel } from "./meter-level.ts";
import { MissingDevice } from "./missing-device.ts";
import { SpeakerTest } from "./speaker-test.ts";
import { VbService } from "./virtual-background.ts";

/** The device check before a running event. */
@Component({
  selector: "welcome-screen",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    Avatar,
    BackgroundTiles,
    DeviceSelect,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatIcon,
    MatIconButton,
    MediaTrack,
    MeterBars,
    MissingDevice,
    SpeakerTest,
  ],
  templateUrl: "./welcome-screen.html",
  styleUrl: "./welcome-screen.css",
})
export class WelcomeScreenComponent implements DoCheck, OnInit, OnDestroy {
  readonly roomClient = inject(RoomClient);
  readonly appstate = inject(AppState);
  readonly vbService = inject(VbService);
  readonly #exit = inject(RoomExit);

  @ViewChild(SpeakerTest) speakerTest?: SpeakerTest;

  /**
   * Read once, at creation. An empty name counts as missing and falls through to the next. The
   * services must be declared above, as fields are set in order.
   */
  readonly greetingName = this.roomClient.ME_me?.displayName || this.appstate.CurrentUser?.firstName || "there";
  readonly speakerSelectionSupported = canChooseSpeaker;
  selectedTab: "mic" | "speaker" = "mic";

  /** 0, or 2 to 9. */
  audioVolume = 0;
  audioObserver: LevelMeter | null = null;
  /**
   * The track that audioObserver belongs to, kept to notice when the room's track is replaced.
   */
  #measured: MediaStreamTrack | null = null;
  #isClosed = false;

  /** Whether Join was pressed. */
  isLoader = false;

  /** Turns on what was on before, as after a reload, or while the host was awaited. */
  async ngOnInit() {
    const { ownMicrophone, ownCamera } = this.roomClient;
    await Promise.all([ownMicrophone.look(), ownCamera.look()]);
    // The screen may be closed while both devices are being looked at, so the flag is checked
    // after the wait.
    if (!this.#isClosed) await this.roomClient.askForDevices(); // only here, as in the room nothing says why
  }

  /** Measures the microphone that others will hear, for the bars. */
  ngDoCheck() {
    const track = this.roomClient.ME_audioTrack;
    // Runs at every change detection, so it must cost nothing while the track is the same.
    if (track === this.#measured) return;
    this.#measured = track;
    // Closes the old meter first, or two would write to audioVolume. It also clears the bars when
    // there is no new track.
    this.stopAudioObserver();
    // At -45 dB the level is 5, and MeterBars lights four bars.
    if (track) this.audioObserver = new LevelMeter(track, (decibels) => (this.audioVolume = meterLevel(decibels)));
  }

  /** Stops measuring. Microphone and camera go along into the room. */
  ngOnDestroy() {
    this.#isClosed = true;
    this.stopAudioObserver();
  }

  get micMuted() {
    // Goes by what the user wants, not by an open track, so a microphone that is still starting
    // can already be turned off.
    return !this.roomClient.ownMicrophone.isWanted;
  }

  get micInProgress() {
    // Turned off while it starts, it no longer counts as starting, even if the room client is
    // still busy with it.
    return !this.micMuted && !!this.roomClient.ME_me?.micInProgress;
  }

  get webcamDisabled() {
    return !this.roomClient.ownCamera.isWanted;
  }

  get webcamInProgress() {
    return !this.webcamDisabled && !!this.roomClient.ME_me?.webcamInProgress;
  }

  get micCaption() {
    // Starting comes before an earlier problem, so a new attempt doesn't show the old message.
    if (this.micInProgress) return "Starting the microphone…";
    return this.roomClient.ownMicrophone.problem || "The bars move with your voice.";
  }

  get cameraCaption() {
    if (this.webcamInProgress) return "Starting the camera…";
    // A problem replaces the plain on or off, as it says more about why there is no picture.
    return this.roomClient.ownCamera.problem || (this.webcamDisabled ? "Camera is off" : "Camera is on");
  }

  /** Whether there is no speaker. Browsers list them only to pages that may use the microphone. */
  get isSpeakerMissing() {
    const { _mics, _speakers } = this.roomClient;
    // An empty speaker list means something only if a microphone is known. Where the browser
    // offers no choice of speaker, none is reported missing.
    return canChooseSpeaker && _mics.size > 0 && _speakers.size === 0;
  }

  tabClicked(tab: "mic" | "speaker") {
    this.selectedTab = tab;
  }

  unmuteMic() {
    return this.roomClient.unmuteMic();
  }

  muteMic() {
    return this.roomClient.muteMic();
  }

  /**
   * Can be called with no meter running. Setting the volume to 0 keeps the bars from freezing at
   * the last reading.
   */
  stopAudioObserver() {
    this.audioObserver?.close();
    this.audioObserver = null;
    this.audioVolume = 0;
  }

  enableWebcam() {
    return this.roomClient.enableWebcam();
  }

  disableWebcam() {
    return this.roomClient.disableWebcam();
  }

  async joinOrStartEvent() {
    // Set before the wait, so the screen can show that joining is under way.
    this.isLoader = true;
    this.roomClient.activity.askToNotify();
    await this.roomClient.joinOrStartEvent();
    this.isLoader = false;
  }

  async doNotJoin() {
    await this.#exit.leave();
  }
}
