/*
 * Plays one recording and keeps its captions, transcript panel and key commands in step with the
 * video element. Setting the recording starts a load, which first clears what the former one left
 * and then waits for the transcript. The lines that arrive are kept for the panel and for
 * downloads, and are also turned into a WebVTT blob for the captions. The blob's address stays in
 * memory until it is revoked, which happens at the next load and when the component goes.
 */
import {
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnDestroy,
  Output,
  viewChild,
} from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggleModule } from "@angular/material/button-toggle";
import { MatIcon } from "@angular/material/icon";
import { MatMenuModule } from "@angular/material/menu";
import { MatTooltip } from "@angular/material/tooltip";
import type { TranscriptLine } from "../../../protocol/bridge.ts";
import { formatDurationLabel } from "../../../protocol/recording-name.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { isTyping, letterOf } from "../../core/keys.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { Named } from "../../core/look/named.ts";
import { fillScreen } from "../../room/tiles/fill-screen.ts";
import { SaveTranscript, type TranscriptFormat } from "../save-transcript.ts";
import { buildVttText } from "../transcript-formats.ts";
import { RecordingTranscriptPanel } from "./transcript-panel.ts";

export interface PlayedRecording {
  title: string;
  startedAt: number;
  /** 0 when it isn't known. */
  durationMs: number;
  videoUrl: string;
  transcript: () => Promise<TranscriptLine[]>;
  /** Shows the file, if it is on this computer. */
  reveal?: () => unknown;
}

/** Plays a recording with its captions, beside its transcript. */
@Component({
  selector: "recording-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    MatButton,
    MatButtonToggleModule,
    MatIcon,
    MatIconButton,
    MatMenuModule,
    MatTooltip,
    Named,
    RecordingTranscriptPanel,
  ],
  templateUrl: "./recording-player.html",
  styleUrl: "./recording-player.css",
  host: { "(document:keydown)": "onKeydown($event)" },
})
export class RecordingPlayer implements OnDestroy {
  readonly #toast = inject(ToastService);
  readonly #saver = inject(SaveTranscript);
  readonly videoRef = viewChild.required<ElementRef<HTMLVideoElement>>("video");
  readonly transcript = viewChild(RecordingTranscriptPanel);

  readonly captionSizes = ["S", "M", "L", "XL"] as const;
  readonly speeds = [0.5, 0.75, 1, 1.25, 1.5, 2];
  #recording!: PlayedRecording;
  #loads = 0;
  /** When the recording was made, and how long it is. */
  details = "";
  videoError = false;
  loadingTranscript = true;
  lines: TranscriptLine[] = [];
  /** The captions' address, or empty. */
  vttUrl = "";
  captionsOn = false;
  /** The caption for this moment. */
  caption = "";
  captionSize = 1;
  playbackRate = 1;

