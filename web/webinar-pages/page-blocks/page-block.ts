import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  Output,
} from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { linkOnPage } from "../../../protocol/webinar/host-links.ts";
import {
  bannerBlockId,
  type BlockOf,
  type BlockType,
  type RegistrationBlock,
} from "../../../protocol/webinar/registration-page.ts";
import { MediaAddress } from "../files/media-address.ts";
import { listItems, tableCells, playerAt } from "./block-texts.ts";
import { CountdownBlock } from "./countdown-block.ts";
import { noEventPicture } from "./event-blocks.ts";
import { HostFrame } from "./host-frame.ts";
import { coveringSize, pictureIn } from "./picture-crop.ts";
import { RegistrationForm } from "./registration-form.ts";

/** Kinds of blocks whose content decides how much room it needs. */
export const growingTypes: readonly BlockType[] = ["text", "list", "table", "speakers", "button", "form"];

/** The content of a registration page's block, the same for its host, the preview and visitors. */
@Component({
  selector: "page-block",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CountdownBlock, HostFrame, MatIcon, MediaAddress, RegistrationForm],
  templateUrl: "./page-block.html",
  styleUrl: "./page-block.css",
})
export class PageBlock {
  @Input({ required: true }) block!: RegistrationBlock;
  /** Whether blocks stand one below the other, as on phones, where pictures are whole. */
  @Input() isStacked = false;
  /** Whether empty blocks say what belongs there. */
  @Input() isEdited = false;
  /** Emits the content's height, at first and after each change. */
  @Output() readonly filled = new EventEmitter<number>();

  readonly listItems = listItems;
  readonly tableCells = tableCells;
  /** The picture's size once it has come. */
  shape: { width: number; height: number } | null = null;

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    const zone = inject(NgZone);
    const observer = new ResizeObserver(([entry]) => {
      const { offsetHeight } = entry?.target as HTMLElement;
      zone.run(() => this.filled.emit(offsetHeight));
    });
    afterNextRender(() => {
      const content = nativeElement.firstElementChild;
      if (content && !this.isStacked && growingTypes.includes(this.block.type)) observer.observe(content);
    });
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }

  linkOf = ({ url = "" }: BlockOf<"button">["data"]) => linkOnPage(url) || null;

  /** Players and films of other sites are shown in a frame of their own, like everything from outside. */
  playerOf({ url = "" }: BlockOf<"video">["data"]) {
    const player = playerAt(url);
    const style = 'style="width:100%;height:100%;border:0;background:#000"';
    if (player) return `<iframe ${style} src="${player}"></iframe>`;
    const film = document.createElement("video");
    film.src = url;
    return /^https?:/i.test(url) ? film.outerHTML.replace("<video", `<video controls ${style}`) : "";
  }

  /** The address of the picture. A page has a banner even if its host has removed it. */
  srcOf = ({ id, data }: BlockOf<"image">) => data.src || (id === bannerBlockId ? noEventPicture : "");

  /** The picture's place. The event's banner covers its frame, whatever shape it has. */
  placeOf(block: BlockOf<"image">) {
    const { data, position } = block;
    const isWhole = data.syncWithEventBanner || !data.src;
    const size = isWhole && this.shape && position.width ? coveringSize(this.shape, position) : {};
    return pictureIn({ position, data: { ...data, ...size } });
  }
}
