/*
 * Checks how a room client enters, waits at the door, returns after a lost line or a sleep, and
 * closes. Requests are scripted: socket.answers holds what each one gets, where an error makes it
 * fail, socket.asked lists what was sent, and tell delivers an event from the server. newLine()
 * plays the connection itself. As init() waits for its "connect", tests start init(), call
 * line.stands(), and only then await the entry.
 */
import { TestBed } from "@angular/core/testing";
import type { Socket } from "socket.io-client";
import { afterEach, describe, expect, it, vi } from "vitest";
import type { EventRecord } from "../../protocol/event-record.ts";
import { ChatService } from "../chat/chat-service.ts";
import { RoomError } from "../core/rest/remote.ts";
import { Camera } from "./client/camera.ts";
import { MediaConnection } from "./client/media-connection.ts";
import { Microphone } from "./client/microphone.ts";
import { RoomClient } from "./room-client.ts";
import { refusal, roomWith } from "./room-fixture.ts";

/**
 * It has no userId, so nobody counts as its owner, and isNewEvent alone decides who may start it.
 */
const event: EventRecord = { layout: "square", eventNumber: "100", eventPass: "new", enablePassword: 1 };

it("enters and invites with the passcode that holds now, and with none that is switched off", async () => {
  const { room, socket, tell } = roomWith();
  // Opening fails at once, but init() has set the passcode and the invite link by then, so both
  // can be read without a connection.
  const open = vi.spyOn(socket, "open").mockImplementation(() => {
    throw refusal;
  });
  await expect(room.init({ event, displayName: "Me", isNewEvent: true })).rejects.toBe(refusal);
  expect(open.mock.lastCall?.[1]).toMatchObject({ passcode: "new" });
  expect(room.ME_inviteLink).toMatch(/\?pwd=new$/);
  // Only the switch changes. The link is written anew on eventChanged and then ends in the event
  // number 100, without a query.
  tell("eventChanged", { enablePassword: 0 });
  expect([room.ME_passcode, room.ME_inviteLink]).toEqual(["", expect.stringMatching(/100$/)]);
});

it("stays in an event that didn't end for everyone", async () => {
  const { room, socket } = roomWith("Ana");
  // endMeeting() waits for this answer before it closes anything, so a refusal has to leave the
  // status alone.
  socket.answers.endMeeting = refusal;
  await expect(room.endMeeting()).rejects.toBe(refusal);
  expect(room.status).toBe("connected");
});

/** A connection that the test breaks and restores. */
function newLine() {
  const heard: [name: string, hear: (reason?: string) => void][] = [];
  const on = (...one: (typeof heard)[number]) => heard.push(one);
  // Sets `connected` before anybody hears of it, because the room client reads it within its
  // handlers to choose between joining and waiting.
  const tell = (isConnected: boolean, name: string, reason?: string) => {
    line.connected = isConnected;
    for (const [other, hear] of heard) if (other === name) hear(reason);
  };
  // A line that is down tells nothing twice. The reason isn't "io server disconnect", after which
  // the room client would call connect() itself, so the test decides when the line is back.
  const breaks = () => line.connected && tell(false, "disconnect", "transport close");
  // Here `once` keeps its handler like `on`. That does no harm, as the handler only resolves a
  // promise, which ignores a second call.
  const line = {
    connected: false,
    on,
    once: on,
    // Empties the array in place, as `on` and `tell` hold the same one.
    removeAllListeners: () => {
      heard.length = 0;
      return line;
    },
    disconnect: () => breaks(),
    connect: () => {
      line.stands();
    },
    io: { engine: { close: breaks } },
    breaks,
    stands: () => tell(true, "connect"),
  };
  return line;
}

it("tells after ten seconds that nobody answers, and goes on as soon as somebody does", async () => {
  const { room, socket } = roomWith();
  const line = newLine();
  vi.spyOn(socket, "open").mockImplementation(() => (socket.socket = line as never as Socket));
  // Has to come before init(), which sets the timer for the ten seconds.
  vi.useFakeTimers();
  const entered = room.init({ event, displayName: "Me", isNewEvent: true });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(room.isLineMissing).toBe(true);
  line.stands();
  await entered;
  expect([room.isLineMissing, room.isWelcomeScreenVisible]).toEqual([false, true]);
  room.close();
  vi.useRealTimers();
});

