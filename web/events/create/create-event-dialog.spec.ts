/*
 * Tests the event form from its opening to what it sends to the platform. The open helper builds
 * the component with a fake EventRemote, toast and dialog reference, under a fixed clock and for a
 * user in India. The tests then type into fields, submit and check the recorded calls, so they
 * cover the whole way from typed text to request. The fakes are shared by all tests: their calls
 * are cleared before each one, and one-time answers must be queued before the step that uses them.
 */
import { HttpErrorResponse } from "@angular/common/http";
import { type ComponentFixture, TestBed } from "@angular/core/testing";
import { MAT_DIALOG_DATA, MatDialogRef } from "@angular/material/dialog";
import { provideRouter, Router } from "@angular/router";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { noBanner } from "../../../protocol/rest/event-calls.ts";
import { AppState } from "../../core/app-state.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { CreateEventDialogComponent } from "./create-event-dialog.ts";
import type { EventDialogData } from "./event-dialog-data.ts";
import { EmailInvValidationService } from "./email-inv-validation-service.ts";
import { EventForm } from "./event-form.ts";
import { hour, minute } from "./event-times.ts";

/**
 * Months count from 0, so 11 is December. The late hour makes an event of two hours end on the
 * next day.
 */
const now = Date.UTC(2026, 11, 27, 17, 40); // it is 23:10 in India

/**
 * An event that is running: it began an hour ago and ends in an hour. Its flags are 1 instead of
 * true, its line break is a tag and its address lists end with a comma, so loading has to cope
 * with all of these.
 */
const stored: EventRecord = {
  eventId: 7,
  eventNumber: "stored7",
  eventPass: "secret",
  enablePassword: 1,
  eventName: "Weekly sync",
  invitationMessage: "One<br/>two",
  layout: "hexagon",
  isScheduleMode: 1,
  startTime: now - hour,
  endTime: now + hour,
  toInviteEmaillist: "ann@x.io,",
  bccInviteEmaillist: "bob@x.io,eve@x.io,",
  visibleLobby: 1,
  muteAll: 1,
};

/**
 * By default each call succeeds, and "taken" is the one ID in use. Tests override single answers
 * with the Once variants.
 */
const eventRemote = {
  generateEventDetails: vi.fn(() => Promise.resolve({ eventNumber: "fresh1", eventPass: "pass1" })),
  verifyCustomEventId: vi.fn((id: string) => Promise.resolve(id === "taken")),
  getEventByEventNumber: vi.fn((_: string) => Promise.resolve(stored)),
  getMyEventsById: vi.fn(() => Promise.resolve(stored)),
  getImagePathByEventId: vi.fn(() => Promise.resolve(noBanner)),
  createMyEvent: vi.fn((event: EventRecord) => Promise.resolve({ ...event, eventId: 8 })),
  updateMyEventById: vi.fn((event: EventRecord) => Promise.resolve({ event })),
  uploadImg: vi.fn((_: FormData) => Promise.resolve({})),
  updateImg: vi.fn((_: FormData) => Promise.resolve({})),
  handleException: vi.fn(),
  dialogClosed: vi.fn(),
};
const toast = vi.fn();
const dialogRef = { close: vi.fn(), disableClose: false };
let fixture: ComponentFixture<CreateEventDialogComponent>;

async function open(kind: EventKind, data: Omit<EventDialogData, "kind"> = {}) {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: EventRemote, useValue: eventRemote },
      { provide: ToastService, useValue: { toast } },
      { provide: MatDialogRef, useValue: dialogRef },
      { provide: MAT_DIALOG_DATA, useValue: { ...data, kind } },
    ],
  });
  // Set before the component is created, so that the form is filled in this zone and with these
  // formats from the start.
  const appState = TestBed.inject(AppState);
  appState.CurrentUser = {
    id: 1,
    firstName: "Maya",
    lastName: "",
    email: "",
    isEmailVerify: true,
    isMobileVerify: false,
  };
  appState.setUserPreference({ timeZone: "Asia/Calcutta", timeFormat: "24 hour", dateFormat: "yyyy/mm/dd" });
  fixture = TestBed.createComponent(CreateEventDialogComponent);
  await fixture.whenStable();
}

/**
 * Looked up through the component's injector, which also finds services that the component
 * provides for itself.
 */
const form = () => fixture.debugElement.injector.get(EventForm).controls;
/**
 * Finds an input by the exact text of its label, and throws if there is none, so that a renamed
 * label fails with a clear message.
 */
