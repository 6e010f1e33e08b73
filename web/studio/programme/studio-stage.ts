import { inject, NgZone, Service } from "@angular/core";
import { AppClosing } from "../../core/app-closing.ts";
import { addLoss } from "../../core/losses.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../../room/room-client.ts";
import { ShownScene } from "../mix/shown-scene.ts";
import { Background } from "./background.ts";
import { Banners } from "./banners.ts";
import { Brands } from "./brands.ts";
import { clipName, Clips } from "./clips.ts";
import { KeptStudio } from "./kept-studio.ts";
import { KeyedVideos } from "./keyed-videos.ts";
import { Logos } from "./logos.ts";
import { ScoreLayer } from "./score-layer.ts";
import { StageCast } from "./stage-cast.ts";
import { StageVideos, type StudioVideo, videoName } from "./stage-videos.ts";
import { boxInScene, type StageLayer, studioFrame, wholeStage } from "./studio-frame.ts";
import { StudioSound, type Voice } from "./studio-sound.ts";
import { WebInputs } from "./web-inputs.ts";

const fps = 30;
/** Milliseconds to wait for pictures of people on the stage. After a reload the audience sees the last one so long. */
const patience = 8000;
/** Milliseconds that another window which sent the programme may take to reload, before this one goes on air. */
const patienceWithOthers = 10_000;

const joined = (...layers: readonly StageLayer[]): StageLayer => ({
  items: layers.flatMap(({ items }) => items),
  paintings: new Map(layers.flatMap(({ paintings }) => [...paintings])),
});

/** Makes one picture and one sound of all that is on the stage, and sends them to the room. */
@Service()
export class StudioStage {
  readonly #zone = inject(NgZone);
  readonly #toast = inject(ToastService);
  readonly #closing = inject(AppClosing);
  readonly #room = inject(RoomClient);
  readonly #cast = inject(StageCast);
  readonly #background = inject(Background);
  readonly #videos = inject(StageVideos);
  readonly #keyed = inject(KeyedVideos);
  readonly #inputs = inject(WebInputs);
  readonly #logos = inject(Logos);
  readonly #score = inject(ScoreLayer);
  readonly #banners = inject(Banners);
  readonly #clips = inject(Clips);
  readonly #sound = inject(StudioSound);
  readonly #brands = inject(Brands);
  readonly #kept = inject(KeptStudio);
  /** False in a cricket studio, where the broadcaster's camera fills the stage and their microphone is always heard. */
  isNormalStudioMode = false;
  canvasWidth = studioFrame.width;
  canvasHeight = studioFrame.height;
  /** The picture and sound of the programme. */
  programme: MediaStreamTrack | null = null;
  #programmeSound: MediaStreamTrack | null = null;
  /** Everybody's pictures on the stage, by their names in the scene. */
  stageTracks: ReadonlyMap<string, MediaStreamTrack | null> = new Map();
  #shown: ShownScene | null = null;
  /** Whether the programme is sent. Until then the audience is told that it will be. */
  #isOnAir = false;
  #awaitedSince: number | null = null;
  #elsewhereUntil = 0;

