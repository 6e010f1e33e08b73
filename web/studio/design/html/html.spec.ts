/*
 * Checks how HTML from a host is cleaned, split into editable text fields, timed and drawn, from
 * the markup up to single pixels of the result. It needs a browser's layout, fonts and canvas,
 * since pictures are really drawn and then read back. Drawing is asynchronous, so the helpers poll
 * a picture's state before anything is compared. The timing and track tests are plain arithmetic
 * on given numbers and wait for nothing.
 */
import { describe, expect, it, vi } from "vitest";
import { bitmapOf } from "../../mix/painting.ts";
import { pictureAt, poseAt, type Track } from "../../mix/moving-picture.ts";
import { type Schedule, scheduleAnimationFrame } from "../../mix/schedule.ts";
import { createOverlayCardElement, matchOverlayPreset, overlayKindOptions } from "../cards/overlay-cards.ts";
import { createHtmlCardElement } from "../stream-element.ts";
import { HtmlLayer, scheduleOf } from "./html-layer.ts";
import { HtmlPicture } from "./html-picture.ts";
import { findEditableFields, readFieldText, withFieldText } from "./overlay-fields.ts";
import { cleanOverlayCss, parseOverlayHtml, sanitizeOverlayHtml } from "./overlay-html.ts";

/**
 * Pixels of the picture, not of the page: at scale 0.5 the page is laid out 400 by 200, and a CSS
 * box of 100px covers 50 pixels here. The sample points in the tests below count on that.
 */
const layout = { width: 200, height: 100, scale: 0.5 };

async function drawn(html: string, size = layout) {
  const picture = new HtmlPicture(html, size, () => {});
  // Ready means either layers or a first sampled picture, so a test that needs one of the two has
  // to check which it got.
  await expect.poll(() => picture.isReady).toBe(true);
  return picture;
}

/** Waits for layers, as on a busy computer it is drawn picture by picture before. */
async function layersOf(html: string, size = layout) {
  const picture = new HtmlPicture(html, size, () => {});
  await expect.poll(() => picture.moving !== null).toBe(true);
  return picture.moving as NonNullable<HtmlPicture["moving"]>;
}

/** Colours of a picture, as "red,green,blue,opacity". */
function pixelsOf(image: CanvasImageSource) {
  // A new canvas starts transparent, so nothing of an earlier picture can show through where this
  // one is empty.
  const context = new OffscreenCanvas(layout.width, layout.height).getContext("2d", { willReadFrequently: true });
  context?.drawImage(image, 0, 0);
  return (x: number, y: number) => context?.getImageData(x, y, 1, 1).data.join();
}
const [red, blue, nothing] = ["255,0,0,255", "0,0,255,255", "0,0,0,0"];

describe("HTML of a host", () => {
  it("keeps nothing that acts or loads", () => {
    const page = sanitizeOverlayHtml(`
      <base href="https://elsewhere.test"><link rel="stylesheet" href="a.css"><script>alert(1)</script>
      <img SRC="//elsewhere.test/a.png" OnError="alert(1)" srcset="b.png 2x"><img src="data:image/png;base64,AA">
      <a href="javascript:alert(1)">a</a><form action="/b"><p>in</p></form><iframe src="c"></iframe>
      <svg><use xlink:href="#a"/><use xlink:href="d.svg#a"/><set attributeName="href" to="e"/></svg>
      <p style="background: url( 'https://elsewhere.test/f' ) red">p</p>`);
    const { innerHTML } = page.documentElement;
    // The pattern ignores case, because the markup above writes SRC and OnError in mixed case to
    // get past a plain comparison.
    expect(innerHTML).not.toMatch(/elsewhere|alert|<(form|script|iframe|link|base|set)|srcset|onerror|d\.svg/i);
    expect(innerHTML).toContain("data:image/png;base64,AA");
    expect(innerHTML).toContain('xlink:href="#a"');
    // The form goes but its content stays, so its paragraph is the first one in the page.
    expect(page.querySelector("p")?.textContent).toBe("in");
    expect(page.querySelector<HTMLElement>("[style]")?.getAttribute("style")).toBe("background: none red");
  });

  // An import is taken out up to its semicolon and no further, hence the space left at the start
  // of the first result. Addresses with data: load nothing and stay.
  it.each([
    ["@import 'a.css'; p { color: red }", " p { color: red }"],
    ["p { color: red } @IMPORT url(b.css)", "p { color: red } "],
    ["@font-face { src: URL(data:font/woff2;base64,AA) }", "@font-face { src: URL(data:font/woff2;base64,AA) }"],
  ])("leaves of %j what is in it", (css, cleaned) => {
    expect(cleanOverlayCss(css)).toBe(cleaned);
  });
});

