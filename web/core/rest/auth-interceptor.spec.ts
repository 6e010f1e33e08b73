/*
 * Runs requests through the real interceptor against a fake server and checks which token they
 * carry and what a 401 leads to. The outcome depends on who is signed in here and on what
 * localStorage holds, which tests change directly to play another window. Each test starts at
 * /dashboard, so a move to /login shows in the router. The last one checks the clock, which is set
 * by the answers' Date header.
 */
import { HttpClient, provideHttpClient, withInterceptors } from "@angular/common/http";
import { HttpTestingController, provideHttpClientTesting } from "@angular/common/http/testing";
import { TestBed } from "@angular/core/testing";
import { provideRouter, Router } from "@angular/router";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { AppState } from "../app-state.ts";
import { clock } from "../dates/clock.ts";
import { AuthInterceptor } from "./auth-interceptor.ts";

const user = { id: 1, firstName: "Ana", lastName: "", email: "", isEmailVerify: true, isMobileVerify: false };
let appState: AppState;
let server: HttpTestingController;
beforeEach(async () => {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(withInterceptors([AuthInterceptor])),
      provideHttpClientTesting(),
      provideRouter([{ path: "**", children: [] }]),
    ],
  });
  appState = TestBed.inject(AppState);
  server = TestBed.inject(HttpTestingController);
  await TestBed.inject(Router).navigateByUrl("/dashboard");
});
// localStorage outlives the TestBed, so a token left there would reach the next test.
afterEach(() => appState.signout());

/**
 * Sends a GET and returns it still unanswered, so that a test can change the session before it
 * flushes a response. `expectOne` throws unless exactly one open request matches.
 */
function ask(address: string) {
  const failed = vi.fn();
  TestBed.inject(HttpClient).get(address).subscribe({ error: failed });
  return { request: server.expectOne(address), failed };
}
const unauthorized = { status: 401, statusText: "" };

it("gives the token to the platform alone", () => {
  appState.signedIn("the token", user);
  expect(ask(`${appState.RestUrl}/event/x`).request.request.headers.get("Authorization")).toBe("the token");
  // The second address begins with the very text of `RestUrl` but goes on differently, so
  // comparing only the beginnings would give it the token.
  for (const other of ["https://streams.example.com/live.m3u8", `${appState.RestUrl}.example.com/x`])
    expect(ask(other).request.request.headers.has("Authorization")).toBe(false);
});

it("signs out once when the token is refused, and opens the login page", async () => {
  appState.signedIn("the token", user);
  const navigate = vi.spyOn(TestBed.inject(Router), "navigateByUrl");
  // Both are on their way before either is refused, so the second 401 arrives when the session has
  // already ended and must not navigate again.
  const [first, second] = [ask(`${appState.RestUrl}/a`), ask(`${appState.RestUrl}/b`)];
  first.request.flush(null, unauthorized);
  second.request.flush(null, unauthorized);
  expect(first.failed).toHaveBeenCalled();
  expect(appState.CurrentUser).toBeNull();
  expect(localStorage.getItem("jwt")).toBeNull();
  expect(navigate.mock.calls.map(([path]) => path)).toEqual(["/login"]);
});

it("goes on with its user's newer session of another window, and leaves somebody else's alone", () => {
  appState.signedIn("the token", user);
  const { request, failed } = ask(`${appState.RestUrl}/a`);
  // The stored token now differs from the one that was sent. The 401 therefore leads to a second
  // request with the newer token, and the caller hears of no failure.
  localStorage.setItem("jwt", "a newer one");
  request.flush(null, unauthorized);
  server.expectOne(({ headers }) => headers.get("Authorization") === "a newer one").flush("");
  expect(failed).not.toHaveBeenCalled();
  localStorage.setItem("jwt", "the newest");
  expect(ask(`${appState.RestUrl}/b`).request.request.headers.get("Authorization")).toBe("the newest");
  // Unlike `leaveAccount`, this lets the window take up a token that appears later, and its user
  // comes back with it.
  appState.signout();
  localStorage.setItem("jwt", "after the end");
  expect(ask(`${appState.RestUrl}/c`).request.request.headers.get("Authorization")).toBe("after the end");
  expect(appState.CurrentUser).toEqual(user);

  localStorage.setItem("jwt", "Bo's");
  // The owner is now 2 while this window's user is 1, so the token isn't tried: the window signs
  // out and leaves it stored for Bo.
  localStorage.setItem("jwtOwner", "2");
  ask(`${appState.RestUrl}/a`).request.flush(null, unauthorized);
  expect(appState.CurrentUser).toBeNull();
  expect(localStorage.getItem("jwt")).toBe("Bo's");
  // Called without a token, it removes whatever is stored, even Bo's.
  appState.signout();
  expect(localStorage.getItem("jwt")).toBeNull();
});

it("stays signed out where its user has signed out, whatever another window does", () => {
  appState.signedIn("the token", user);
  appState.leaveAccount();
  localStorage.setItem("jwt", "another window's");
  expect(ask(`${appState.RestUrl}/a`).request.request.headers.has("Authorization")).toBe(false);
  expect(appState.CurrentUser).toBeNull();
});

// Nobody is signed in, so there is no session to end: the caller gets the error and the page
// stays.
it("leaves a guest where they are", () => {
  const { request, failed } = ask(`${appState.RestUrl}/a`);
  request.flush(null, unauthorized);
  expect(failed).toHaveBeenCalled();
  expect(TestBed.inject(Router).url).toBe("/dashboard");
});

it("goes by the platform's clock where the own one is wrong", () => {
  const hour = 3_600_000;
  const hear = (time: number) => {
    const address = `${appState.RestUrl}/a`;
    TestBed.inject(HttpClient).post(address, {}).subscribe();
    server.expectOne(address).flush({}, { headers: { Date: new Date(time).toUTCString() } });
    // The Date header has whole seconds, so the offset can be almost a second short. Rounding to
    // 10 seconds hides this: 3,599,100 ms becomes 3,600,000.
    return Math.round((clock.now() - Date.now()) / 10_000) * 10_000;
  };
  expect(hear(Date.now() + hour)).toBe(hour);
  // The hour from the answer before must not linger once the platform's time is close to the own
  // one again.
  expect(hear(Date.now() + 5000)).toBe(0);
});
