import type { DatabaseSync } from "node:sqlite";
import type * as v from "valibot";
import type { EventRecord } from "../../protocol/event-record.ts";
import { type EventDesign, eventDesigns } from "../../protocol/rest/event-design-calls.ts";
import { mostFormFields } from "../../protocol/rest/registration-calls.ts";
import { feedbackFormConfig } from "../../protocol/webinar/feedback-form.ts";
import { longestDocument, readDocument } from "../../protocol/webinar/kept-fields.ts";
import {
  emailRuleSettings,
  emailTemplateConfig,
  type EmailTemplateConfig,
} from "../../protocol/webinar/mail-template.ts";
import {
  formFieldsOf,
  registrationPageConfig,
  type RegistrationFormField,
  type RegistrationPageConfig,
} from "../../protocol/webinar/registration-page.ts";
import { isQuicklyRead } from "../../protocol/texts.ts";
import { Refusal } from "../refusal.ts";
import { WebinarMedia } from "./webinar-media.ts";

type Designs = Partial<Record<EventDesign, string>>;

interface SavingWindow {
  /** The window that saves; null where it doesn't say. */
  window: string | null;
  /** The window whose documents it has read. */
  former: string | null;
}

/** Letters of a document. Switches are read again and again, and a mail is written for each person who registers. */
const longest = { switches: 10_000, mail: 100_000 };

const documents = {
  registrationPageConfig: { name: "registration page", schema: registrationPageConfig },
  registrationPageSettings: { name: "registration page", schema: registrationPageConfig.entries.settings },
  emailSectionConfig: { name: "emails", schema: emailTemplateConfig },
  emailSettings: { name: "emails", schema: emailRuleSettings },
  feedbackFormConfig: { name: "feedback form", schema: feedbackFormConfig },
} satisfies Record<EventDesign, object>;

const mostForms = 10;

/** The documents that came along with an event, checked. */
export function sentDesigns(sent: Partial<EventRecord>): Designs {
  const designs: Designs = {};
  for (const field of eventDesigns) {
    const text = sent[field];
    if (!text) continue;
    const { name, schema } = documents[field];
    const isRead = text.length <= longestDocument && isQuicklyRead(text);
    const document = isRead && readDocument<v.GenericSchema>(schema, text);
    if (document === null) throw new Refusal(`Your ${name} can't be stored: it is damaged`);
    if (!document || isTooLong(field, text, document))
      throw new Refusal(`This is too much for your ${name}. Use fewer or shorter texts`, 413);
    if (field === "registrationPageConfig" && formFieldsOf(document as RegistrationPageConfig).length > mostFormFields)
      throw new Refusal(`Ask at most ${String(mostFormFields)} questions in a form`, 413);
    designs[field] = text;
  }
  return designs;
}

function isTooLong(field: EventDesign, text: string, document: unknown) {
  if (field === "emailSettings") return text.length > longest.switches;
  if (field !== "emailSectionConfig") return false;
  const { templates = {} } = document as EmailTemplateConfig;
  return Object.values(templates).some((mail) => JSON.stringify(mail ?? null).length > longest.mail);
}

/** Registration page, mails and feedback form of webinars. They are long, so they aren't read with the event itself. */
export class EventDesigns {
  readonly #database: DatabaseSync;
  readonly media: WebinarMedia;
  /** Forms that were asked for last, by event: a hall registers at once, and a page may be long. */
  readonly #forms = new Map<number, RegistrationFormField[]>();

  constructor(database: DatabaseSync, dataFolder: string) {
    this.#database = database;
    this.media = new WebinarMedia(dataFolder);
    database.exec(`
      CREATE TABLE IF NOT EXISTS eventDesigns (
        eventId INTEGER PRIMARY KEY REFERENCES events ON DELETE CASCADE,
        ${eventDesigns.map((field) => `${field} TEXT`).join(", ")}, designsSavedBy TEXT
      ) STRICT;
    `);
  }

  /** Whether a webinar has any documents. */
  has(eventId: number) {
    return !!this.#database.prepare("SELECT 1 FROM eventDesigns WHERE eventId = ?").get(eventId);
  }

  /** All documents of a webinar; null when it has none. */
  of(eventId: number): Partial<Record<EventDesign, string | null>> | null {
    const columns = eventDesigns.join(", ");
    return this.#database.prepare(`SELECT ${columns} FROM eventDesigns WHERE eventId = ?`).get(eventId) ?? null;
  }

  /** One document, such as the form that people are asked to fill in. */
  one(eventId: number, field: EventDesign) {
    const row = this.#database.prepare(`SELECT ${field} AS text FROM eventDesigns WHERE eventId = ?`).get(eventId);
    return (row?.["text"] ?? null) as string | null;
  }

  /** What people are asked when they register. */
  formOf(eventId: number) {
    const known = this.#forms.get(eventId);
    if (known) return known;
    const page = readDocument(registrationPageConfig, this.one(eventId, "registrationPageConfig"));
    const form = page ? formFieldsOf(page) : [];
    if (this.#forms.size === mostForms) this.#forms.clear();
    this.#forms.set(eventId, form);
    return form;
  }

  /** The window that has saved them last. */
  savedBy(eventId: number) {
    const row = this.#database.prepare("SELECT designsSavedBy FROM eventDesigns WHERE eventId = ?").get(eventId);
    return (row?.["designsSavedBy"] ?? null) as string | null;
  }

  /**
   * Stores the documents that are given, each as a whole. Refuses once when another window has saved since this one
   * read them.
   */
  keep(eventId: number, designs: Designs, { window, former }: SavingWindow = { window: null, former: null }) {
    const fields = eventDesigns.filter((field) => designs[field] !== undefined);
    if (!fields.length) return;
    const savedBy = this.savedBy(eventId);
    if (window !== null && savedBy !== null && savedBy !== window && savedBy !== former)
      throw new Refusal(
        "This webinar was changed in another window. Save again to replace those changes, or open it again to see them",
        409,
        { code: "CHANGED_ELSEWHERE", savedBy },
      );
    this.#database
      .prepare(
        `INSERT INTO eventDesigns (eventId, designsSavedBy, ${fields.join(", ")})
         VALUES (?, ?${", ?".repeat(fields.length)}) ON CONFLICT DO UPDATE
         SET ${["designsSavedBy", ...fields].map((field) => `${field} = excluded.${field}`).join(", ")}`,
      )
      .run(eventId, window, ...fields.map((field) => designs[field] ?? null));
    this.#forms.delete(eventId);
  }
}
