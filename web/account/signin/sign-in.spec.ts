/*
 * Tests where a sign-in leads and how long a session lasts. The first test runs the real router
 * and service against a fake server and changes the page before the reply comes. The second sets
 * the browser's storage and cookie directly.
 */
import { provideHttpClient } from "@angular/common/http";
import { HttpTestingController, provideHttpClientTesting } from "@angular/common/http/testing";
import { TestBed } from "@angular/core/testing";
import { provideRouter, Router } from "@angular/router";
import { expect, it } from "vitest";
import { AppState } from "../../core/app-state.ts";
import { endWithBrowser, storedSession } from "../../core/shared-computer.ts";
import { takeTab } from "../../core/tab-owner.ts";
import { SignInRemote } from "./sign-in-remote.ts";

const user = { id: 1, firstName: "Ana", lastName: "", email: "", isEmailVerify: true, isMobileVerify: false };

// The first case goes to `/login` again, which leaves the URL as it was, so the user counts as
// still there.
it.each([
  ["to the dashboard", "/login", "/dashboard"],
  ["nowhere, where they have gone on meanwhile", "/joinevent", "/joinevent"],
])("leads who signs in %s", async (_, meanwhile, then) => {
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideHttpClientTesting(), provideRouter([{ path: "**", children: [] }])],
  });
  const [router, state] = [TestBed.inject(Router), TestBed.inject(AppState)];
  await router.navigateByUrl("/login");
  const signingIn = TestBed.inject(SignInRemote).signIn({ email: "ana@example.com", password: "a good password" });
  // Has to happen before `flush`: `signIn` has noted the URL already and compares it once the
  // reply is in.
  await router.navigateByUrl(meanwhile);
  const server = TestBed.inject(HttpTestingController);
  server.expectOne(`${state.RestUrl}/user/login`).flush({ success: true, token: "a token", user, device: "d" });
  await signingIn;
  expect([router.url, state.CurrentUser?.firstName]).toEqual([then, "Ana"]);
  // Ends the session, so that the next case doesn't start signed in.
  state.signout();
});

it.each([
  ["ends with the browser", true, ""],
  ["goes on", false, "a token"],
])("%s on a computer that is shared: %s", (_, isShared, goesOn) => {
  localStorage.setItem("jwt", "a token");
  endWithBrowser(isShared);
  takeTab(1);
  // Until the cookie is gone, both cases still have their session.
  expect(storedSession()).toBe("a token");
  document.cookie = "sharedComputer=; path=/; max-age=0"; // as the browser does when it is closed
  // The elements are evaluated in order, so the length is read after `storedSession()` has run.
  expect([storedSession(), sessionStorage.length]).toEqual([goesOn, isShared ? 0 : 1]);
  localStorage.clear();
  sessionStorage.clear();
});
