import { Directive, Input } from "@angular/core";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { LongList } from "../../core/long-list.ts";

/** Event cards, up to three side by side. */
@Directive({ selector: "[cardGrid]", exportAs: "cardGrid" })
export class CardGrid extends LongList<EventRecord> {
  @Input({ required: true, alias: "cardGrid" }) override items: readonly EventRecord[] = [];
  @Input() override itemHeight = 150;
  @Input() override gap = 14;
  @Input() override columnsOf = (width: number) => Math.min(3, Math.max(1, Math.floor((width + 14) / 252)));

  /** The place in the whole list of a card that is shown. */
  placeOf = (shown: number) => this.first * this.columns + shown;
}
