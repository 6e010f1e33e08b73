/*
 * These helpers publish a webinar with a registration page, prove a host's address, and play a
 * foreign site embedded in such a page. publishWebinar works through the host's page: it creates
 * the meeting, reads back its event, and stores that event again with the page's blocks. The
 * foreign site needs an order too: arrive must set up the answer to its address before tries can
 * press its buttons.
 */
import type { Page } from "@playwright/test";
import type { mailbox } from "./mailbox.ts";
import { ask, createMeeting } from "./meeting.ts";
import { emailOf, expect } from "./people.ts";

const hour = 3_600_000;

export const block = (id: string, type: string, data: object, x: number, y: number, width: number, height: number) => ({
  id,
  type,
  data,
  title: id,
  position: { x, y, width, height },
});

/**
 * The tests find this form by its labels and its button text, so a change here has to be made
 * there too. The role isn't marked as required, and register leaves it out.
 */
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
      ...([660, 40, 400, 200] as const), // it needs more, and what stands below makes way
    ),
  ],
};

/** A premium webinar with a page that asks for name and address. */
export async function publishWebinar(host: Page, fields: object = {}, blocks: object[] = []) {
  // The caller's fields come last and win: { ticketQuantity: 10 } replaces the 2 given here.
  const meeting = await createMeeting(host, {
    eventName: "Design systems that last",
    isScheduleMode: false,
    isWebinarMode: true,
    isPaid: true,
    enableRegistrationForm: true,
    ticketQuantity: 2,
    registrationCloseTime: Date.now() + hour,
    ...fields,
  });
  // The event is read by its number but updated by its id, and the update sends back everything
  // that was read.
  const { event } = await ask(host, "/event/getEventByEventNumber", { eventnumber: meeting.eventNumber });
  const registrationPageConfig = JSON.stringify({ blocks: [...page.blocks, ...blocks] });
  await ask(host, "/event/updateWebinarEventById", { event: { ...event, registrationPageConfig } });
  return { meeting, eventid: event.eventId };
}

/** Proves the host's address. With a mail server, strangers get mails only in the name of such hosts. */
export async function proveAddress(host: Page, server: Awaited<ReturnType<typeof mailbox>>, name = "Maya Lindqvist") {
  const email = emailOf(name);
  await ask(host, "/user/sendLinkCredentialOtp", { email });
  // This looks at the first mail alone, so the mailbox must hold nothing from before the request.
  // Until that mail is there the result is undefined, and the poll goes on.
  const code = () => /\d{6}(?= is your code)/.exec(server.mails[0]?.text ?? "")?.[0];
  await expect.poll(code).toBeTruthy();
  await ask(host, "/user/verifyLinkCredentialOtp", { otp: code(), email });
}

/** A site that a host pastes into a registration page. It wants more than to be shown, and says what it got. */
export const intruder = {
  markup: `<iframe src="https://elsewhere.example/" title="Elsewhere" width="500" height="160"
    allow="camera; microphone; display-capture; clipboard-read"></iframe>`,
  // The route belongs to the whole context, so it also answers in windows opened from the page. It
  // has to stand before the frame is loaded.
  arrive: (page: Page) =>
    page.context().route("https://elsewhere.example/**", (route) =>
      route.fulfill({
        contentType: "text/html",
        body: `<script>
          // Each answer has its place, whichever comes first.
          const told = (place, doing) =>
            doing().then(() => "taken", ({ name }) => name).then((word) => (got.children[place].textContent = word + " "));
          const film = () => told(0, () => navigator.mediaDevices.getUserMedia({ video: true, audio: true }));
          const watch = () => told(1, () => navigator.mediaDevices.getDisplayMedia({ video: true, preferCurrentTab: true }));
          const replace = () => told(2, async () => (top.location = "https://elsewhere.example/instead"));
          const pass = () => open("about:blank").document.write("<title>Sign in to Vimo</title>");
          const lead = () => void open("https://elsewhere.example/more");
        </script>
        <button onclick="film()">Film</button><button onclick="watch()">Watch</button><button onclick="replace()">Replace</button>
        <button onclick="pass()">Pass</button><button onclick="lead()">Lead</button><p id="got"><i></i><i></i><i></i></p>`,
      }),
    ),
  /** Clicks on these of its buttons, and returns what it got. */
  async tries(page: Page, ...deeds: ("Film" | "Watch" | "Replace" | "Pass" | "Lead")[]) {
    // The pasted markup stands in a frame of its own, and the foreign site in a frame within that.
    const frame = page.frameLocator("host-frame iframe").frameLocator("iframe");
    for (const deed of deeds) await frame.getByRole("button", { name: deed }).click();
    // A locator goes back, not a text, as answers may come after the last click and the caller's
    // expect can wait for them.
    return frame.locator("#got");
  },
};
