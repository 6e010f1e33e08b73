import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { encode } from "uqr";
import type { PollLetter, PollPlacement } from "../../../protocol/poll-record.ts";
import { getAppBaseUrl } from "../../core/navigation/landing.ts";
import { StandalonePage } from "./standalone-page.ts";
import { standalonePollOptionCountWidth } from "./standalone-results.ts";

/** A poll's results as a strip with a transparent background, for a stream or another web site. */
@Component({
  selector: "standalone-poll-results",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    "[style.top.px]": "numberOf('topMargin')",
    "[style.left.px]": "numberOf('leftMargin')",
    "[style.width.%]": "numberOf('width')",
  },
  templateUrl: "./poll-strip-page.html",
  styleUrl: "./poll-strip-page.css",
})
export class StandalonePollResultsComponent extends StandalonePage {
  /** Which of the two placements to use. */
  @Input() place: "Playout" | "Website" = "Playout";
  /** A QR code for the voting page, as the path of its squares. */
  code = { size: 0, path: "" };

  override ngOnInit() {
    super.ngOnInit();
    document.body.style.background = "transparent";
    const { size, data } = encode(`${getAppBaseUrl()}/pollforvoting/${this.roomId}`, { border: 1 });
    const squares = data.flatMap((row, y) =>
      row.map((isDark, x) => (isDark ? `M${String(x)} ${String(y)}h1v1h-1z` : "")),
    );
    this.code = { size, path: squares.join("") };
  }

  numberOf(name: "topMargin" | "leftMargin" | "width") {
    const key: keyof PollPlacement = `${name}${this.place}Poll`;
    return this.standAlonepollService.data?.[key];
  }

  /** The size of the question, smaller for a longer one so that nothing is cut off. */
  get questionSize() {
    const { length } = this.poll?.questionText ?? "";
    return length <= 50 ? 47 : length <= 100 ? 33 : 26;
  }

  /** The size of the options' text, as a part of the strip's width: as large as the longest one allows. */
  get optionSize() {
    return this.letters.some((letter) => this.textOf(letter).length > 18) ? "0.92cqi" : "1.2cqi";
  }

  shareOf = (letter: PollLetter) => standalonePollOptionCountWidth(this.votes, letter);
}
