/*
 * Checks stream designs from the draft in memory to what is painted and stored, with the page's
 * own canvas and `localStorage`. Drafts and stored elements are tested as plain data, texts by the
 * pixels they leave, and the engine by whether it hands out the same picture object again. The
 * store and the studio come from Angular's `TestBed`. Tests of the store sign a user in first,
 * since the storage key depends on the user, and they start with an emptied `localStorage`, which
 * they all share.
 */
import { TestBed } from "@angular/core/testing";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { AppState } from "../../core/app-state.ts";
import { ImageOverlays } from "../golive/image-overlays.ts";
import { LiveState } from "../golive/live-state.ts";
import { bitmapOf } from "../mix/painting.ts";
import { StreamDesignDraft } from "./design-draft.ts";
import { StreamDesignStore } from "./design-store.ts";
import { StreamStudio } from "./dialog/stream-studio.ts";
import { StreamElementsEngine } from "./elements-engine.ts";
import { fittingBox, isCut } from "./fitting-box.ts";
import {
  createBadgeElement,
  createImageElement,
  createTextElement,
  designOf,
  nextElementId,
  type TextData,
} from "./stream-element.ts";
import { isTextCut, paintText, wrapTextLines } from "./text-painting.ts";

/** A picture of this size in one colour. */
function pictureUrl(width: number, height: number, colour = "red") {
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const context = canvas.getContext("2d");
  if (context) context.fillStyle = colour;
  context?.fillRect(0, 0, width, height);
  return canvas.toDataURL();
}

describe("a draft", () => {
  // The two changes named "text" make one step of the history, and the unnamed move makes another.
  // So the first `undo` takes back only `x`, the second takes back "Hi" and "H" together, and one
  // `redo` brings "Hi" back. `toBe` matters here: elements and `data` that a change doesn't touch
  // must stay the same objects.
  it("keeps what a change leaves alone, and undoes a run of changes at once", () => {
    const draft = new StreamDesignDraft();
    const title = draft.add(createTextElement());
    const badge = draft.add(createBadgeElement());
    expect([title.z, badge.z]).toEqual([1, 2]);
    for (const text of ["H", "Hi"]) draft.update(title.id, { data: { text } }, "text");
    draft.update(title.id, { x: 0.1 });
    const [moved, other] = draft.elements;
    expect(moved?.data).toMatchObject({ text: "Hi", fontSize: 56 });
    expect(other).toBe(badge);
    draft.undo();
    expect(draft.get(title.id)?.data).toBe(moved?.data);
    draft.undo();
    expect(draft.get(title.id)).toBe(title);
    draft.redo();
    expect(draft.get(title.id)?.data).toMatchObject({ text: "Hi" });
  });

  // `reorder` numbers all layers anew from 0, so after it `z` is the place in the order. Moving
  // `a` to the front or `c` backward when they are already there leaves the order as it was. The
  // copy of `b` gets the highest `z` plus one, here 3, and so lies on top rather than next to `b`.
  it("puts layers before and behind others", () => {
    const draft = new StreamDesignDraft();
    const [a, b, c] = [1, 2, 3].map(() => draft.add(createBadgeElement()).id) as [string, string, string];
    const order = () => [...draft.elements].sort((one, other) => one.z - other.z).map(({ id }) => id);
    draft.reorder(a, "forward");
    expect(order()).toEqual([b, a, c]);
    draft.reorder(c, "back");
    expect(order()).toEqual([c, b, a]);
    draft.reorder(a, "front");
    draft.reorder(c, "backward");
    expect(order()).toEqual([c, b, a]);
    const copy = draft.duplicate(b);
    expect(order().at(-1)).toBe(copy?.id);
    expect(copy).toMatchObject({ name: "Badge copy", locked: false });
  });
});

// Both calls can fall into the same millisecond, so the time alone wouldn't tell the ids apart.
it("gives elements of the same moment ids of their own", () => {
  expect(nextElementId("text")).toMatch(/^text-[0-9a-z]+-[0-9a-z]+$/);
  expect(nextElementId("text")).not.toBe(nextElementId("text"));
});

