import { expect, it, onTestFinished, vi } from "vitest";
import { mailbox } from "../../e2e/mailbox.ts";
import { testBackend } from "../testing.ts";

type Mailbox = Awaited<ReturnType<typeof mailbox>>;

const { call, restart, signUp } = testBackend();
const publicUrl = "http://127.0.0.1:4280";
const withMail = (url: string) => ({ VIMO_SMTP: url, VIMO_MAIL_FROM: "vimo@example.org", VIMO_PUBLIC_URL: publicUrl });
const invite = async (token: string, eventName: string, address = "bo@example.com") => {
  const times = { startTime: Date.now() + 60_000, endTime: Date.now() + 120_000 };
  const event = {
    eventName,
    eventNumber: eventName.replace(/\W/g, ""),
    toInviteEmaillist: address,
    isOnlyInvitedAttendees: 1,
    ...times,
  };
  expect(await call("/event/createEvent", { event }, token)).toMatchObject({ success: true });
};
const mailsTo = (server: Mailbox, address: string) => server.mails.filter(({ to }) => to[0] === address);

/** With the code that the mail server was given. */
async function prove(server: Mailbox, token: string, email: string) {
  expect(await call("/user/sendLinkCredentialOtp", { email }, token)).toMatchObject({ sentBy: "mail" });
  const code = () => /\d{6}(?= is your code)/.exec(mailsTo(server, email).at(-1)?.text ?? "")?.[0] ?? "";
  await expect.poll(code).toBeTruthy();
  expect(await call("/user/verifyLinkCredentialOtp", { otp: code(), email }, token)).toMatchObject({ success: true });
}

it("brings each mail once to the server, also one that was refused at first", async () => {
  const server = await mailbox();
  const ana = await signUp("ana@example.com", "Ana\r\nBcc: eve@example.com");
  await invite(ana, "Old tea"); // stays: nobody waits for it any more
  await restart(withMail(server.url));
  await prove(server, ana, "ana@example.com");
  await expect.poll(() => mailsTo(server, "bo@example.com")).toHaveLength(1);
  server.mails.length = 0;
  server.refusal = { code: 451, message: "Try again later" };
  await invite(ana, "Tea");
  await expect.poll(() => server.refused).toBe(1);
  server.refusal = null;
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 11_000 });
  onTestFinished(() => void vi.useRealTimers());
  await restart(withMail(server.url));
  await expect.poll(() => server.mails).toHaveLength(1);

  const [{ to, text }] = server.mails as [(typeof server.mails)[0]];
  expect(to).toEqual(["bo@example.com"]);
  expect(text).toContain("Subject: Invitation: Tea");
  expect(text).toContain(`${publicUrl}/home/Tea`);
  expect(text).not.toMatch(/^Bcc/m);
  await new Promise((later) => setTimeout(later, 300));
  expect(server.mails).toHaveLength(1);
});

it.each([
  ["another machine's", "[::ffff:127.0.0.1]", false, false],
  ["another machine's", "[::ffff:127.0.0.1]", true, false],
  ["this machine's", "127.0.0.1", false, true],
  ["this machine's", "127.0.0.1", true, true],
])(
  "tells %s mail server (%s, with a certificate of its own: %s) its password: %s",
  async (_, host, encrypts, isTold) => {
    const server = await mailbox(encrypts);
    const ana = await signUp("ana@example.com");
    await restart(withMail(server.url.replace("127.0.0.1", `vimo:secret@${host}`)));
    const told = vi.spyOn(console, "error").mockImplementation(() => {});
    onTestFinished(() => void told.mockRestore());
    await call("/user/sendLinkCredentialOtp", { email: "ana@example.com" }, ana);
    await expect.poll(() => server.mails.length + told.mock.calls.length).toBe(1);
    expect(new Set(server.passwords)).toEqual(new Set(isTold ? ["secret"] : []));
  },
);

it("shows mails that stay on the platform to nobody who only says that the address is theirs", async () => {
  const server = await mailbox();
  await restart(withMail(server.url));
  const [ana, eve, bo] = [
    await signUp("ana@example.com"),
    await signUp("bo@example.com"),
    await signUp("bo@example.com"),
  ];
  await prove(server, bo, "bo@example.com");
  await restart({}); // without a mail server
  await invite(ana, "Tea");
  expect(await call("/outbox/getMails", {}, bo)).toMatchObject({ mails: [{ subject: "Invitation: Tea" }] });
  expect(await call("/outbox/getMails", {}, eve)).toMatchObject({ mails: [] });
});

