import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  Output,
  type SimpleChanges,
  ViewChild,
} from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { atBeginning, type Playback, type PlayingMode, positionAt } from "../../../protocol/playback.ts";
import { fullClockLabel } from "../../core/dates/clock-labels.ts";
import { Named } from "../../core/look/named.ts";
import { RoomClock } from "../../room/client/room-clock.ts";
import { RoomSession } from "../../room/client/session.ts";
import { hideWhenIdle } from "../../room/page/hide-when-idle.ts";
import { SoundGate } from "../../room/page/sound-gate.ts";
import { fillScreen, fillsScreen } from "../../room/tiles/fill-screen.ts";
import { Magnified } from "../../room/tiles/magnified.ts";
import { clamp } from "../../core/clamp.ts";
import { HlsSource } from "./hls-source.ts";
import { type Course, PlaybackFollower } from "./playback-follower.ts";
import { PlayerMenu } from "./player-menu.ts";
import { StreamLoader } from "./stream-loader.ts";

/** Seconds before the end from which a press on play starts the film anew. */
const lastMoment = 0.5;
/** Milliseconds until everybody's film stands where its host wants it. */
const jumpTime = 1500;

/** Keeps a touch that only brings the buttons back from pressing one of them. */
function swallowFirstTouch(player: HTMLElement) {
  let isFirst = false;
  const begin = () => {
    const strip = player.querySelector(".strip");
    isFirst = strip !== null && getComputedStyle(strip).pointerEvents === "none";
  };
  const press = (event: Event) => {
    if (isFirst && (event.target as Element).closest(".strip")) event.stopPropagation();
    isFirst = false;
  };
  player.addEventListener("pointerdown", begin, { capture: true, passive: true });
  player.addEventListener("click", press, { capture: true });
}

/**
 * A film or live picture with its controls: for a whole room at once, or for one viewer. Content lies over the picture.
 */
@Component({
  selector: "party-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Magnified, MatButton, MatIcon, MatIconButton, MatProgressSpinner, Named, PlayerMenu],
  templateUrl: "./party-player.html",
  styleUrls: ["../../room/tiles/magnified.css", "./party-player.css"],
  host: { "[class.plays]": "videoPlaying" },
})
export class PartyPlayer implements OnChanges, OnInit, OnDestroy {
  readonly #clock = inject(RoomClock);
  readonly #gate = inject(SoundGate);
  readonly #session = inject(RoomSession);
  readonly #streams = inject(StreamLoader);
  readonly #zone = inject(NgZone);
  #follower!: PlaybackFollower;
  source!: HlsSource;
  video!: HTMLVideoElement;

  @Input() videoId = "partyVideo";
  @Input({ required: true }) link = "";
  /** A live picture in place of a link. */
  @Input() stream: MediaStream | null = null;
  /** Whether the last picture stands until another stream comes. It would turn black when its track ends. */
  @Input() still = false;
  /** How the film plays for everybody, or null if its viewer is alone with it. */
  @Input() playback: Playback | null = null;
  /** Whether the film is a short part of a recording. */
  @Input() isClip = false;
  /** Whether playing, pausing and jumping here does it for everybody. */
  @Input() leads = false;
  @Output() readonly playingMode = new EventEmitter<PlayingMode>();
  /** Emits the second to jump to. */
  @Output() readonly jump = new EventEmitter<number>();
  /** Emits the picture's width divided by its height. */
  @Output() readonly shape = new EventEmitter<number>();

  /** Where the bar is held. Without it a redraw would set the bar back to where the film is. */
  held: number | null = null;
  playBackId = 1;
  /** Half as loud by default, as people talk while they watch. */
  @Input() volumeLevel = 0.5;
  /** Whether the viewer has paused or jumped on their own. */
  #isApart = false;
  #moved = { to: 0, at: -Infinity };