// Bad fields are mended one by one, while an entry without a usable id or type is dropped whole.
// The width "wide" falls back to 0.3, a font size of 9000 is cut to 400, and quotes and
// backslashes are taken out of the font's name. An object that merely has a `length` doesn't count
// as a list.
it("takes of a stored design what can be used", () => {
  const stored = [
    { id: "a", type: "text", w: "wide", data: { fontSize: 9000, align: "up", fontFamily: 'A"b\\' } },
    { id: "b", type: "image" },
    { id: "", type: "text" },
    { id: "c", type: "unknown" },
    "d",
  ];
  const [text, image, ...others] = designOf(stored);
  expect(text).toMatchObject({ w: 0.3, visible: true, data: { fontSize: 400, align: "center", fontFamily: "Ab" } });
  expect(image?.data).toEqual({ src: "", fit: "contain", radius: 0 });
  expect(others).toEqual([]);
  expect(designOf({ length: 1 })).toEqual([]);
});

// Heights are parts of a 16:9 frame, so a square of width 0.2 has the height 0.2 / (9 / 16), about
// 0.36. A missing shape counts as square. The very tall shape 0.05 would go far beyond the frame
// and is held at 0.6.
it.each([
  [undefined, 0.2 / (9 / 16)],
  [2, 0.1 / (9 / 16)],
  [0.05, 0.6],
])("gives a picture of the shape %s its height", (aspect, height) => {
  expect(createImageElement("", aspect).h).toBeCloseTo(height);
});

describe("a text", () => {
  // Stands in for measuring with a font: each UTF-16 unit is one wide, so the limits below can be
  // counted by hand.
  const byLength = (text: string) => text.length;

  // "one two" is exactly 7 wide and still fits. All three kinds of line break count, and one at
  // the end leaves an empty line. A word that is too long is split, but a joined emoji stays whole
  // although its length of 8 is over the limit of 2.
  it.each([
    ["one two three", 7, ["one two", "three"]],
    ["a\r\nb\rc\n", 9, ["a", "b", "c", ""]],
    ["a  b", 9, ["a  b"]],
    ["incomprehensible", 6, ["incomp", "rehens", "ible"]],
    ["👩‍👩‍👧", 2, ["👩‍👩‍👧"]],
  ])("%j is wrapped", (text, most, lines) => {
    expect(wrapTextLines(text, most, byLength)).toEqual(lines);
  });

  // Paints red capitals into 300 by 100 pixels and returns the clearly opaque ones with their
  // outer edges. The shadow is off unless a test asks for it, as its pixels could count as ink.
  // Without any ink, `left` is `Infinity` and `right` is `-Infinity`.
  const painted = (data: Partial<TextData>) => {
    const all = { ...createTextElement().data, shadow: false, text: "HHHH", color: "#ff0000", ...data };
    const [width, height] = [300, 100];
    const picture = bitmapOf({ name: "", width, height, paint: (on) => paintText(on, all, width, height, 1) });
    const context = new OffscreenCanvas(width, height).getContext("2d");
    context?.drawImage(picture, 0, 0);
    const { data: pixels } = context?.getImageData(0, 0, width, height) ?? { data: [] };
    const ink: { x: number; y: number; red: number; blue: number }[] = [];
    // Each pixel has four bytes: red, green, blue and alpha. Byte 2420 belongs to pixel 605, which
    // is x 5 and y 2 at a width of 300.
    for (let at = 0; at < pixels.length; at += 4)
      if ((pixels[at + 3] ?? 0) > 200)
        ink.push({
          x: (at / 4) % width,
          y: Math.floor(at / 4 / width),
          red: pixels[at] ?? 0,
          blue: pixels[at + 2] ?? 0,
        });
    const of = (side: "x" | "y") => ink.map((pixel) => pixel[side]);
    return {
      ink,
      left: Math.min(...of("x")),
      right: Math.max(...of("x")),
      top: Math.min(...of("y")),
      bottom: Math.max(...of("y")),
    };
  };

  it.each([
    ["Hello", 300, 100, false],
    ["Hello, this is far too long for its box", 300, 100, true],
    ["Hi", 300, 30, true],
  ])("%j in a box of %i by %i is cut: %s", (text, width, height, isCut) => {
    expect(isTextCut({ ...createTextElement().data, text }, width, height)).toBe(isCut);
  });

  // The box starts at 0.02 from the top and grows upwards too, so it is stopped at 0. For a box
  // that already fits, `fittingBox` returns no fields at all, so spreading its result changes
  // nothing.
  it("has a box that grows with it, and stays in the frame", () => {
    const text = "Annual gathering of everybody who designs systems that are meant to last";
    const title = createTextElement();
    const written = { ...title, y: 0.02, data: { ...title.data, text } };
    expect(isCut(written)).toBe(true);
    const whole = { ...written, ...fittingBox(written) };
    expect(isCut(whole)).toBe(false);
    expect(whole.y).toBe(0);
    expect(fittingBox(whole)).toEqual({});

    const badge = createBadgeElement();
    const long = { ...badge, data: { ...badge.data, text: "Begins in ten minutes" } };
    expect([isCut(long), isCut({ ...long, ...fittingBox(long) })]).toEqual([true, false]);
  });

  // The text keeps 16 pixels from the edges, which gives 284 on the right and 84 at the bottom.
  // The wide spacing finds out whether the gap after the last letter is counted: it would move the
  // right edge by 20 pixels, more than the 9 allowed.
  it("stands where its alignment says, also with wide letters", () => {
    const left = painted({ align: "left", verticalAlign: "top" });
    expect(Math.abs(left.left - 16)).toBeLessThan(9);
    expect(Math.abs(left.top - 16)).toBeLessThan(3);
    const right = painted({ align: "right", verticalAlign: "bottom", letterSpacing: 20 });
    expect(Math.abs(right.right - 284)).toBeLessThan(9);
    expect(Math.abs(right.bottom - 84)).toBeLessThan(3);
    const middle = painted({ letterSpacing: 20 });
    expect(Math.abs(middle.left + middle.right - 300)).toBeLessThan(9);
  });

  // Looks two pixels inside the outer edges, since pixels right at an edge can be blended.
  it("goes from one colour to the other", () => {
    const { ink, left, right } = painted({ fillMode: "gradient", gradientColor: "#0000ff" });
    expect(ink.find(({ x }) => x === left + 2)?.red).toBeGreaterThan(220);
    expect(ink.find(({ x }) => x === right - 2)?.blue).toBeGreaterThan(220);
  });

  // A canvas ignores a colour it can't parse and keeps the one set before. Blue at 255 shows that
  // this wasn't the canvas's initial black.
  it("has its outline around it, and what is no colour has no effect", () => {
    const plain = painted({ color: "no colour" });
    expect(plain.ink[0]?.blue).toBe(255);
    const outlined = painted({ strokeWidth: 4, strokeColor: "#0000ff", shadow: true, shadowBlur: 0 });
    expect(plain.left - outlined.left).toBeGreaterThanOrEqual(3);
  });
});

