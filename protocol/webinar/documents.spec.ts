/*
 * Runs stored documents through `readDocument` with the page, mail and feedback form configs and
 * checks what comes back. Unknown fields survive, gaps are filled, unusable pages give null, and
 * the defaults come through JSON unchanged. Input is given both as JSON text and as plain objects,
 * since both must be readable.
 */
import { expect, it } from "vitest";
import { defaultFeedbackForm, feedbackFormConfig } from "./feedback-form.ts";
import { readDocument } from "./kept-fields.ts";
import { defaultMails, defaultTemplate, emailTemplateConfig, mailKeys } from "./mail-template.ts";
import { formFieldsOf, registrationPageConfig } from "./registration-page.ts";

const readPage = (stored: unknown) => readDocument(registrationPageConfig, stored);

it("keeps what it doesn't know, and reads a page whatever is missing", () => {
  const strange = { id: "b", type: "hologram", data: { depth: 3 } };
  const stored = {
    grid: 12,
    blocks: [{ id: "a", type: "text", data: { content: "Hi", fontSize: 16, glow: 1 } }, strange],
  };
  // Encoded twice, so the reader has to unwrap a JSON text inside a JSON text before it finds the
  // object.
  const page = readPage(JSON.stringify(JSON.stringify(stored)));
  expect(page).toMatchObject({
    grid: 12,
    backgroundType: "color",
    hiddenSyncedFields: [],
    blocks: [{ zIndex: 0 }, strange],
  });
  // A number isn't accepted as this block's `fontSize`, so 16 is dropped, while the unknown `glow`
  // stays.
  expect(page?.blocks[0]?.data).toEqual({ content: "Hi", fontSize: undefined, glow: 1 });
  expect(formFieldsOf({ blocks: [] })).toEqual([]);
});

it.each(["{", "null", 5, { blocks: {} }, { blocks: [{ type: "text" }] }, undefined])(
  "finds no page in %j",
  (stored) => {
    expect(readPage(stored)).toBeNull();
  },
);

it("comes with mails and a form that it can read back unchanged", () => {
  // Builds a template for each key, so the round trip below covers them all.
  const templates = Object.fromEntries(mailKeys.map((key) => [key, defaultTemplate(key)]));
  const mails = { ...defaultMails(), templates };
  expect(readDocument(emailTemplateConfig, JSON.stringify(mails))).toEqual(mails);
  const titles = defaultTemplate("confirmation").blocks.map(({ title }) => title);
  expect(titles).toEqual(["Text 1", "Event details", "Spacer 1", "Button 1", "Spacer 2", "Text 2"]);
  const form = defaultFeedbackForm();
  expect(readDocument(feedbackFormConfig, JSON.stringify(form))).toEqual(form);
});

it("brings the questions of a stored form into shape", () => {
  // Limits arrive as text, fractions or far too large: "6000" is cut to 5000, 12.7 is floored to
  // 12, and 1e9 stars become 10.
  const questions = [
    {},
    { type: "textarea", characterLimit: "6000" },
    { type: "text", characterLimit: 12.7, id: "q" },
    { type: "star_rating", label: "Stars", required: 1 },
    { type: "star_rating", maxRating: 1e9 },
  ];
  const read = readDocument(feedbackFormConfig, { questions })?.questions;
  expect(read).toMatchObject([
    { type: "text", label: "Untitled Question", characterLimit: 250, required: false, locked: false },
    { characterLimit: 5000 },
    { id: "q", characterLimit: 12 },
    { label: "Stars", required: true, maxRating: 5 },
    { maxRating: 10 },
  ]);
  expect(read?.[0]?.id).toMatch(/^fbq_/);
});

it("asks for comments in a form that asks nothing else, and keeps that question first", () => {
  const questionsOf = (questions: object[]) => readDocument(feedbackFormConfig, { questions })?.questions ?? [];
  expect(questionsOf([])).toMatchObject([{ type: "textarea", locked: true, characterLimit: 1000 }]);
  const comments = { id: "c", type: "textarea", label: " ANY other comments or suggestions? " };
  // The label matches despite its spaces and capitals, so the question is locked and moves ahead
  // of "a".
  expect(questionsOf([{ id: "a" }, comments]).map(({ id, locked }) => [id, locked])).toEqual([
    ["c", true],
    ["a", false],
  ]);
  // Another question is locked already, so neither the order nor the comments question changes.
  expect(questionsOf([comments, { id: "a", locked: true }]).map(({ locked }) => locked)).toEqual([false, true]);
});
