import { expect, it, onTestFinished } from "vitest";
import type { WbObject } from "../../../protocol/room/whiteboard.ts";
import type { Box } from "../../core/boxes.ts";
import { BoardCopy } from "./board-copy.ts";
import { readBoardFile, writeBoardFile } from "./board-file.ts";
import { cleanBoxMarkup } from "./box-markup.ts";
import { BoardSurface } from "./board-surface.ts";
import { boxOf, fieldsOfBox, movedBy, placedPicture, resized } from "./boxes.ts";
import type { Hand } from "./hand.ts";
import { svgElement } from "./object-view.ts";
import { isCrossed, strokePath } from "./stroke-path.ts";
import { TextEditor } from "./text-editor.ts";

const colours = { shapeBorderColor: "#1A1A1A", shapeFillColor: "white" };
const line = { type: "line", id: "line1-00000000", objDrawDragTypingResize: "draw", ...colours } as const;

it.each(["ellipse", "rectangle", "triangle", "sticky"] as const)("a %s fills the box that it was given", (type) => {
  const box: Box = { x: 160, y: 90, width: 320, height: 180 };
  // The cast is needed as only the id, the type and the fields of the box are filled in, which is
  // all that boxOf reads.
  const object = { type, id: `${type}1-00000000`, ...fieldsOfBox(type, box) } as unknown as WbObject;
  const drawn = boxOf(object);
  // With 0 digits toBeCloseTo allows a difference below half a pixel, which leaves room for the
  // rounding of the fractions.
  for (const side of ["x", "y", "width", "height"] as const) expect(drawn[side]).toBeCloseTo(box[side], 0);
});

it("a moved line keeps its direction", () => {
  const falling = { ...line, x1: "0.1", y1: "0.1", x2: "0.2", y2: "0.3" };
  // The way is a tenth of the board on each axis, 160 of 1600 and 90 of 900 pixels, so x grows by
  // 0.1 and y shrinks by 0.1 at both ends.
  expect(movedBy(falling, { x: 160, y: -90 })).toEqual({ x1: "0.2", y1: "0", x2: "0.3", y2: "0.2" });
});

it.each([
  ["past the opposite corner it turns over", { x: -50, y: 40 }, false, { x: -50, y: 0, width: 50, height: 40 }],
  ["a picture keeps its shape", { x: 400, y: 90 }, true, { x: 0, y: 0, width: 400, height: 320 }],
])("a corner is pulled: %s", (_case, pointer, keepsShape, wanted) => {
  const box = { x: 0, y: 0, width: 100, height: 80 };
  // Pulling rs3 keeps the corner at 0, 0. With the shape kept, the pointer at 400, 90 asks for
  // factors of 4 and 1.125; the larger one makes 400 by 320.
  expect(resized(box, "rs3", pointer, keepsShape)).toEqual(wanted);
});

// The rows go through each divisor: a sixth if both sides are large, a quarter if one is, else a
// half. 1920 by 1080 still counts as small, as the limits themselves are not exceeded. The last
// row would be 3000 high at a quarter, so the 750 pixels below the starting point decide and leave
// a width of 75.
it.each([
  [4000, 3000, 667, 500],
  [3000, 800, 750, 200],
  [800, 2000, 200, 500],
  [1920, 1080, 960, 540],
  [1200, 12_000, 75, 750],
])("a picture of %d by %d is placed as large as %d by %d", (width, height, ...wanted) => {
  const placed = placedPicture(width, height);
  expect([placed.width, placed.height].map(Math.round)).toEqual(wanted);
});

it("the eraser meets a stroke that it jumps over", () => {
  const stroke = [
    { x: 0, y: 0 },
    { x: 100, y: 0 },
  ];
  // Both ends are 300 pixels from the stroke, so only the crossing itself can give a distance of
  // 0.
  expect(isCrossed(stroke, { x: 50, y: -300 }, { x: 50, y: 300 }, 5)).toBe(true);
  // This way starts 20 pixels beside the stroke and leads away from it, which is beyond the reach
  // of 5.
  expect(isCrossed(stroke, { x: 50, y: 20 }, { x: 50, y: 300 }, 5)).toBe(false);
  expect(strokePath(stroke.slice(0, 1))).toBe("M0 0h0");
});