  @ViewChild("box", { static: true }) box!: ElementRef<HTMLElement>;
  @ViewChild(Magnified, { static: true }) magnified!: Magnified;
  @ViewChild("video", { static: true }) set player({ nativeElement: video }: ElementRef<HTMLVideoElement>) {
    this.video = video;
    this.source = new HlsSource(video, this.#streams);
    const now = () => this.#clock.now();
    this.#follower = new PlaybackFollower(video, now, () => this.#gate.playOn(video));
  }

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    this.#zone.runOutsideAngular(() => swallowFirstTouch(host));
    hideWhenIdle(host, host, 3000);
  }

  ngOnChanges({ link, stream, still, playback }: SimpleChanges<PartyPlayer>) {
    this.#gate.setVolume(this.video, this.volumeLevel);
    if (this.still) this.#gate.pause(this.video);
    this.#zone.runOutsideAngular(() => {
      if (stream) this.video.srcObject = null;
      if (link) {
        if (this.leads) this.resetView();
        this.source.load(this.#streams.reachable(this.link), () => this.#roomPosition);
      }
      const isNewMode = playback?.previousValue?.isPlaying !== this.playback?.isPlaying;
      if (stream) this.video.srcObject = this.stream; // once a film has let go of the element
      if (still?.previousValue && !this.still && !stream) void this.#gate.playOn(this.video);
      if (link || stream || playback) this.#follow(link !== undefined || isNewMode);
    });
  }

  /** Lets the keys of keyboards and headsets press the player's buttons. */
  ngOnInit() {
    for (const [action, press] of this.#mediaKeys) navigator.mediaSession.setActionHandler(action, press);
  }

  ngOnDestroy() {
    for (const [action] of this.#mediaKeys) navigator.mediaSession.setActionHandler(action, null);
    if (this.isFullScreen) void document.exitFullscreen();
    this.#follower.follow(null);
    this.#gate.forget(this.video);
    this.source.close();
    this.video.srcObject = null;
  }

  readonly #mediaKeys: [MediaSessionAction, MediaSessionActionHandler][] = [
    ["play", () => this.videoPlaying || this.togglevideo()],
    ["pause", () => this.videoPlaying && this.togglevideo()],
    ["seekbackward", () => this.skipVideoPlayBack(-10)],
    ["seekforward", () => this.skipVideoPlayBack(10)],
  ];

  /** Where the room wants the film, whatever the viewer does. */
  readonly #course: Course = {
    positionAt: (now) => this.source.livePosition(now) ?? positionAt(this.playback ?? atBeginning, now),
    runsFrom: () => {
      if (this.isLive) return 0;
      return this.playback?.isPlaying ? this.playback.startsAt : Infinity;
    },
  };

  get isLive() {
    return this.stream !== null || this.source.isLive;
  }

  get #roomPosition() {
    return this.playback ? positionAt(this.playback, this.#clock.now()) : 0;
  }

  /** Whether I steer everybody's film. Nobody can stop a live one. */
  get #steers() {
    return this.playback !== null && this.leads && !this.isLive;
  }

  get mayMove() {
    return this.#steers || !this.playback;
  }

  get isInStep() {
    return !this.#isApart && this.playBackId === 1;
  }

  get videoPlaying() {
    const isRoomsPlaying = this.playback && this.isInStep && !this.isLive;
    return isRoomsPlaying ? this.playback?.isPlaying === true && !this.hasEnded : !this.video.paused;
  }

  get playName() {
    const name = this.videoPlaying ? "Pause" : "Play";
    return this.#steers ? `${name} for everyone` : name;
  }

  /** Why everybody's film stands still, or "" if it doesn't or I steer it. */
  get standstill() {
    if (this.isLive || !this.length || this.videoPlaying) return "";
    if (this.hasEnded) return this.isClip ? "The clip is over" : "The film is over";
    if (this.leads) return "";
    return this.#roomPosition > 0 ? "Paused by the host" : "Waiting for the host to start";
  }

  /** Whether I can choose another film, by editing the event. */
  get choosesFilm() {
    return this.playback !== null && this.#session.ME_me?.isHost === true;
  }
  readonly wayToFilm = "For another film open Calendar, above, and edit this event.";

  get hasEnded() {
    return this.length > 0 && this.#roomPosition >= this.length;
  }

  get length() {
    return this.video.duration || 0;
  }

  get position() {
    return this.video.currentTime;
  }

  get isLoading() {
    return !this.video.duration || (this.video.readyState < HTMLMediaElement.HAVE_FUTURE_DATA && this.videoPlaying);
  }

  clock = (seconds: number) => fullClockLabel(Math.round(seconds) * 1000);

  togglevideo() {
    if (this.#steers) {
      if (this.videoPlaying) this.playingMode.emit("Pause");
      else {
        if (this.hasEnded) this.jump.emit(0);
        this.playingMode.emit("Play");
      }
    } else if (!this.video.paused) {
      this.#goOwnWay();
      this.#gate.pause(this.video);
    } else if (this.playback?.isPlaying && !this.hasEnded) this.rejoin();
    else {
      // Nobody plays it now, so it plays for this viewer only.
      this.#goOwnWay();
      if (this.position >= this.length - lastMoment) this.video.currentTime = 0;
      void this.#gate.playOn(this.video);
    }
  }

  /** Lets go of the bar only after it has told of its change, which comes after the release. */
  letGo() {
    setTimeout(() => (this.held = null));
  }

  /** Skips seconds, from where the last press leads if the film isn't there yet. */
  skipVideoPlayBack(seconds: number) {
    const isOnItsWay = performance.now() - this.#moved.at < jumpTime;
    this.moveTo((isOnItsWay ? this.#moved.to : this.position) + seconds);
  }

  moveTo(position: number) {
    const place = clamp(position, 0, this.length);
    this.#moved = { to: place, at: performance.now() };
    if (this.#steers) this.jump.emit(place);
    else {
      this.#goOwnWay();
      this.video.currentTime = place;
    }
  }

  /** Sets the viewer's own speed. In a room everybody has the same one. */
  setPlayBackSpeed(speed: number) {
    this.playBackId = speed;
    this.video.defaultPlaybackRate = speed; // the next film begins with it
    if (speed === 1 && this.playback) this.rejoin();
    else {
      this.#follower.follow(null);
      this.video.preservesPitch = true;
      this.video.playbackRate = speed;
    }
  }

  setVolume(level: number) {
    this.volumeLevel = level;
    this.#gate.setVolume(this.video, level);
  }

  rejoin() {
    this.#isApart = false;
    this.playBackId = this.video.defaultPlaybackRate = 1;
    this.#zone.runOutsideAngular(() => this.#follower.follow(this.#course));
  }

  fullScreen(event: Event) {
    if (this.isFullScreen) {
      event.stopPropagation();
      void document.exitFullscreen();
      return;
    }
    fillScreen(this.box.nativeElement, this.video);
  }

  get isFullScreen() {
    return fillsScreen(this.box.nativeElement);
  }

  resetView() {
    if (this.playBackId !== 1) this.setPlayBackSpeed(1);
    this.magnified.magnify(1);
  }

  #goOwnWay() {
    this.#isApart = this.playback !== null;
    this.#follower.follow(null);
  }

  /** Keeps an own pause until the room plays or pauses, and an own jump until the room moves. */
  #follow(isNewMode: boolean) {
    if (!this.playback) {
      void this.#gate.playOn(this.video);
      return;
    }
    if (isNewMode || !this.video.paused) this.#isApart = false;
    if (this.isInStep) this.#follower.follow(this.#course);
    else if (!this.#isApart) {
      this.video.currentTime = this.#roomPosition;
      if (this.playback.isPlaying) void this.#gate.playOn(this.video);
      else this.video.pause();
    }
  }
}
