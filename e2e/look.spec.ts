/*
 * Checks the checker of pages itself, against small pages made for the purpose. The first scenario
 * draws each page of a table and compares the joined list of faults with a pattern; some rows look
 * suspicious but must yield nothing. The second covers what can't be drawn that way: errors, which
 * `listenTo` collects as they happen, and pages that are blank or give no answer, which `faultsOf`
 * has to report by itself.
 */
import { faultsOf, listenTo } from "./look.ts";
import { expect, test } from "./people.ts";

/**
 * The given style comes last, so it can override what stands before it, as the row with the sticky
 * bar does. In the row with the half-covered button, the block starts at 100 px and the button,
 * 200 px wide, ends at about 208 with the usual body margin, so about half of it is hidden and 6
 * of 12 presses are lost.
 */
const cover = (style: string) => `<div style="position: absolute; top: 0; background: teal; ${style}">Block</div>`;
/**
 * Cuts off what is wider than 60 px without any mark. Rows add to it what makes the cut
 * acceptable, such as an ellipsis or an arrow, and then expect no fault.
 */
const narrow = "width: 60px; overflow: hidden; white-space: nowrap";

/** What stands on a page, and what is told of it. */
const pages: [what: string, content: string, told: RegExp][] = [
  [
    "a title on its date",
    `<h1 style="height: 30px; width: 300px">A title of more than one line</h1><p>Tomorrow</p>`,
    /^"Tomorrow" \(p\) stands on "A title.*" \(h1\)$/,
  ],
  [
    "a page 64 px high",
    `<main style="height: 64px; overflow: auto">${"<p>Ana <button>Approve</button></p>".repeat(40)}</main>`,
    /^"Ana Approve.*" \(main\) shows 64 px of \d+, and the window is empty below it$/,
  ],
  [
    "a button half under a block",
    `<button style="width: 200px; height: 40px">Return</button>${cover("left: 100px; width: 300px; height: 90px")}`,
    /^"Return" \(button\) lies under "Block" \(div\), which takes 6 of 12 presses$/,
  ],
  [
    "dark words on dark",
    `<p style="background: #222; color: #333">Who?</p>`,
    /^"Who\?" \(p\) can't be read: #333333 on #222222/,
  ],
  ["a page that scrolls sideways", `<hr style="width: 2000px">`, /^the page scrolls \d+ px sideways: \(hr\) ends/],
  [
    "words that just end",
    `<div style="${narrow}">Nobody knows how</div>`,
    /^"Nobody knows how" \(div\) is cut without a sign/,
  ],
  [
    "a button out of reach",
    `<div style="${narrow}">Link <button>Copy link</button></div>`,
    /^"Copy link" \(button\) is cut:.*$/,
  ],
  [
    "a button beyond the end of a closed strip",
    `<div style="${narrow}">Copy or <button style="margin-left: 40px">Leave</button></div>`,
    /^"Leave" \(button\) is cut: 100 % of it lies outside of "Copy or Leave" \(div\)$/m,
  ],
  [
    "a dialog higher than the window",
    `<div role="dialog" style="position: fixed; top: 100px"><hr style="height: 2000px"><button>Save</button></div>`,
    /^"Save" \(button\) is cut: 100 % of it lies outside of the window$/,
  ],
  [
    "a menu beyond the edge",
    `<div role="menu" style="position: fixed; right: -30px">Settings of the room</div>`,
    /^"Settings of the room" \(div\) is cut without a sign by the window$/,
  ],
  [
    "a button behind its own box",
    `<div style="position: relative; z-index: 0; background: teal; padding: 9px">
      <button style="position: relative; z-index: -1; pointer-events: none">Return</button></div>`,
    /^"Return" \(button\) lies under "Return" \(div\), which takes 8 of 12 presses$/,
  ],
  [
    "a high dialog that scrolls",
    `<div role="dialog" style="position: fixed; inset: 0; overflow: auto"><hr style="height: 2000px"><button>Save</button></div>`,
    /^$/,
  ],
  [
    "tabs with an arrow for more",
    `<div style="display: flex"><div style="${narrow}"><p role="tablist">Audio <button role="tab">Video</button></p></div>
      <button>Next</button></div>`,
    /^$/,
  ],
  ["a round button", `<button style="width: 60px; height: 60px; border-radius: 50%">Go</button>`, /^$/],
  ["words that end with dots", `<div style="${narrow}; text-overflow: ellipsis">Nobody knows how</div>`, /^$/],
  ["words on a picture", `<p style="background: linear-gradient(#000, #222); color: #333">Who knows</p>`, /^$/],
  [
    "a menu over a button",
    `<button>Return</button><div role="menu">${cover("width: 300px; height: 90px")}</div>`,
    /^$/,
  ],
  [
    "a button that scrolls out from under a bar",
    `<div style="height: 3000px"></div><button>Next</button>${cover("position: sticky; bottom: 0; height: 60px")}`,
    /^$/,
  ],
];

