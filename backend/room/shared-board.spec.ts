/*
 * Plays people drawing on one board at once and checks that the room and each page end with the
 * same picture. `session` runs a `SharedBoard` beside several `BoardCopy` objects and carries
 * messages between them through queues that move one message at a time, so records cross on their
 * way. All chance comes from a seeded `dice`, which makes a failing session repeatable. The later
 * tests drive a board or a copy by hand, for undoing, files, changing boards and fullness.
 */
import { expect, it } from "vitest";
import { boardLimits, type WbData, type WbEntry, type WbObject } from "../../protocol/room/whiteboard.ts";
import { BoardCopy } from "../../web/whiteboard/engine/board-copy.ts";
import { Part, Shares } from "../brakes/shares.ts";
import { SharedBoard } from "./shared-board.ts";

/**
 * The cast to this type lets a plain `Map` serve as the board's store. It has only what these
 * tests reach: `SharedBoard.restore` would fail on it, as it lacks `restore`.
 */
type Kept = ConstructorParameters<typeof SharedBoard>[0];
type News = { entry: WbEntry } | { refused: WbData } | { part: ReturnType<SharedBoard["above"]> };

/** Random numbers, the same each time. */
function dice(seed: number) {
  return (sides: number) => {
    // The modulus is prime, so a seed from 1 to 300 never becomes 0, where it would stay. Products
    // remain far below 2^53 and thus exact. Seed 1 first gives 48271, and 48271 % 3 is 1, so
    // session 1 has three people.
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % sides;
  };
}

function newRoom(memory = new Part(new Shares(Infinity), "")) {
  const items = new Map<string, WbObject>();
  const set = (id: string, object: WbObject) => void items.set(id, object);
  return new SharedBoard(
    {
      items,
      set,
      grow: set,
      delete: (id: string) => items.delete(id),
      clear: () => items.clear(),
    } as unknown as Kept,
    memory,
  );
}

