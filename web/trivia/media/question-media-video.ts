import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  type OnChanges,
  type OnDestroy,
  Output,
  ViewChild,
} from "@angular/core";
import type { HlsSource } from "../../watchparty/player/hls-source.ts";
import { QuestionBankRemote } from "../question-bank-remote.ts";

/** A question's stored video, for its host and for people who play alone. */
@Component({
  selector: "question-media-video",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    <video
      #video
      playsinline
      preload="auto"
      disablepictureinpicture
      controlslist="nodownload nofullscreen"
      [controls]="playingcontrols"
      [volume]="volume"
      (loadedmetadata)="loaded.emit(video)"
      (error)="hasFailed = true"
    ></video>
    @if (hasFailed || stream?.problem) {
      <p class="muted" role="alert">{{ stream?.problem || "This video could not be loaded." }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    video {
      display: block;
      width: 100%;
      max-height: var(--picture-height, min(240px, 28dvh));
      border-radius: var(--mat-sys-corner-small);
      background: #000;
    }
  `,
})
export class QuestionVideo implements OnChanges, OnDestroy {
  readonly #remote = inject(QuestionBankRemote);
  readonly #injector = inject(Injector);
  @ViewChild("video", { static: true }) video!: ElementRef<HTMLVideoElement>;
  @Input({ required: true }) questionId = "";
  /** "m3u8": a stream behind a link. */
  @Input() mediaType: string | null | undefined = null;
  /** The stream's address, if the page has it already. */
  @Input() link: string | null | undefined = null;
  @Input() playingcontrols = false;
  /** Whether it is sent to others from here, who may see it larger. */
  @Input() isSent = false;
  /** The volume, low beside the host's own voice. */
  @Input() volume = 0.1;
  /** Emits the video once its length is known and it can be played. */
  @Output() readonly loaded = new EventEmitter<HTMLVideoElement>();
  stream: HlsSource | null = null;
  hasFailed = false;
  #address = "";
  #wish = 0;

  async ngOnChanges() {
    const wish = ++this.#wish;
    this.#drop();
    try {
      if (this.mediaType === "m3u8") await this.#loadStream(() => wish === this.#wish);
      else {
        const file = await this.#remote.getVideoByQuestionIdVideo(this.questionId);
        if (wish !== this.#wish) return;
        this.#address = this.video.nativeElement.src = URL.createObjectURL(file);
      }
    } catch {
      this.hasFailed = wish === this.#wish;
    }
  }

  ngOnDestroy() {
    this.#wish = 0;
    this.#drop();
  }

  /** Loads the player for streams, which comes with the first such question. */
  async #loadStream(isWanted: () => boolean) {
    const [link, { HlsSource }, { StreamLoader }] = await Promise.all([
      this.link ?? this.#remote.getOnlineVideoByQuestionId(this.questionId),
      import("../../watchparty/player/hls-source.ts"),
      import("../../watchparty/player/stream-loader.ts"),
    ]);
    if (!isWanted()) return;
    const streams = this.#injector.get(StreamLoader);
    this.stream = new HlsSource(this.video.nativeElement, streams, this.isSent);
    this.stream.load(streams.reachable(link), () => 0);
  }

  #drop() {
    this.hasFailed = false;
    this.stream?.close();
    this.stream = null;
    if (!this.#address) return;
    URL.revokeObjectURL(this.#address);
    this.#address = "";
    this.video.nativeElement.removeAttribute("src");
    this.video.nativeElement.load(); // otherwise the former video may still say that it has loaded
  }
}
