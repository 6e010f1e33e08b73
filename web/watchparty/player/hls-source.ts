import Hls, { type ErrorData, ErrorDetails, ErrorTypes, Events, type LevelDetails } from "hls.js";
import { playerLoader, type StreamLoader } from "./stream-loader.ts";

const firstPause = 1000;
const longestPause = 30_000;
const recoveryPause = 5000;
/** Failures in a row without a picture after which a film counts as one that the browser can't play. */
const mostInVain = 5;
const withoutDecoder = new Set([
  ErrorDetails.MANIFEST_INCOMPATIBLE_CODECS_ERROR,
  ErrorDetails.BUFFER_ADD_CODEC_ERROR,
  ErrorDetails.BUFFER_INCOMPATIBLE_CODECS_ERROR,
]);
/** How far everybody is behind a live stream: these seconds or this many pieces, whichever is longer. */
const liveDelay = { seconds: 8, pieces: 3 };

/** Says why there is no picture and what to do about it. */
function problemOf({ type, details, response }: ErrorData) {
  switch (details) {
    case ErrorDetails.MANIFEST_LOAD_ERROR:
      return response?.code
        ? "There is no film at this link."
        : "This film can't be loaded. Its server doesn't answer, or shows it on its own pages only.";
    case ErrorDetails.MANIFEST_PARSING_ERROR:
    case ErrorDetails.LEVEL_PARSING_ERROR:
    case ErrorDetails.LEVEL_EMPTY_ERROR:
      return "This link can't be played. Use one that ends with .m3u8.";
    default:
      if (details === ErrorDetails.KEY_LOAD_ERROR && response?.code) return "This film is locked. Sign in to watch it.";
      return type === ErrorTypes.NETWORK_ERROR
        ? "The film isn't loading. Trying again…"
        : "This browser can't play this film.";
  }
}

/** A film behind a link, for one video element. It tries again by itself, less and less often, while that may help. */
export class HlsSource {
  problem = "";
  /** Whether the browser has Media Source. Older iPhones lack it, and their own player can't unlock a film. */
  readonly isSupported = Hls.isSupported();
  readonly #video: HTMLVideoElement;
  /** Whether others see it larger than this player is. */
  readonly #isSent: boolean;
  readonly #loader: ReturnType<typeof playerLoader>;
  #hls: Hls | null = null;
  #details: LevelDetails | null = null;
  #retry: ReturnType<typeof setTimeout> | undefined;
  #pause = firstPause;
  #recoveredAt = -Infinity;
  #triesInVain = 0;

  constructor(video: HTMLVideoElement, streams: StreamLoader, isSent = false) {
    this.#video = video;
    this.#isSent = isSent;
    this.#loader = playerLoader(streams);
  }

  /** `startAt` returns the second of the film that is wanted first. */
  load(link: string, startAt: () => number) {
    this.#triesInVain = 0;
    this.problem = "";
    this.#open(link, startAt);
  }

  #open(link: string, startAt: () => number) {
    this.close();
    if (!link) return;
    if (!this.isSupported) {
      this.problem = "To watch films, update this phone to iOS 17.1, or use another device.";
      return;
    }
    const hls = (this.#hls = new Hls({
      loader: this.#loader,
      startPosition: startAt(),
      backBufferLength: 30,
      capLevelToPlayerSize: !this.#isSent,
      liveSyncDurationCount: liveDelay.pieces,
    }));
    hls.on(Events.LEVEL_UPDATED, (_, { details }) => (this.#details = details));
    hls.on(Events.FRAG_BUFFERED, () => {
      this.problem = "";
      this.#pause = firstPause;
    });
    hls.on(Events.ERROR, (_, error) => {
      if (error.fatal) this.#failed(error, () => this.#loadAgain(link, startAt));
    });
    hls.loadSource(link);
    hls.attachMedia(this.#video);
  }

  /** Opens the film again where it stood, or where the room wants it. */
  #loadAgain(link: string, startAt: () => number) {
    const { currentTime, paused } = this.#video;
    this.#open(link, () => startAt() || currentTime);
    if (!paused) void this.#video.play().catch(() => {}); // it waits for the picture
  }

  close() {
    clearTimeout(this.#retry);
    this.#hls?.destroy();
    this.#hls = this.#details = null;
    this.#video.removeAttribute("src");
  }

  get isLive() {
    return this.#details?.live ?? this.#video.duration === Infinity;
  }

  /** The second to show when the room's clock reads `now`: the same picture for everybody if the stream has dates. */
  livePosition(now: number) {
    if (!this.isLive) return null;
    if (!this.#details) return this.#video.currentTime;
    const { fragments, targetduration } = this.#details;
    const shown = now - Math.max(liveDelay.seconds, liveDelay.pieces * targetduration) * 1000;
    const piece = fragments.findLast(({ programDateTime }) => programDateTime !== null && programDateTime <= shown);
    return piece?.programDateTime ? piece.start + (shown - piece.programDateTime) / 1000 : this.#video.currentTime;
  }

  #failed(error: ErrorData, loadAnew: () => void) {
    const isNetwork = error.type === ErrorTypes.NETWORK_ERROR;
    const isInVain = error.type === ErrorTypes.MEDIA_ERROR && this.#video.played.length === 0;
    this.#triesInVain = isInVain ? this.#triesInVain + 1 : 0;
    if (withoutDecoder.has(error.details) || this.#triesInVain >= mostInVain) {
      this.problem = problemOf(error);
      return;
    }
    if (error.type === ErrorTypes.MEDIA_ERROR && performance.now() - this.#recoveredAt > recoveryPause) {
      this.#recoveredAt = performance.now();
      this.#hls?.recoverMediaError();
      return;
    }
    this.problem = problemOf(error);
    // What is there plays on while the rest is asked for again.
    const tryAgain = () => (isNetwork && this.#details ? this.#hls?.startLoad() : loadAnew());
    this.#retry = setTimeout(tryAgain, this.#pause);
    this.#pause = Math.min(this.#pause * 2, longestPause);
  }
}
