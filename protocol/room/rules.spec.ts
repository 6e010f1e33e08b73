/*
 * Checks the room's permission rules with tables of cases: each case puts a few marks on a fresh
 * peer record and compares what the rules answer with the expected booleans.
 */
import { expect, it } from "vitest";
import { RecordAccessRole } from "../enumerations.ts";
import type { PollQuestionBank } from "../poll-record.ts";
import { newPeerRecord, type PeerRecord } from "./peer-record.ts";
import { isOutside, isPanelist, leads, mayKnowVoters, mayRecord } from "./rules.ts";

/**
 * The marks are spread last, so they override the fresh record's defaults and a case names only
 * what it changes.
 */
const somebody = (marks: Partial<PeerRecord>) => ({ ...newPeerRecord("ana00000", "Ana"), ...marks });

it.each<[string, Partial<PeerRecord>, leads: boolean, isPanelist: boolean, mayRecord: boolean]>([
  ["host", { isHost: true }, true, true, true],
  ["co-host", { isCoHost: true }, true, true, true],
  ["presenter", { isWebinarPresenter: true }, false, true, true],
  ["guest who was let record", { recordingRole: RecordAccessRole.Access }, false, false, true],
  ["guest who has asked to", { recordingRole: RecordAccessRole.Request }, false, false, false],
])("a %s", (_role, marks, ...expected) => {
  // The three expected booleans are matched by position, so this array must keep the order of the
  // table's columns.
  expect([leads, isPanelist, mayRecord].map((rule) => rule(somebody(marks)))).toEqual(expected);
});

it.each([
  ["a guest in no group", {}, null, true],
  ["a guest in a group", {}, "groupone", false],
  ["a co-host in no group", { isCoHost: true }, null, false],
])("a locked lobby keeps out %s: %s", (_who, marks, groupId, expected) => {
  // A co-host in no group gets false even here, since leading outweighs the missing group.
  expect(isOutside(somebody(marks), groupId, true)).toBe(expected);
  expect(isOutside(somebody(marks), groupId, false), "an open one keeps out nobody").toBe(false);
});

// In the last case the presenter counts as a panelist, which decides before the poll's type or
// `seesAll` matters.
it.each([
  ["a public poll", "Public", {}, true, true],
  ["a public poll, in an audience that doesn't see itself", "Public", {}, false, false],
  ["a private poll", "Private", {}, true, false],
  ["a private poll, as a presenter", "Private", { isWebinarPresenter: true }, false, true],
])("tells the voters of %s: %s", (_case, pollType, marks, seesAll, expected) => {
  // The cast allows a poll with nothing but its type; a rule that read another field would find
  // undefined.
  expect(mayKnowVoters(somebody(marks), { pollType } as PollQuestionBank, seesAll)).toBe(expected);
});
