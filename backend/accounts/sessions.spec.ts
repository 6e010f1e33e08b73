/*
 * Checks that a session still answers when its last use can't be written down, which `Sessions`
 * does over its second connection.
 */
import { mkdtempDisposableSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { expect, it, vi } from "vitest";
import { Sessions } from "./sessions.ts";

it("keeps nobody out because the disk is full", async () => {
  using folder = mkdtempDisposableSync(join(tmpdir(), "vimo-sessions-"));
  const file = join(folder.path, "vimo.sqlite");
  const database = new DatabaseSync(file);
  database.exec("CREATE TABLE users (id INTEGER PRIMARY KEY); INSERT INTO users VALUES (1)");
  // Writes over a read-only connection fail, as they would on a full disk.
  const full = new DatabaseSync(file, { readOnly: true });
  const sessions = new Sessions(database, full, new Uint8Array(32));
  const token = await sessions.start(1);
  // A day is longer than the hour after which `of` notes a new use, and far shorter than the 40
  // days that end a session.
  database.exec("UPDATE sessions SET usedAt = usedAt - 24 * 3600000");
  const told = vi.spyOn(console, "error").mockReturnValue();
  expect(await sessions.of(token)).toMatchObject({ userId: 1 });
  expect(told).toHaveBeenCalledOnce();
  for (const one of [full, database]) one.close();
});
