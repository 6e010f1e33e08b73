import * as v from "valibot";
import { expect, it } from "vitest";
import { everyCall } from "../e2e/every-call.ts";
import { roomRequests } from "./room/room.ts";
import { connectionQuery, placeInRoom } from "./room/session.ts";

type Part = v.GenericSchema & {
  entries?: Record<string, v.GenericSchema>;
  item?: v.GenericSchema;
  wrapped?: v.GenericSchema;
  key?: v.GenericSchema;
  value?: v.GenericSchema;
  options?: v.GenericSchema[];
  pipe?: Step[];
};
interface Step {
  kind: string;
  type: string;
  requirement?: unknown;
}

/** Whether a pattern limits the letters that it takes. */
const counts = (pattern: RegExp) => !/[*+]|\{\d+,\}/.test(pattern.source.replace(/\\.|\[(\\.|[^\]\\])*\]/g, "x"));

/** The steps of a schema, also of one that begins with another piped one. */
const stepsOf = (schema: v.GenericSchema): Step[] =>
  ((schema as Part).pipe ?? []).flatMap((step, index) => (index ? step : stepsOf(step as v.GenericSchema)));

/** The places in a schema at which somebody may send as much as they like. */
function endless(schema: v.GenericSchema, path: string, hasEnd = false): string[] {
  const { type, entries, item, wrapped, key, value, options } = schema as Part;
  const steps = stepsOf(schema);
  const checkedAs = steps.find(({ kind }) => kind === "schema") as v.GenericSchema | undefined;
  if (type === "unknown" && checkedAs) return endless(checkedAs, path);
  hasEnd ||= steps.some(
    ({ type, requirement }) => type.startsWith("max_") || (requirement instanceof RegExp && counts(requirement)),
  );
  const isId = /(id|after)$/i.test(path); // it finds something, or nothing
  const needsEnd = ["string", "array", "record", "unknown", "any", ...(isId ? [] : ["number"])].includes(type);
  return [
    ...(needsEnd && !hasEnd ? [path] : []),
    ...Object.entries(entries ?? {}).flatMap(([name, part]) => endless(part, `${path}.${name}`)),
    ...(type === "picklist" ? [] : (options ?? [])).flatMap((option) => endless(option, path, hasEnd)),
    ...(wrapped ? endless(wrapped, path, hasEnd) : []),
    ...[item, key, value].flatMap((part) => (part ? endless(part, path) : [])),
  ];
}

it("gives every text, list and number that a room takes an end", () => {
  const requests = Object.entries(roomRequests).flatMap(([name, { payload }]) => endless(payload, name));
  expect([...requests, ...endless(connectionQuery, "query"), ...endless(placeInRoom, "place")]).toEqual([]);
});

it("gives every text, list and number that a call takes an end", async () => {
  const calls = await everyCall();
  expect(calls.length).toBeGreaterThan(100);
  const found = calls.flatMap(([name, call]) => endless(call.body, name));
  // What hosts write into an event is limited where it is saved.
  expect(found.filter((path) => !/^\w+\.event\./.test(path))).toEqual([]);
});
