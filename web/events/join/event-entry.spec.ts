/*
 * Tests the way from an entry to the room, with the router and the remotes replaced by small stubs
 * and the real AppState holding the user. The cases call the steps of the base class directly and
 * then look at the traces they leave: calls of navigate, the notice and the flags on the entry,
 * and sessionStorage. Storage, recorded calls and the test module are set up anew before each
 * case, so users and codes don't leak from one to the next.
 */
import { createEnvironmentInjector, EnvironmentInjector, runInInjectionContext, Service } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { Router } from "@angular/router";
import { beforeEach, expect, it, vi } from "vitest";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { AppState } from "../../core/app-state.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { UserRemote } from "../../core/rest/user-remote.ts";
import { EventEntry } from "./event-entry.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";

/**
 * The base class is abstract; this makes it something that TestBed can create.
 */
@Service()
class Entry extends EventEntry {
  /**
   * Does nothing, as the tests only count its calls.
   */
  handleRoomJoinError() {}
}

const paid: EventRecord = { eventNumber: "77", userId: 1, ticketPrice: "10", layout: "square" };
const navigate = vi.fn(() => Promise.resolve(true));
const verifyAccessCode = vi.fn((_: string, code: string) => Promise.resolve({ valid: code === "good" }));

/**
 * Refuses everybody, so verifyAndJoin always ends in its error branch here.
 */
const roomJoinVerify = () => Promise.reject(new RoomError("You are not authorized for this event", "NOT_INVITED"));
const loadUser = vi.fn(() => Promise.resolve());

beforeEach(() => {
  sessionStorage.clear();
  vi.clearAllMocks();
  TestBed.configureTestingModule({
    providers: [
      { provide: Router, useValue: { navigate } },
      { provide: EventRemote, useValue: { handleException: () => undefined, roomJoinVerify } },
      { provide: UserRemote, useValue: { loadUser } },
      { provide: WebinarRemote, useValue: { verifyAccessCode } },
    ],
  });
});

const guest = { id: 2, email: "n@example.com" };
it("lets somebody mend the code of a link that was cut off", () => {
  const entry = Object.assign(TestBed.inject(Entry), { eventLink: "77?accessCode=goo" });
  entry.parseEventUrl();
  // Stands for the user typing over the code that the link brought.
  entry.accessCode = "good";
  // The link is the same as at the last reading, so its "goo" must not replace the typed "good".
  // Only the new link below brings its own code.
  entry.parseEventUrl();
  expect(entry.accessCode).toBe("good");
  entry.eventLink = "78?accessCode=other";
  entry.parseEventUrl();
  expect(entry.accessCode).toBe("other");
});

it.each([
  ["a free event, for anyone", { ...paid, ticketPrice: "0" }, null, "", "room"],
  ["its host", paid, { ...guest, id: 1 }, "", "room"],
  ["an invited presenter", { ...paid, presenterInviteList: "N@Example.com" }, guest, "", "room"],
  [
    "an address inside an invited one",
    { ...paid, presenterInviteList: "ann@example.com" },
    guest,
    "",
    "This is a paid",
  ],
  ["a visitor without a code", paid, null, "", "This is a paid"],
  ["a visitor with a code", paid, null, "good", "room"],
  ["a visitor with a wrong code", paid, null, "bad", "Invalid or Expired"],
])("a paid event and %s", async (_, event, user, accessCode, outcome) => {
  const names = { firstName: "N", lastName: "", isEmailVerify: true, isMobileVerify: false };
  TestBed.inject(AppState).CurrentUser = user && { ...user, ...names };
  const entry = Object.assign(TestBed.inject(Entry), { eventId: "77", eventPass: "milk", accessCode });
  await entry.checkPaidStatusAndJoin(event);
  if (outcome === "room") {
    const queryParams = { pwd: "milk", ...(accessCode && { accessCode }) };
    expect(navigate).toHaveBeenCalledExactlyOnceWith(["/room", "77"], { queryParams });
  } else {
    expect(navigate).not.toHaveBeenCalled();
    expect(entry.askForAccessCode).toBe(true);
    expect(entry.error).toContain(outcome);
  }
  // Only the host's way in stores the event number: their id equals the event's userId, 1. A
  // visitor has no id, so nothing is stored.
  expect(sessionStorage.getItem("lseid")).toBe(user?.id === event.userId ? "77" : null);
});

it("tells nobody that they aren't invited who was signed out on another device", async () => {
  const [state, entry] = [TestBed.inject(AppState), TestBed.inject(Entry)];
  const tell = vi.spyOn(entry, "handleRoomJoinError");
  state.CurrentUser = { ...guest, firstName: "N", lastName: "", isEmailVerify: true, isMobileVerify: false };
  // In brackets because the method is protected. The user is still there after loadUser, so the
  // refusal is told.
  await entry["verifyAndJoin"]();
  expect(tell).toHaveBeenCalledOnce();
  // Now reloading the user shows that the session has ended: AppState loses its user, and the call
  // fails too.
  loadUser.mockImplementation(() => {
    state.signout();
    return Promise.reject(new Error("Sign in first"));
  });
  await entry["verifyAndJoin"]();
  // Still the one call from before, so the second refusal stayed silent.
  expect(tell).toHaveBeenCalledOnce();
});

it("takes nobody into an event who has left its page before the answer", async () => {
  // An injector of its own gives the entry a DestroyRef that can end while the test goes on, as a
  // page's does.
  const page = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  const entry = runInInjectionContext(page, () => new Entry());
  page.destroy();
  // A free event goes straight to navigateToRoom, so only the check for a destroyed page can keep
  // the router from being called.
  await entry.checkPaidStatusAndJoin({ ...paid, ticketPrice: "0" });
  expect(navigate).not.toHaveBeenCalled();
});