const field = (label: string) => {
  const input = [...(fixture.nativeElement as HTMLElement).querySelectorAll("mat-form-field")]
    .find((element) => element.querySelector("mat-label")?.textContent === label)
    ?.querySelector("input");
  if (!input) throw new Error(`No field ${label}`);
  return input;
};
const type = (label: string, text: string) => {
  const input = field(label);
  input.value = text;
  // Sends what a browser sends when someone types and leaves the field, so handlers for any of the
  // three run.
  for (const event of ["input", "change", "blur"]) input.dispatchEvent(new Event(event));
};
/**
 * Calls the component directly, so that a test can await the whole submission.
 */
const submit = () => fixture.componentInstance.submit();
const text = () => (fixture.nativeElement as HTMLElement).textContent;

beforeEach(() => {
  vi.clearAllMocks();
  // Only Date is faked. Timers stay real, so waiting for the fixture to become stable still works.
  vi.useFakeTimers({ now, toFake: ["Date"] });
  // Vitest runs the returned function after each test.
  return () => vi.useRealTimers();
});

describe("a new event", () => {
  it("lasts two hours from now in the host's zone, over midnight", async () => {
    await open(EventKind.Schedule);
    expect(["Start Date", "Start Time", "End Date", "End Time"].map((label) => field(label).value)).toEqual([
      "2026/12/27",
      "23:10",
      "2026/12/28",
      "01:10",
    ]);
    // Runs of spaces shrink to one, the ends are trimmed, and the line break is sent as a tag, as
    // the expectation below shows.
    form().invitation_message.setValue(" Bring   goals\nand cake ");
    await submit();
    const [event] = eventRemote.createMyEvent.mock.lastCall ?? [];
    expect(event).toMatchObject({
      eventName: "Maya's Vimo Meeting",
      startTime: now,
      endTime: now + 2 * hour,
      eventNumber: "fresh1",
      eventPass: "pass1",
      invitationMessage: "Bring goals<br/>and cake",
      isScheduleMode: true,
    });
    expect(dialogRef.close).toHaveBeenCalledWith("close");
    expect(eventRemote.dialogClosed).toHaveBeenCalledOnce();
  });

  it("starts on the day picked in the calendar, unless that has passed", async () => {
    await open(EventKind.Schedule, { todayDate: new Date(2026, 11, 30) });
    expect(field("Start Date").value).toBe("2026/12/30");
    // A TestBed that has created something can't be configured again, so it is reset before the
    // second opening.
    TestBed.resetTestingModule();
    // The day before the fixed clock's day in India, so the form falls back to today.
    await open(EventKind.Schedule, { todayDate: new Date(2026, 11, 26) });
    expect(field("Start Date").value).toBe("2026/12/27");
  });

  it("keeps its length while only its start is moved", async () => {
    await open(EventKind.Schedule);
    const times = () =>
      ["Start Date", "Start Time", "End Date", "End Time"].map((label) => field(label).value).join(" ");
    const change = async (label: string, text: string) => {
      type(label, text);
      fixture.detectChanges();
      await fixture.whenStable();
    };
    await change("Start Date", "2026/12/30");
    // The start moved by three days, and the end moved with it from the 28th to the 31st.
    expect(times()).toBe("2026/12/30 23:10 2026/12/31 01:10");
    await change("Start Time", "9:00");
    // Two hours after 09:00 is on the same day again, so the end date goes back to the 30th.
    expect(times()).toBe("2026/12/30 09:00 2026/12/30 11:00");
    await change("End Time", "10:30");
    // Once the end was typed by hand, it no longer follows. The start now lies 15 minutes after
    // it, which shows as an error instead of being corrected.
    await change("Start Time", "10:45");
    expect(times()).toBe("2026/12/30 10:45 2026/12/30 10:30");
    expect(text()).toContain("End after 10:45");
  });

  it("starts now, however long its form stood open", async () => {
    await open(EventKind.Schedule);
    // The form opened at 23:10 and is submitted at 23:20, so the event runs from 23:20 to 01:20.
    vi.setSystemTime(now + 10 * minute);
    await submit();
    const startTime = now + 10 * minute;
    expect(eventRemote.createMyEvent.mock.lastCall?.[0]).toMatchObject({ startTime, endTime: startTime + 2 * hour });
  });

  it("waits for its id, and keeps what the host typed meanwhile", async () => {
    // The request made while opening fails, so submit has to ask again. The second answer brings
    // the ID, but its "pass1" must not replace the typed passcode.
    eventRemote.generateEventDetails.mockRejectedValueOnce(new Error("Too slow"));
    await open(EventKind.Schedule);
    type("Passcode", "mine");
    await submit();
    expect(eventRemote.createMyEvent.mock.lastCall?.[0]).toMatchObject({ eventNumber: "fresh1", eventPass: "mine" });
  });

  // Each row is a label, the text typed there and the message expected. "a-b" breaks the rule on
  // characters, whereas "taken" is well formed and refused by the fake platform.
  it.each([
    ["Event name", "  ", "Please enter event name."],
    ["Event ID", "a-b", "Please do not include special character in event id."],
    ["Event ID", "taken", "This event id is already in use. Please try another."],
    ["Passcode", "", "Please enter passcode."],
    ["Start Time", "half past nine", "Enter a time such as 14:30"],
  ])("is not stored with %s %j", async (label, value, message) => {
    await open(EventKind.Schedule);
    type(label, value);
    await submit();
    fixture.detectChanges();
    expect(text()).toContain(message);
    expect(eventRemote.createMyEvent).not.toHaveBeenCalled();
    // The loader must be off again, or the host could not correct the field and submit once more.
    expect(fixture.componentInstance.draft.loader).toBe(false);
  });

  it("is stored once, however often submit is pressed and whatever becomes of its banner", async () => {
    // The upload comes after the event is stored, so its failure must not keep the dialog open; a
    // toast tells of it.
    eventRemote.uploadImg.mockRejectedValueOnce(new Error("Too slow"));
    await open(EventKind.Schedule);
    // The second call starts before the first has finished, and must not create another event.
    await Promise.all([submit(), submit()]);
    expect(eventRemote.createMyEvent).toHaveBeenCalledOnce();
    expect(dialogRef.close).toHaveBeenCalledWith("close");
    expect(toast.mock.lastCall?.[0]).toContain("without its picture");
  });

  it("can be tried again when the platform does not answer", async () => {
    eventRemote.createMyEvent.mockRejectedValueOnce(new Error(""));
    await open(EventKind.Schedule);
    await submit();
    // The dialog stays open with its form, so the second submit needs no new input.
    expect(dialogRef.close).not.toHaveBeenCalled();
    expect(toast.mock.lastCall?.[0]).toBe("The event could not be saved. Try again.");
    await submit();
    expect(dialogRef.close).toHaveBeenCalledWith("close");
  });

  it("whose answer was lost is there once: the next press changes it", async () => {
    let made = stored;
    // Plays a platform that stores the event while its answer gets lost. Status 0 is what
    // HttpClient reports when no response arrived.
    eventRemote.createMyEvent.mockImplementationOnce((event) => {
      made = { ...event, eventId: 8 };
      return Promise.reject(new HttpErrorResponse({ status: 0 }));
    });
    // The ID is free at the first press and in use at the second, because the event itself now has
    // it.
    eventRemote.verifyCustomEventId.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
    // Reads the variable when called, and so returns the event that the failed creation left
    // there.
    const found = () => Promise.resolve(made);
    eventRemote.getEventByEventNumber.mockImplementationOnce(found);
    eventRemote.getMyEventsById.mockImplementationOnce(found);
    await open(EventKind.Schedule);
    await submit();
    expect(dialogRef.close).not.toHaveBeenCalled();
    // Time passes between the presses, to show that the start of the first attempt is kept and not
    // moved to the present.
    vi.setSystemTime(now + 2 * minute);
    type("Event name", "Tea");
    await submit();
    expect(eventRemote.createMyEvent).toHaveBeenCalledOnce();
    expect(eventRemote.updateMyEventById.mock.lastCall?.[0]).toMatchObject({
      eventId: 8,
      eventName: "Tea",
      startTime: now, // otherwise invited people would be told of another time
    });
    expect(dialogRef.close).toHaveBeenCalledWith("close");
  });

  it("of the rapid kind starts when it is made, and is entered", async () => {
    await open(EventKind.Rapid);
    // Stubbed because the router has no routes here; the call itself is what gets checked.
    const navigate = vi.spyOn(TestBed.inject(Router), "navigate").mockResolvedValue(true);
    vi.setSystemTime(now + 10 * minute);
    await submit();
    expect(eventRemote.createMyEvent.mock.lastCall?.[0]).toMatchObject({
      startTime: now + 10 * minute,
      isRapidEvent: true,
    });
    // The room's number must be in the session storage as well as in the address.
    expect(sessionStorage.getItem("lseid")).toBe("fresh1");
    expect(navigate).toHaveBeenCalledWith(["/room/fresh1"], { queryParams: { pwd: "pass1" } });
  });

  // Three submissions: without a link type, with a link that doesn't fit the type, and with one
  // that does. Only the last may reach the platform.
  it("of a watch party needs a link of its type", async () => {
    await open(EventKind.WatchParty);
    await submit();
    fixture.detectChanges();
    expect(text()).toContain("Choose a link type.");
    form().linkType.setValue("HLS");
    form().partyLink.setValue("https://example.com/live.mp4");
    await submit();
    expect(eventRemote.createMyEvent).not.toHaveBeenCalled();
    form().partyLink.setValue("https://example.com/live.m3u8");
    await submit();
    expect(eventRemote.createMyEvent.mock.lastCall?.[0]).toMatchObject({
      vodLink: "https://example.com/live.m3u8",
      isWatchPartyMode: true,
    });
  });
});

