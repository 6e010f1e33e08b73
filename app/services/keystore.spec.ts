import { chmodSync, mkdtempDisposableSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import { Keystore } from "./keystore.ts";

const newFolder = () => mkdtempDisposableSync(join(tmpdir(), "vimo-keys-"));
afterEach(() => vi.unstubAllEnvs());

it("without the system's keystore holds the key in a file for the user alone", async () => {
  using folder = newFolder();
  vi.stubEnv("PATH", "");
  const sealed = await new Keystore(folder.path).seal("stream key");
  expect(await new Keystore(folder.path).unseal(sealed)).toBe("stream key");
  expect(statSync(join(folder.path, "keystore")).mode & 0o777).toBe(0o600);
  await expect(new Keystore(folder.path).unseal("bm90aGluZw==")).rejects.toThrow("not sealed on this computer");
});

it("makes no second key while the system's keystore is locked", async () => {
  using folder = newFolder();
  const program = join(folder.path, "secret-tool");
  writeFileSync(program, `#!/bin/sh\nif [ "$1" = store ]; then cat > "$0.key"; else cat "$0.key"; fi\n`);
  chmodSync(program, 0o755);
  vi.stubEnv("PATH", folder.path + delimiter + (process.env["PATH"] ?? ""));
  const sealed = await new Keystore(folder.path).seal("stream key");
  const key = readFileSync(`${program}.key`);
  expect(readFileSync(join(folder.path, "keystore"), "utf8")).not.toContain(key.toString());

  rmSync(`${program}.key`);
  const keystore = new Keystore(folder.path);
  await expect(keystore.unseal(sealed)).rejects.toThrow("Unlock it and try again");
  writeFileSync(`${program}.key`, key);
  expect(await keystore.unseal(sealed)).toBe("stream key");
});
