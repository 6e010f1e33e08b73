/*
 * Gives the page one injectable place for the right to record: the list of contributors, a subject
 * that signals lost access, and the actions.
 */
import { Service } from "@angular/core";
import { Subject } from "rxjs";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { notBuilt } from "./not-built.ts";

export interface RecordingContext {
  eventName: string;
  eventId: number | null;
  userId: number | null;
  mode: "webinar" | "meeting";
}

/** Who may record. */
@Service()
export class Recording {
  _recordAllContributorList: PeerRecord[] = [];
  /** My access was taken away. */
  readonly recordAccessRemovedSubject = new Subject<void>();

  /**
   * This and the actions below are all the same `notBuilt` at run time; the casts only give each
   * its own signature for the callers.
   */
  enableRecording = notBuilt as () => Promise<void>;
  disableRecording = notBuilt as () => Promise<void>;
  recordAccessRequest = notBuilt as () => Promise<void>;
  cancleRecordAccessRequest = notBuilt as () => Promise<void>;
  recordHostAccess = notBuilt as (change: { toggleButton: boolean; value: boolean }) => Promise<void>;
  recordAllowRemove = notBuilt as (answer: { id: string; value: "access" | "remove" }) => Promise<void>;
  allRecordContributorList = notBuilt as () => void;
}
