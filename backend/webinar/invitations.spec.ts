/*
 * Tests when a premium webinar's invitations go out and where their links lead, by reading the
 * mails in each person's outbox. One webinar is created, saved twice with its page and then saved
 * with other lists, so each step builds on the mails before it.
 */
import { expect, it } from "vitest";
import { testBackend } from "../testing.ts";

const { call, signUp } = testBackend();
const start = Date.now() + 3_600_000;

it("invites to a premium webinar once its page is there: presenters into the room, others to register", async () => {
  const [ana, bo, cy] = [
    await signUp("ana@example.com"),
    await signUp("bo@example.com"),
    await signUp("cy@example.com"),
  ];
  const webinar = {
    eventName: "Design systems",
    eventNumber: "PWDESIGN",
    startTime: start,
    endTime: start + 3_600_000,
    isWebinarMode: true,
    isPaid: true,
    presenterInviteList: "Bo@example.com",
    bccInviteEmaillist: "cy@example.com",
  };
  // Reduces each mail to its subject and the first link in it.
  const mailsOf = async (token: string) => {
    const { mails } = await call("/outbox/getMails", {}, token);
    return (mails as { subject: string; html: string }[]).map(({ subject, html }) => [
      subject,
      /href="([^"]+)"/.exec(html)?.[1],
    ]);
  };
  const { eventId } = (await call("/event/createEvent", { event: webinar }, ana))["event"];
  // Without a registration page, creating the webinar mails nobody.
  expect(await mailsOf(bo)).toEqual([]);

  const save = (changed: object = {}) =>
    call(
      "/event/updateWebinarEventById",
      { event: { ...webinar, eventId, registrationPageConfig: "{}", ...changed } },
      ana,
    );
  await save();
  // Saving again unchanged must not send a second mail.
  await save();
  // The list says "Bo@", yet the mail reaches the account with the small letter.
  expect(await mailsOf(bo)).toEqual([["Invitation: Design systems", "/home/PWDESIGN?onStage=true"]]);
  expect(await mailsOf(cy)).toEqual([["Invitation: Design systems", "/join-paid-event/PWDESIGN"]]);

  // Whoever comes onto the stage later hears of it.
  await save({ presenterInviteList: "bo@example.com,cy@example.com", bccInviteEmaillist: "" });
  // Bo stays a presenter and was told already.
  expect(await mailsOf(bo)).toHaveLength(1);
  expect((await mailsOf(cy)).map(([, link]) => link)).toContain("/home/PWDESIGN?onStage=true");
});
