/*
 * Shows one transcript with search, filters, export and summary. Before each drawing, `ngDoCheck`
 * feeds entries and settings to the model; after it, `ngAfterViewChecked` carries out the
 * scrolling the model asked for, as rows can be found only once drawn. For a live transcript, the
 * scroll handler and the resize observer keep the end in view through `model.following`. The other
 * methods pass the current entries, label and group to the studio services.
 */
import {
  type AfterViewChecked,
  ChangeDetectionStrategy,
  Component,
  type DoCheck,
  type ElementRef,
  inject,
  Input,
  NgZone,
  type OnInit,
  ViewChild,
} from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDivider } from "@angular/material/divider";
import { MatFormField, MatPrefix, MatSuffix } from "@angular/material/form-field";
import { MatInput } from "@angular/material/input";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { isTyping } from "../../core/keys.ts";
import { RoomClient } from "../../room/room-client.ts";
import { Named } from "../../core/look/named.ts";
import { MatIcon } from "@angular/material/icon";
import { calendarLabel, clockTime } from "../text/transcript-times.ts";
import { type CaptionSnapshot, wholeRoom } from "../transcripts-topic.ts";
import { ReaderHeader } from "./reader-header.ts";
import { StudioDialogs } from "./studio-dialogs.ts";
import { StudioDownloads, type TranscriptExportMeta } from "./studio-downloads.ts";
import { StudioSummaries } from "./studio-summaries.ts";
import { TranscriptModel } from "./transcript-model.ts";
import { TranscriptRows } from "./transcript-rows.ts";
import { loadViewPrefs, saveViewPrefs, textSizes } from "./transcript-view-prefs.ts";
import { linesOf, TranscriptStudioService } from "./transcript-studio.ts";

/** Pixels from its end within which a list keeps following new lines. */
const endZone = 48;

/** One transcript: the live one, or a saved one. */
@Component({
  selector: "cc-studio-transcript",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    MatIcon,
    MatButton,
    MatDivider,
    MatFormField,
    MatIconButton,
    MatInput,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    MatPrefix,
    MatSuffix,
    Named,
    ReaderHeader,
    TranscriptRows,
  ],
  templateUrl: "./cc-studio-transcript.html",
  styleUrl: "./cc-studio-transcript.css",
  host: { "(document:keydown./)": "searchByKey($event)", "(document:keydown.shift./)": "searchByKey($event)" },
})
export class StudioTranscript implements OnInit, DoCheck, AfterViewChecked {
  readonly studio = inject(TranscriptStudioService);
  readonly dialogs = inject(StudioDialogs);
  readonly downloads = inject(StudioDownloads);
  readonly #summaries = inject(StudioSummaries);
  readonly #room = inject(RoomClient);
  readonly #zone = inject(NgZone);
  readonly model = new TranscriptModel();
  readonly textSizes = textSizes;
  prefs = loadViewPrefs();

