import { Directive, Input } from "@angular/core";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { LongList } from "../../core/long-list.ts";

/** Event cards by rows, as many as one has. */
@Directive({ selector: "[cardGrid]", exportAs: "cardGrid" })
export class CardGrid extends LongList<EventRecord> {
  @Input({ required: true, alias: "cardGrid" }) override items: readonly EventRecord[] = [];
  @Input() override itemHeight = 150;
  @Input() override gap = 14;
  @Input() override columnsOf = (windowWidth: number) => (windowWidth >= 1280 ? 3 : windowWidth >= 820 ? 2 : 1);

  /** The place in the whole list of a card that is shown. */
  placeOf = (shown: number) => this.first * this.columns + shown;
}