test("a look at a page tells its faults, and nothing else", async ({ visitor }) => {
  const context = (await visitor()).context();
  // A page without faults gives an empty string, which `/^$/` matches. Several faults give several
  // lines, so a pattern with both ends fixed and no `m` flag also demands that there is no second
  // fault.
  const look = async (content: string) => {
    const page = await context.newPage();
    await page.setContent(content);
    const faults = await faultsOf(page);
    await page.close();
    return faults.join("\n");
  };
  // All pages are looked at together, since a fault has to last through pauses of 0, 600, 1200 and
  // 3000 ms, almost 5 seconds for each faulty page.
  const found = await Promise.all(pages.map(([, content]) => look(content)));
  // Soft, so that one wrong row doesn't hide the others; each failure carries the row's name.
  for (const [index, [what, , told]] of pages.entries()) expect.soft(found[index], what).toMatch(told);
});

test("a page that threw, is blank, hangs or has crashed is at fault", async ({ chromium }) => {
  const context = await chromium.newContext();
  // Must come before the first page opens, as only what happens from now on is noted.
  const complaints = listenTo(context);
  const open = async (content: string) => {
    const page = await context.newPage();
    await page.goto(`data:text/html,${content}`);
    return page;
  };
  const press = await open("<button onclick='missing()'>Copy link</button>");
  await press.getByRole("button").click();
  await press.evaluate(() => console.error("ERROR", new TypeError("No such link")));
  // Logged as an error but without `ERROR` at its start, so it must not be noted. The exact list
  // of three below would fail with a fourth entry.
  await press.evaluate(() => console.error("A line was lost"));
  const gone = "data:text/plain,no script";
  // Text is no module, so the import fails. The page logs this only as a warning, which is noted
  // all the same because of its wording.
  await press.evaluate((script) => import(script).catch((error: unknown) => console.warn(error)), gone);
  await expect
    .poll(() => complaints)
    .toEqual([
      expect.stringContaining("missing is not defined"),
      expect.stringContaining("No such link"),
      expect.stringContaining("dynamically imported module"),
    ]);

  const [blank, hanging, crashed] = await Promise.all([open("<div></div>"), open("<p>Hello"), open("<p>Hello")]);
  // Not awaited, as the loop never ends and holds the page's thread, which leaves every later look
  // without an answer. The catch takes the rejection that comes when the page is closed at last.
  void hanging
    .evaluate(() => {
      for (;;);
    })
    .catch(() => {});
  // The navigation itself fails when the page crashes, and that failure is expected.
  await crashed.goto("chrome://crash").catch(() => {});
  // Two silences make a page one that doesn't answer. With 5000 ms each and the pause of 600 ms
  // between them that takes about 10.6 seconds, where the default patience would need over 40.
  const found = await Promise.all([blank, hanging, crashed].map((page) => faultsOf(page, 5000)));
  expect(found).toEqual([["the page is blank"], ["the page doesn't answer"], ["the page doesn't answer"]]);
});
