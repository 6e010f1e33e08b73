/*
 * Plays a sign-out of the same account in another window and checks whether this window follows at
 * once, after its next navigation, or not at all. The other window is imitated by writing to
 * localStorage and dispatching the storage event by hand. The second test covers the stored list
 * of accounts on which that decision rests. Both clear the storage at their end, because it
 * outlives the TestBed.
 */
import { TestBed } from "@angular/core/testing";
import { provideRouter, Router } from "@angular/router";
import { expect, it, vi } from "vitest";
import { AppState } from "../app-state.ts";
import { Losses } from "../losses.ts";
import { isLeftElsewhere, takeTab } from "../tab-owner.ts";
import { SignedOutElsewhere } from "./signed-out-elsewhere.ts";

const user = { id: 1, firstName: "Ana", lastName: "", email: "", isEmailVerify: true, isMobileVerify: false };

/** As a window hears of it where this account has signed out in another one. */
function signOutElsewhere(id: number) {
  localStorage.removeItem("jwt");
  localStorage.setItem("accountsLeft", `${String(id)},3`); // somebody else has signed in and out since
  // Browsers fire `storage` only in the other windows of an origin, so the event for this one has
  // to be dispatched here.
  dispatchEvent(new StorageEvent("storage", { key: "accountsLeft" }));
}

// After the name come the open page, the unsaved work, the account that left, and the addresses
// expected right after the event and after one more navigation. In the second row /room/7 holds
// the sign-out back, and the later move to /settings ends at /login.
it.each([
  ["at once", "/outbox", null, user.id, "/login", "/login"],
  ["after an event", "/room/7", null, user.id, "/room/7", "/login"],
  ["after unsaved work", "/dashboard", "A form", user.id, "/dashboard", "/login"],
  ["never, for another account", "/outbox", null, 2, "/outbox", "/settings"],
])("signs out with the account's other windows: %s", async (_, page, unsaved, whoLeft, then, later) => {
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: "**", children: [] }])] });
  const [router, state] = [TestBed.inject(Router), TestBed.inject(AppState)];
  state.signedIn("a token", user);
  sessionStorage.setItem("half-filled", "{}");
  const forget = TestBed.inject(Losses).add({ text: () => unsaved, asks: ["leave"] });
  await router.navigateByUrl(page);
  // Its constructor starts the listening, so the navigation before it has already ended and can't
  // set off a sign-out.
  TestBed.inject(SignedOutElsewhere);

  signOutElsewhere(whoLeft);
  await vi.waitFor(() => expect(router.url).toBe(then));
  expect(state.CurrentUser === null).toBe(then === "/login");
  // Takes the unsaved work back, which would otherwise hold up the sign-out after the next
  // navigation as well.
  forget();
  if (then !== "/login") await router.navigateByUrl("/settings");
  await vi.waitFor(() => expect(router.url).toBe(later));
  expect(sessionStorage.getItem("half-filled")).toBe(later === "/login" ? null : "{}");
  state.leaveAccount();
  localStorage.clear();
});

it("knows everybody who has signed out on this computer, until they are back", () => {
  const state = TestBed.inject(AppState);
  for (const id of [1, 2]) {
    state.signedIn("a token", { ...user, id });
    state.leaveAccount();
  }
  const isLeft = (id: number) => {
    takeTab(id);
    return isLeftElsewhere();
  };
  expect([1, 2, 3].map(isLeft)).toEqual([true, true, false]);
  expect(state.wasSignedOut(2), "against their will").toBe(false);
  state.signedIn("a token", user);
  // Signing in as 1 takes only that id off the list, and 2 stays on it.
  expect([1, 2].map(isLeft)).toEqual([false, true]);
  sessionStorage.clear();
  localStorage.clear();
});