describe("the words of an HTML layer", () => {
  // Leaves the element itself out and reads its text instead, so that fields of two separately
  // parsed pages can be compared.
  const fieldsOf = (html: string) =>
    findEditableFields(parseOverlayHtml(html)).map(({ id, label, multiline, element }) => ({
      id,
      label,
      multiline,
      text: readFieldText(element),
    }));

  it("are found in any markup, and keep their field", () => {
    const { html } = createHtmlCardElement().data;
    const [heading, message] = fieldsOf(html);
    expect([heading, message]).toMatchObject([
      { label: "Heading", text: "Welcome!" },
      { label: "Message", text: "Thanks for joining the stream" },
    ]);
    // An element without text is normally no field. This one must still be found afterwards, with
    // the same id and label, or the host could not write in it again.
    const emptied = withFieldText(html, heading?.id ?? "", "");
    expect(fieldsOf(emptied)[0]).toMatchObject({ ...heading, text: "" });
    // The Windows line break comes back as a plain one, and the angle brackets are written as
    // text, so they don't become an element.
    const lines = withFieldText(emptied, heading?.id ?? "", "Line one\r\nLine <two>");
    expect(fieldsOf(lines)[0]?.text).toBe("Line one\nLine <two>");
    expect(lines).toMatch(/^<style>/);
    // Writing the text that is already there gives back the very same source, without a trip
    // through the parser.
    expect(withFieldText(lines, heading?.id ?? "", "Line one\nLine <two>")).toBe(lines);
  });

  it("stay in their order while one of them is written", () => {
    const html = "<h1>One</h1><p>Two</p><small>Three</small>";
    const order = (source: string) => fieldsOf(source).map(({ label }) => label);
    // Writing gives the paragraph a field attribute, which moves it from the unnamed fields to the
    // named ones. Without sorting by position it would jump ahead of the heading.
    expect(order(withFieldText(html, "generic:p:1", "2"))).toEqual(order(html));
  });

  it("go where they were, each with its look", () => {
    // "Hello " has 6 of 11 letters, so the first part should get about 11 of the 21 new ones. The
    // word breaks lie at 5 and 13, and 13 is nearer, so it gets "Good morning " and the bold part
    // "everyone".
    const html = withFieldText("<p>Hello <b>world</b></p>", "generic:p:1", "Good morning everyone");
    expect(html).toContain("Good morning <b>everyone</b>");
  });

  it("are found whatever carries them, and apart where they stand apart", () => {
    const html =
      "<p><b>Sale</b> <i>today</i></p><section><b>Until</b> nine</section><ul><li><p>One</p><p>Two</p></li></ul><p> </p>";
    // A paragraph is one field with all that is in it. The section counts because it has text of
    // its own, while the list item has none and leaves its two paragraphs apart. The blank
    // paragraph is no field.
    expect(fieldsOf(html).map(({ text }) => text)).toEqual(["Sale today", "Until nine", "One", "Two"]);
  });

  it("have the names that the author has given them, and are never hidden ones", () => {
    const html = `<!doctype html><html><body><p data-stream-field="a" data-stream-label="Title" data-stream-multiline="false">one</p>
      <p data-stream-field="a">two</p><p>three</p><p style="display: none" data-stream-field="b">four</p></body></html>`;
    // The second use of the name "a" gets a copy number, and a label that follows from its tag.
    // The unnamed paragraph is called 3 because named siblings with the same tag are counted, too.
    expect(fieldsOf(html)).toEqual([
      { id: "a", label: "Title", multiline: false, text: "one" },
      { id: "a:copy:1", label: "Message", multiline: true, text: "two" },
      { id: "generic:p:3", label: "Message", multiline: true, text: "three" },
    ]);
    expect(withFieldText(html, "a:copy:1", "2")).toMatch(/^<!doctype html>/);
  });
});