it.each([
  ["formatting", '<b>Hi</b><font size="7" color="#da0063">you</font>', null],
  ["a picture that reports who reads", '<img src="//spy.example/1.gif">Hi', "Hi"],
  ["a handler", '<b onclick="alert(1)">Hi</b>', "<b>Hi</b>"],
  ["a cover over the board", '<div style="position: fixed; inset: 0px">Hi</div>', '<div style="">Hi</div>'],
])("a box takes of %s what its own formatting can make", (_case, markup, wanted) => {
  // A null in the table means that the markup must come back unchanged.
  expect(cleanBoxMarkup(markup)).toBe(wanted ?? markup);
});

it("a board that is saved as a picture has what lies in somebody's hand too", () => {
  const ends = { x1: "0.1", y1: "0.1", x2: "0.2", y2: "0.3" };
  const objects = new Map(["line1", "line2"].map((id) => [id, { ...line, ...ends, id }]));
  // The last argument names who holds an object, so line1 counts as held by another and line2 as
  // free.
  const surface = new BoardSurface(objects, {} as never, (id) => (id === "line1" ? "moved by another" : null));
  const layers = [svgElement("g"), svgElement("g")] as const;
  for (const layer of layers) svgElement("svg").append(layer);
  surface.attach(...layers);
  surface.draw();
  const copy = surface.copy();
  expect(copy?.querySelectorAll("line")).toHaveLength(2);
  // The faded look of an object in somebody's hand belongs to the live board and must not get into
  // the picture.
  expect(copy?.querySelector(".wb-moved")).toBeNull();
});

/** A note on the page, small enough that long texts scroll in it. */
function noteWith(text: string) {
  const place = { tleft: 0.1, ttop: 0.1, twidth: 0.1, theight: 0.1 };
  const note = {
    type: "sticky",
    id: "sticky1-0000000a",
    objDrawDragTypingResize: "draw",
    style: "",
    ...place,
  } as const;
  // The copy and the surface need each other. The callback reads the surface only when it is
  // called, so nothing may be added to the copy before the next line has run.
  const copy = new BoardCopy((ids) => surface.refresh(ids));
  const surface: BoardSurface = new BoardSurface(copy.objects, {} as never, () => null);
  const board = document.body.appendChild(svgElement("svg"));
  onTestFinished(() => board.remove());
  const layers = [svgElement("g"), svgElement("g")] as const;
  board.append(...layers);
  surface.attach(...layers);
  copy.add({ ...note, text });
  surface.draw();
  // Changes go straight back into the copy, so textOf sees the text that the editor sent and not
  // merely what stands in the element.
  const hand: Partial<Hand> = { objects: copy.objects, change: (record) => copy.add(record) };
  const textOf = () => (copy.objects.get(note.id) as typeof note & { text: string }).text;
  return { surface, board, textOf, editor: new TextEditor(hand as Hand, surface), id: note.id };
}

it("a board that is saved as a picture has all letters of a full note", () => {
  const { surface, board } = noteWith("All of these words are there. ".repeat(30));
  // Measures how far the text reaches below the lower edge of its box, including what one would
  // have to scroll to.
  const lastLine = (drawing: SVGElement) => {
    const text = drawing.querySelector(".wb-box") as HTMLElement;
    const { bottom } = text.getBoundingClientRect();
    const range = document.createRange();
    range.selectNodeContents(text);
    return range.getBoundingClientRect().bottom - bottom;
  };
  expect(lastLine(board)).toBeGreaterThan(100);
  const saved = document.body.appendChild(surface.copy() as SVGElement);
  onTestFinished(() => saved.remove());
  expect(lastLine(saved)).toBeLessThan(1);
  // Only the letters may shrink: on the page the saved note must cover the same area as the live
  // one.
  const [box, note] = [saved, board].map((drawing) => drawing.querySelector(".wb-box")?.getBoundingClientRect());
  expect(box?.width).toBeCloseTo(note?.width ?? 0, 0);
  expect(box?.height).toBeCloseTo(note?.height ?? 0, 0);
});

