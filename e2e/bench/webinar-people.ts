import type { Page } from "@playwright/test";
import { defaultFeedbackForm, type FeedbackQuestion } from "../../protocol/webinar/feedback-form.ts";
import { mailbox } from "../mailbox.ts";
import { ask } from "../meeting.ts";
import { feelPulse } from "../pulse.ts";
import { proveAddress, publishWebinar } from "../registration-page.ts";
import { emailOf, inWorld, signUp } from "../visitors.ts";

const people = 5000;
const answers = 2000;
const leaving = 500;

/** A webinar of thousands: its list, the reminders to all of them, and what they say afterwards. */
export const measure = () =>
  inWorld(async ({ backend, host, visitor }) => {
    const server = await mailbox();
    await backend.restart({ VIMO_SMTP: server.url, VIMO_MAIL_FROM: "vimo@example.org", VIMO_PUBLIC_URL: backend.url });
    await proveAddress(host, server, "Hanna Berg");
    const { eventid } = await publishWebinar(host, { ticketQuantity: people });
    const attendees = Array.from({ length: people }, (_, index) => ({
      name: `Guest ${String(index)}`,
      email: `g${String(index)}@example.com`,
    }));
    await ask(host, "/webinar/importAttendees", { eventId: eventid, attendees });

    const omar = await visitor();
    await signUp(omar, backend, "Omar Khan");
    const longestPause = feelPulse(backend.url);
    await ask(host, "/event/sendReminderEmail", { eventId: eventid, type: "1h" });
    const known = server.mails.length;
    const asked = performance.now();
    await ask(omar, "/user/sendLinkCredentialOtp", { email: emailOf("Omar Khan") });
    const isCode = ({ text }: { text: string }) => /\d{6} is your code/.test(text);
    while (!server.mails.slice(known).some(isCode)) await new Promise((later) => setTimeout(later, 20));
    const code = performance.now() - asked;
    const pause = await longestPause();

    await host.goto(`/paid-webinar/manage/${String(eventid)}`);
    const opened = await timeOf(host, "Registrations", "@example.com");
    await host.getByRole("button", { name: "Name" }).first().click();
    const sorted = await timeOf(host, "Name", "g999@example.com");

    const { attendees: registered } = (await ask(host, "/webinar/getAttendees", { eventid })) as unknown as {
      attendees: { access_code: string }[];
    };
    const form = defaultFeedbackForm();
    const { event } = await ask(host, "/event/getEventById", { eventId: eventid });
    const documents = { feedbackFormConfig: JSON.stringify(form) };
    await ask(host, "/event/updateWebinarEventById", { event: { ...event, ...documents } });
    const sent: number[] = [];
    const answer = async ({ access_code: accessCode }: { access_code: string }, index: number) => {
      const started = performance.now();
      const responses = form.questions.map((question) => answerTo(question, index));
      const feedback = { eventId: eventid, attendeeName: "", attendeeEmail: "", responses };
      const body = JSON.stringify({ accessCode, sendingId: String(index), feedback });
      const { status } = await fetch(`${backend.url}/webinar/submitFeedback`, { method: "POST", body });
      if (status !== 200) throw new Error(`An answer was refused: ${String(status)}`);
      sent.push(performance.now() - started);
    };
    await Promise.all(registered.slice(0, leaving).map(answer));
    const slowest = sent.sort((one, other) => one - other)[Math.floor(leaving * 0.95)] ?? NaN;
    for (let first = leaving; first < answers; first += 100)
      await Promise.all(registered.slice(first, first + 100).map((one, index) => answer(one, first + index)));
    await host.reload();
    const counted = await timeOf(host, "Feedback responses", "NPS Score");

    return [
      { name: `${String(people)} registrations, opened`, value: `${opened.toFixed(0)} ms` },
      { name: "Sorted", value: `${sorted.toFixed(0)} ms` },
      { name: `Longest pause of the back end during ${String(people)} reminders`, value: `${pause.toFixed(0)} ms` },
      { name: "A code at the mail server meanwhile", value: `${code.toFixed(0)} ms` },
      { name: `${String(leaving)} people answer at once, 95 %`, value: `${slowest.toFixed(0)} ms` },
      { name: `${String(answers)} answers, opened and counted`, value: `${counted.toFixed(0)} ms` },
    ];
  });

function answerTo({ id, type, label, options = [] }: FeedbackQuestion, index: number) {
  const choice = options[index % (options.length || 1)]?.label ?? "";
  const answer =
    { textarea: "Clear and on time", star_rating: 1 + (index % 5), nps: index % 11, checkbox: [choice] }[type] ??
    choice;
  return { questionId: id, questionLabel: label, questionType: type, answer };
}

/** How long it takes from the press of a button, whose text may begin with an icon, until a text is there. */
async function timeOf(page: Page, button: string, text: string) {
  await page.getByRole("button", { name: button }).first().waitFor();
  return page.evaluate(
    async ([pressed, wanted]) => {
      const found = [...document.querySelectorAll("button")].find((one) => one.textContent.includes(pressed));
      if (document.body.textContent.includes(wanted)) throw new Error(`"${wanted}" is there before the press`);
      const start = performance.now();
      found?.click();
      while (!document.body.textContent.includes(wanted)) await new Promise((drawn) => requestAnimationFrame(drawn));
      return performance.now() - start;
    },
    [button, text] as const,
  );
}
