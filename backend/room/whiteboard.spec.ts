/*
 * Draws on a shared whiteboard as several simulated people and checks what lies there, what the
 * others are told, and who may draw. Most tests start with `board`, which opens the room and gives
 * Ana the pencil; `draw` then sends records one after another and `lying` reads the result. Tests
 * about shared screens and films start the rooms themselves, as there the board is opened over
 * something. News may come bundled or late, so it is mostly polled for, and `forget` drops what
 * came before the step in question.
 */
import { setTimeout } from "node:timers/promises";
import { afterEach, expect, it } from "vitest";
import { EventKind, ProducerKind } from "../../protocol/enumerations.ts";
import { boardSlice, type WbData, type WbObject } from "../../protocol/room/whiteboard.ts";
import { guestToken, startRooms, type Person } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
afterEach(() => rooms.close());

/** Opens a board on which the host and Ana draw, and Bo looks on. */
async function board() {
  rooms = await startRooms();
  const people = await rooms.meet();
  await people.host.ask("boardHostAccess", { id: people.host.id, value: true });
  // Ana takes one of the two places beside the hosts. Tests on full boards count with this.
  await people.host.ask("boardAllow", { id: people.ana.id, value: "access" });
  return people;
}

/**
 * Has the same id as `step` unless another is given, so `step` changes this very rectangle.
 */
const square = (id = "rectangle1-00000001") =>
  ({
    type: "rectangle",
    id,
    objDrawDragTypingResize: "draw",
    x: 0.1,
    y: 0.1,
    width: "0.2",
    height: "0.2",
    shapeBorderColor: "#1A1A1A",
    shapeFillColor: "white",
  }) satisfies WbObject;
const pencil = { type: "pencil", id: "pencil1-00000002" } as const;
/**
 * A change to the default square. `drag` without a later `focusOut` leaves the object in the hand
 * of who sent it, which several tests rely on.
 */
const step = (objDrawDragTypingResize: "drag" | "focusOut" | "fillColor", fields: object = {}): WbData => ({
  type: "rectangle",
  id: "rectangle1-00000001",
  objDrawDragTypingResize,
  ...fields,
});
const clearAll: WbData = { type: "clearAll" };

/**
 * Waits for each answer before the next record, so the records reach the board in the order given.
 */
const draw = async (who: Person, ...records: WbData[]) => {
  for (const record of records) await who.ask("shareWbData", record);
};
/**
 * Reads from place 0 and returns the first part alone. That is the whole of a small board; a large
 * one needs the loop over `next`.
 */
const lying = async (who: Person) => (await who.ask("fetchAllWBData", 0)).data as WbObject[];

it("tells everybody of every change in one order, also who comes late", async () => {
  const { host, ana, bo } = await board();
  await lying(bo);
  const start = { objDrawDragTypingResize: "draw", pencilColor: "red", pencilThickness: 4 } as const;
  await draw(ana, { ...pencil, ...start, points: [0.1, 0.1] });
  await draw(host, square());
  // The points are pairs of numbers. The stroke has one pair so far, so `from: 1` adds the next
  // one behind it and four numbers result.
  await draw(ana, { ...pencil, objDrawDragTypingResize: "move", from: 1, points: [0.2, 0.2] });
  const late = rooms.person("late0000");
  expect(await late.join()).toMatchObject({ isWhiteBoardRunning: true });
  // The place comes from when an object was begun. The stroke stays first although it was changed
  // after the rectangle was drawn.
  expect(await lying(late)).toMatchObject([
    { points: [0.1, 0.1, 0.2, 0.2], place: 1 },
    { x: 0.1, place: 2 },
  ]);
  const told = async () => {
    // One message may carry several entries, so they are flattened and compared as one sequence,
    // however they were bundled.
    const news = (await bo.heard("newWbData")) as { entries: { by: string; record: WbData }[] }[];
    return news.flatMap(({ entries }) => entries).map(({ by, record }) => [by, record.type]);
  };
  // On a busy machine this takes a moment.
  await expect.poll(told).toEqual([
    [ana.id, "pencil"],
    [host.id, "rectangle"],
    [ana.id, "pencil"],
  ]);
});