/** Lets people draw, pull at the same things, remove, clear and undo at once, each over a slow line that may break. */
function session(roll: (sides: number) => number) {
  const room = newRoom();
  const people = Array.from({ length: 2 + roll(3) }, (_, index) => ({
    id: `person${String(index)}`,
    copy: new BoardCopy(() => {}),
    out: [] as (WbData | "undo" | "redo" | { above: number })[],
    into: [] as News[],
    heard: 0,
  }));
  // The sender gets the entry too, in the same order as the others.
  const tellAll = (entry: WbEntry) => people.forEach(({ into }) => into.push({ entry }));

  const act = ({ copy, out }: (typeof people)[number], turn: number) => {
    const ids = [...copy.objects.keys()];
    // `|| 1` avoids a remainder by 0, which would be NaN.
    const object = copy.objects.get(ids[roll(ids.length || 1)] ?? "");
    const place = roll(1000) / 1000;
    const colours = { shapeBorderColor: "red", shapeFillColor: "white" };
    // Without an object only 0 and 1 can come up, so an empty board is drawn on. With one, 2 to 6
    // drag it, 7 lets go, 8 colours, 9 removes, 10 undoes or redoes, and 11 clears one time in
    // four.
    const change = roll(object ? 12 : 2);
    const on = object && { type: object.type, id: object.id };
    if (change < 2) {
      // Each turn has at most one act, so the turn makes the id unique within the session.
      const id = `rectangle${String(turn)}-00000000`;
      const size = { width: "0.1", height: "0.1" };
      copy.add({ type: "rectangle", id, objDrawDragTypingResize: "draw", x: place, y: 0, ...size, ...colours });
    } else if (change < 7 && on) copy.add({ ...on, objDrawDragTypingResize: "drag", x: place });
    else if (change < 8 && on) copy.add({ ...on, objDrawDragTypingResize: "focusOut" });
    else if (change < 9 && on)
      copy.add({ ...on, objDrawDragTypingResize: "fillColor", shapeFillColor: `#00000${String(roll(10))}` });
    else if (change < 10 && on) copy.add({ type: "removeObj", id: on.id });
    else if (change < 11) out.push(roll(2) ? "undo" : "redo");
    else if (!roll(4)) copy.add({ type: "clearAll" });
    out.push(...copy.takeUnsent());
  };
  const arrive = (person: (typeof people)[number]) => {
    const { id, out, into } = person;
    const sent = out.shift();
    if (sent === undefined) return;
    if (sent === "undo" || sent === "redo") {
      // Null means that there was nothing to undo or redo, and nobody is told.
      const step = room.turn(sent);
      if (step) tellAll({ by: id, undoRedo: step });
      return;
    }
    if ("above" in sent) {
      // The part queues behind entries told before it was cut and ahead of later ones, so the copy
      // applies changes in the room's order.
      into.push({ part: room.above(sent.above, 1) });
      return;
    }
    // Noted before `take`, so that a refused record counts as having arrived too.
    person.heard = sent.idCount ?? 0;
    try {
      tellAll({ by: id, record: room.take(id, sent) });
    } catch {
      into.push({ refused: sent });
    }
  };
  const hear = ({ id, copy, into, out }: (typeof people)[number]) => {
    const news = into.shift();
    if (!news) return;
    if ("entry" in news) copy.receive([news.entry], id);
    else if ("refused" in news) copy.refuse(news.refused);
    else {
      const { data, next } = news.part;
      copy.goOn(data, next === null);
      // The next part is asked for only once this one is heard.
      if (next !== null) out.push({ above: next });
    }
  };

  /** Loses everything on its way in either direction, and loads the board anew, one object at a time. */
  const loseConnection = ({ id, copy, out, into, heard }: (typeof people)[number]) => {
    out.length = into.length = 0;
    for (const record of room.letGo(id)) tellAll({ by: id, record });
    // Letting go has just told this person as well, but the part loaded below already includes
    // that.
    into.length = 0;
    const { data, next } = room.above(0, 1);
    copy.replace(data, { heard, board: 1, next });
    if (next !== null) out.push({ above: next });
    out.push(...copy.takeUnsent());
  };

  for (let turn = 0; turn < 60; turn++) {
    const person = people[roll(people.length)];
    if (person && !roll(30)) loseConnection(person);
    else if (person) [act, arrive, hear][roll(3)]?.(person, turn);
  }
  // Hearing a part may ask for another, so both directions are emptied until neither has anything
  // left.
  while (people.some(({ out, into }) => out.length || into.length)) {
    for (const person of people) while (person.out.length) arrive(person);
    for (const person of people) while (person.into.length) hear(person);
  }
  // Who drew something and the count of its record are left out of the comparison, but `place`
  // stays in: the order of the objects must match as well.
  const picture = (objects: Iterable<WbObject>) =>
    [...objects]
      .map(({ personName: _, idCount: __, ...drawn }) => drawn)
      .sort((a, b) => (a.place ?? 0) - (b.place ?? 0));
  return { room: picture(room.objects), screens: people.map(({ copy }) => picture(copy.objects.values())) };
}

it("shows everybody the same board, whatever they did at once", () => {
  for (let seed = 1; seed <= 300; seed++) {
    const { room, screens } = session(dice(seed));
    for (const screen of screens) expect(screen, `session ${String(seed)}`).toEqual(room);
  }
});

/**
 * It has no `place`, which counts as 0 until the room gives it one. The room puts places on
 * copies, so the tests can share this object.
 */
const note: WbObject = {
  type: "rectangle",
  id: "rectangle1-00000000",
  objDrawDragTypingResize: "draw",
  x: 0,
  y: 0,
  width: "0.1",
  height: "0.1",
  shapeBorderColor: "red",
  shapeFillColor: "white",
};

