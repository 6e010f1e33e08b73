import type { Page } from "@playwright/test";
import type { mailbox } from "./mailbox.ts";
import { createMeeting } from "./meeting.ts";
import { emailOf, expect } from "./people.ts";

const hour = 3_600_000;

export const block = (id: string, type: string, data: object, x: number, y: number, width: number, height: number) => ({
  ...{ id, type, data, title: id, position: { x, y, width, height } },
});

const page = {
  blocks: [
    block("event_name_text", "text", { content: "Design systems that last", fontSize: "32px" }, 40, 40, 580, 60),
    block(
      "form_default",
      "form",
      {
        ctaText: "Save my seat",
        fields: [
          { type: "text", label: "Full Name", required: true },
          { type: "email", label: "Email Address", required: true, isSystem: true },
          { type: "select", label: "Your role", options: ["Designer", "Engineer"] },
        ],
      },
      ...([660, 40, 400, 480] as const),
    ),
  ],
};

/** As the host's own page asks the platform. */
export const ask = (host: Page, path: string, body: object) =>
  host.evaluate(
    async ([address, sent]) => {
      const headers = { authorization: localStorage.getItem("jwt") ?? "" };
      const answer = await fetch(address, { method: "POST", headers, body: JSON.stringify(sent) });
      return (await answer.json()) as { event: { eventId: number } };
    },
    [path, body] as const,
  );

/** A premium webinar with a page that asks for name and address. */
export async function publishWebinar(host: Page, fields: object = {}, blocks: object[] = []) {
  const meeting = await createMeeting(host, {
    ...{ eventName: "Design systems that last", isScheduleMode: false, isWebinarMode: true },
    ...{ isPaid: true, enableRegistrationForm: true, ticketQuantity: 2, registrationCloseTime: Date.now() + hour },
    ...fields,
  });
  const { event } = await ask(host, "/event/getEventByEventNumber", { eventnumber: meeting.eventNumber });
  const registrationPageConfig = JSON.stringify({ blocks: [...page.blocks, ...blocks] });
  await ask(host, "/event/updateWebinarEventById", { event: { ...event, registrationPageConfig } });
  return { meeting, eventid: event.eventId };
}

/** With a mail server, strangers get mails only in the name of hosts whose address is proved. */
export async function proveAddress(host: Page, server: Awaited<ReturnType<typeof mailbox>>, name = "Maya Lindqvist") {
  const email = emailOf(name);
  await ask(host, "/user/sendLinkCredentialOtp", { email });
  const code = () => /\d{6}(?= is your code)/.exec(server.mails[0]?.text ?? "")?.[0];
  await expect.poll(code).toBeTruthy();
  await ask(host, "/user/verifyLinkCredentialOtp", { otp: code(), email });
}