describe("a stored event", () => {
  it("of a match is one again after a wrong link stood in its field", async () => {
    const match: EventRecord = {
      ...stored,
      isWatchPartyMode: 1,
      linkType: "cricket",
      partyLink: "https://example.com/a.m3u8",
    };
    // Queued before open, because the form fetches the stored event while it opens.
    eventRemote.getMyEventsById.mockResolvedValueOnce(match);
    await open(EventKind.WatchParty, { eventid: 7 });
    fixture.detectChanges();
    // The links are typed one after another into the same field, so each result depends on the one
    // before. A YouTube link switches the type, an unrecognised link leaves it, and a stream link
    // brings back the stored "cricket" instead of a plain stream type.
    const kinds = ["https://youtu.be/dQw4w9WgXcQ", "https://example.com/b", "https://example.com/b.m3u8"].map(
      (link) => {
        type("Watch party link", link);
        return form().linkType.value;
      },
    );
    expect(kinds).toEqual(["youtube", "youtube", "cricket"]);
  });

  it("that runs is changed in place, and keeps what another window may have changed", async () => {
    await open(EventKind.Schedule, { eventid: 7 });
    // The stored start, an hour before 23:10, shown in the user's zone.
    expect(field("Start Time").value).toBe("22:10");
    expect(form().invitation_message.value).toBe("One\ntwo");
    type("Event name", "Daily sync");
    await submit();
    // Compared with toEqual, so one more field in the request would fail: an update carries the ID
    // and what was changed, nothing else.
    expect(eventRemote.updateMyEventById.mock.lastCall?.[0]).toEqual({ eventId: 7, eventName: "Daily sync" });
    // The event kept its own ID, so there is nothing to look up.
    expect(eventRemote.verifyCustomEventId).not.toHaveBeenCalled();
    type("End Time", "23:50");
    TestBed.inject(EmailInvValidationService).toEmailEnter("zoe@x.io");
    await submit();
    // A new end time is sent together with the unchanged start. The full invitation list joins the
    // open addresses, with the added one, and the hidden ones after them.
    expect(eventRemote.updateMyEventById.mock.lastCall?.[0]).toMatchObject({
      startTime: now - hour,
      inviteEmaillist: "ann@x.io,zoe@x.io,bob@x.io,eve@x.io,",
      bccInviteEmaillist: "bob@x.io,eve@x.io,",
    });
  });

  it("of a studio has nobody on its stage any more whom its host takes off the list", async () => {
    const studio = { ...stored, isStudioMode: 1, actorEmaillist: "ann@x.io,", broadcasterEmailId: "bob@x.io" } as const;
    eventRemote.getMyEventsById.mockResolvedValueOnce(studio);
    await open(EventKind.Studio, { eventid: 7 });
    // Takes the one actor off the list. The emptied list is sent as null, since a field left out
    // would count as unchanged.
    TestBed.inject(EmailInvValidationService).actorRemoveChip(0);
    await submit();
    expect(eventRemote.updateMyEventById.mock.lastCall?.[0]).toMatchObject({ eventId: 7, actorEmaillist: null });
  });

  it("that runs cannot end before now", async () => {
    await open(EventKind.Schedule, { eventid: 7 });
    // The stored end is at 00:10 on the 28th, so the date has to change too. 23:09 is after the
    // start but one minute before now, so only the rule about the past can refuse it.
    type("End Date", "2026/12/27");
    type("End Time", "23:09");
    await submit();
    expect(toast.mock.lastCall?.[0]).toBe("A running event can't end in the past.");
    expect(eventRemote.updateMyEventById).not.toHaveBeenCalled();
  });

  // The new event takes its name and guests from the stored one, but gets a fresh ID and, instead
  // of the stored times, two hours from now.
  it("is rescheduled as a new one, from now on, under a fresh id", async () => {
    await open(EventKind.Schedule, { eventid: 7, type: "reSchedule" });
    await submit();
    expect(eventRemote.createMyEvent.mock.lastCall?.[0]).toMatchObject({
      eventId: 7, // whose questions and polls come along
      eventNumber: "fresh1",
      eventName: "Weekly sync",
      startTime: now,
      endTime: now + 2 * hour,
      toInviteEmaillist: "ann@x.io,",
    });
  });

  it("that cannot be fetched says why, and offers nothing to save", async () => {
    // The message of a RoomError is shown to the host as it stands.
    eventRemote.getMyEventsById.mockRejectedValueOnce(new RoomError("This event was deleted"));
    await open(EventKind.Schedule, { eventid: 7 });
    fixture.detectChanges();
    expect(text()).toContain("This event was deleted");
    // Without a submit button, a form that was never filled can't overwrite the stored event.
    expect((fixture.nativeElement as HTMLElement).querySelector("[type=submit]")).toBeNull();
  });
});
