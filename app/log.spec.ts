import { mkdirSync, mkdtempDisposableSync, readdirSync, readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it } from "vitest";
import { Log, withoutSecrets } from "./log.ts";

it.each([
  ["rtmp://live.example/app/s3cret failed", "rtmp://live.example/app/*** failed"],
  ["rtmp://maya:s3cret@live.example/app/s3cret?sign=s3/cret", "rtmp://***@live.example/app/***"],
  ["opening /room/12?pwd=s3cret&lang=en", "opening /room/12?pwd=***&lang=en"],
  [`{ authorization: 'Bearer s3cret', "password":"s3cret" }`, `{ authorization: '***', "password":"***" }`],
  ["eyJhbGciOi.eyJzdWIi.s3cret was refused", "*** was refused"],
])("%s", (message, logged) => expect(withoutSecrets(message)).toBe(logged));

it("writes one line an entry, and keeps thirty days", () => {
  using folder = mkdtempDisposableSync(join(tmpdir(), "vimo-log-"));
  for (const day of ["2026-03-01", "2026-03-02", "notes"]) mkdirSync(join(folder.path, day));
  const log = new Log(folder.path);
  log.prune(new Date(2026, 3, 1));
  expect(readdirSync(folder.path).sort()).toEqual(["2026-03-02", "notes"]);
  log.warn("Disk:", new Error("full\nvery full"));
  const today = readdirSync(folder.path).find((name) => name > "2026-03-02" && name < "n") ?? "";
  expect(readFileSync(join(folder.path, today, "main.log"), "utf8")).toMatch(
    /^[\d-]{10} [\d:]{8}\.\d{3} \[warn\] Disk: Error: full \| very full.*\n$/,
  );
});
