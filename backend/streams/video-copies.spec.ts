/*
 * Checks VideoCopies with small shell scripts as its copying program, each of which gets a link as
 * $1 and the path to fill as $2. The temporary folder of each test is the data folder and also
 * holds the script.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it } from "vitest";
import { VideoCopies } from "./video-copies.ts";

let folder: string;
beforeEach(() => (folder = mkdtempSync(join(tmpdir(), "vimo-"))));
afterEach(() => rmSync(folder, { recursive: true }));

/** A copier that writes down each link that it is asked for. */
const copier = (script: string) => {
  const program = join(folder, "copier");
  writeFileSync(program, `#!/bin/sh\n${script}\n`, { mode: 0o700 });
  return new VideoCopies(folder, program);
};

it("copies a video once, however often and under whatever link it is wanted", async () => {
  const copies = copier(`echo "$1" >> ${folder}/asked; sleep 0.1; echo film > "$2"`);
  const links = ["https://youtu.be/abc?si=x", "https://www.youtube.com/watch?v=abc"];
  expect(await Promise.all(links.map((link) => copies.copy(link, "ana")))).toEqual(["abc", "abc"]);
  expect(await copies.copy("https://youtu.be/abc", "bo")).toBe("abc");
  // Both links have the id abc, so the second joins the copy that is still coming and the third
  // finds the file. The script gets the address built from the id, not the link that was sent.
  expect(readFileSync(join(folder, "asked"), "utf8")).toBe("https://www.youtube.com/watch?v=abc\n");
  expect(readFileSync(copies.pathOf("abc") ?? "", "utf8")).toBe("film\n");
  expect(copies.pathOf("../copier")).toBeNull();
});

it("says what is wrong with a link, a program, or a platform that has none", async () => {
  const failing = copier("exit 1");
  await expect(failing.copy("https://youtu.be/abc", "ana")).rejects.toThrow("Try another link");
  expect(failing.pathOf("abc")).toBeNull();
  // About 32 GB is more than all copies together may have, so the new file is itself removed to
  // make room.
  await expect(copier('truncate -s 30G "$2"').copy("https://youtu.be/long", "ana")).rejects.toThrow("no room");
  await expect(failing.copy("https://example.com/abc", "ana")).rejects.toThrow("a link to a YouTube video");
  await expect(new VideoCopies(folder, undefined).copy("https://youtu.be/abc", "ana")).rejects.toThrow("Choose a file");
});

it("gives room to what came last, however old its file says it is", async () => {
  const dated = (size: string) => copier(`truncate -s ${size} "$2"; touch -d 2015-01-01 "$2"`);
  await dated("15G").copy("https://youtu.be/former", "ana");
  const copies = dated("10G");
  await copies.copy("https://youtu.be/new", "ana");
  // 16.1 and 10.7 GB exceed the 20 GB allowed. Without a fresh date before the renaming, the new
  // copy would look older and might go first.
  expect([copies.pathOf("former"), copies.pathOf("new")]).toEqual([null, expect.any(String)]);
});