it("tells who waits for the host of another hour, and that nobody will come", async () => {
  const { room, socket } = roomWith();
  const line = newLine();
  vi.spyOn(socket, "open").mockImplementation(() => (socket.socket = line as never as Socket));
  vi.useFakeTimers();
  // Replaces the answer for the next time the door is asked, which happens every 3000 ms while
  // somebody waits for the host.
  const answer = (message: string, code: string, details?: object) =>
    (socket.answers.getRoomStatus = new RoomError(message, code, details));
  answer("NOT_LIVE", "NOT_LIVE", { startTime: 10, endTime: 30 });
  // The event is copied, as new times from a refusal are written into the object that init() got.
  // With isNewEvent false, NOT_LIVE means waiting instead of entering.
  const entered = room.init({ event: { ...event }, displayName: "Me", isNewEvent: false });
  line.stands();
  await entered;
  answer("NOT_LIVE", "NOT_LIVE", { startTime: 20, endTime: 30 });
  await vi.advanceTimersByTimeAsync(3000);
  expect([room.isEventNotLiveVisible, room.ME_event?.startTime]).toEqual([true, 20]);
  // The message is shown as it is only because the waiting screen is already up. On a first look,
  // the same refusal would reject init().
  answer("This event was deleted.", "NO_EVENT");
  await vi.advanceTimersByTimeAsync(3000);
  expect([room.status, room.closeMessage]).toEqual(["closed", "This event was deleted."]);

  answer("NOT_LIVE", "NOT_LIVE");
  const again = room.init({ event: { ...event }, displayName: "Me", isNewEvent: false });
  line.stands();
  await again;
  answer("You have left the event.", "LEFT");
  // The synchronous advance sends the question but leaves its answer pending, so close() comes
  // between the two. If the refusal still led back to waiting, the status would become "connected"
  // again.
  vi.advanceTimersByTime(3000);
  room.close();
  await vi.advanceTimersByTimeAsync(3000);
  expect(room.status, "who goes while the room is asked is gone").toBe("closed");
  vi.useRealTimers();
});

// Both waits exceed the 180,000 ms that count as a sleep. Advancing 240,000 ms also runs the look
// each second, so no gap is longer than 1000 ms. Setting the time moves the clock by eight hours
// and runs no timer, which is what a sleeping laptop does.
it.each([
  ["joins as soon as there is a line, however long that takes", () => vi.advanceTimersByTimeAsync(240_000), true],
  [
    "joins nobody who pressed Join without a line, and slept",
    () => vi.setSystemTime(Date.now() + 8 * 3_600_000),
    false,
  ],
])("%s", async (_what, happens, joins) => {
  vi.useFakeTimers();
  const { room, socket } = roomWith();
  const line = newLine();
  vi.spyOn(socket, "open").mockImplementation(() => (socket.socket = line as never as Socket));
  const entered = room.init({ event, displayName: "Me", isNewEvent: true });
  line.stands();
  await entered;
  line.breaks();
  // Without a line this only notes the press and resolves, so nothing is registered yet.
  await room.joinOrStartEvent();
  expect(room.awaitsLine).toBe(true);
  await happens();
  line.stands();
  // Read without waiting: on "connect" the press is judged first, and a join that is still wanted
  // registers within the same call.
  expect(socket.asked.some(([name]) => name === "REGISTER_PEER")).toBe(joins);
  expect(room.awaitsLine).toBe(false);
  room.close();
  vi.useRealTimers();
});

it("asks who slept on the way in whether they still mean it", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  const { room, socket } = roomWith();
  const line = newLine();
  vi.spyOn(socket, "open").mockImplementation(() => (socket.socket = line as never as Socket));
  // Holds the join at loading, so that the sleep and the lost line fall into the middle of it.
  const loading = Promise.withResolvers<undefined>();
  vi.spyOn(TestBed.inject(MediaConnection), "load").mockReturnValueOnce(loading.promise);
  socket.answers.REGISTER_PEER = { serverTime: 0 };
  const entered = room.init({ event, displayName: "Me", isNewEvent: true });
  line.stands();
  await entered;
  const joined = room.joinOrStartEvent();
  expect(room.isWelcomeScreenVisible).toBe(false);
  vi.setSystemTime(Date.now() + 8 * 3_600_000);
  // The last look at the clock was when Join was pressed, eight hours ago by now. So the break
  // drops the press and shows the welcome screen, and the returning line finds nothing to join.
  line.breaks();
  line.stands();
  loading.reject(new RoomError("The connection was lost.", "LOST"));
  await joined;
  // The status is still that of the way in, as only somebody who was inside becomes
  // "reconnecting".
  expect([room.status, room.isWelcomeScreenVisible, room.awaitsLine]).toEqual(["connecting", true, false]);
  room.close();
  vi.useRealTimers();
});

