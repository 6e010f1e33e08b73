/*
 * Offers a PDF download button for each captioned recording of the event passed in. On init the
 * component asks the service for the matching recordings and keeps the answer in a plain field
 * that the template lists. A click hands the chosen item back to the service, which fetches its
 * caption lines and saves them.
 */
import { ChangeDetectionStrategy, Component, inject, Input, type OnInit } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { insist } from "../../core/insist.ts";
import { untilDestroyed } from "../../core/until-destroyed.ts";
import { PastRecordedEventService } from "./past-recorded-event-service.ts";
import type { RecordedEventItem } from "./recorded-event.ts";

/** Captions of an event that the platform has recorded, to download. */
@Component({
  selector: "event-captions",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  template: `
    @for (item of recordings; track item.recording_id) {
      <button matButton (click)="service.downloadCCHistoryofRecordedEvent(item)">
        <mat-icon>closed_caption</mat-icon>Captions of {{ dayOf(item) }} as PDF
      </button>
    }
  `,
})
export class EventCaptions implements OnInit {
  readonly service = inject(PastRecordedEventService);
  @Input({ required: true }) event!: EventRecord;
  readonly #destroyed = untilDestroyed();
  recordings: RecordedEventItem[] = [];

  async ngOnInit() {
    // The event is read here and not in a field initializer, because Angular sets inputs only
    // after construction. Until the call resolves the list stays empty and no button is drawn.
    this.recordings = await insist(() => this.service.captionedRecordingsOf(this.event), this.#destroyed);
  }

  dayOf = ({ startTimeOfRecording }: RecordedEventItem) => formatInstant(startTimeOfRecording, "MMM d, y");
}