it("a note takes what is pasted line by line in its own look, and as much of it as it has room for", () => {
  const { editor, id, textOf } = noteWith("Buy:");
  let timesShortened = 0;
  editor.shortened.subscribe(() => timesShortened++);
  editor.open(id);
  // Sends the event to the focused element, which is the open box, with both a plain and a
  // formatted version as a browser offers them.
  const paste = (text: string, html: string) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/html", html);
    clipboardData.setData("text/plain", text);
    const event = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(event);
  };
  paste("Apples\nPears\nBread", '<ul style="color: red"><li>Apples</li><li>Pears</li><li>Bread</li></ul>');
  // The plain version was taken, as neither the list nor its red colour is left, and it went in at
  // the end, where the caret stands after opening.
  expect(textOf()).toBe("Buy:Apples<br>Pears<br>Bread");
  expect(timesShortened).toBe(0);
  // Each line takes 17 letters as markup, with &amp; for the sign and <br> for the break, so
  // 10,000 lines are far more than a note holds.
  paste("one & two\n".repeat(10_000), "");
  expect(timesShortened).toBe(1);
  expect(textOf()).toMatch(/^Buy:Apples<br>Pears<br>Breadone &amp; two<br>one/);
  expect(textOf().length).toBeGreaterThan(19_000);
  expect(textOf().length).toBeLessThanOrEqual(20_000);
});

it("a board's file brings objects and pictures back, and nothing else is one", async () => {
  const stroke = { ...line, x1: "0.1", y1: "0.1", x2: "0.2", y2: "0.3" };
  const place = { x: 0, y: 0, width: "0.5", height: "0.5" };
  const image = { type: "image", id: "image2-00000000", objDrawDragTypingResize: "draw", src: "a.png" } as const;
  const file = await writeBoardFile([stroke, { ...image, ...place }], () => Promise.resolve(new Blob(["bytes"])));
  const { data, pictures } = readBoardFile(await file.text());
  // toMatchObject also compares the length of a list, so this shows that the picture is not among
  // the data.
  expect(data).toMatchObject([{ x1: "0.1" }]);
  expect(await pictures[0]?.file.text()).toBe("bytes");
  for (const other of ["[]", "{}", "hello"]) expect(() => readBoardFile(other)).toThrow();
});

it("a board that comes anew in parts stays in sight, hears of changes meanwhile, and ends as the room has it", () => {
  const lineAt = (id: number, x1 = "0.1"): WbObject => ({
    ...line,
    ...{ id: `line${String(id)}-00000000`, place: id, x1, y1: "0.1", x2: "0.2", y2: "0.3" },
  });
  const copy = new BoardCopy(() => {});
  const shown = () => [...copy.objects.values()].map(({ place, ...object }) => [place, "x1" in object && object.x1]);
  const state = { heard: 0, board: 1 };
  copy.replace(
    [1, 2, 3].map((id) => lineAt(id)),
    state,
  );
  copy.replace([lineAt(1, "0.5")], { ...state, next: 1 });
  const { id, type } = lineAt(4);
  copy.receive([{ by: "ana", record: { id, type, objDrawDragTypingResize: "drag", x1: "0.7" } }], "me");
  copy.receive([{ by: "ana", record: lineAt(5) }], "me");
  expect(shown()).toEqual([
    [1, "0.5"],
    [2, "0.1"],
    [3, "0.1"],
    [5, "0.1"],
  ]);
  copy.goOn([lineAt(3), lineAt(4, "0.7")], true);
  expect(shown()).toEqual([
    [1, "0.5"],
    [3, "0.1"],
    [5, "0.1"],
    [4, "0.7"],
  ]);
});