  constructor() {
    this.#room.entered.subscribe(() => void this.#send()); // also after a lost connection
    const stream = "The stream will end for everyone.";
    const look = "The look of your stage isn't saved as a brand, and will be lost.";
    addLoss({ text: () => (this.#shown && !this.isElsewhere ? stream : null), asks: ["page", "leave"] });
    addLoss({ text: () => this.#shown && stream, asks: ["end"] });
    const asks = ["page", "leave", "end"] as const;
    const isLookLost = () => this.#shown && this.isNormalStudioMode && this.#brands.hasUnsavedLook;
    addLoss({ text: () => (isLookLost() ? look : null), asks });
  }

  async strartStreamVideo(isNormal: boolean) {
    if (this.#shown) return;
    const { width, height } = this.#room.STUDIO_PARAMETERS ?? studioFrame;
    Object.assign(this, { isNormalStudioMode: isNormal, canvasWidth: width, canvasHeight: height });
    const starting = this.#zone.runOutsideAngular(() => this.#start());
    const shown = this.#shown;
    try {
      await starting;
    } catch (error) {
      this.#room.handleError(error);
      if (shown !== this.#shown) return; // the broadcaster has left meanwhile
      this.stopStreamVideo();
      this.#toast.toast("This browser can't make a stream. Use Chrome, Edge or the Vimo app", ToastKind.Danger, 8000);
    }
  }

  stopStreamVideo() {
    if (!this.#shown) return;
    this.#shown.stop();
    this.#shown = this.programme = this.#programmeSound = this.#awaitedSince = null;
    this.#isOnAir = false;
    void this.#room.endStudioProgramme();
    // A cricket studio only needs the camera for its programme.
    if (!this.isNormalStudioMode && this.#room.ownCamera.isWanted)
      void this.#room.disableWebcam().catch((error: unknown) => this.#room.handleError(error));
    this.#brands.leaveBrand();
    this.#clips.stopVideoClip();
    this.#inputs.clearWebInputs();
    this.#score.removeScoreOverlay();
    this.#videos.restoreVideos([], false);
    this.#keyed.keepKeyed(new Set());
    this.#sound.clearAudioData();
    this.#cast.release();
  }

  /** Whether another window of the same broadcaster sends the programme, as only one can. */
  get isElsewhere() {
    return performance.now() < this.#elsewhereUntil;
  }

  /** Whether something is being moved or written, so that the stage shows it as it will be. */
  get isArranging() {
    const { isLogoInEditMode } = this.#logos;
    return (
      this.#videos.isVideoLayoutEditMode ||
      isLogoInEditMode ||
      (this.#banners.isBannerListOpen && this.#banners.tempBannerConfig !== null)
    );
  }

  get arrangement() {
    return this.#paint(1, true);
  }

  async #start() {
    const shown = (this.#shown = new ShownScene(
      ({ seen }) => this.#follow(seen),
      (track) => this.#zone.run(() => this.#goOn(track)),
    ));
    this.#programmeSound = this.#sound.initStudioAudio();
    await this.#kept.restoreStudio(performance.now(), () => shown === this.#shown);
    if (shown !== this.#shown) return;
    this.#follow([]);
    await shown.start(fps);
    if (shown !== this.#shown) return;
    this.#zone.run(() => (this.programme = shown.track));
  }

  /** Goes on after the picture has failed: in another track, or without any. */
  #goOn(picture: MediaStreamTrack | null) {
    if (!picture) {
      const text = "Your stream's picture has frozen. Reload the page to continue";
      this.#toast.tellAtOnce(text, () => void this.#closing.reload());
      return;
    }
    this.programme = picture;
    if (this.#isOnAir) void this.#room.shareStudioScreen(picture);
  }

  /** Goes on air with the first thing to see or hear. After a reload it waits, as people come back one by one. */
  #goOnAir(scene: StageLayer, voices: readonly Voice[], seen: readonly string[], now: number) {
    const isEmpty = scene.items.length === 1 && !scene.items[0]?.source && !voices.some(({ track }) => track);
    if (this.#isOnAir || this.isElsewhere || isEmpty) return;
    this.#awaitedSince ??= now;
    const isWhole = [...this.stageTracks.keys()].every((name) => seen.includes(name));
    if (!isWhole && now - this.#awaitedSince < patience) return;
    this.#isOnAir = true;
    void this.#send();
  }

  async #send() {
    if (!this.programme || !this.#isOnAir) return;
    const isSent = await this.#room.shareStudioScreen(this.programme);
    if (!isSent) this.#makeWay();
    else if (this.#programmeSound) await this.#room.shareNormalStudioAudio(this.#programmeSound);
  }

  /** Lets another window send. This one goes on air some time after that has stopped. */
  #makeWay() {
    this.#isOnAir = false;
    this.#elsewhereUntil = performance.now() + patienceWithOthers;
  }

  /** Follows whoever comes, goes or sends something else. Called several times a second by the mixer's clock. */
  #follow(seen: readonly string[]) {
    if (!this.#shown) return;
    const now = performance.now();
    const scale = this.canvasWidth / studioFrame.width;
    if (this.#room.sharedTracks.studioVideo) this.#makeWay();
    this.#cast.follow(now);
    this.#videos.followPlacedVideos();
    const { videos } = this.#videos;
    this.#cast.wishFor(videos, scale);
    this.stageTracks = this.#tracksOf(videos);
    this.#shown.feed(this.stageTracks);
    const voices = this.#voicesOf(videos);
    this.#sound.followVoices(voices);
    const frame = { width: this.canvasWidth, height: this.canvasHeight, fps };
    const scene = this.#clips.isVideoClipPlaying
      ? joined(this.#background.paintBackground(scale), this.#clips.paintClip(scale))
      : this.#paint(scale, false);
    this.#shown.show(scene, frame);
    if (this.programme) this.#goOnAir(scene, voices, seen, now);
    this.#kept.keepStudio(now);
  }

  /** Paints all layers, lowest first. A draft shows what is being moved or written as it will be. */
  #paint(scale: number, isDraft: boolean) {
    return joined(
      this.#background.paintBackground(scale),
      this.#paintPeople(scale, isDraft),
      this.#logos.paintLogos(scale, isDraft),
      this.#score.paintScore(scale),
      this.#banners.paintBanners(scale, isDraft),
    );
  }

  #paintPeople(scale: number, isDraft: boolean): StageLayer {
    const people = this.#videos.paintVideos(scale, isDraft, this.#cast.members);
    if (this.isNormalStudioMode || !this.#camera) return people;
    const camera = { source: this.#myName, box: boxInScene(wholeStage, scale), fit: "cover" } as const;
    return { ...people, items: [...people.items, camera] };
  }

  #tracksOf(videos: readonly StudioVideo[]) {
    const tracks = new Map<string, MediaStreamTrack | null>();
    if (!this.isNormalStudioMode && this.#room.ownCamera.isOn) tracks.set(this.#myName, this.#camera);
    for (const { peerId, isKeyed } of videos) {
      const name = videoName(peerId);
      const person = this.#cast.members.get(peerId);
      if (person?.hasPicture === false) continue;
      const track = person?.track ?? this.#inputs.webInputTrack(peerId, "video");
      tracks.set(name, isKeyed ? this.#keyed.keyedTrack(name, track) : track);
    }
    this.#keyed.keepKeyed(new Set(tracks.keys()));
    const clip = this.#clips.videoClipStream;
    if (clip) tracks.set(clipName, clip.getVideoTracks()[0] ?? null);
    return tracks;
  }

  /** All voices. A cricket studio's clip replaces the microphone if it has sound. */
  #voicesOf(videos: readonly StudioVideo[]): Voice[] {
    const clip = this.#clips.videoClipStream;
    const voices = videos.map(({ peerId: id }) => ({
      id,
      name: this.#videos.nameOf(id),
      track: this.#cast.members.get(id)?.sound ?? this.#inputs.webInputTrack(id, "audio"),
    }));
    const { ME_me: me, ME_audioTrack, ME_audioUnmute } = this.#room;
    const clipSound = clip?.getAudioTracks()[0] ?? null;
    if (!this.isNormalStudioMode && me && !clipSound)
      voices.push({ id: me.id, name: me.displayName, track: ME_audioUnmute ? ME_audioTrack : null });
    if (clip) voices.push({ id: clipName, name: "Video clip", track: clipSound });
    return voices;
  }

  get #myName() {
    return videoName(this.#room.ME_me?.id ?? "");
  }
  get #camera() {
    return this.#room.ME_videoVisible ? this.#room.ME_videoTrack : null;
  }
}