it("gives a large board in parts that leave room for the room's signs of life", async () => {
  const { host, ana, bo } = await board();
  // Each number takes eleven characters with its comma, so a stroke has about 88,000 and the six
  // together over half a million.
  const points = Array.from({ length: 8000 }, () => 0.12345678);
  const stroke = { type: "pencil", objDrawDragTypingResize: "draw", pencilColor: "red", pencilThickness: 4 } as const;
  for (let index = 0; index < 6; index++) await draw(ana, { ...stroke, id: `pencil${String(index)}-0000000a`, points });
  const ids: string[] = [];
  let parts = 0;
  // Each answer names in `next` the place to go on from, and null after the last part.
  for (let place: number | null = 0; place !== null; parts++) {
    const answer = await bo.ask("fetchAllWBData", place);
    expect(JSON.stringify(answer).length).toBeLessThan(1.1 * boardSlice);
    ids.push(...(answer.data as WbObject[]).map(({ id }) => id));
    place = answer["next"] as number | null;
    // Drawn once, after the first part was fetched. It must turn up at the end of a later part,
    // with nothing skipped or doubled.
    if (!parts) await draw(host, square());
  }
  expect(parts).toBeGreaterThan(2);
  expect(ids).toEqual([0, 1, 2, 3, 4, 5].map((index) => `pencil${String(index)}-0000000a`).concat(square().id));

  await draw(host, clearAll);
  bo.forget();
  await host.ask("undoRedo", "undo");
  // Keeps one inner list for each message. Joined they show that everything came back in order,
  // and singly that no message is too large.
  const steps = async () =>
    ((await bo.heard("newWbData")) as { entries: { undoRedo?: { res: { objects: WbObject[] } } }[] }[]).map(
      ({ entries }) => entries.flatMap(({ undoRedo }) => undoRedo?.res.objects ?? []),
    );
  await expect.poll(async () => (await steps()).flat().map(({ id }) => id)).toEqual(ids);
  for (const step of await steps()) expect(JSON.stringify(step).length).toBeLessThan(1.1 * boardSlice);
});

it("gives an object to one hand at a time, until it lets go or loses the connection", async () => {
  const { host, ana } = await board();
  // `focusOut` ends the drawing, and the drag after it stays open, so the host now holds the
  // rectangle.
  await draw(host, square(), step("focusOut"), step("drag", { x: 0.3 }));
  expect(await ana.send("shareWbData", step("drag", { x: 0.9 }))).toMatchObject({ errorCode: "IN_USE" });
  // Not awaited here: Ana tries again and again while the line is being lost, and succeeds once
  // the server has let go for the host.
  const back = host.losesConnection();
  await expect.poll(() => ana.send("shareWbData", step("drag", { x: 0.4 }))).toMatchObject({ success: true });
  await back;
  expect(await lying(ana)).toMatchObject([{ x: 0.4 }]);
});

it("undoes whole gestures, whoever made them, but nothing that is in a hand", async () => {
  const { host, ana } = await board();
  await draw(host, square(), step("focusOut"), step("drag", { x: 0.3 }), step("drag", { x: 0.5 }), step("focusOut"));
  // Clearing the board is one step, although it takes away two objects. The host can undo it, and
  // both come back in their old places.
  await draw(ana, square("rectangle2-00000003"), clearAll);
  expect(await lying(host)).toEqual([]);
  await host.ask("undoRedo", "undo");
  expect(await lying(host)).toMatchObject([{ x: 0.5, place: 1 }, { place: 2 }]);
  await draw(ana, step("fillColor", { shapeFillColor: "red" }));
  await host.ask("undoRedo", "undo");
  expect(await lying(host)).toMatchObject([{ shapeFillColor: "white" }, {}]);
  // Ana still holds the first rectangle, so the undo passes over her drag and takes back the
  // drawing of the second one. Hence the list has a single entry, still at 0.9.
  await draw(ana, step("drag", { x: 0.9 }));
  await host.ask("undoRedo", "undo");
  expect(await lying(host)).toMatchObject([{ x: 0.9 }]);
  await draw(ana, step("focusOut"));
  // The first undo takes back Ana's drag from 0.5 to 0.9, the second the host's whole drag. Its
  // stop at 0.3 never shows, as both moves belong to one gesture.
  for (const x of [0.5, 0.1]) {
    await host.ask("undoRedo", "undo");
    expect(await lying(host)).toMatchObject([{ x }]);
  }
  await host.ask("undoRedo", "redo");
  expect(await lying(host)).toMatchObject([{ x: 0.5 }]);
});