describe("a card", () => {
  it.each(overlayKindOptions)("$name is known whatever its fields say", ({ html, name }) => {
    const fields = findEditableFields(parseOverlayHtml(html));
    expect(fields.filter(({ id }) => id.startsWith("generic:"))).toEqual([]);
    // Each round parses the source that the round before has written, so the ids must stay the
    // same while other fields change.
    const changed = fields.reduce((source, { id }) => withFieldText(source, id, `My\n${id}`), html);
    expect(changed).not.toBe(html);
    expect(matchOverlayPreset(changed)?.name).toBe(name);
    // Texts may differ from the preset, but styles may not: with other sizes it is no longer taken
    // for the card.
    expect(matchOverlayPreset(changed.replace("26px", "27px").replace("16px", "17px"))).toBeNull();
  });

  it("goes by its own cycle, other HTML by what was chosen", () => {
    const [subscribe] = overlayKindOptions;
    if (!subscribe) throw new Error("No card");
    const animationTiming = { delaySeconds: 2, cycleSeconds: 3, repeatDelaySeconds: 5, playOnce: false };
    // The chosen cycle of 3 seconds gives way to the card's 8, while delay and pause are kept.
    // Without a card the 3 seconds count, and without any timing the cycle never ends.
    const { data } = createOverlayCardElement(subscribe);
    expect(scheduleOf({ ...data, animationTiming }, 7)).toMatchObject({
      begin: 7,
      delay: 2000,
      cycle: 8000,
      pause: 5000,
    });
    expect(scheduleOf({ html: "", animationTiming }, 0).cycle).toBe(3000);
    expect(scheduleOf({ html: "" }, 0).cycle).toBe(Infinity);
  });

  it.each(overlayKindOptions)("$name moves in layers", async ({ html, box, cycle }) => {
    // The card's box is a share of a 1280 by 720 picture, and the design is 1920 wide. Half the
    // width would be 640 pixels, laid out as 960.
    const size = { width: Math.round(1280 * box.w), height: Math.round(720 * box.h), scale: 1280 / 1920 };
    const moving = await layersOf(html, size);
    expect(moving.end).toBe(Infinity);
    const tracks: Track[] = [];
    // Items are either layers, which have items of their own, or still pictures, which don't.
    const collect = ({ track, items }: (typeof moving)["root"]) => {
      if (track) tracks.push(track);
      for (const item of items) if ("items" in item) collect(item);
    };
    collect(moving.root);
    expect(tracks.length).toBeGreaterThan(1);
    // All layers must repeat after the card's whole cycle, as otherwise they would drift apart.
    expect(new Set(tracks.map(({ loop }) => loop))).toEqual(new Set([cycle]));
  });
});

/**
 * Gives the time within the current cycle, or null while nothing is to be seen.
 */
const at = (schedule: Partial<Schedule>, now: number) => {
  const { active, elapsedMs } = scheduleAnimationFrame(
    { begin: 100, delay: 0, cycle: 10, pause: 0, playOnce: false, ...schedule },
    now,
  );
  return active ? elapsedMs : null;
};

it("plays, waits and plays again", () => {
  expect([99, 100, 109, 110].map((now) => at({}, now))).toEqual([null, 0, 9, 0]);
  // The delay counts once: it plays from 105 to 115, pauses until 120 and begins at 0 again
  // without waiting another 5.
  expect([104, 105, 114, 115, 119, 120].map((now) => at({ delay: 5, pause: 5 }, now))).toEqual([
    null,
    0,
    9,
    null,
    null,
    0,
  ]);
  expect([109, 110, 200].map((now) => at({ playOnce: true }, now))).toEqual([9, null, null]);
  expect(at({ cycle: Infinity }, 1e9)).toBe(1e9 - 100);
});

it("finds a layer between two samples, and where it repeats", () => {
  // Seven values make one sample: a matrix of four, the shift in x and y, and the opacity. Here
  // are three samples, shifted by 0, 10 and 20 while they fade from 1 to 0.
  const samples = new Float32Array([1, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 10, 0, 0.5, 1, 0, 0, 1, 20, 0, 0]);
  const track: Track = { samples, step: 100, prefix: 0, loop: 0 };
  expect(poseAt(track, 50)).toEqual([1, 0, 0, 1, 5, 0, 0.75]);
  expect(poseAt(track, 5000)[4]).toBe(20);
  // After the first 100 ms the next 100 repeat. At 350 that is 250 into the loop, so 50 into its
  // third round, which is sample time 150 and a shift of 15.
  expect(poseAt({ ...track, prefix: 100, loop: 100 }, 350)[4]).toBe(15);
});