it("leaves what was undone or came from a file in nobody's hand", () => {
  const room = newRoom();
  const copy = new BoardCopy(() => {});
  const tell = (entry: WbEntry) => copy.receive([entry], "bo");
  const turn = (step: ReturnType<SharedBoard["turn"]>) => step && tell({ by: "ana", undoRedo: step });
  const take = (record: WbData) => tell({ by: "ana", record: room.take("ana", record) });
  take(note);
  // A drawn object is held until its `focusOut`. This shows that the empty `held` at the end isn't
  // empty for lack of holding.
  expect([...copy.held.keys()]).toEqual([note.id]);
  take({ type: "rectangle", id: note.id, objDrawDragTypingResize: "focusOut" });
  take({ type: "removeObj", id: note.id });
  turn(room.turn("undo"));
  // `add` answers with a step like that of `turn`. Told as a drawing, the new object would be in
  // ana's hand.
  turn(room.add([{ ...note, id: "rectangle2-00000000" }]));
  take({ type: "clearAll" });
  turn(room.turn("undo"));
  expect([copy.objects.size, copy.held.size]).toEqual([2, 0]);
});

it("has what comes from a file a second time only where it lies now", () => {
  const room = newRoom();
  const other = { ...note, id: "rectangle2-00000000" };
  room.add([note, other]);
  expect(room.above(0, 1)).toMatchObject({ data: [{ id: note.id }], next: 1 });
  // The note moves from place 1 to 3. The part remembered from 0 ended at 1, so it has to be
  // forgotten; the lowest object is now the other one, at place 2.
  room.add([note]);
  expect(room.above(0, 1)).toMatchObject({ data: [{ id: other.id }], next: 2 });
});

it("takes nothing along to the next board that was done on the last one without a line", () => {
  const copy = new BoardCopy(() => {});
  copy.replace([], { heard: 0, board: 1 });
  copy.add(note);
  // The same board again, with nothing heard: the drawing still has to be sent, followed by
  // letting go of it.
  copy.replace([], { heard: 0, board: 1 });
  expect(copy.takeUnsent()).toMatchObject([note, { objDrawDragTypingResize: "focusOut" }]);
  copy.replace([], { heard: 0, board: 2 }, [note.id]);
  expect([copy.takeUnsent(), copy.objects.size]).toEqual([[], 0]);
});

it("is full when it is large, however it was filled, and then others still have room on theirs", () => {
  const memory = new Shares(100_000_000);
  const boards = ["ana", "bo"].map((host) => newRoom(new Part(memory, host)));
  const points = Array.from({ length: 2 * boardLimits.points }, () => 0.1234);
  let strokes = 0;
  const draw = (board: SharedBoard) => {
    const id = `pencil${String(++strokes)}-00000000`;
    const look = { pencilColor: "red", pencilThickness: 4 };
    board.take("ana", { type: "pencil", id, objDrawDragTypingResize: "draw", points, ...look });
    // Letting go makes the stroke a finished step, which `turn` can undo below.
    board.take("ana", { type: "pencil", id, objDrawDragTypingResize: "focusOut" });
  };
  const fill = (board: SharedBoard) => {
    const before = strokes;
    expect(() => {
      for (;;) draw(board);
    }).toThrow("This board is full.");
    // The refused stroke was counted too, hence the 1 less: if the 102nd is refused, 101 fit.
    return strokes - before - 1;
  };
  const [first, second] = boards as [SharedBoard, SharedBoard];
  expect(fill(first)).toBeGreaterThan(100);
  expect(fill(second)).toBeGreaterThan(10);
  first.take("ana", { type: "clearAll" });
  draw(first);
  // The first undo takes back the new stroke, the second the clearing. The returning objects count
  // towards the size again, so the board is as full as before.
  first.turn("undo");
  first.turn("undo");
  expect(first.objects.length, "what was cleared is back").toBeGreaterThan(100);
  expect(() => draw(first)).toThrow("This board is full.");
});