it("tells of a hundred steps at once what lies there after the last one", async () => {
  const { host, bo } = await board();
  await lying(bo);
  const ids = Array.from({ length: 50 }, (_, index) => `rectangle${String(index)}-00000001`);
  // The clearing at the end is the step that all the following undos and redos turn back and
  // forth, with fifty objects each time.
  await draw(host, ...ids.map(square), clearAll);
  await lying(bo);
  bo.forget();
  // Turns 0 to 100 begin and end with an undo, 51 of them against 50 redos. So after the last one
  // the fifty rectangles lie there.
  await Promise.all(Array.from({ length: 101 }, (_, turn) => host.ask("undoRedo", turn % 2 ? "redo" : "undo")));
  const steps = async () =>
    ((await bo.heard("newWbData")) as { entries: { undoRedo: { res: { objects: WbObject[] } } }[] }[])
      .flatMap(({ entries }) => entries)
      .flatMap(({ undoRedo }) => undoRedo.res.objects);
  await expect.poll(async () => (await steps()).slice(-50)).toMatchObject(ids.map((id) => ({ id, type: "rectangle" })));
  // Telling of all fifty at each of the 101 steps would make 5,050 objects. Fewer shows that steps
  // were put together.
  expect((await steps()).length).toBeLessThan(50 * 101);
});

it("undoes a sweep of the eraser at once, and nothing that was never finished", async () => {
  const { host, ana } = await board();
  const stroke = (id: string) =>
    ({
      type: "pencil",
      id,
      objDrawDragTypingResize: "draw",
      points: [0.1, 0.1],
      pencilColor: "red",
      pencilThickness: 4,
    }) satisfies WbObject;
  const [one, two, dot] = ["pencil1-00000001", "pencil2-00000002", "pencil3-00000003"] as const;
  // Only these two strokes are finished with `focusOut`. The third, below, is removed without it
  // and leaves no step to undo.
  for (const id of [one, two])
    await draw(host, stroke(id), { type: "pencil", id, objDrawDragTypingResize: "focusOut" });
  // Two records, but one sweep: a single undo brings both strokes back, and a single redo removes
  // them again.
  await draw(ana, { type: "removeObj", id: one }, { type: "removeObj", id: two });
  await draw(host, stroke(dot), { type: "removeObj", id: dot });
  await host.ask("undoRedo", "undo");
  expect(await lying(host)).toMatchObject([{ id: one }, { id: two }]);
  await host.ask("undoRedo", "redo");
  expect(await lying(host)).toEqual([]);
});

it("keeps away what was taken away while its painter had no line, and undoes that as they have it", async () => {
  const { host, ana } = await board();
  await draw(ana, { ...square(), idCount: 1 });
  await draw(host, clearAll);
  await ana.losesConnection();
  await ana.join();
  // Ana's page sends its rectangle whole, with a newer position, after the host cleared the board.
  // It is refused and doesn't reappear, yet the position is kept: the undo below brings it back at
  // 0.7 and not at 0.1.
  expect(await ana.send("shareWbData", { ...square(), x: 0.7, idCount: 2 })).toMatchObject({ errorCode: "GONE" });
  expect(await lying(host)).toEqual([]);
  await host.ask("undoRedo", "undo");
  expect(await lying(host)).toMatchObject([{ x: 0.7, place: 1 }]);
});

it("takes a record that is sent again once", async () => {
  const { ana } = await board();
  await draw(ana, { ...square(), idCount: 7 }, { type: "removeObj", id: square().id, idCount: 8 });
  // Number 7 comes again after number 8 has removed the object. It must not draw the rectangle
  // anew, and `heard` stays at 8.
  await draw(ana, { ...square(), idCount: 7 });
  expect(await ana.ask("fetchAllWBData", 0)).toMatchObject({ data: [], heard: 8 });
});