describe("a picture of HTML", () => {
  // The given CSS stands inside the rule for the box. It may close that rule and open keyframes,
  // which the last brace here then closes.
  const box = (css: string) =>
    `<style>body { background: red } i { position: absolute; left: 0; top: 0; width: 100px; height: 100px; background: blue; ${css} }</style><i></i>`;

  it("is one picture when nothing moves", async () => {
    const picture = await drawn(box(""));
    expect(picture.isSampled).toBe(false);
    const pixel = pixelsOf(picture.at(0) as ImageBitmap);
    expect([pixel(10, 10), pixel(100, 10)]).toEqual([blue, red]);
  });

  it("moves in layers where whole boxes move", async () => {
    const css = "animation: go 1s linear forwards } @keyframes go { to { transform: translateX(200px) }";
    const moving = await layersOf(box(css));
    const seen = [0, 500, 1000, 60_000].map((elapsed) => {
      const pixel = pixelsOf(pictureAt(moving, elapsed));
      return [10, 60, 110].map((x) => pixel(x, 10));
    });
    // The shift of 200px is 100 pixels in the picture. Halfway the box covers 50 to 100, at the
    // end 100 to 150, and it stays there because of "forwards".
    expect(seen).toEqual([
      [blue, red, red],
      [red, blue, red],
      [red, red, blue],
      [red, red, blue],
    ]);
  });

  it.each([
    ["its colour changes", "animation: go 1s linear forwards } @keyframes go { to { background: lime }"],
    [
      "a part without an element moves",
      "} i::after { content: ''; position: absolute; inset: 0; animation: go 1s linear forwards } @keyframes go { to { background: lime }",
    ],
    [
      "it lasts ten minutes",
      "animation: go 600s linear forwards } @keyframes go { 1% { background: lime } to { background: lime }",
    ],
  ])("is drawn for each moment where %s", async (_, css) => {
    const picture = await drawn(box(css));
    expect(picture.isSampled).toBe(true);
    // This is the end of the ten minutes and long after the other two cases. It polls because
    // asking for a moment gives the newest picture that is finished, which may show an earlier
    // one.
    await expect.poll(() => pixelsOf(picture.at(600_000) as ImageBitmap)(10, 10)).toBe("0,255,0,255");
  });

  it("is drawn for each moment where taking it apart takes too long", async () => {
    const entrance = "opacity: 0; animation: go 50s linear forwards } @keyframes go { to { opacity: 1 }";
    // With a time limit that is already over, an animation of opacity that could become layers has
    // to fall back to sampling. The mock must stay until the picture is ready, since the limit is
    // set only after the layout.
    const timeout = vi.spyOn(AbortSignal, "timeout").mockReturnValue(AbortSignal.abort());
    const picture = await drawn(box(entrance));
    timeout.mockRestore();
    expect([picture.moving, picture.isSampled]).toEqual([null, true]);
    await expect.poll(() => pixelsOf(picture.at(50_000) as ImageBitmap)(10, 10)).toBe(blue);
  });

  it("shows what was typed before while it draws what is typed now", async () => {
    const layer = new HtmlLayer(() => {});
    const colourWith = (colour: string) => {
      const { painting } = layer.show({ html: `<style>body { background: ${colour} }</style>` }, layout);
      return painting && "paint" in painting ? pixelsOf(bitmapOf(painting))(10, 10) : null;
    };
    // All three come before the first picture is done, so only red is begun. Lime is skipped,
    // because by the time red is shown the newest wish is blue.
    for (const colour of ["red", "lime", "blue"]) expect(colourWith(colour)).toBeNull();
    await expect.poll(() => colourWith("blue")).toBe(red);
    await expect.poll(() => colourWith("blue")).toBe(blue);
    colourWith("lime");
    expect(colourWith("lime")).toBe(blue);
  });

  it.each([
    ["a comment with lines of its own", "<!---- title ---->"],
    ["a framework's attributes", `<p @click="a" :class="b" (blur)="c" v-on:x="d" x"y>p</p>`],
    ["what a word processor adds", `<p class=MsoNormal>a<o:p>&nbsp;</o:p></p>`],
    ["a drawing program's notes", `<svg xmlns:i="http://i.test/"><i:view i:zoom="1"/><g i:mode="layer"/></svg>`],
    ["letters that are none", "a\u0001b&#12;c\ud83d"],
  ])("draws a page with %s", async (_, extra) => {
    const picture = await drawn(box("") + extra);
    expect(pixelsOf(picture.at(0) as ImageBitmap)(10, 10)).toBe(blue);
  });

  it("draws a document that calls itself XHTML", async () => {
    const page = `<?xml version="1.0"?><!DOCTYPE html><html xmlns="http://www.w3.org/1999/xhtml" xml:lang="en"><body>${box("")}`;
    expect(pixelsOf((await drawn(page)).at(0) as ImageBitmap)(10, 10)).toBe(blue);
  });

  it("shows broken markup as far as it goes, and two hundred elements", async () => {
    const broken = await drawn("<div style='background: blue; width: 100px; height: 100px'><p></i><b>");
    const pixel = pixelsOf(broken.at(0) as ImageBitmap);
    expect([pixel(10, 10), pixel(100, 10)]).toEqual([blue, nothing]);
    // Only one box moves here. Elements that are painted next to each other share a picture, so
    // their number alone must not reach the limit on pictures.
    const many = box("animation: go 1s infinite } @keyframes go { to { opacity: 0 }") + "<b>x</b>".repeat(200);
    await layersOf(many);
  });
});
