/*
 * Draws two small signs about recording. One shows a label given by its parent; the other reads
 * the screen recorder and appears only while that records, is busy or has files in work. The
 * second keeps no state of its own: its getters derive one of three states from the recorder's
 * flags whenever the template is checked, and that state picks the words, the tooltip and the CSS
 * class.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatTooltip } from "@angular/material/tooltip";
import { Named } from "../core/look/named.ts";
import { ScreenRecorder } from "./screen-recorder.ts";

/** A sign that somebody else records. */
@Component({
  selector: "recording-indicator",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatTooltip, Named],
  template: `
    <span class="chip air rec-pill" role="status" [named]="label">
      REC
      <span class="rec-text">{{ label }}</span>
    </span>
  `,
  styles: `
    .rec-text {
      font-weight: 500;
    }
    @media (max-width: 1199px) {
      .rec-text {
        display: none;
      }
    }
    /* Below the event's name, whose line is near. */
    @media (max-width: 819px) {
      .chip {
        min-height: 18px;
      }
    }
  `,
})
export class RecordingPillComponent {
  /**
   * Below 1200 px the text is hidden and just REC remains visible, but the label is still passed
   * to [named].
   */
  @Input() label = "Someone is recording";
}

/**
 * The keys are the values that the state getter returns, and the template looks the words up by
 * them. The state is also set as a class, so renaming "recording" means changing the styles too.
 */
const words = {
  starting: { label: "Starting", tooltip: "The recording is about to start" },
  recording: { label: "REC", tooltip: "You are recording this event" },
  saving: { label: "Saving", tooltip: "Finishing the file: after a long recording this takes a minute or two" },
};

/** A sign for my own recording: since when it runs, or what it waits for. */
@Component({
  selector: "recording-timer",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatTooltip],
  template: `
    @if (chipVisible) {
      <span class="chip rec-timer {{ state }}" role="status" [matTooltip]="words[state].tooltip">
        <i class="rec-timer__dot" aria-hidden="true"></i>
        <span>{{ words[state].label }}</span>
        @if (state !== "starting") {
          <span class="num" aria-live="off">{{ recorder.recordingDurationLabel }}</span>
        }
      </span>
    }
  `,
  styles: `
    .chip {
      background: var(--vimo-warning-container);
      color: var(--vimo-on-warning-container);
      animation: appear var(--vimo-base) var(--vimo-ease);
    }
    .chip.recording {
      background: var(--vimo-on-air);
      color: #fff;
    }
    .rec-timer__dot {
      width: 10px;
      height: 10px;
      border: 2px solid currentcolor;
      border-right-color: transparent;
      border-radius: 50%;
    }
    .recording .rec-timer__dot {
      width: 7px;
      height: 7px;
      border: 0;
      background: currentcolor;
    }
    @media (prefers-reduced-motion: no-preference) {
      .rec-timer__dot {
        animation: vimo-turn 0.9s linear infinite;
      }
      .recording .rec-timer__dot {
        animation: pulse 1.6s ease-in-out infinite;
      }
    }
    @keyframes appear {
      from {
        opacity: 0;
        translate: -8px 0;
      }
    }
    @keyframes pulse {
      50% {
        opacity: 0.3;
      }
    }
  `,
})
export class RecordingStatusChipComponent {
  readonly recorder = inject(ScreenRecorder);
  /**
   * A template reaches only members of its component, so the constant needs this field.
   */
  readonly words = words;

  get chipVisible() {
    // Files in work keep the chip visible after the recording has ended. With recording and
    // isRecordingBusy false and filesInWork at 1, it still shows, as "Saving".
    return this.recorder.recording || this.recorder.isRecordingBusy || this.recorder.filesInWork > 0;
  }

  get state() {
    const { recording, recordingStarting, recordingStopping } = this.recorder;
    // Starting is tested first, so it wins even if recording is already true. "saving" is what
    // remains: a recording that is stopping, or none running while the chip is still visible.
    if (recordingStarting) return "starting";
    return recording && !recordingStopping ? "recording" : "saving";
  }
}