it("goes on after a restart with all that lay on the board, and who may draw", async () => {
  const { host, ana } = await board();
  await draw(ana, square(), step("drag", { x: 0.7 }));
  await host.ask("sendQAMessageToEveryone", { message: { text: "Who pays?" } });
  // The same text from the same person directly after the first is taken as a repeat, so one
  // question is expected below.
  await host.ask("sendQAMessageToEveryone", { message: { text: "Who pays?" } }); // its answer was lost
  // Waiting begins before the restart, so that a quick reconnection isn't missed.
  const back = Promise.all([host.reconnects(), ana.reconnects()]);
  await rooms.restart();
  await back;
  expect(await ana.join()).toMatchObject({
    isWhiteBoardRunning: true,
    chatQAMessages: [{ text: "Who pays?" }],
    me: { whiteBoardRole: "access" },
  });
  expect(await lying(ana)).toMatchObject([{ x: 0.7 }]);
  // Numbering goes on behind what was restored: the old rectangle has place 1 and this one gets
  // place 2.
  await draw(ana, square("rectangle2-00000003"));
  expect(await lying(ana)).toMatchObject([{ place: 1 }, { place: 2 }]);
});

it("lets two draw beside the hosts, and a co-host always", async () => {
  const { host, ana, bo } = await board();
  const cy = rooms.person("cy000000");
  await cy.join();
  await bo.ask("boardAccessRequest");
  expect(await host.hears("boardAccessRequest")).toBe(bo.id);
  await host.ask("boardAllow", { id: bo.id, value: "access" });
  const third = { id: cy.id, value: "access" as const };
  // Ana and Bo fill both places, so Cy has to wait even though the host agrees.
  expect(await host.send("boardAllow", third)).toMatchObject({ errorCode: "CONTRIBUTORS_FULL" });
  await cy.ask("boardAccessRequest");
  // As a co-host Ana no longer takes one of the two places, which lets Cy in. The open request
  // reaches her as well.
  await host.ask("makeCoHost", { peerId: ana.id });
  expect(await ana.hears("boardAccessRequest"), "asked before she led").toBe(cy.id);
  await host.ask("boardAllow", third);
  await draw(cy, square());
  await host.ask("removeCoHost", { peerId: ana.id, recValue: false });
  // Bo and Cy hold the places by now, so Ana doesn't get her former one back as she stops being
  // co-host.
  expect(await ana.send("shareWbData", square())).toMatchObject({ errorCode: "NOT_ALLOWED" });
});

it("counts somebody once who draws on a tablet beside their laptop", async () => {
  const { host, bo } = await board();
  const [laptop, tablet] = ["laptop00", "tablet00"].map((id) => rooms.person(id, { token: guestToken })) as [
    Person,
    Person,
  ];
  await laptop.join();
  await host.ask("boardAllow", { id: laptop.id, value: "access" });
  // Ana and the laptop already fill both places. The tablet gets the pencil all the same, because
  // its token says that it is the same person.
  expect(await tablet.join()).toMatchObject({ me: { whiteBoardRole: "access" } });
  expect(await host.send("boardAllow", { id: bo.id, value: "access" })).toMatchObject({
    errorCode: "CONTRIBUTORS_FULL",
  });
});

it("gives who was away the place back, unless two others draw meanwhile", async () => {
  const { host, ana, bo } = await board();
  const cy = rooms.person("cy000000");
  await cy.join();
  // Waits until the host hears that Ana is gone before giving places away, as she would otherwise
  // still count as one who draws.
  const comesBack = async (others: Person[]) => {
    host.forget();
    ana.socket.disconnect();
    await host.hears("peerClosed");
    for (const { id } of others) await host.ask("boardAllow", { id, value: "access" });
    ana.socket.connect();
    return ana.join();
  };
  expect(await comesBack([bo])).toMatchObject({ me: { whiteBoardRole: "access" } });
  // Bo and Cy now hold both places, so Ana comes back as an onlooker. In the round before, Bo
  // alone left one free.
  expect(await comesBack([bo, cy])).toMatchObject({ me: { whiteBoardRole: "initial" } });
  expect(await ana.send("shareWbData", square())).toMatchObject({ errorCode: "NOT_ALLOWED" });
});

