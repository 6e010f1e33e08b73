/*
 * Tests how answers of a chat service are read: wrapped in fences, with raw line breaks, cut off,
 * or not JSON at all, and how repeated items are dropped.
 */
import { expect, it, vi } from "vitest";
import { AiResponseFormatError, dedupeResultArrays, parseAiJson } from "./ai-json.ts";

// What may be cut in half is left out. In `"b": [1` the number could have gone on, so the list
// ends up empty; in `["one", "two", "thr` the text is cut after the last comma and `]}` is added.
it.each([
  ["between fences", '```json\n{"a": 1}\n```', { a: 1 }],
  ["with a line break in a text", '{"a": "one\ntwo"}', { a: "one\ntwo" }],
  ["with quotes and brackets in a text", '{"a": "say \\"[\\" {", "b": [1', { a: 'say "[" {', b: [] }],
  ["cut off in the third text of a list", '{"a": ["one", "two", "thr', { a: ["one", "two"] }],
  [
    "cut off in the second field of the third object",
    '[{"a":1,"b":2},{"a":3},{"a":4,"b":"fi',
    [{ a: 1, b: 2 }, { a: 3 }, { a: 4 }],
  ],
  ["cut off after a list that is whole", '{"a": [1, 2], "b": {"c": [3]', { a: [1, 2], b: { c: [3] } }],
  ["cut off between fences, in a text with a line break", '```json\n{"a": ["x\ny", "z', { a: ["x\ny"] }],
])("reads an answer %s", (_, text, expected) => {
  expect(parseAiJson(text)).toEqual(expected);
});

it("says what it got instead of JSON", () => {
  // `parseAiJson` logs the answer before it throws; this keeps the test output quiet.
  vi.spyOn(console, "error").mockImplementation(() => {});
  expect(() => parseAiJson("I can't help with that.")).toThrow(AiResponseFormatError);
});

// Items are compared trimmed and in lower case, and the first spelling stays. `null` and `""`
// count as saying nothing and go. `count` is no list and passes unchanged.
it("keeps what was said twice once", () => {
  const answer = {
    actionItems: [
      { description: "Send the mail " },
      null,
      { description: "send the mail" },
      "",
      { description: "Call" },
    ],
    count: 2,
  };
  expect(dedupeResultArrays(answer)).toEqual({
    actionItems: [{ description: "Send the mail " }, { description: "Call" }],
    count: 2,
  });
});
