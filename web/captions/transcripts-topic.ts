import { inject, Service } from "@angular/core";
import { EventKind } from "../../protocol/enumerations.ts";
import { addLoss } from "../core/losses.ts";
import { GroupList } from "../room/client/group-list.ts";
import { RoomSession, type Visit } from "../room/client/session.ts";
import { SidePanel } from "../room/client/side-panel.ts";
import type { Topic } from "../room/client/topic.ts";
import { isRunning, type StudioSummary } from "./ai/summary-records.ts";
import { type CaptionEntry, keyOfLine } from "./caption-lines.ts";
import { CaptionsTopic } from "./captions-topic.ts";
import { makeId } from "./text/transcript-text.ts";

/** A saved transcript. */
export interface CaptionSnapshot {
  id: string;
  /** The group's id, or "all" for several groups. */
  groupId: string;
  groupName: string;
  entries: CaptionEntry[];
  savedAt: number;
  /** Whether the user saved it, and not just a change of groups. */
  manual?: boolean;
  /** Whether it is of an earlier visit, so that nothing more is added to it. */
  isOver?: boolean;
  /** The name that the user gave it. */
  customName?: string;
}
/** A user's transcripts and summaries of an event that they have left. */
export interface LeftTranscripts extends Visit {
  transcripts: CaptionSnapshot[];
  summaries: StudioSummary[];
  /** Whether any of it was made or saved by hand. */
  isMade: boolean;
}
export interface CaptionGroup {
  id: string;
  name: string;
}

/** Lines as indexes in one list, as transcripts and summaries share many of them. */
type Packed<T extends { entries: CaptionEntry[] }> = Omit<T, "entries"> & { entries: number[] };
interface KeptTranscripts {
  transcriptLines: CaptionEntry[];
  savedTranscripts: Packed<CaptionSnapshot>[];
  summaries: Packed<StudioSummary>[];
}

export const wholeRoom = "all";
const everybody: CaptionGroup = { id: wholeRoom, name: "Live Transcript" };

class TranscriptFields {
  /** In the order in which they were saved. */
  ccGroupHistories: CaptionSnapshot[] = [];
  /** Newest first. */
  ccSummaries: StudioSummary[] = [];
  /** Whether the transcript studio is minimised. */
  ME_isCCStudioMinimized = false;
}

/** Saved transcripts, one for each group, and their summaries. */
@Service()
export class TranscriptsTopic extends TranscriptFields implements Topic<KeptTranscripts> {
  readonly #session = inject(RoomSession);
  readonly #captions = inject(CaptionsTopic);
  readonly #groups = inject(GroupList);
  readonly #panel = inject(SidePanel);
  #myGroup: CaptionGroup | null = null;
  /** Whether there were several groups at some time since I came into mine. */
  #wasApart = false;
  #groupBeforeLoss: CaptionGroup | null = null;
  /** What the last event left behind, to download, or to have back after joining it again. */
  transcriptsLeft: LeftTranscripts | null = null;

