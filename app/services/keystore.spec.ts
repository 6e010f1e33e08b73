/*
 * Runs the keystore in a temporary folder, first with an empty PATH and then with a shell script
 * in the place of secret-tool. An instance remembers its key once opened, so a new Keystore is
 * made wherever the key has to be found again from what was stored.
 */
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
  // Seven bytes once decoded, fewer than the 12 of the nonce alone, so decrypting throws and
  // unseal turns that into its own error.
  await expect(new Keystore(folder.path).unseal("bm90aGluZw==")).rejects.toThrow("not sealed on this computer");
});

it("makes a second key only when the first is gone from the system's keystore, not while that is locked", async () => {
  using folder = newFolder();
  const program = join(folder.path, "secret-tool");
  // Its state lies in files beside it: "lookup" fails without the .key file, and "search" prints
  // an item only while .locked exists.
  writeFileSync(
    program,
    `#!/bin/sh
case $1 in
  store) cat > "$0.key" ;;
  lookup) cat "$0.key" ;;
  search) [ ! -e "$0.locked" ] || echo "[/org/freedesktop/secrets/collection/login/1]" ;;
esac
`,
  );
  chmodSync(program, 0o755);
  // The rest of PATH stays, as the script itself needs cat.
  vi.stubEnv("PATH", folder.path + delimiter + (process.env["PATH"] ?? ""));
  const sealed = await new Keystore(folder.path).seal("stream key");
  const key = readFileSync(`${program}.key`);
  expect(readFileSync(join(folder.path, "keystore"), "utf8")).not.toContain(key.toString());

  rmSync(`${program}.key`);
  writeFileSync(`${program}.locked`, "");
  const keystore = new Keystore(folder.path);
  await expect(keystore.unseal(sealed)).rejects.toThrow("Unlock it and try again");
  // The failed attempt was forgotten, so the same instance looks again. The lookup now succeeds,
  // and .locked no longer matters.
  writeFileSync(`${program}.key`, key);
  expect(await keystore.unseal(sealed)).toBe("stream key");

  rmSync(`${program}.key`);
  rmSync(`${program}.locked`);
  await expect(new Keystore(folder.path).unseal(sealed)).rejects.toThrow("not sealed on this computer");
  const next = await new Keystore(folder.path).seal("next key");
  expect(await new Keystore(folder.path).unseal(next)).toBe("next key");
});