describe("the engine", () => {
  const frame = { width: 1280, height: 720 };

  // Place, turn and opacity are applied to a finished picture, so the same object must come back.
  // A changed text needs a new one. Elements that can't be seen get no item in the scene.
  it("paints an element anew when it looks different, not when it moves", () => {
    const engine = new StreamElementsEngine();
    const badge = { ...createBadgeElement(), x: 0.5, y: 0.5, w: 0.1, h: 0.1 };
    const sourceOf = (element: typeof badge) => {
      engine.setElements([element]);
      return engine.sceneFor(frame).items[0]?.source;
    };
    const first = sourceOf(badge);
    expect(sourceOf({ ...badge, x: 0.2, rotation: 30, opacity: 0.5 })).toBe(first);
    expect(sourceOf({ ...badge, data: { ...badge.data, text: "Soon" } })).not.toBe(first);
    for (const unseen of [{ visible: false }, { opacity: 0 }, { w: 0.001 }])
      expect(sourceOf({ ...badge, ...unseen })).toBeUndefined();
  });

  // The picture loads later, so the first scene is empty and the callback tells when to look
  // again. During a resize the first picture is kept even for another size or source. Only after
  // `endInteractiveResize` does polling find a new one.
  it("stretches what is being resized, and shows a picture until the next one has come", async () => {
    const changed = vi.fn();
    const engine = new StreamElementsEngine(changed);
    const logo = createImageElement(pictureUrl(40, 20), 2);
    const sourceOf = (element: typeof logo) => {
      engine.setElements([element]);
      return engine.sceneFor(frame).items[0]?.source;
    };
    expect(sourceOf(logo)).toBeUndefined();
    await expect.poll(() => changed).toHaveBeenCalled();
    const first = sourceOf(logo);
    expect(first).toBeDefined();
    engine.beginInteractiveResize(logo.id);
    expect(sourceOf({ ...logo, w: 0.4 })).toBe(first);
    expect(sourceOf({ ...logo, data: { ...logo.data, src: pictureUrl(40, 20, "blue") } })).toBe(first);
    engine.endInteractiveResize();
    await expect.poll(() => sourceOf({ ...logo, w: 0.4 })).not.toBe(first);
  });
});

