/*
 * These tests drive RoomVisit with the entrance's "enter" mocked, so that the test alone decides
 * how an attempt to enter ends. What the page shows then follows from fields set on the room and
 * from the component's own count of attempts. The mock must be in place before the component first
 * renders, as ngOnInit already enters.
 */
import { HttpErrorResponse } from "@angular/common/http";
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { RoomError } from "../../core/rest/remote.ts";
import { roomWith } from "../room-fixture.ts";
import { RoomEntrance } from "./room-entrance.ts";
import { RoomVisit } from "./room-visit.ts";
import { ScreenAwake } from "./screen-awake.ts";

it("says that a network may block events, until it lets one through", async () => {
  const { room } = roomWith();
  vi.spyOn(TestBed.inject(RoomEntrance), "enter").mockResolvedValue();
  const visit = TestBed.createComponent(RoomVisit);
  visit.componentRef.setInput("roomId", "100");
  room.status = "connecting";
  // Both fields are needed: a missing line only counts as blocked while the status is
  // "connecting", and this overrides whatever screen the room would show.
  room.isLineMissing = true;
  await visit.whenStable();
  expect((visit.nativeElement as HTMLElement).textContent).toContain("This network may block events");
  room.isWelcomeScreenVisible = true;
  room.isLineMissing = false;
  expect(visit.componentInstance.screen).toBe("deviceCheck");
});

it("keeps whom nobody answers at the event's address, and lets them try again", async () => {
  const { room } = roomWith();
  room.status = "new";
  const enter = vi.spyOn(TestBed.inject(RoomEntrance), "enter").mockResolvedValue();
  // Used up by the attempt in ngOnInit. The press on the button then gets the resolved default,
  // which makes two calls.
  enter.mockRejectedValueOnce(new HttpErrorResponse({ status: 0 }));
  const visit = TestBed.createComponent(RoomVisit);
  visit.componentRef.setInput("roomId", "100");
  const page = visit.nativeElement as HTMLElement;
  await visit.whenStable();
  expect(page.textContent).toContain("Vimo can't be reached");
  page.querySelector("button")?.click();
  await visit.whenStable();
  expect(page.textContent).toContain("Opening the event…");
  expect(enter).toHaveBeenCalledTimes(2);

  const [first, second] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  // Both attempts stay open until the test settles them, so that the older one can fail after the
  // newer one has begun.
  enter.mockReturnValueOnce(first.promise).mockReturnValueOnce(second.promise);
  const ways = [visit.componentInstance.enter(), visit.componentInstance.enter()];
  // The slice skips the two attempts from above. The third call compares its number 3 with the
  // counter, now 4, and is given up; the fourth still matches.
  expect(enter.mock.calls.slice(2).map(([, isGivenUp]) => isGivenUp())).toEqual([true, false]);
  first.reject(new RoomError("The connection was lost", "LOST"));
  second.resolve();
  await Promise.all(ways);
  expect(visit.componentInstance.isUnreachable, "the second press has closed the first connection").toBe(false);
});

it("keeps the screen on while the event may begin or go on soon", async () => {
  const { room } = roomWith();
  vi.spyOn(TestBed.inject(RoomEntrance), "enter").mockResolvedValue();
  const look = vi.spyOn(TestBed.inject(ScreenAwake), "look");
  const visit = TestBed.createComponent(RoomVisit);
  visit.componentRef.setInput("roomId", "100");
  room.isEventNotLiveVisible = true;
  const minute = 60_000;
  // Calls ngDoCheck directly and reads what it last passed to ScreenAwake. The event lasts 60
  // minutes from its start.
  const isOn = (startsIn: number, mayGoOn = true) => {
    const startTime = Date.now() + startsIn * minute;
    room.ME_event = { layout: "square", startTime, endTime: startTime + 60 * minute };
    room.mayGoOn = mayGoOn;
    visit.componentInstance.ngDoCheck();
    return look.mock.lastCall?.[0];
  };
  // The screen stays on from 30 minutes before the start until the end. A start in 720 minutes is
  // too far off, 20 lies within the half hour, -20 leaves 40 minutes to go, and -80 ended 20
  // minutes ago.
  expect([12 * 60, 20, -20, -80].map((startsIn) => isOn(startsIn))).toEqual([false, true, true, false]);
  expect(isOn(-20, false), "its host has ended it").toBe(false);
});