// Bo names himself in the requests that open the board and give the pencil, so an onlooker can't
// let himself in either.
it.each<[string, unknown]>([
  ["boardHostAccess", { id: "bo000000", value: false }],
  ["startStopTransparentWb", true],
  ["boardAllow", { id: "bo000000", value: "access" }],
  ["boardHostControlsUpdateWithToggle", { whiteBoardAllowQuestionToPost: false, whiteBoardQA_ReqAccessPanel: true }],
  ["shareWbData", clearAll],
  ["undoRedo", "undo"],
  ["shareCursorToPeer", { name: "Hanna", x: 0, y: 0, host: true, type: true }],
  ["shareBwbFileData", { data: [square()], img: [] }],
])("refuses %s of who only looks on", async (request, payload) => {
  const { bo } = await board();
  expect(await bo.send(request, payload)).toMatchObject({ errorCode: "NOT_ALLOWED" });
});

it.each([
  ["a fill that loads", { shapeFillColor: "url(//spy.example/1)" }],
  ["a size that is no number", { width: "wide" }],
  ["a place that hides the room", { x: 900 }],
])("refuses %s", async (_case, fields) => {
  const { ana } = await board();
  // Each case spoils one field of a square that is otherwise accepted, so the refusal must come
  // from that field.
  expect(await ana.send("shareWbData", { ...square(), ...fields })).toMatchObject({ errorCode: "MALFORMED" });
});

it("leaves the pencil with who opens the event anew after a crash of their browser", async () => {
  const { host, ana } = await board();
  const cy = rooms.person("cy000000", { token: guestToken });
  await cy.join();
  await host.ask("boardAllow", { id: cy.id, value: "access" });
  cy.socket.disconnect();
  // A new page id with the same token. The role has to follow the person, as the old page doesn't
  // return.
  const again = rooms.person("cy111111", { token: guestToken });
  expect(await again.join()).toMatchObject({ me: { whiteBoardRole: "access" } });
  await draw(again, square());
  expect(await lying(ana)).toHaveLength(1);
});

it("takes the pencil from somebody on all their devices", async () => {
  const { host, ana } = await board();
  await host.ask("boardAllow", { id: ana.id, value: "remove" }); // two may draw
  const [laptop, phone] = ["cy000000", "cy111111"].map((id) => rooms.person(id, { token: guestToken })) as [
    Person,
    Person,
  ];
  await laptop.join();
  await host.ask("boardAllow", { id: laptop.id, value: "access" });
  expect(await phone.join()).toMatchObject({ me: { whiteBoardRole: "access" } });
  // Names the laptop alone, and the phone must lose the right with it.
  await host.ask("boardAllow", { id: laptop.id, value: "remove" });
  expect(await phone.send("shareWbData", square())).toMatchObject({ errorCode: "NOT_ALLOWED" });
});

it("takes into an object only what its kind has, and makes no line longer than one may be", async () => {
  const { ana, bo } = await board();
  const points = Array<number>(8000).fill(0.5);
  // 8,000 numbers are 4,000 points, so this goes on exactly where `line` ends. The stroke is
  // already as long as allowed, and nothing of this is added.
  const more = { ...pencil, objDrawDragTypingResize: "move", from: 4000, points } as const;
  const line = { ...pencil, objDrawDragTypingResize: "draw", points, pencilColor: "red", pencilThickness: 2 } as const;
  await draw(ana, square(), step("drag", { x: 0.5, text: "A".repeat(1000) }), step("focusOut"), line, more);
  const own = { personName: `Person ${ana.id}` };
  // Compared exactly: the rectangle has moved to 0.5, but the `text` sent along with the drag is
  // absent. The name of who drew is added to both.
  expect(await lying(bo)).toEqual([
    { ...square(), ...own, x: 0.5, place: 1 },
    { ...line, ...own, place: 2 },
  ]);
});

it("shows nothing to who waits in the lobby, until the host lets them in", async () => {
  const { host, ana } = await board();
  await host.ask("updateLockLobbyStatus", true);
  const cy = rooms.person("cy000000");
  // The answer to somebody who waits doesn't even say whether a board is running.
  expect(await cy.join()).not.toHaveProperty("isWhiteBoardRunning");
  expect(await cy.send("fetchAllWBData", 0)).toMatchObject({ errorCode: "WAITING" });
  await ana.ask("sendQAMessageToEveryone", { message: { text: "Who pays?" } });
  expect(await cy.heard("sendQAMessageToEveryone")).toEqual([]);
  await host.ask("updateLockLobbyStatus", false);
  // What was said while Cy waited comes with being let in, so nothing is missing afterwards.
  expect(await cy.isLetIn()).toMatchObject({ isWhiteBoardRunning: true, chatQAMessages: [{ text: "Who pays?" }] });
});