describe("who was inside", () => {
  // The room closes first, while the faked clearInterval that knows its clock is still in place.
  afterEach(() => {
    TestBed.inject(RoomClient).close();
    vi.useRealTimers();
  });

  /** A room client that is in its event, with microphone and camera on. */
  async function inside(getRoomStatus?: RoomError) {
    // Tests move the date and the clock that looks each second. setTimeout stays real, so pauses
    // such as the two seconds for an answer pass by themselves.
    vi.useFakeTimers({ toFake: ["Date", "setInterval", "clearInterval"] });
    const { room, socket, tell } = roomWith();
    const line = newLine();
    vi.spyOn(socket, "open").mockImplementation(() => (socket.socket = line as never as Socket));
    vi.spyOn(TestBed.inject(MediaConnection), "load").mockResolvedValue(undefined);
    vi.spyOn(TestBed.inject(MediaConnection), "openTransport").mockResolvedValue({} as never);
    const microphone = TestBed.inject(Microphone);
    const camera = TestBed.inject(Camera);
    const on = [
      vi.spyOn(microphone, "enableMic").mockResolvedValue(),
      vi.spyOn(camera, "enableWebcam").mockResolvedValue(),
    ];
    Object.assign(socket.answers, { getRoomStatus, REGISTER_PEER: { serverTime: 0 }, joinRoom: {}, getAllGroups: [] });

    const entered = room.init({ event, displayName: "Me", isNewEvent: true });
    line.stands();
    await entered;
    // Not earlier, as init() closes the room before it enters, and that switches both off.
    room.initialMicStatus = room.initialWebcamStatus = true;
    await room.joinOrStartEvent();
    // Counts how often microphone and camera were switched on since the start. Entering makes it 1
    // each, so 2 means that they came back, and 1 that they stayed off.
    const switchedOn = () => on.map((spy) => spy.mock.calls.length);
    expect([room.status, ...switchedOn()]).toEqual(["connected", 1, 1]);
    return { room, socket, tell, line, switchedOn };
  }

  const night = 8 * 3_600_000;
  it.each<[when: string, happens: (line: ReturnType<typeof newLine>) => void, times: number]>([
    [
      "has the devices on again after a lost line, however long",
      (line) => (line.breaks(), vi.advanceTimersByTime(600_000)),
      2,
    ],
    ["sends nothing after a sleep", (line) => (line.breaks(), vi.setSystemTime(Date.now() + night)), 1],
    [
      "sends nothing after a sleep that the line seems to have outlived",
      () => (vi.setSystemTime(Date.now() + night), vi.advanceTimersByTime(1000)),
      1,
    ],
  ])("%s", async (_when, happens, times) => {
    const { room, socket, line, switchedOn } = await inside();
    // With the question for the time refused, a jump of the clock counts as a sleep although the
    // line never broke.
    socket.answers.getServerTime = refusal;
    happens(line);
    await expect.poll(() => room.status).toBe("reconnecting");
    line.stands();
    await expect.poll(() => room.status).toBe("connected");
    expect(switchedOn()).toEqual([times, times]);
  });

  it("goes on when only the clock was set forward", async () => {
    const { room, socket, switchedOn } = await inside();
    // Any answer will do: it proves that the room still hears this page, so the jump of eight
    // hours is taken for a changed clock.
    socket.answers.getServerTime = Date.now() + night;
    vi.setSystemTime(Date.now() + night);
    await vi.advanceTimersByTimeAsync(3000);
    expect([room.status, ...switchedOn()]).toEqual(["connected", 1, 1]);
  });

  it("sends no camera that was turned off on a line which then broke", async () => {
    const { room, socket, line, switchedOn } = await inside();
    const answer = Promise.withResolvers<never>();
    vi.spyOn(socket, "requestWhole").mockReturnValueOnce(answer.promise);
    room._webcamProducer = { id: "p", close: () => {} } as never;
    const turningOff = room.disableWebcam();
    // The line breaks while the request is unanswered, and the request fails afterwards. The wish
    // must outlast both: the microphone comes on a second time, the camera doesn't.
    line.breaks();
    answer.reject(new RoomError("The connection was lost.", "LOST"));
    await turningOff;
    line.stands();
    await expect.poll(() => room.status).toBe("connected");
    expect(switchedOn()).toEqual([2, 1]);
  });

  it("is back after a line that was lost again on the way in, and came back sooner than the devices", async () => {
    const { room, line } = await inside();
    const loading = Promise.withResolvers<undefined>();
    // Spying again gives the same spy with its earlier calls, hence the count taken below. Only
    // the next load hangs, and later ones resolve as before.
    const load = vi.spyOn(TestBed.inject(MediaConnection), "load").mockReturnValueOnce(loading.promise);
    const loads = load.mock.calls.length;
    line.breaks();
    line.stands();
    await expect.poll(() => load.mock.calls.length).toBe(loads + 1);
    // The join is still running, so the one that "connect" asks for returns at once. Only the
    // check at the end of the running join can start another.
    line.breaks();
    line.stands();
    loading.resolve(undefined);
    await expect.poll(() => room.status).toBe("connected");
  });

  it("is back by the browser's arrow, which finds the page as it was left", async () => {
    const { room, switchedOn } = await inside();
    // With `persisted`, the browser says that it keeps the page in memory and may show it again
    // without loading it.
    dispatchEvent(new PageTransitionEvent("pagehide", { persisted: true }));
    expect(room.status).toBe("reconnecting");
    dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));
    await expect.poll(() => room.status).toBe("connected");
    expect(switchedOn()).toEqual([2, 2]);
  });

  it("takes its place back from a copy of this window, which would otherwise echo beside it", async () => {
    const { room } = await inside();
    const { _peerId: place } = room;
    room.sentAway.next({ message: "Elsewhere", reason: "ELSEWHERE" });
    // Being sent away has already forgotten the stored place, but the room client still knows who
    // it was, so it can be stored again.
    room.keepOwnPlace();
    // Nobody answers here, so this never settles. The peer id is set before the first wait and can
    // be read at once.
    void room.init({ event, displayName: "Me", isNewEvent: false });
    expect(room._peerId).toBe(place);
    room.close();
    void room.init({ event, displayName: "Me", isNewEvent: false });
    expect(room._peerId).not.toBe(place);
  });

  it("leaves their place, with its rights, private talks and drafts, to no guest who uses this window next", async () => {
    const { room } = await inside();
    const chat = TestBed.inject(ChatService);
    const { _peerId: place } = room;
    chat.draftTexts = [["everyone", "I think"]];
    room.keepOwnPlace();
    // The order matters: Me enters under the stored name, which stores the place again, so it is
    // still there for Bo to be denied.
    for (const [displayName, isTheirs] of [
      ["Me", true],
      ["Bo", false],
    ] as const) {
      void room.init({ event, displayName, isNewEvent: false });
      expect([room._peerId === place, chat.draftTexts.length > 0]).toEqual([isTheirs, isTheirs]);
    }
  });

  it("reads of no way back into an event that they began and another host has ended", async () => {
    // The door says NOT_LIVE, yet a host may enter. That look sets mayGoOn, and joining has to
    // clear it, or the closing screen would offer a way back.
    const { room, tell } = await inside(new RoomError("NOT_LIVE", "NOT_LIVE"));
    tell("meetingEnded", { message: "The event has ended." });
    expect([room.closeMessage, room.mayGoOn]).toEqual(["The event has ended.", false]);
  });

  it.each([
    ["NOT_LIVE", "ENDED", "This event has ended."],
    ["NOT_LIVE", "DESERTED", "Everybody has left this event."],
    ["You were removed.", "REMOVED", "You were removed."],
  ])("opens nothing on the way back, and reads why it is closed: %s, %s", async (message, code, words) => {
    const { room, socket, line } = await inside();
    // For an event that isn't live, registering says just NOT_LIVE. Whether it ended or was
    // deserted comes from asking the door afterwards, and that picks the words. A removal brings
    // its own message.
    socket.answers.REGISTER_PEER = new RoomError(message, message === "NOT_LIVE" ? message : code);
    socket.answers.getRoomStatus = new RoomError(message, code);
    line.breaks();
    line.stands();
    await expect.poll(() => room.status).toBe("closed");
    expect(room.closeMessage).toBe(words);
    const registered = socket.asked.filter(([name]) => name === "REGISTER_PEER");
    // Exactly two registrations: the return doesn't ask to start the event again, and a lasting
    // refusal isn't retried.
    expect(registered.map(([, payload]) => payload)).toMatchObject([{ isNewEvent: true }, { isNewEvent: false }]);
  });
});