// Each file fails at a later step than the one before: by its type, by being one byte over 3 MB,
// and by content that can't be decoded in spite of its type.
it.each([
  [new File(["a"], "a.txt", { type: "text/plain" }), "Pick an image file (PNG, JPG, SVG, GIF or WebP)."],
  [
    new File([new Uint8Array(3 * 1024 * 1024 + 1)], "a.png", { type: "image/png" }),
    "That image is larger than 3 MB - please use a smaller one.",
  ],
  [new File(["not a picture"], "a.png", { type: "image/png" }), "That image could not be loaded."],
])("refuses what is no picture, or too large: $name", async (file, words) => {
  vi.spyOn(console, "warn").mockReturnValue();
  TestBed.configureTestingModule({ providers: [StreamStudio] });
  const studio = TestBed.inject(StreamStudio);
  await studio.placeImage(file, null);
  expect([studio.error, studio.design.elements.length]).toEqual([words, 0]);
});

describe("the stored design", () => {
  beforeEach(() => localStorage.clear());

  const signIn = (id: number) => Object.assign(TestBed.inject(AppState), { CurrentUser: { id } });

  // Committing an untouched draft stores nothing, because it still holds the store's own list. The
  // last comparison is by value, as user 1's design has been parsed from storage again.
  it("is its user's, and changes only with what was done", async () => {
    signIn(1);
    const store = TestBed.inject(StreamDesignStore);
    const draft = await store.createDraft();
    store.commitDraft(draft);
    expect(localStorage).toHaveLength(0);
    draft.add(createBadgeElement());
    expect(store.elements).toEqual([]);
    store.commitDraft(draft);
    signIn(2);
    expect((await store.createDraft()).elements).toEqual([]);
    signIn(1);
    expect((await store.createDraft()).elements).toEqual(draft.elements);
  });

  it("changes a running stream only by what is applied, also when another window has saved one", async () => {
    signIn(1);
    const store = TestBed.inject(StreamDesignStore);
    store.load();
    TestBed.inject(LiveState).liveStream = { state: "live", closeStage: () => {} };
    localStorage.setItem(store.storageKey, JSON.stringify([createBadgeElement()]));
    // Browsers send this event only to other windows, so the test sends it itself. It makes the
    // store forget which key it shows, and the next draft is read from storage while the list on
    // air stays.
    dispatchEvent(new StorageEvent("storage", { key: store.storageKey }));
    const draft = await store.createDraft();
    expect([draft.elements.length, store.elements.length]).toEqual([1, 0]);
    store.commitDraft(draft);
    expect(store.elements).toBe(draft.elements);
  });

  // Six million characters are more than browsers grant `localStorage`. The store keeps the list
  // in memory and still counts it as shown, so the next draft gets the very same list.
  it("survives a full storage for this window, and says so", async () => {
    signIn(1);
    const store = TestBed.inject(StreamDesignStore);
    const draft = await store.createDraft();
    draft.add(createImageElement("x".repeat(6_000_000)));
    vi.spyOn(console, "error").mockReturnValue();
    store.commitDraft(draft);
    expect(store.saveFailed).toBe(true);
    expect((await store.createDraft()).elements).toBe(draft.elements);
    draft.undo();
    store.commitDraft(draft);
    expect(store.saveFailed).toBe(false);
  });

  // The old key names no user, so the first account to look takes the logos over. Resetting the
  // test module makes `ImageOverlays` read the storage anew each time.
  it("has no logos of another account", async () => {
    const logosOf = async (id: number) => {
      TestBed.resetTestingModule();
      signIn(id);
      const logos = TestBed.inject(ImageOverlays);
      await logos.restored;
      return logos.overlays.length;
    };
    localStorage.setItem("vimo.overlays", JSON.stringify([{ src: pictureUrl(40, 20) }])); // by an earlier version
    expect([await logosOf(1), await logosOf(2), await logosOf(1)]).toEqual([1, 0, 1]);
  });

  // Taking the logos over removes them from `ImageOverlays`, or they would be shown twice. The
  // empty design is stored as "[]", which is a non-empty string, so the next draft doesn't look
  // for logos again.
  it("begins with the logos that were there before", async () => {
    signIn(1);
    const logos = TestBed.inject(ImageOverlays);
    await logos.addImageOverlay(pictureUrl(400, 200), { anchor: "top-left", scalePercent: 10, opacity: 0.5 });
    const store = TestBed.inject(StreamDesignStore);
    const { elements } = await store.createDraft();
    expect(elements).toMatchObject([{ name: "Logo", x: 0.025, w: 0.1, opacity: 0.5 }]);
    expect(logos.overlays).toEqual([]);
    store.commitDraft(new StreamDesignDraft());
    expect((await store.createDraft()).elements).toEqual([]);
  });
});