  readonly #keys: Partial<Record<string, () => unknown>> = {
    " ": () => this.togglePlay(),
    k: () => this.togglePlay(),
    ArrowLeft: () => this.skip(-5),
    ArrowRight: () => this.skip(5),
    j: () => this.skip(-10),
    l: () => this.skip(10),
    // With no captions address there is nothing to switch, so the key does nothing.
    c: () => this.vttUrl && this.toggleCaptions(),
    f: () => this.toggleFullscreen(),
    "/": () => this.transcript()?.searchBox().nativeElement.focus(),
    Escape: () => {
      // In full screen Escape is the browser's own way out, so the player stays open for that
      // press.
      if (!document.fullscreenElement) this.close();
    },
  };

  @Input({ required: true })
  get recording() {
    return this.#recording;
  }
  set recording(recording) {
    this.#recording = recording;
    void this.load();
  }
  @Output() readonly closed = new EventEmitter<void>();

  ngOnDestroy() {
    this.revokeVtt();
  }

  async load() {
    // Each load takes a number, so that after the wait it can tell whether a newer one has begun.
    const load = ++this.#loads;
    const { startedAt, durationMs } = this.recording;
    // An unknown length of 0 leaves this part out, rather than showing a recording of no length.
    const length = durationMs ? ` · ${formatDurationLabel(durationMs)}` : "";
    this.details = formatInstant(startedAt, "EEEE, d MMMM yyyy · h:mm a") + length;
    this.videoError = false;
    this.loadingTranscript = true;
    this.lines = [];
    this.revokeVtt();
    // A failure is told to the user and becomes an empty list, so the load still ends: the waiting
    // state goes, and no captions address is made.
    const lines = await this.recording.transcript().catch((error: unknown) => {
      console.error("Could not load transcript", error);
      this.#toast.toast("The transcript could not be loaded.", ToastKind.Warning, 4000);
      return [];
    });
    // If load 1 gets its transcript after load 2 began, 1 differs from 2 and the late lines are
    // dropped. They would otherwise replace those of the recording now shown.
    if (load !== this.#loads) return;
    this.lines = lines;
    this.loadingTranscript = false;
    if (lines.length) this.vttUrl = URL.createObjectURL(new Blob([buildVttText(lines)], { type: "text/vtt" }));
  }

  revokeVtt() {
    // A blob address holds its data until it is revoked. Emptying the field as well makes a second
    // call harmless.
    if (this.vttUrl) URL.revokeObjectURL(this.vttUrl);
    this.vttUrl = "";
  }

  get video() {
    return this.videoRef().nativeElement;
  }

  togglePlay() {
    // The promise rejects when the browser refuses to play or a pause comes first; the video then
    // simply stays paused.
    if (this.video.paused) this.video.play().catch(() => {});
    else this.video.pause();
  }

  skip(seconds: number) {
    // Keeps the place within the video: 5 seconds back from 3 gives -2, which becomes 0. Before
    // the length is known, duration is NaN, and Infinity then stands for no upper limit.
    this.video.currentTime = Math.min(Math.max(0, this.video.currentTime + seconds), this.video.duration || Infinity);
  }

  setSpeed(speed: number) {
    this.video.playbackRate = this.playbackRate = speed;
  }

  toggleCaptions() {
    this.captionsOn = !this.captionsOn;
    this.applyCaptionMode();
  }

  cycleCaptionSize() {
    // Goes round: from XL, (3 + 1) % 4 is 0, which is S again.
    this.captionSize = (this.captionSize + 1) % this.captionSizes.length;
  }

  /** Shows captions below the picture, or in full screen in the video itself, as there is nothing else. */
  applyCaptionMode() {
    // There may be no track yet. A hidden track still keeps its active cues up to date, which
    // readCaption needs; a disabled one would have none.
    const [captions] = this.video.textTracks;
    if (captions) captions.mode = this.captionsOn && document.fullscreenElement ? "showing" : "hidden";
  }

  readCaption(event: Event) {
    // Cues can overlap, so several may be active; each gets a line of its own. Between cues the
    // list is empty and so is the caption.
    const cues = [...((event.target as HTMLTrackElement).track.activeCues ?? [])] as VTTCue[];
    this.caption = cues.map(({ text }) => text).join("\n");
  }

  toggleFullscreen() {
    if (document.fullscreenElement) void document.exitFullscreen();
    else fillScreen(this.video, this.video);
  }

  onTimeUpdate() {
    this.transcript()?.updateActiveLine();
  }

  close() {
    this.video.pause();
    this.closed.emit();
  }

  download(format: TranscriptFormat) {
    return this.#saver.save(this.recording, this.lines, format);
  }

  onKeydown(event: KeyboardEvent) {
    const { key, target } = event;
    if (event.ctrlKey || event.altKey || event.metaKey || isTyping(event)) return;
    // These keys belong to the video's own controls, and Space to a button that was reached by key.
    if (target === this.video && [" ", "ArrowLeft", "ArrowRight"].includes(key)) return;
    if (key === " " && target instanceof Element && target.matches("button:focus-visible")) return;
    // Single characters go through letterOf, while named keys such as ArrowLeft are looked up as
    // they are.
    const act = this.#keys[key.length === 1 ? letterOf(event) : key];
    if (!act) return;
    // Only reached for a key that has an action, so other keys keep what the browser does with
    // them.
    event.preventDefault();
    act();
  }
}
