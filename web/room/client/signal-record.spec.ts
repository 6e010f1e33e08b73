/*
 * Counts reruns of computed values that read a signal record, each of which adds its letter to a
 * log when it runs. Reading them through one function shows after each write which were stale.
 */
import { computed } from "@angular/core";
import { expect, it } from "vitest";
import { signalRecord } from "./signal-record.ts";

it("draws again only what shows a changed entry", () => {
  const levels = signalRecord<number>();
  let drawn = "";
  const ana = computed(() => ((drawn += "a"), levels["ana"]));
  const ben = computed(() => ((drawn += "b"), levels["ben"]));
  const all = computed(() => ((drawn += "*"), Object.values(levels).join()));
  const look = () => {
    drawn = "";
    return [ana(), ben(), all(), drawn];
  };
  expect(look()).toEqual([undefined, undefined, "", "ab*"]);
  levels["ana"] = 3;
  expect(look()).toEqual([3, undefined, "3", "a*"]);
  levels["ana"] = 3;
  expect(look()).toEqual([3, undefined, "3", ""]);
  // Reading the missing entry earlier already subscribed to it, so adding it reruns its reader.
  levels["ben"] = 2;
  expect(look()).toEqual([3, 2, "3,2", "b*"]);
  Reflect.deleteProperty(levels, "ana");
  expect(look()).toEqual([undefined, 2, "2", "a*"]);
});