it("takes the same answer to two questions", async () => {
  const { host, ana } = await board();
  const write = (who: Person, text: string) => who.ask("sendQAMessageToEveryone", { message: { text } });
  await write(ana, "May we share this?");
  await write(host, "Yes");
  await write(ana, "With everybody?");
  // The same text from the same person as before, but with another message between, so it isn't
  // taken for a repeat as in the restart test.
  await write(host, "Yes");
  const { chatQAMessages } = (await rooms.person("late0000").join()) as { chatQAMessages: { text: string }[] };
  expect(chatQAMessages.map(({ text }) => text)).toEqual(["May we share this?", "Yes", "With everybody?", "Yes"]);
});

it("ends with the shared screen that it was opened over, and outlives one that it wasn't", async () => {
  rooms = await startRooms();
  const { host, ana, bo } = await rooms.meet();
  const share = async () => (await ana.produce("video", ProducerKind.ShareScreen)).data as { id: string };
  await share();
  await host.ask("startStopTransparentWb", true);
  await bo.hears("startStopTransparentWb");
  const back = Promise.all([host, ana, bo].map((person) => person.reconnects()));
  await rooms.restart();
  await back;
  for (const person of [host, ana, bo]) await person.join();
  // The restart ended the first share, so this is a new producer. The board must be tied to it as
  // it was to the former one, or closing it would leave the board open.
  const again = await share();
  bo.forget();
  await ana.ask("closeProducer", { producerId: again.id });
  expect(await bo.hears("boardHostAccess")).toMatchObject({ value: false });

  // Here the board is open before the screen is shared. Making it transparent later doesn't tie it
  // to the share, and it stays when that ends.
  await host.ask("boardHostAccess", { id: host.id, value: true });
  const second = await share();
  await host.ask("startStopTransparentWb", true);
  await bo.hears("startStopTransparentWb");
  bo.forget();
  await ana.ask("closeProducer", { producerId: second.id });
  expect(await bo.heard("boardHostAccess")).toEqual([]);
});

it("ends with the film that it was opened over, as a break begins", async () => {
  rooms = await startRooms({ isWatchPartyMode: true });
  const { host, bo } = await rooms.meet();
  await host.ask("startStopTransparentWb", true);
  await bo.hears("startStopTransparentWb");
  bo.forget();
  await host.ask("switchEventManage", EventKind.Normal);
  expect(await bo.hears("boardHostAccess")).toMatchObject({ value: false });
});

it("keeps the drawings over a shared screen for as long as the line of who shares it is lost", async () => {
  // The short grace makes the room give Ana up soon, so the test needn't wait long for
  // `peerClosed`.
  rooms = await startRooms({}, { grace: 20 });
  const { host, ana, bo } = await rooms.meet();
  await ana.produce("video", ProducerKind.ShareScreen);
  await host.ask("startStopTransparentWb", true);
  await bo.hears("startStopTransparentWb");
  bo.forget();
  await ana.losesConnection();
  await bo.hears("peerClosed");
  // Time for a wrong closing to arrive. Even with Ana gone for the room, the board waits for her
  // return.
  await setTimeout(100);
  expect(await bo.heard("boardHostAccess")).toEqual([]);
  await ana.join(); // and shares nothing
  // Her return without a screen settles it: there is nothing left for the drawings to lie over.
  expect(await bo.hears("boardHostAccess")).toMatchObject({ value: false });
});

it("keeps them also where the new line is there before the lost one was seen to be gone", async () => {
  rooms = await startRooms();
  const { host, ana, bo } = await rooms.meet();
  await ana.produce("video", ProducerKind.ShareScreen);
  await host.ask("startStopTransparentWb", true);
  await bo.hears("startStopTransparentWb");
  bo.forget();
  // Takes Ana's id while her first connection is still open, so the room gets the new line without
  // having seen a loss.
  const again = rooms.person(ana.id);
  await again.join();
  await again.produce("video", ProducerKind.ShareScreen);
  expect(await bo.heard("boardHostAccess")).toEqual([]);
});
