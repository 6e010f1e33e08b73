/*
 * Offers the links to a poll's pages outside the room, and a form for where the playout and
 * website pages draw it. Editing works on a draft, which replaces nothing until it is saved
 * through PollActions. One place is edited at a time, though the draft holds the values of both.
 * While a save runs, the host is inert, so nothing can be typed or pressed in it.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import type { PollPlacement } from "../../../protocol/poll-record.ts";
import { CopyService } from "../../core/copy-service.ts";
import { getAppBaseUrl } from "../../core/navigation/landing.ts";
import { Named } from "../../core/look/named.ts";
import { PollActions } from "../poll-actions.ts";

interface Link {
  heading: string;
  tooltip: string;
  page: string;
  copied: string;
}

/**
 * The literal names matter: keyOf builds the keys of a placement from them, and the compiler
 * checks the result.
 */
const fields = [
  { label: "Left", name: "leftMargin", unit: "px" },
  { label: "Top", name: "topMargin", unit: "px" },
  { label: "Width", name: "width", unit: "%" },
] as const;

/** Links to the poll's pages outside the room, and where these draw it. */
@Component({
  selector: "placement-block",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [MatButton, MatFormFieldModule, MatIcon, MatIconButton, MatInput, Named],
  templateUrl: "./placement-block.html",
  styleUrl: "./placement-block.css",
})
export class PlacementBlock {
  readonly #actions = inject(PollActions);
  readonly #copying = inject(CopyService);
  readonly pollService = this.#actions.pollService;
  readonly places = ["Playout", "Website"] as const;
  readonly fields = fields;
  readonly links: Link[] = [
    {
      heading: "Playout poll link",
      tooltip: "Copy poll Link For Playout",
      page: "pollforplayout",
      copied: "Playout poll link Copied To Clipboard.",
    },
    {
      heading: "Website poll link",
      tooltip: "Copy poll Link For Website",
      page: "pollforwebsite",
      copied: "Website poll link Copied To Clipboard.",
    },
    {
      heading: "Share poll link",
      tooltip: "Copy Sharable poll Link",
      page: "pollforvoting",
      copied: "Sharable poll link Copied To Clipboard.",
    },
  ];
  /** The placement that is being typed, or null. */
  draft: PollPlacement | null = null;
  /**
   * The place whose form is open. It is set together with draft and cleared with it after a
   * successful save.
   */
  edited: "Playout" | "Website" | null = null;
  isSaving = false;

  constructor() {
    void this.#actions.loadPlacement();
  }

  /** Whether the running poll has more options than its pages outside the room can show. */
  get hasMoreOptions() {
    // One active poll with a non-empty optionE is enough.
    return this.pollService.activePolls.some(({ optionE }) => optionE);
  }

  copy({ page, copied }: Link) {
    // For room 12 the sharable link ends in "/pollforvoting/12"; without a room id it ends in the
    // slash.
    return this.#copying.copy(`${getAppBaseUrl()}/${page}/${this.#actions.roomClient._roomId ?? ""}`, copied);
  }

  /**
   * Joins field and place into the property that holds the value: "leftMargin" and "Website" give
   * "leftMarginWebsitePoll".
   */
  keyOf = (name: (typeof fields)[number]["name"], place: "Playout" | "Website"): keyof PollPlacement =>
    `${name}${place}Poll`;

  edit(place: "Playout" | "Website") {
    this.edited = place;
    // A copy, so that typing leaves the shown placement alone. Without a placement the draft is
    // null, and save does nothing.
    this.draft = this.pollService.placement && { ...this.pollService.placement };
  }

  async save() {
    if (!this.draft) return;
    this.isSaving = true;
    // If saving is refused, the form stays open with what was typed, ready for another try.
    if (await this.#actions.savePlacement(this.draft)) this.edited = this.draft = null;
    this.isSaving = false;
  }
}
