/*
 * Tests my notes from the state to the PDF's content. The first tests drive the room's topics
 * through keeping, forgetting and restoring, once with notes small enough to be kept whole and
 * once with a large picture. The next ones open the real panel and work on its Quill instance. The
 * last ones give HTML straight to notesContent and compare the blocks that come out.
 */
import { TestBed } from "@angular/core/testing";
import Quill from "quill";
import { expect, it } from "vitest";
import { RoomTopics } from "../../room/client/room-topics.ts";
import { roomWith } from "../../room/room-fixture.ts";
import { WebinarService } from "../webinar-service.ts";
import { notesContent } from "./notes-content.ts";
import { NotesPanel } from "./notes-panel.ts";

it("lose nothing with the connection, and are offered when the webinar is over", () => {
  const { room } = roomWith("Ana");
  room.ME_event = { eventName: "Design" } as never;
  const topics = TestBed.inject(RoomTopics);
  const webinar = TestBed.inject(WebinarService);
  webinar.takeNotesText = "<p>Thursday</p>";
  webinar.takeNotesContents = [{ insert: "Thursday\n" }];
  topics.clear();
  expect(webinar.takeNotesText).toBe("<p>Thursday</p>");
  // Has to be taken before forget, which empties the state.
  const kept = topics.keep();
  topics.forget();
  // By now the text is empty, so this call takes the other branch of forget, which must not drop
  // the notes just set aside.
  topics.forget(); // the page closes the room once more
  expect(webinar).toMatchObject({ takeNotesText: "", notesLeft: { eventName: "Design" } });
  expect(webinar.takeNotesContents).toEqual([]);
  topics.restore(kept);
  expect(webinar.takeNotesText).toBe("<p>Thursday</p>");
});

it("have their pictures after a reload", async () => {
  const { room } = roomWith("Ana");
  // These two make up the address under which the whole notes are looked for below.
  Object.assign(room, { _roomId: "100", _peerId: "ana00000" });
  const topics = TestBed.inject(RoomTopics);
  const webinar = TestBed.inject(WebinarService);
  // 600,000 letters exceed the 500,000 that are kept directly, so keep leaves the picture out and
  // stores the whole notes apart.
  const picture = { insert: { image: `data:image/png;base64,${"A".repeat(600_000)}` } };
  const written = { takeNotesText: `<p>Here<img src="${picture.insert.image}"></p>`, displayNotes: true };
  Object.assign(webinar, written, { takeNotesContents: [{ insert: "Here" }, picture] });
  const kept = JSON.stringify(topics.keep());
  expect(kept.length).toBeLessThan(5000);
  // keep doesn't wait for the store, so the test does before it restores from there.
  await expect.poll(async () => (await caches.match("/notes/100/ana00000"))?.ok).toBe(true);
  Object.assign(webinar, { takeNotesText: "", takeNotesContents: [] });
  topics.restore(JSON.parse(kept) as object);
  // Restoring hides the notes until the whole ones are read, so their return shows that reading
  // has ended.
  await expect.poll(() => webinar.displayNotes).toBe(true);
  expect(webinar).toMatchObject({ ...written, takeNotesContents: [{ insert: "Here" }, picture] });
  topics.forget();
  // Forgetting large notes also deletes their stored copy, again without being awaited.
  await expect.poll(() => caches.match("/notes/100/ana00000")).toBeUndefined();
});

/**
 * Waits until the panel is stable, as the editor is only made after the first render.
 */
async function open() {
  const panel = TestBed.createComponent(NotesPanel);
  await panel.whenStable();
  const editor = (panel.nativeElement as Element).querySelector(".ql-container") as Element;
  return { panel, quill: Quill.find(editor) as Quill };
}

