/*
 * Draws one mixer channel from its inputs and reports what the user does through volumeChange and
 * mute. It changes neither volume nor mute state itself; the parent has to pass the new values
 * back in.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";

/**
 * From the lowest quarter of the meter to the highest; the order matters to the index in colour.
 */
const colours = ["meter-bar-start", "meter-bar-mid", "meter-bar-tquarter", "meter-bar-full"];

/** One channel of the mixer: a meter and a slider. */
@Component({
  selector: "mono-audio",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton],
  styleUrl: "./mono-audio.css",
  template: `
    <button matButton class="vimo-small" [attr.aria-pressed]="isSilent" (click)="mute.emit()">MUTE</button>
    <output class="num">{{ isSilent ? 0 : (100 * sliderValue).toFixed() }}</output>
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
        [value]="sliderValue"
        (input)="volumeChange.emit($any($event.target).valueAsNumber)"
      />
    </div>
    <span class="name cut" [title]="stream">{{ stream }}</span>
  `,
})
export class MonoAudio {
  @Input({ required: true }) stream = "";
  /** From 0 to 100. */
  @Input() meterValue = 0;
  /** From 0 to 1. A muted channel keeps it. */
  @Input() sliderValue = 0;
  @Input() isMuted = false;
  @Output() readonly volumeChange = new EventEmitter<number>();
  @Output() readonly mute = new EventEmitter<void>();
  /**
   * Marks at 24 px steps: level 0 sits at 0 px, level 9 at 216 px.
   */
  readonly levelsArray = Array.from({ length: 10 }, (_, level) => level);

  /**
   * A slider at 0 counts as muted too, so the button shows as pressed and the number reads 0.
   */
  get isSilent() {
    return this.isMuted || this.sliderValue === 0;
  }
  get colour() {
    // 25 gives index 0, 26 gives 1 and 100 gives 3. The clamp brings the -1 of an empty meter up
    // to 0 and keeps values over 100 at 3.
    return colours[Math.min(3, Math.max(0, Math.ceil(this.meterValue / 25) - 1))] ?? "";
  }
}
