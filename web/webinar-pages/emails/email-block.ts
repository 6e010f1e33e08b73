/*
 * Turns one block of a mail, together with the facts of the webinar, into what the preview shows:
 * a picture or a strip, the markup and a hint. Angular calls ngOnChanges when an input gets a new
 * reference, and that method works out the plain fields which the template reads. A block
 * therefore has to be replaced, not altered in place, for the preview to follow.
 */
import { ChangeDetectionStrategy, Component, Input, type OnChanges } from "@angular/core";
import { blockMarkup, type MailedWebinar, withExamples } from "../../../protocol/webinar/mail-markup.ts";
import type { EmailBlock } from "../../../protocol/webinar/mail-template.ts";
import { CleanMarkup } from "../../core/markup/clean-markup.ts";
import { MediaAddress } from "../files/media-address.ts";

/** A block as it arrives in people's mail programs. Its pictures are drawn here, as they may not be stored yet. */
@Component({
  selector: "email-block",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CleanMarkup, MediaAddress],
  host: { "(click)": "$event.preventDefault()" }, // links lead nowhere here
  styles: `
    :host {
      display: block;
    }
    img {
      display: block;
      max-width: 100%;
    }
    .strip {
      height: 8px;
      background: #5e5bff;
    }
    .muted {
      font: var(--mat-sys-body-medium);
    }
  `,
  template: `
    @if (picture) {
      <img alt="" [src]="picture | media" [style.width]="width" [style.margin]="margin" />
    } @else if (hasStrip) {
      <div class="strip"></div>
    }
    <div [innerHTML]="markup | cleanMarkup"></div>
    @if (hint) {
      <p class="muted">{{ hint }}</p>
    }
  `,
})
export class EmailBlockView implements OnChanges {
  @Input({ required: true }) block!: EmailBlock;
  @Input({ required: true }) webinar!: MailedWebinar;
  markup = "";
  picture = "";
  width = "100%";
  margin = "0 auto";
  hasStrip = false;
  hint = "";

  ngOnChanges() {
    const { block, webinar } = this;
    this.markup = withExamples(blockMarkup(block, webinar, false));
    this.picture = pictureOf(block, webinar);
    // A missing showBanner counts as shown, since just an explicit false turns it off. The strip
    // fills in when the banner is wanted but there is no picture for it, so this line has to
    // follow the one that sets the picture.
    this.hasStrip = block.type === "event-details" && block.data.showBanner !== false && !this.picture;
    this.hint = this.#hint();
    // Other kinds keep the defaults, so a banner spans the full width and is centred.
    if (block.type !== "image" && block.type !== "video") return;
    this.width = block.data.width ?? "100%";
    // The automatic margin takes up the free space: "left" gives "0 auto 0 0", which pushes the
    // picture to the left edge. A missing or other value ends up centred.
    this.margin = { left: "0 auto 0 0", right: "0 0 0 auto" }[block.data.align ?? ""] ?? "0 auto";
  }

  /** What to do with a block that has nothing to show yet. */
  #hint() {
    const { block } = this;
    if (block.type === "text" && !block.data.content?.trim()) return "Add your text details in Properties panel";
    if (this.picture) return "";
    if (block.type === "image") return "Add a picture under Properties";
    return block.type === "video" && !block.data.videoUrl ? "Add the link of a video under Properties" : "";
  }
}

function pictureOf(block: EmailBlock, { banner }: MailedWebinar) {
  const source =
    block.type === "image"
      ? block.data.src
      : block.type === "video"
        ? block.data.thumbnailSrc
        : block.type === "event-details" && block.data.showBanner !== false
          ? banner
          : "";
  // A null or missing source becomes "", so callers can test the result as a plain string.
  return source?.includes("placeholder") ? "" : (source ?? "");
}
