import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";

const colours = ["meter-bar-start", "meter-bar-mid", "meter-bar-tquarter", "meter-bar-full"];

/** One channel of the mixer: how loud something is, and how loud it may be. */
@Component({
  selector: "mono-audio",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton],
  styleUrl: "./mono-audio.css",
  template: `
    <button matButton class="vimo-small" [attr.aria-pressed]="isMuted" (click)="mute()">MUTE</button>
    <output class="num">{{ (100 * sliderValue).toFixed() }}</output>
    <div class="channel">
      <div class="meter" aria-hidden="true">
        <i [class]="colour" [style.height.%]="meterValue"></i>
        @for (level of levelsArray; track level) {
          <b [style.top.px]="24 * level"></b>
        }
      </div>
      <input
        type="range"
        min="0"
        max="1"
        step="0.1"
        [attr.aria-label]="'Volume of ' + stream"
        [value]="shown"
        (input)="onVolumeChange($any($event.target).valueAsNumber)"
      />
    </div>
    <span class="name cut" [title]="stream">{{ stream }}</span>
  `,
})
export class MonoAudio {
  @Input({ required: true }) stream = "";
  /** From 0 to 100. */
  @Input() meterValue = 0;
  /** From 0 to 1. */
  @Input() set sliderValue(volume: number) {
    this.#volume = volume;
    if (volume) this.shown = volume;
  }
  get sliderValue() {
    return this.#volume;
  }
  @Output() readonly volumeChange = new EventEmitter<number>();
  readonly levelsArray = Array.from({ length: 10 }, (_, level) => level);
  #volume = 0;
  /** Where the slider stands: a muted channel keeps its place. */
  shown = 0;

  get isMuted() {
    return this.#volume === 0;
  }
  get colour() {
    return colours[Math.min(3, Math.max(0, Math.ceil(this.meterValue / 25) - 1))] ?? "";
  }

  onVolumeChange(volume: number) {
    this.shown = volume;
    this.volumeChange.emit(volume);
  }

  /** Pressed again, it is as loud as before. */
  mute() {
    this.volumeChange.emit(this.isMuted ? this.shown || 1 : 0);
  }
}
