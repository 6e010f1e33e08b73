/*
 * Tests through HTTP that guessing is slowed down: at passwords by account, at passcodes by
 * network address. Each test also shows who isn't held up by it.
 */
import { expect, it } from "vitest";
import { testBackend } from "./testing.ts";

const { call, signUp, url } = testBackend();

it("lets the sixth wrong password wait, also when all come at once", async () => {
  await signUp("ana@example.com");
  await signUp("bo@example.com");
  const guess = (email: string, password: string) => call("/user/login", { email, password });
  // All twelve are under way together, so five get through only if attempts are counted before the
  // slow check of the password.
  const answers = await Promise.all(Array.from({ length: 12 }, () => guess("ana@example.com", "wrong")));
  expect(answers.filter(({ status }) => status === 403)).toHaveLength(5);
  // The right password has to wait too, or guessing could go on.
  expect(await guess("ana@example.com", "a good password")).toMatchObject({
    status: 429,
    error: { message: "Too many attempts. Try again in 5 minutes", code: "TOO_MANY_ATTEMPTS" },
  });
  expect(await guess("bo@example.com", "a good password")).toMatchObject({ status: 200 });
});

it("slows guesses at passcodes, from one address", async () => {
  const token = await signUp("ana@example.com");
  const startTime = Date.now();
  const event = { eventName: "Tea", eventNumber: "Tea1", enablePassword: true, eventPass: "milk", startTime };
  await call("/event/createEvent", { event: { ...event, endTime: startTime + 60_000 } }, token);
  const enter = async (eventpass: string, from: string) => {
    const headers = { "x-forwarded-for": `10.9.9.9, ${from}` };
    const body = JSON.stringify({ eventnumber: "tea1", eventpass });
    return (await fetch(`${url()}/event/roomJoinVerify`, { method: "POST", headers, body })).status;
  };
  for (let guess = 0; guess < 10; guess++) expect(await enter(String(guess), "10.0.0.1")).toBe(403);
  expect(await enter("milk", "10.0.0.1")).toBe(429);
  expect(await enter("milk", "10.0.0.2")).toBe(200);
});
