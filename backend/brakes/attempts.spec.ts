/*
 * Checks the brakes on repeated tries at two levels: through calls to a test backend, and on
 * `Attempts` and `callerNetwork` directly. Tests of `Attempts` build their own instance, since it
 * holds the counts and earlier tries would shift the expected numbers. Two of them use fake timers
 * and put the real ones back themselves.
 */
import { expect, it, vi } from "vitest";
import { testBackend } from "../testing.ts";
import { Attempts, callerNetwork } from "./attempts.ts";

const { call, signUp, url } = testBackend();

it("lets the sixth wrong password wait, also when all come at once", async () => {
  await signUp("ana@example.com");
  await signUp("bo@example.com");
  const guess = (email: string, password: string) => call("/user/login", { email, password });
  // All twelve run at once, so the limit holds only if a try is counted before its check is
  // awaited, as `Attempts.guess` does.
  const answers = await Promise.all(Array.from({ length: 12 }, () => guess("ana@example.com", "wrong")));
  expect(answers.filter(({ status }) => status === 403)).toHaveLength(5);
  expect(await guess("ana@example.com", "a good password")).toMatchObject({
    status: 429,
    error: { message: "Too many attempts. Try again in 5 minutes", code: "TOO_MANY_ATTEMPTS" },
  });
  expect(await guess("bo@example.com", "a good password")).toMatchObject({ status: 200 });
});

it("slows guesses at passcodes, from one network", async () => {
  const token = await signUp("ana@example.com");
  const startTime = Date.now();
  const event = { eventName: "Tea", eventNumber: "Tea1", enablePassword: true, eventPass: "milk", startTime };
  await call("/event/createEvent", { event: { ...event, endTime: startTime + 60_000 } }, token);
  const enter = async (eventpass: string, from: string) => {
    // The test calls from this machine, so the header is believed, and its last outside address
    // counts.
    const headers = { "x-forwarded-for": `10.9.9.9, ${from}` };
    const body = JSON.stringify({ eventnumber: "tea1", eventpass });
    const answer = await fetch(`${url()}/event/roomJoinVerify`, { method: "POST", headers, body });
    return `${String(answer.status)} ${await answer.text()}`;
  };
  for (let guess = 0; guess < 20; guess++) expect(await enter(String(guess), "10.0.0.1")).toMatch("403");
  expect(await enter("milk", "10.0.0.1")).toMatch(/429.+Too many requests from your network/);
  // A neighbour in the same /24 still gets in: twenty mistakes are far below the five times twenty
  // that neighbours may make together.
  expect(await enter("milk", "10.0.0.2")).toMatch("200");
});

it("holds up newcomers with their neighbours, and nobody who is known", () => {
  const attempts = new Attempts();
  const brake = { person: 3, network: 4, all: 24, within: 60_000 };
  const ask = (userId: number | null, network = "10.0.0.1") => {
    try {
      attempts.expectFrom({ userId, network }, "mails", brake);
      return true;
    } catch {
      return false;
    }
  };
  attempts.addNewcomer(1, "10.0.0.1");
  // Account 1 fails its fourth try by its own limit of 3, and a refused try counts nowhere. So the
  // network stands at 3, takes one more without an account, and is full at 4.
  expect([1, 1, 1, 1, null, null].map((userId) => ask(userId))).toEqual([true, true, true, false, true, false]);
  expect(() => attempts.expectFrom(attempts.askerOf(1), "mails", brake), "also for what is sent later").toThrow();
  expect([2, 2, 2, 2].map((userId) => ask(userId))).toEqual([true, true, true, false]);
  // Those who aren't known share 24 / 2 = 12, of which 4 are used. A network's k-th try passes
  // while used + k <= 12 - k: 4 tries after 4 used, 2 after 8, 1 after 10.
  const asked = [2, 3, 4].map((network) => [1, 2, 3, 4].filter(() => ask(null, `10.0.${String(network)}.1`)).length);
  expect(asked, "half of what the others leave").toEqual([4, 2, 1]);
  expect(ask(3)).toBe(true);
});

it("remembers nothing of what it refuses, whatever name comes with it", async () => {
  vi.useFakeTimers();
  const attempts = new Attempts();
  const guess = (name: number) =>
    attempts.guess(
      [
        { who: `passwords of ${String(name)}`, most: 5, within: 60_000 },
        { who: "passwords", most: 2, within: 60_000 },
      ],
      () => Promise.resolve(null),
    );
  const guesses = await Promise.allSettled(Array.from({ length: 100 }, (_, name) => guess(name)));
  const remembered = vi.getTimerCount();
  vi.useRealTimers();
  expect(guesses.filter(({ status }) => status === "rejected")).toHaveLength(98);
  // Two guesses pass the shared limit and leave three counts, each with its timer: one for each
  // name and the shared one.
  expect(remembered).toBe(3);
});

it.each([
  ["2001:db8:1:2:aaaa::1", "", "2001:db8:1:ff:bbbb:cccc:dddd:eeee"],
  ["::ffff:10.1.2.3", "", "10.1.2.3"],
  ["127.0.0.1", "10.9.9.9, 2001:db8::1", "2001:db8:0:0:5::"],
  ["::1", "10.9.9.9, 10.1.2.3, 127.0.0.1", "10.1.2.3"],
])("counts %s for %s as one network with %s", (remoteAddress, forwarded, other) => {
  const networkOf = (address: string, spokenFor = "") =>
    callerNetwork({ socket: { remoteAddress: address }, headers: { "x-forwarded-for": spokenFor } } as never);
  expect(networkOf(remoteAddress, forwarded)).toBe(networkOf(other));
  // Of the fourth group only the upper byte counts: 2 and ff become 0, but 102 becomes 100.
  expect(networkOf("2001:db8:1:102::1")).not.toBe(networkOf(other));
});

it("holds nobody up after a sleep, through which timers stand still", () => {
  vi.useFakeTimers();
  const attempts = new Attempts();
  const ask = () => attempts.expectFrom({ userId: null, network: "10.0.0.1" }, "codes", { network: 1, within: 60_000 });
  ask();
  expect(ask).toThrow("Try again in 60 seconds");
  // This moves the clock without firing timers, so the old count is still in the map and only its
  // end time rules it out.
  vi.setSystemTime(Date.now() + 3_600_000);
  ask();
  vi.advanceTimersByTime(59_000);
  expect(ask).toThrow("Try again in 1 second");
  vi.useRealTimers();
});