  constructor() {
    super();
    this.#groups.updated.subscribe(() => this.#followGroup());
    this.#panel.replaced.subscribe((panel) => {
      if (panel === "transcript") this.ME_isCCStudioMinimized = true;
    });
    const isWriting = () => this.ccSummaries.some(isRunning);
    addLoss({ text: () => (isWriting() ? "A summary isn't finished yet." : null), asks: ["page", "leave", "end"] });
    addLoss({ text: () => (this.#isMade ? "Your transcripts and summaries will be lost." : null), asks: ["page"] });
  }

  applySnapshot() {
    const left = this.transcriptsLeft;
    this.transcriptsLeft = null;
    if (left && this.#session.goesOnWith(left)) this.#takeBack(left);
    this.#groupBeforeLoss = null;
  }

  clear() {
    this.#groupBeforeLoss ??= this.#currentGroup; // each attempt to come back clears once more
  }

  /** Keeps everything for `transcriptsLeft`, also lines that weren't saved yet. */
  forget() {
    const isMade = this.#isMade;
    if (this.activeCaptionGroup) this.snapshotCurrentGroupCC();
    else this.#saveLive(this.#unsavedEntries, false);
    const transcripts = this.ccGroupHistories.map((saved) => ({ ...saved, isOver: true }));
    const summaries = this.ccSummaries.map(interrupted);
    if (transcripts.length || summaries.length)
      this.transcriptsLeft = { ...this.#session.visit, transcripts, summaries, isMade };
    else if (this.transcriptsLeft && !this.#session.wasMine(this.transcriptsLeft)) this.transcriptsLeft = null;
    Object.assign(this, new TranscriptFields());
    this.#myGroup = this.#groupBeforeLoss = null;
    this.#wasApart = false;
  }

  keep(): KeptTranscripts {
    const transcriptLines: CaptionEntry[] = [];
    const places = new Map<string, number>();
    const placeOf = (entry: CaptionEntry) => {
      const key = `${keyOfLine(entry)} ${entry.message}`;
      const index = places.get(key) ?? transcriptLines.push(entry) - 1;
      places.set(key, index);
      return index;
    };
    const packed = <T extends { entries: CaptionEntry[] }>(from: T) => ({
      ...from,
      entries: from.entries.map(placeOf),
    });
    const [savedTranscripts, summaries] = [this.ccGroupHistories.map(packed), this.ccSummaries.map(packed)];
    return { transcriptLines, savedTranscripts, summaries };
  }

  restore({ transcriptLines = [], savedTranscripts = [], summaries = [] }: Partial<KeptTranscripts>) {
    const unpacked = <T extends { entries: number[] }>(from: T) => ({
      ...from,
      entries: from.entries.flatMap((index) => transcriptLines[index] ?? []),
    });
    this.#takeBack({
      // Transcripts without lines are left out: these were too many to be kept.
      transcripts: savedTranscripts.map(unpacked).filter(({ entries }) => entries.length),
      summaries: summaries.map(unpacked).map(interrupted),
    });
  }

  #takeBack({ transcripts, summaries }: Pick<LeftTranscripts, "transcripts" | "summaries">) {
    this.ccGroupHistories = transcripts;
    this.ccSummaries = summaries;
    for (const { groupId, manual, isOver, entries } of transcripts)
      if (groupId === wholeRoom || manual || isOver) this.#captions.putAway(entries);
  }

  get #isMade() {
    return this.ccSummaries.length > 0 || this.ccGroupHistories.some(({ manual }) => manual);
  }

  /** Whether the transcript studio is open, as one of the room's side panels. */
  get ME_isViewCCFull() {
    return this.#panel.shown === "transcript";
  }

  set ME_isViewCCFull(on) {
    if (on) this.#panel.show("transcript");
    else this.#panel.close("transcript");
  }

  viewFullCC() {
    this.ME_isCCStudioMinimized = false;
    this.ME_isViewCCFull = true;
  }

  /** The group whose transcript is shown; null where the whole room talks together. */
  get activeCaptionGroup() {
    return this.#session.status === "connected" ? this.#currentGroup : this.#groupBeforeLoss;
  }

  /** The live transcript: what was said in my group, or in the whole room. */
  get filteredCCData() {
    const group = this.activeCaptionGroup;
    return group ? this.#captions.ccData.filter(({ group_id }) => group_id === group.id) : this.#captions.ccData;
  }

  /** The finished sentences of the live transcript. */
  liveCCEntries() {
    return this.filteredCCData.filter(({ isFinal }) => isFinal);
  }

  get canSaveLiveCC() {
    return this.filteredCCData.some(({ isFinal }) => isFinal);
  }

  /** Saves the finished lines as a transcript of its own, and begins a new one. */
  saveAndClearLiveCC() {
    this.#saveLive(this.liveCCEntries(), true);
  }

  #saveLive(entries: CaptionEntry[], manual: boolean, group = this.activeCaptionGroup ?? everybody) {
    if (!entries.length) return;
    const { id: groupId, name: groupName } = group;
    this.ccGroupHistories.push({ id: makeId("snap"), groupId, groupName, entries, savedAt: Date.now(), manual });
    this.#captions.putAway(entries);
  }

  /** The finished lines that stand in no saved transcript. */
  get #unsavedEntries() {
    const saved = this.ccGroupHistories.flatMap(({ entries }) => entries.filter(({ isFinal }) => isFinal));
    const keys = new Set(saved.map(keyOfLine));
    return this.#captions.ccData.filter((entry) => entry.isFinal && !keys.has(keyOfLine(entry)));
  }

  /** Saves the transcript of a group before I change to another. It replaces the one that was saved of it before. */
  snapshotCurrentGroupCC(group = this.activeCaptionGroup) {
    const entries = this.#captions.ccData.flatMap((entry) => (entry.group_id === group?.id ? { ...entry } : []));
    if (!group || !entries.length) return;
    const isOpen = ({ groupId, manual, isOver }: CaptionSnapshot) => groupId === group.id && !manual && !isOver;
    const index = this.ccGroupHistories.findIndex(isOpen);
    const before = this.ccGroupHistories[index];
    const saved = { groupId: group.id, groupName: group.name, entries, savedAt: Date.now() };
    if (before) this.ccGroupHistories[index] = { ...before, ...saved };
    else this.ccGroupHistories.push({ id: makeId("snap"), ...saved });
  }

  #followGroup() {
    const { GS_myGroupId: id, GS_Groups: groups } = this.#groups;
    const hasMoved = id !== this.#myGroup?.id;
    if (hasMoved && (this.#wasApart || this.#hasGroups)) this.snapshotCurrentGroupCC(this.#myGroup);
    if (id !== null && this.#hasGroups && !this.#wasApart) {
      // What I heard elsewhere while there were none is in no group's transcript.
      const elsewhere = this.#unsavedEntries.filter(({ group_id }) => group_id !== id);
      this.#saveLive(elsewhere, false, everybody);
    }
    this.#wasApart = id !== null && (this.#hasGroups || (this.#wasApart && !hasMoved));
    this.#myGroup = id === null ? null : { id, name: groups.find((group) => group.id === id)?.name ?? id };
  }

  get #hasGroups() {
    return this.#groups.Event_isBreakoutRoomEnabled && this.#session.Event_mode !== EventKind.Webinar;
  }

  get #currentGroup() {
    return this.#hasGroups ? this.#myGroup : null;
  }
}

/** A summary whose making was interrupted, as it stays. */
export function interrupted(summary: StudioSummary): StudioSummary {
  const { status, executionPlan, sectionResults } = summary;
  if (status === "error") return summary;
  if (!Object.keys(sectionResults).length)
    return { ...summary, status: "error", executionPlan: [], error: "It was interrupted before it was finished." };
  const left = executionPlan.filter(({ task }) => !sectionResults[task]);
  const failed = left.map(({ task }) => [task, { error: true, reason: "interrupted" }]);
  return { ...summary, status: "done", sectionResults: { ...sectionResults, ...Object.fromEntries(failed) } };
}