it("come back into the editor as they were written", async () => {
  roomWith("Ana");
  const { panel, quill } = await open();
  const code = { insert: "\n", attributes: { "code-block": "any" } };
  quill.setContents(
    [{ insert: "Two  spaces\n\tif (late)" }, code, { insert: "\t\tgo();" }, code, { insert: "\n" }],
    "user",
  );
  // Compared with what Quill made of the input, not with the input itself, since Quill may join or
  // reorder pieces.
  const written = quill.getContents();
  panel.destroy();
  // The second panel is a new one and can have the notes only from the shared state.
  expect((await open()).quill.getContents()).toEqual(written);
});

it("take a pasted table with its head, and no colours but their own, and put all of it on the page", async () => {
  roomWith("Ana");
  const { quill } = await open();
  const html = `<p style="color: black; background: white">Trains</p>
    <table><thead><tr><th>City</th><th>When</th></tr></thead>
    <tbody><tr><td style="color: rgb(0, 0, 0)">Rome</td><td>9:00</td></tr></tbody></table>`;
  quill.clipboard.onPaste({ index: 0, length: 0 }, { html });
  quill.insertText(0, "Red", { color: "#e60000" });
  // Copies the three letters of "Red" and pastes them in front. They carry the editor's mark, so
  // their colour stays and both join to "RedRed".
  quill.clipboard.onPaste({ index: 0, length: 0 }, quill.clipboard.onCopy({ index: 0, length: 3 }, false));
  const row = (...cells: string[]) => ({ columns: cells.map((text) => ({ text: [{ text }] })) });
  const content = notesContent(quill.root.innerHTML);
  expect(content.slice(0, 3)).toMatchObject([
    { text: [{ text: "RedRed", color: "#e60000" }, { text: "Trains" }] },
    row("City", "When"),
    row("Rome", "9:00"),
  ]);
  // One colour in all: that of "RedRed". Those of "Trains" and "Rome" came from outside and are
  // gone.
  expect(JSON.stringify(content).match(/"color"/g)).toHaveLength(1);
});

it("count in lists as the editor does", () => {
  const line = (list: string, level = 0) => `<li data-list="${list}" class="ql-indent-${String(level)}">x</li>`;
  const [one, point, a] = [line("ordered"), line("bullet", 1), line("ordered", 1)];
  const list = [one, point, one, a, a, one, a, "<p>Then</p>", one].join("");
  // Blocks without a start number, here the bullet and the paragraph, are left out of the marks.
  const marks = notesContent(list).flatMap((block) => {
    const { type = "", start = 0 } = block as { type?: string; start?: number };
    return start ? `${type} ${String(start)}` : [];
  });
  // The bullet doesn't interrupt the outer count, which goes on with 2. The inner count starts
  // again after the outer 3, and the paragraph makes the outer one start again at 1.
  expect(marks).toEqual([
    "decimal 1",
    "decimal 2",
    "lower-alpha 1",
    "lower-alpha 2",
    "decimal 3",
    "lower-alpha 1",
    "decimal 1",
  ]);
});

it("go onto pages with their look, and without pictures from elsewhere", () => {
  const html = `<h1>Plan</h1>
    <ol><li data-list="ordered"><span class="ql-ui"></span>One</li><li data-list="ordered">Two</li></ol>
    <p class="ql-align-center">Some <strong>bold <em>words</em></strong><span style="color: rgb(230, 0, 0)"> in red</span></p>
    <p><img src="https://elsewhere.example/spy.png" /></p>`;
  // Each numbered item is a list of its own, so its start carries the number. The colour 230, 0, 0
  // turns into hex e60000, and the paragraph with the foreign picture keeps just a space.
  expect(notesContent(html)).toMatchObject([
    { fontSize: 22, bold: true, text: [{ text: "Plan" }] },
    { ol: [{ text: [{ text: "One" }] }], start: 1 },
    { ol: [{ text: [{ text: "Two" }] }], start: 2 },
    {
      alignment: "center",
      text: [
        { text: "Some " },
        { text: "bold ", bold: true },
        { text: "words", bold: true, italics: true },
        { text: " in red", color: "#e60000" },
      ],
    },
    { text: " " },
  ]);
});
