import { ChangeDetectionStrategy, Component, inject, type OnDestroy, type OnInit, ViewChild } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggle, MatButtonToggleGroup } from "@angular/material/button-toggle";
import { MatIcon } from "@angular/material/icon";
import { Avatar } from "../../core/look/avatar.ts";
import { AppState } from "../../core/app-state.ts";
import { deviceProblem } from "../client/device-problem.ts";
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

/** The device check that one passes before entering a running event. */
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
export class WelcomeScreenComponent implements OnInit, OnDestroy {
  readonly roomClient = inject(RoomClient);
  readonly appstate = inject(AppState);
  readonly vbService = inject(VbService);
  readonly #exit = inject(RoomExit);

  @ViewChild(SpeakerTest) speakerTest?: SpeakerTest;

  readonly greetingName = this.roomClient.ME_me?.displayName || this.appstate.CurrentUser?.firstName || "there";
  readonly speakerSelectionSupported = canChooseSpeaker;
  selectedTab: "mic" | "speaker" = "mic";

  micMuted = true;
  micInProgress = false;
  micProblem = "";
  /** 0, or 2 to 9. */
  audioVolume = 0;
  audioStream: MediaStream | null = null;
  audioObserver: LevelMeter | null = null;

  webcamInProgress = false;
  cameraProblem = "";

  /** Join has been pressed. */
  isLoader = false;
  isClosed = false;

  /** After a reload in the middle of the event all is on that was on. */
  ngOnInit() {
    const { initialMicStatus, initialWebcamStatus } = this.roomClient;
    if (initialMicStatus) void this.unmuteMic();
    if (initialWebcamStatus) void this.enableWebcam();
  }

  ngOnDestroy() {
    this.isClosed = true;
    void this.roomClient.disableWebcam(true);
    this.stopMic();
  }

  /** It also goes off by itself, as when it is unplugged. */
  get webcamDisabled() {
    return !this.roomClient._realStream;
  }

  get cameraCaption() {
    if (this.webcamInProgress) return "Starting the camera…";
    return this.cameraProblem || (this.webcamDisabled ? "Camera is off" : "Camera is on");
  }

  tabClicked(tab: "mic" | "speaker") {
    this.selectedTab = tab;
  }

  async unmuteMic() {
    if (this.micInProgress) return;
    this.micInProgress = true;
    await this.setAudioTrack();
    this.micInProgress = false;
  }

  async setAudioTrack() {
    const deviceId = this.roomClient.selectedMicDeviceId;
    try {
      const stream = await navigator.mediaDevices.getUserMedia({
        audio: deviceId ? { deviceId: { exact: deviceId } } : true,
      });
      this.stopMic();
      if (this.isClosed) {
        stopTracks(stream);
        return;
      }
      this.audioStream = stream;
      this.micMuted = false;
      this.micProblem = "";
      this.runAudioObserver(stream);
    } catch (error) {
      this.micProblem = deviceProblem(error, "microphone");
    }
  }

  runAudioObserver(stream: MediaStream) {
    const [track] = stream.getAudioTracks();
    if (track) this.audioObserver = new LevelMeter(track, (decibels) => (this.audioVolume = meterLevel(decibels)));
  }

  stopAudioObserver() {
    this.audioObserver?.close();
    this.audioObserver = null;
    this.audioVolume = 0;
  }

  muteMic() {
    this.stopMic();
    this.micMuted = true;
  }

  stopMic() {
    stopTracks(this.audioStream);
    this.audioStream = null;
    this.stopAudioObserver();
  }

  /** A running test goes on with the other microphone. */
  async micChange() {
    if (!this.micMuted) await this.unmuteMic();
  }

  async enableWebcam() {
    if (this.webcamInProgress) return;
    this.webcamInProgress = true;
    this.cameraProblem = "";
    try {
      await this.vbService.setVideoTrack();
    } catch (error) {
      this.cameraProblem = deviceProblem(error, "camera");
    }
    this.webcamInProgress = false;
  }

  async disableWebcam() {
    await this.roomClient.disableWebcam(true);
  }

  async joinOrStartEvent() {
    this.isLoader = true;
    this.roomClient.activity.askToNotify();
    // Devices that are still being opened are wanted too.
    this.roomClient.initialWebcamStatus = !this.webcamDisabled || this.webcamInProgress;
    this.roomClient.initialMicStatus = !this.micMuted || this.micInProgress;
    await this.roomClient.joinOrStartEvent();
    this.isLoader = false;
  }

  async doNotJoin() {
    await this.#exit.leave();
  }
}

const stopTracks = (stream: MediaStream | null) => stream?.getTracks().forEach((track) => track.stop());
