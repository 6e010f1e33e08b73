import { readFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { standIn } from "../../e2e/stand-in.ts";
import { testBackend } from "../testing.ts";

const { call, restart, signUp, url } = testBackend();
const minute = 60_000;
const old = "a good password";
let ana: string;
beforeEach(async () => {
  ana = await signUp("ana@example.com");
});

const png = readFileSync(join(import.meta.dirname, "../../docs/meeting.png"));
/**
 * A plain `fetch`, since the answer may be the bytes of an image and the tests need its headers.
 */
const pictureOf = (token: string) =>
  fetch(`${url()}/user/getProfile`, { method: "POST", headers: { authorization: token } });

describe("the profile", () => {
  it("keeps a picture until it is removed, for its owner alone", async () => {
    expect(await call("/user/saveProfile", { image: png.toString("base64") }, ana)).toMatchObject({ success: true });
    const picture = await pictureOf(ana);
    expect(picture.headers.get("content-type")).toBe("image/png");
    expect(Buffer.from(await picture.arrayBuffer())).toEqual(png);
    // Bo has no picture, so JSON shows that he isn't sent Ana's.
    expect((await pictureOf(await signUp("bo@example.com"))).headers.get("content-type")).toContain("json");
    await call("/user/removeProfile", {}, ana);
    expect((await pictureOf(ana)).headers.get("content-type")).toContain("json");
  });

  // The second image starts as a real PNG, so its size is what must be refused: 2,100,000 more
  // bytes exceed two megabytes even when those are counted as 2,097,152.
  it.each([
    ["what is no picture", Buffer.from("<svg onload=alert(1)>"), 400],
    ["a picture that is too large", Buffer.concat([png, Buffer.alloc(2_100_000)]), 413],
  ])("refuses %s", async (_, image, status) => {
    expect(await call("/user/saveProfile", { image: image.toString("base64") }, ana)).toMatchObject({ status });
  });

  it("takes names of one part, and none that can't be seen", async () => {
    // The spaces around the first name have to be trimmed, and an empty last name is fine.
    const names = { firstName: " José ", lastName: "", confirmAge: true };
    expect(await call("/user/completeUserDetail", names, ana)).toMatchObject({
      user: { firstName: "José", lastName: "" },
    });
    // Both characters are invisible, yet `trim` leaves them, as neither is white space to
    // JavaScript. A check for an empty string alone would let this name through.
    expect(await call("/user/completeUserDetail", { ...names, firstName: "\u2066\u2800" }, ana)).toMatchObject({
      status: 400,
    });
  });

  it("ends all other sessions with a new password", async () => {
    // Signing in again makes a second session beside the one that `ana` names.
    const { token: elsewhere } = await call("/user/login", { email: "ana@example.com", password: old });
    const change = (oldPassword: string, newPassword: string) =>
      call("/user/changePassword", { oldPassword, newPassword }, ana);
    expect(await change("a guess", "Better1!")).toMatchObject({ status: 403, error: "Wrong password" });
    // The old password is right this time, so the refusal is about the new one.
    expect(await change(old, "better 1!")).toMatchObject({ status: 400 });
    // In the second round `old` is no longer the password, yet the same change has to succeed.
    for (const isAgain of [false, true])
      // the answer may have been lost
      expect(await change(old, "Better1!"), String(isAgain)).toMatchObject({ success: true });
    expect((await call("/user/getUserDetails", undefined, ana)).status).toBe(200);
    expect((await call("/user/getUserDetails", undefined, elsewhere as string)).status).toBe(401);
    expect(await call("/user/login", { email: "ana@example.com", password: old })).toMatchObject({ status: 403 });
  });
});

describe("a code", () => {
  beforeEach(() => {
    // Only `Date` is faked: timers and network calls go on as usual, while the clock stands still
    // until a test moves it.
    vi.useFakeTimers({ toFake: ["Date"] });
  });
  afterEach(() => {
    vi.useRealTimers();
  });
  const number = { mobileNumber: "+46701740605" };
  const ask = (token = ana) => call("/user/sendLinkCredentialOtp", number, token);
  const prove = (otp: string, token = ana) => call("/user/verifyLinkCredentialOtp", { otp, ...number }, token);
  // Takes the code from the first mail listed, which must be the newest, as the tests call this
  // again after asking for another code. Without a mail or a code it gives an empty string.
  const codeOf = async (token = ana) => {
    const { mails } = (await call("/outbox/getMails", {}, token)) as unknown as { mails: { html: string }[] };
    return /\d{6}/.exec(mails[0]?.html ?? "")?.[0] ?? "";
  };

  it("links a number once, for the one who asked, while it is fresh", async () => {
    expect(await ask()).toMatchObject({ sentBy: "outbox" });
    const code = await codeOf();
    // The clock hasn't moved since the first code, so the whole 60 seconds are left.
    expect(await ask()).toMatchObject({
      status: 429,
      error: { code: "OTP_COOLDOWN", waitSeconds: 60, sentTo: number.mobileNumber, sentBy: "outbox" },
    });
    const bo = await signUp("bo@example.com");
    expect(await prove(code, bo)).toMatchObject({ status: 410 });
    // Eleven minutes outlast both the code and the wait for a new one, so the next `ask` gets
    // through.
    vi.setSystemTime(Date.now() + 11 * minute);
    expect(await prove(code)).toMatchObject({ error: { code: "OTP_EXPIRED" } });

    await ask();
    expect(await prove(await codeOf())).toMatchObject({ user: { ...number, isMobileVerify: true } });
    // The outbox still shows the code that was just used; a second use must fail.
    expect(await prove(await codeOf())).toMatchObject({ status: 410 });
    expect(await ask()).toMatchObject({ status: 409 });

    await ask(bo);
    // Bo may ask for a code to Ana's number, but hears that it is taken only after proving the
    // code.
    expect(await prove(await codeOf(bo), bo)).toMatchObject({ error: "Another account has this number" });
  });

  it("can't be guessed: five wrong ones lock, over a restart and a new code too", async () => {
    await ask();
    // The next number is surely wrong and keeps its six digits: 000041 gives "000042", and 999999
    // wraps round to "000000".
    const wrong = String((Number(await codeOf()) + 1) % 1_000_000).padStart(6, "0");
    // Four wrong guesses are merely refused. The fifth comes after the restart and locks, which it
    // can do only if the count was stored.
    for (let guess = 1; guess < 5; guess++) expect(await prove(wrong)).toMatchObject({ status: 403 });
    await restart();
    const blockedUntil = Date.now() + 15 * minute;
    // A precision of -4 allows a difference of less than 5000 milliseconds.
    const locked = { error: { code: "OTP_BLOCKED", blockedUntil: expect.closeTo(blockedUntil, -4) as number } };
    expect(await prove(wrong)).toMatchObject(locked);
    // While the lock lasts, even the right code is refused, and so is the wish for a new one.
    expect(await prove(await codeOf())).toMatchObject(locked);
    expect(await ask()).toMatchObject(locked);
    vi.setSystemTime(Date.now() + 16 * minute);
    await ask();
    expect(await prove(await codeOf())).toMatchObject({ success: true });
  });

  it("goes by text message where there is a service for them", async () => {
    const service = await standIn({ "POST /send": {} });
    await restart({ VIMO_SMS: `${service.url}/send`, VIMO_SMS_KEY: "sms key" });
    expect(await ask()).toMatchObject({ sentBy: "text" });
    const [{ headers, body }] = service.asked as [(typeof service.asked)[0]];
    expect(headers["authorization"]).toBe("Bearer sms key");
    const { to, text } = JSON.parse(body) as { to: string; text: string };
    expect(to).toBe(number.mobileNumber);
    // The text has to begin with the six digits of the code.
    expect(await prove(text.slice(0, 6))).toMatchObject({ success: true });

    await restart({ VIMO_SMS: `${service.url}/gone` });
    const bo = await signUp("bo@example.com");
    for (let tries = 0; tries < 2; tries++) expect(await ask(bo)).toMatchObject({ status: 502 });
  });
});
