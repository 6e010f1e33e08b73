/*
 * Checks how `Remote` turns declared calls into requests, and how its helpers read failures.
 * `HttpTestingController` answers by hand, so a test starts a call, flushes the answer and only
 * then awaits the result; awaiting first would wait for an answer that nobody has given yet. The
 * tables further down build their failures directly, without a request.
 */
import { HttpErrorResponse, provideHttpClient } from "@angular/common/http";
import { HttpTestingController, provideHttpClientTesting } from "@angular/common/http/testing";
import { Service } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import * as v from "valibot";
import { describe, expect, it } from "vitest";
import { anyone } from "../../../protocol/rest/call.ts";
import { codeOf, isPassing, reasonOf, refusalOf, Remote, RoomError } from "./remote.ts";

/**
 * The paths below name `poll` and `number` but not `isShort`, which shows where a field without a
 * place in the path ends up.
 */
const choice = { poll: v.string(), number: v.number(), isShort: v.optional(v.boolean()) };
const read = anyone("GET /poll/:poll/:number", choice);
const forget = anyone("DELETE /poll/:poll/:number", choice);
/**
 * `once` makes `call` add a `requestId` and remember it while the request has no answer.
 */
const make = anyone("POST /poll", { text: v.string() }, {}, { once: true });

@Service()
class PollRemote extends Remote {
  read = (poll: string) => this.call(read, { poll, number: 7, isShort: true });
  forget = () => this.call(forget, { poll: "12", number: 7 });
  make = (text: string) => this.call(make, { text });
  /**
   * `forgetLost` is protected, so the test reaches it through this method.
   */
  clear() {
    this.forgetLost(make);
  }
}

it("puts the fields of a call where its path names them", async () => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const remote = TestBed.inject(PollRemote);
  const server = TestBed.inject(HttpTestingController);
  const address = `${location.origin}/poll`;
  const reading = remote.read("a/b");
  // The slash in "a/b" has to be encoded, or it would begin another step of the path. As this is a
  // GET, `isShort` goes into the query.
  server.expectOne({ method: "GET", url: `${address}/a%2Fb/7?isShort=true` }).flush({ success: true });
  await reading;
  const forgetting = remote.forget();
  // This refusal comes with a status of success, so `call` itself has to reject. `isShort` wasn't
  // given, so the address has no query.
  server.expectOne({ method: "DELETE", url: `${address}/12/7` }).flush({ success: false, error: { code: "RUNNING" } });
  const refused: unknown = await forgetting.catch((error: unknown) => error);
  expect([codeOf(refused), isPassing(refused)]).toEqual(["RUNNING", false]);
});

it("makes the same again by the same id until it is answered", async () => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const remote = TestBed.inject(PollRemote);
  const server = TestBed.inject(HttpTestingController);
  // Makes one request, answers it, and returns the id it was sent with. The failure that a 504
  // brings is swallowed, as only the id counts here.
  const idOf = async (text: string, status: number) => {
    const answer = remote.make(text).catch(() => {});
    const asked = server.expectOne(`${location.origin}/poll`);
    asked.flush({ success: status === 200 }, { status, statusText: "" });
    await answer;
    return (asked.request.body as { requestId: string }).requestId;
  };
  // The entries run one after another. The 504 leaves "Tea?" unanswered, so the second try gets
  // the same id; its 200 forgets that id, so the third gets a new one. "Cake?" is another body and
  // has an id of its own.
  const [lost, again, next, other] = [
    await idOf("Tea?", 504),
    await idOf("Tea?", 200),
    await idOf("Tea?", 504),
    await idOf("Cake?", 200),
  ];
  expect(again).toBe(lost);
  expect(new Set([again, next, other]).size).toBe(3);
  // The third request is still unanswered, so without this the last one would get the id `next`
  // again.
  remote.clear();
  expect(await idOf("Tea?", 200), "what it made is deleted").not.toBe(next);
});

/**
 * Returns what `work` throws, so that the tables can hold real valibot errors.
 */
function thrownBy(work: () => unknown) {
  try {
    return work();
  } catch (error) {
    return error;
  }
}

describe("reasonOf", () => {
  it.each([
    [
      "a refusal",
      new HttpErrorResponse({ status: 403, error: { success: false, error: "Wrong password" } }),
      "Wrong password",
    ],
    ["an error of the page's own", new Error("Taken"), "Taken"],
    ["no connection", new HttpErrorResponse({ status: 0 }), "Try again"],
    ["a proxy's page", new HttpErrorResponse({ status: 502, error: "<html>" }), "Try again"],
    ["a malformed reply", thrownBy(() => v.parse(v.string(), 7)), "Try again"],
  ])("of %s", (_, error, reason) => {
    // The proxy's page is a bare text where a refusal has an object with `error`, so no reason is
    // found in it and the fallback is used.
    expect(reasonOf(error, "Try again")).toBe(reason);
  });
});

it.each<[boolean, unknown]>([
  [true, new HttpErrorResponse({ status: 0 })],
  [true, new HttpErrorResponse({ status: 429 })],
  [true, new HttpErrorResponse({ status: 502 })],
  [false, new HttpErrorResponse({ status: 403 })],
  [true, new RoomError("The event did not answer", "NO_ANSWER")],
  [true, new RoomError("The event could not do this", "FAILED")],
  [false, new RoomError("Only hosts can do this", "NOT_ALLOWED")],
  [false, thrownBy(() => v.parse(v.string(), 7))],
])("says %s to asking again after %o", (passes, failure) => {
  // Status 0 passes because it is below 400, and 429 is the only status from 400 to 499 that does.
  expect(isPassing(failure)).toBe(passes);
});

it("tells the code of a refusal, and what belongs to it", () => {
  const error = { message: "Please wait", code: "OTP_COOLDOWN", waitSeconds: 40 };
  const failure = new HttpErrorResponse({ status: 429, error: { success: false, error } });
  expect(codeOf(failure)).toBe("OTP_COOLDOWN");
  expect(refusalOf(failure)).toEqual(error);
  expect(reasonOf(failure, "Try again")).toBe("Please wait");
  // A refusal that is a plain text becomes a message without a code.
  expect(codeOf(new HttpErrorResponse({ status: 403, error: { error: "Wrong password" } }))).toBeUndefined();
});
