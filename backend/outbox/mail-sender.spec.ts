import { expect, it, onTestFinished, vi } from "vitest";
import { mailbox } from "../../e2e/mailbox.ts";
import { testBackend } from "../testing.ts";

const { call, restart, signUp } = testBackend();
const publicUrl = "http://127.0.0.1:4280";
const withMail = (url: string) => ({ VIMO_SMTP: url, VIMO_MAIL_FROM: "vimo@example.org", VIMO_PUBLIC_URL: publicUrl });
const inviteBo = async (token: string, eventName: string) => {
  const times = { startTime: Date.now() + 60_000, endTime: Date.now() + 120_000 };
  const event = {
    eventName,
    eventNumber: eventName.replace(/\W/g, ""),
    toInviteEmaillist: "bo@example.com",
    isOnlyInvitedAttendees: 1,
    ...times,
  };
  expect(await call("/event/createEvent", { event }, token)).toMatchObject({ success: true });
};

it("brings each mail once to the server, also one that was refused at first", async () => {
  const server = await mailbox();
  const ana = await signUp("ana@example.com", "Ana\r\nBcc: eve@example.com");
  await inviteBo(ana, "Old tea"); // stays: nobody waits for it any more
  await restart(withMail(server.url));
  server.refusal = { code: 451, message: "Try again later" };
  await inviteBo(ana, "Tea");
  await vi.waitFor(() => {
    expect(server.refused).toBe(1);
  });
  server.refusal = null;
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 11_000 });
  onTestFinished(() => void vi.useRealTimers());
  await restart(withMail(server.url));
  await vi.waitFor(() => {
    expect(server.mails).toHaveLength(1);
  });

  const [{ to, text }] = server.mails as [(typeof server.mails)[0]];
  expect(to).toEqual(["bo@example.com"]);
  expect(text).toContain("Subject: Invitation: Tea");
  expect(text).toContain(`${publicUrl}/home/Tea`);
  expect(text).not.toMatch(/^Bcc/m);
  await new Promise((later) => setTimeout(later, 300));
  expect(server.mails).toHaveLength(1);
});

it("shows an address nothing of its owner's before a code has proved it", async () => {
  const server = await mailbox();
  await restart(withMail(server.url));
  await inviteBo(await signUp("ana@example.com"), "Tea");
  const bo = await signUp("bo@example.com");
  const details = () => call("/user/getUserDetails", undefined, bo);
  const invitations = async () => (await call("/event/getInvitationEvents", {}, bo))["events"] as unknown[];
  expect(await details()).toMatchObject({ user: { isEmailVerify: false } });
  expect(await invitations()).toEqual([]);
  expect(await call("/outbox/getMails", {}, bo)).toMatchObject({ mails: [], areSent: true });
  const enter = () => call("/event/roomJoinVerify", { eventnumber: "Tea" }, bo);
  expect(await enter()).toMatchObject({ status: 403, error: expect.stringContaining("Verify your email") as string });

  const email = "bo@example.com";
  expect(await call("/user/sendLinkCredentialOtp", { email }, bo)).toMatchObject({ sentBy: "mail" });
  await vi.waitFor(() => {
    expect(server.mails).toHaveLength(2);
  });
  const otp = /\d{6}(?= is your code)/.exec(server.mails[1]?.text ?? "")?.[0] ?? "";
  expect(await call("/user/verifyLinkCredentialOtp", { otp, email }, bo)).toMatchObject({ success: true });
  expect(await details()).toMatchObject({ user: { isEmailVerify: true } });
  expect(await invitations()).toHaveLength(1);
  expect(await enter()).toMatchObject({ success: true });
});

it("gives up what nobody can get", async () => {
  const server = await mailbox();
  await restart(withMail(server.url));
  server.refusal = { code: 550, message: "No such user" };
  await inviteBo(await signUp("ana@example.com"), "Tea");
  await vi.waitFor(() => {
    expect(server.refused).toBe(1);
  });
  server.refusal = null;
  await restart(withMail(server.url));
  await inviteBo(await signUp("cleo@example.com"), "Cake");
  await vi.waitFor(() => {
    expect(server.mails).toHaveLength(1);
  });
  expect(server.mails[0]?.text).toContain("Cake");
});