it("shows an address nothing of its owner's before a code has proved it", async () => {
  const server = await mailbox();
  await restart(withMail(server.url));
  const ana = await signUp("ana@example.com", "Vimo");
  await prove(server, ana, "ana@example.com");
  await invite(ana, "Tea");
  await expect.poll(() => mailsTo(server, "bo@example.com")[0]?.text).toMatch(/^From: "?Vimo via Vimo/m);
  const bo = await signUp("bo@example.com");
  const details = () => call("/user/getUserDetails", undefined, bo);
  const invitations = async () => (await call("/event/getInvitationEvents", {}, bo))["events"] as unknown[];
  expect(await details()).toMatchObject({ user: { isEmailVerify: false } });
  expect(await invitations()).toEqual([]);
  expect(await call("/outbox/getMails", {}, bo)).toMatchObject({ mails: [], areSent: true });
  const enter = () => call("/event/roomJoinVerify", { eventnumber: "Tea" }, bo);
  expect(await enter()).toMatchObject({ status: 403, error: expect.stringContaining("Verify your email") as string });

  await prove(server, bo, "bo@example.com");
  expect(await details()).toMatchObject({ user: { isEmailVerify: true } });
  expect(await invitations()).toHaveLength(1);
  expect(await enter()).toMatchObject({ success: true });
});

it("gives an address to whoever proves it, and lets nobody write to strangers before", async () => {
  const server = await mailbox();
  await restart(withMail(server.url));
  const claim = { fullName: "The Boss", email: "boss@example.com", password: "a bad password" };
  const { token, user, device } = await call("/user/signup", claim);
  const mallory = token as string;
  await invite(mallory, "Fraud");
  const other = await call("/user/signup", { ...claim, fullName: "Boss" }); // chose the same password
  expect(other["user"].id).not.toBe(user.id);
  expect(await call("/user/signup", { ...claim, device })).toMatchObject({ user }); // the same browser once more
  const boss = await signUp("boss@example.com", "Ida Boss");
  await invite(boss, "Tea");
  await prove(server, boss, "boss@example.com");
  await expect.poll(() => mailsTo(server, "bo@example.com")).toHaveLength(1);
  expect(mailsTo(server, "bo@example.com")[0]?.text).toContain("Subject: Invitation: Tea");
  expect(await call("/user/sendLinkCredentialOtp", { mobileNumber: "+46701740605" }, mallory)).toMatchObject({
    status: 403,
  });
  expect(
    await call("/user/signup", { fullName: "Eve", email: "boss@example.com", password: "a third one" }),
  ).toMatchObject({ status: 409 });
  const names = ["a good password", "another"].map((password) =>
    call("/user/login", { email: "boss@example.com", password }),
  );
  expect(await Promise.all(names)).toMatchObject([{ user: { firstName: "Ida" } }, { status: 403 }]);
});

it("gives up what nobody can get, and nothing because the platform is refused", async () => {
  const server = await mailbox();
  await restart(withMail(server.url));
  const ana = await signUp("ana@example.com");
  await prove(server, ana, "ana@example.com");
  server.refusal = { code: 550, message: "5.1.1 No such user" };
  await invite(ana, "Tea");
  await expect.poll(() => server.refused).toBe(1);
  server.refusal = { code: 554, message: "5.7.1 Relaying denied" };
  await invite(ana, "Coffee", "di@example.com");
  await expect.poll(() => server.refused).toBe(2);
  server.refusal = null;
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 11_000 });
  onTestFinished(() => void vi.useRealTimers());
  await restart(withMail(server.url));
  await expect.poll(() => mailsTo(server, "di@example.com")).toHaveLength(1);
  await invite(ana, "Cake", "cy@example.com");
  await expect.poll(() => server.mails.at(-1)?.text).toContain("Cake");
  expect(mailsTo(server, "bo@example.com")).toEqual([]);
});

it("keeps mails in their order while the mail server takes nobody's, for days, and drops what is late by then", async () => {
  const server = await mailbox();
  const settings = withMail(server.url.replace("//", "//vimo:secret@"));
  await restart(settings);
  const ana = await signUp("ana@example.com");
  await prove(server, ana, "ana@example.com");
  vi.spyOn(console, "error").mockReturnValue();
  vi.spyOn(console, "warn").mockReturnValue();
  onTestFinished(() => void vi.restoreAllMocks());
  server.isShut = true;
  server.mails.length = 0;
  await restart(settings); // lines that are open would stay signed in
  await invite(ana, "Tea"); // is over in two minutes
  const day = 24 * 60 * 60_000;
  const next = { startTime: Date.now() + 5 * day, endTime: Date.now() + 6 * day, toInviteEmaillist: "bo@example.com" };
  const { eventId } = (await call("/event/createEvent", { event: { ...next, eventName: "A", eventNumber: "A" } }, ana))[
    "event"
  ];
  for (const eventNumber of ["B", "C"]) await call("/event/updateEventById", { event: { eventId, eventNumber } }, ana);
  const triedBefore = server.passwords.length;
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  for (let days = 1; days <= 3; days++) {
    vi.setSystemTime(next.startTime - (5 - days) * day);
    await restart(settings);
    await expect.poll(() => server.passwords.length).toBeGreaterThan(triedBefore + days);
  }
  server.isShut = false;
  await restart(settings);
  await expect.poll(() => server.mails).toHaveLength(3);
  expect(server.mails.map(({ text }) => /\/home\/(\w+)/.exec(text)?.[1])).toEqual(["A", "B", "C"]);
});

it("lets everybody into their own account, however many have signed up with the same address", async () => {
  const server = await mailbox();
  await restart(withMail(server.url));
  const join = (password: string) => call("/user/signup", { fullName: password, email: "ana@example.com", password });
  const passwords = ["the owner's own", ...Array.from({ length: 7 }, (_, index) => `made up ${String(index)}`)];
  await Promise.all(passwords.map(join));
  for (const password of passwords.slice(0, 2)) {
    const { user } = await call("/user/login", { email: "ana@example.com", password });
    expect(user).toMatchObject({ firstName: password.split(" ")[0] });
  }
});
