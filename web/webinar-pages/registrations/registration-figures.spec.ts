/*
 * Tests the figures on records made by the real `recordOf`, so the clean-up of answers is covered
 * along with the counting. The cases cover open invitations, the choice of chart for each
 * question, and answers that merely repeat the name.
 */
import { expect, it } from "vitest";
import type { AttendeeEntry } from "../../../protocol/rest/registration-calls.ts";
import { newDraft } from "../wizard/webinar-draft.ts";
import { buildFormQuestions, pendingInvites } from "./registration-figures.ts";
import { recordOf } from "./registration-record.ts";

/**
 * The address doubles as the full name. Fields left out by the cast, such as the price, fall back
 * to the defaults of `recordOf`.
 */
const attendee = (email: string, responses: AttendeeEntry["responses"] = {}) =>
  recordOf({ full_name: email, email, responses } as AttendeeEntry, "USD");

it("names whoever was invited and has not answered, once", () => {
  // Ana has registered in other capitals, Cy is a speaker and Bo stands in both lists, so Bo
  // remains, once.
  const lists = { attendeeEmails: "Ana@example.com, bo@example.com", bccEmails: "bo@example.com,cy@example.com" };
  const webinar = { ...newDraft(null), ...lists, speakers: "cy@example.com" };
  expect(pendingInvites(webinar, [attendee("ana@example.com")])).toEqual(["bo@example.com"]);
});

it("counts what can be counted, by the kind of the question", () => {
  const people = [
    attendee("a", { Role: "Designer", "Years at work": "1", "Company name": "Kontor", Born: "1990-04-02" }),
    attendee("b", { Role: "Designer", "Years at work": "10", Born: "1990-12-31" }),
    attendee("c", { Role: "Engineer", "Years at work": "", Topics: [] }),
    attendee("d", { Topics: ["Tea, coffee", "Tokens"] }),
    attendee("e", { Topics: ["Tokens"], "Can we email you?": "Yes" }),
  ];
  // "role" is in small letters while the answers say "Role", which checks that types are found
  // regardless of case.
  const fields = [
    { type: "select", label: "role" },
    { type: "checkbox", label: "Topics" },
    { type: "radio", label: "Can we email you?" },
  ] as never;
  // Two designers among three answers make 67 percent, and two of five people skipped. The years 1
  // and 10 give ranges two wide and a mean of 5.5, rounded to 6. "Company name" makes no chart,
  // whereas "Can we email you?" does, because its type is looked at before its words.
  expect(buildFormQuestions(people, fields)).toMatchObject([
    {
      question: "Role",
      chartType: "doughnut",
      skippedCount: 2,
      items: [{ label: "Designer", count: 2, share: 67 }, { count: 1 }],
    },
    {
      question: "Years at work",
      chartType: "histogram",
      skippedCount: 3,
      items: [{ label: "1–2" }, { label: "9–10" }],
      span: { least: 1, mean: 6, most: 10 },
    },
    { question: "Born", chartType: "yearBar", items: [{ label: "1990", count: 2 }] },
    {
      question: "Topics",
      totalResponses: 2,
      items: [
        { label: "Tokens", share: 100 },
        { label: "Tea, coffee", share: 50 },
      ],
    },
    { question: "Can we email you?", chartType: "doughnut" },
  ]);
});

it("says a name once, and keeps every other answer", () => {
  // Both answers equal the name, but just the question that asks for the person's name is dropped.
  const { name, customAnswers } = attendee("Ana Lopez", { "Full Name": "Ana Lopez", "Company name": "Ana Lopez" });
  expect([name, customAnswers.map(({ question }) => question)]).toEqual(["Ana Lopez", ["Company name"]]);
});