  /** A saved transcript. Without one the live transcript is shown. */
  @Input() snapshot: CaptionSnapshot | null = null;
  /**
   * Static, so the field is there before the first check and has to stay outside any conditional
   * block of the template.
   */
  @ViewChild("search", { static: true }) search!: ElementRef<HTMLInputElement>;
  #list: HTMLElement | null = null;
  /**
   * Where the list stood at the last scroll event, to tell scrolling up from lines being added.
   */
  #scrollTop = 0;
  /** Keeps the end in sight while lines are drawn, or the list gets another height. */
  readonly #sizes = new ResizeObserver(() => {
    if (this.#list && this.isLive && this.model.following) this.#list.scrollTop = this.#list.scrollHeight;
  });

  /**
   * Angular calls this when the list appears or goes. The old elements are let go first, so the
   * observer does not hold on to a list that is no longer shown.
   */
  @ViewChild("list") set list(list: ElementRef<HTMLElement> | undefined) {
    const element = (this.#list = list?.nativeElement ?? null);
    this.#sizes.disconnect();
    if (!element) return;
    // Scroll events come in great numbers. Outside the zone they do not start change detection;
    // `#follow` goes back in when something has changed.
    this.#zone.runOutsideAngular(() => (element.onscroll = () => this.#follow()));
    // The children are observed too: new lines make the content higher, while the scrolling
    // element itself keeps its height.
    for (const sized of [element, ...element.children]) this.#sizes.observe(sized);
  }

  ngOnInit() {
    // A live transcript opens at its end, a saved one at its start.
    this.model.needsScroll = this.isLive;
  }

  ngDoCheck() {
    const { model, studio } = this;
    // A search handed over by another view replaces the text once. Without one, what the user
    // typed stays.
    model.searchText = studio.takePendingSearch() || model.searchText;
    model.groupLines = this.prefs.groupLines;
    // Tells the model whether its lines may have changed. A saved transcript keeps its id, while
    // the live one gets a new version with each caption change or another group.
    const version = this.snapshot?.id ?? `${this.group?.id ?? ""} ${String(this.#room.ccChanges)}`;
    model.update(this.entries, version, this.#room.ME_me?.displayName.trim() ?? "", this.isLive);
  }

  ngAfterViewChecked() {
    const { model } = this;
    // A negative row means that no jump was asked for. A jump to a match goes before scrolling to
    // the end.
    const row = model.scrollToRow < 0 ? null : this.#list?.querySelector(`[data-row="${String(model.scrollToRow)}"]`);
    if (row) row.scrollIntoView({ block: "center" });
    else if (model.needsScroll) this.#list?.scrollTo(0, this.#list.scrollHeight);
    // Cleared even when the row was not found, so a later check does not jump unexpectedly. The
    // wish to scroll to the end is kept until there is a list.
    model.scrollToRow = -1;
    if (this.#list) model.needsScroll = false;
  }

  get isLive() {
    return !this.snapshot;
  }

  get entries() {
    return this.snapshot?.entries ?? this.studio.liveEntries;
  }

  get group() {
    const { snapshot } = this;
    return snapshot ? { id: snapshot.groupId, name: snapshot.groupName } : this.studio.liveGroup;
  }

  get label() {
    return this.snapshot
      ? this.snapshot.customName?.trim() || this.snapshot.groupName
      : this.group?.name || "Live Transcript";
  }

  /**
   * For saved transcripts only: without a snapshot, taking its fields apart would throw.
   */
  get subtitle() {
    const { entries, groupName, savedAt } = this.snapshot as CaptionSnapshot;
    return `${linesOf(entries.length)} · ${groupName} · saved ${calendarLabel(savedAt)}`;
  }

  get readsCaptions() {
    return this.#room.ME_me?.isCCDisplaying ?? false;
  }

  startCaptions() {
    return this.#room.enableClosedCaption();
  }

  searchByKey(event: Event) {
    // In a text field the slash has to be typed as usual. Elsewhere its default is prevented, or
    // it would end up in the search field that gets the focus. The binding with Shift serves
    // keyboards where the slash needs it.
    if (isTyping(event)) return;
    event.preventDefault();
    this.search.nativeElement.focus();
  }

  stepByKey(event: Event) {
    event.preventDefault();
    // Goes to the next match, or with Shift to the one before.
    this.model.stepMatch((event as KeyboardEvent).shiftKey ? -1 : 1);
  }

  clearSearch(event?: Event) {
    // With nothing to clear, the event is left alone and the key keeps its usual effect.
    if (!this.model.searchText) return;
    event?.preventDefault();
    this.model.searchText = "";
    this.search.nativeElement.focus();
  }

  showAll() {
    this.model.searchText = "";
    this.model.clearFilters();
  }

  /** Changes how transcripts are shown, while the menu stays open. */
  setPrefs(event: Event, changed: Partial<typeof this.prefs>) {
    event.stopPropagation();
    // A new object is made from the old settings and the change. The next `ngDoCheck` passes the
    // grouping on to the model.
    this.prefs = saveViewPrefs({ ...this.prefs, ...changed });
  }

  toggleNamePrompt(event: Event) {
    event.stopPropagation();
    this.dialogs.setSkipNamePrompt(!this.dialogs.skipsNamePrompt);
  }

  summarize() {
    // A live transcript has no name of its own and goes on growing, so the time is added to tell
    // its summaries apart.
    const label = this.snapshot
      ? this.studio.snapshotName(this.snapshot)
      : `${this.label} · ${clockTime(Date.now(), false)}`;
    this.#summaries.summarize(this.entries, label, this.group);
  }

  copy() {
    return this.studio.copyTranscript(this.entries, this.isLive ? "Live transcript" : "Transcript");
  }

  downloadPdf() {
    return this.downloads.downloadTranscriptPdf(this.entries, this.#meta);
  }

  downloadText() {
    return this.downloads.downloadTranscriptText(this.entries, this.#meta);
  }

  get #meta(): TranscriptExportMeta {
    const { group, label, snapshot } = this;
    // Shared by both downloads. The whole room counts as no group, and a live transcript is dated
    // at the moment of the download.
    return {
      group: group?.id === wholeRoom ? null : group,
      label,
      date: snapshot?.savedAt ?? Date.now(),
      customName: snapshot?.customName,
    };
  }

  /** Keeps the end in sight, unless the user has scrolled up. */
  #follow() {
    if (!this.#list || !this.isLive) return;
    const { scrollHeight, scrollTop, clientHeight } = this.#list;
    // Example: with a height of 2000, a view of 500 and a position of 1460, 40 pixels are left, so
    // it follows. If lines add 100, 140 are left, but the position has not gone down, so it still
    // follows. Scrolling up to 1300 ends it.
    const toEnd = scrollHeight - scrollTop - clientHeight;
    const hasGrown = this.model.following && scrollTop >= this.#scrollTop;
    const following = toEnd < endZone || hasGrown;
    // Stored before the early return, or the next event would be compared with an old position.
    this.#scrollTop = scrollTop;
    if (following === this.model.following) return;
    // Back in the zone, so the view is drawn again. At the end of the list no lines count as new
    // any more.
    this.#zone.run(() => {
      this.model.following = following;
      if (following) this.model.newLines = 0;
    });
  }
}
