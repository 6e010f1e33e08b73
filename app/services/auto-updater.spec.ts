/*
 * Takes `AutoUpdater` through check, download and install on real folders, with a release that is
 * packed by tar and signed with a key pair made here. The release lies in a local folder, so no
 * server is needed. The calls build on each other: a check finds the release, a download needs one
 * that was found, and an install needs a finished download. The tests also break single steps and
 * look at what is left of the old program and its data.
 */
import { createHash, generateKeyPairSync, sign } from "node:crypto";
import { existsSync, mkdirSync, mkdtempDisposableSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it } from "vitest";
import type { UpdateState } from "../../protocol/bridge.ts";
import { runProgram } from "../run-program.ts";
import { AutoUpdater } from "./auto-updater.ts";

const keys = generateKeyPairSync("ed25519");
const releaseKey = keys.publicKey.export({ type: "spki", format: "pem" }).toString();

/** A program's folder with version 1.9.0 and a release of 1.10.0 beside it. */
async function release(
  folder: string,
  {
    sha256,
    size,
    key = keys.privateKey,
    isPacked = true,
  }: { sha256?: string; size?: number; key?: typeof keys.privateKey; isPacked?: boolean } = {},
) {
  const at = (...names: string[]) => join(folder, ...names);
  // The release brings a `data` folder of its own. The install has to drop it, or the name would
  // count as taken and the user's data would stay behind in the old folder.
  for (const name of ["releases", "new", "new/data", "program/node_modules", "program/data", "program/more data"])
    mkdirSync(at(name), { recursive: true });
  writeFileSync(at("program", "version"), "old");
  writeFileSync(at("program", "node_modules", "package"), "");
  for (const data of ["data", "more data"]) writeFileSync(at("program", data, "events"), "");
  writeFileSync(at("new", "version"), "new");
  await runProgram("tar", ["-czf", at("releases", "vimo.tar.gz"), "-C", at("new"), "."]);
  // Done before size and hash are taken, so the download passes and only unpacking fails.
  if (!isPacked) writeFileSync(at("releases", "vimo.tar.gz"), "what no program unpacks");
  const archive = readFileSync(at("releases", "vimo.tar.gz"));
  const hash = sha256 ?? createHash("sha256").update(archive).digest("hex");
  // A wrong size or hash given by a test gets signed too, so the signature holds and only the
  // download can notice.
  const file = { file: "vimo.tar.gz", size: size ?? archive.length, sha256: hash };
  const manifest = JSON.stringify({ version: "1.10.0", ...file });
  writeFileSync(at("releases", "release.json"), manifest);
  // Ed25519 takes no separate digest, hence null, just as in the updater's check.
  writeFileSync(at("releases", "release.json.sig"), sign(null, Buffer.from(manifest), key).toString("base64"));
  const states: UpdateState["status"][] = [];
  const settings = {
    releases: at("releases"),
    releaseKey,
    programFolder: at("program"),
  };
  // Each call acts like a fresh start of the program: a new state, but the same folders and the
  // same list of states.
  const updater = (version: string, downloads = "updates") =>
    new AutoUpdater({ ...settings, version, downloadFolder: at(downloads) }, ({ status }) => {
      // Progress reports repeat "downloading", as often as time allows, so only changes are kept.
      if (states.at(-1) !== status) states.push(status);
    });
  return { updater, states, programFile: (name: string) => at("program", name) };
}
const newFolder = () => mkdtempDisposableSync(join(tmpdir(), "vimo-update-"));

it("checks, downloads and puts the new version in the old one's place", async () => {
  using folder = newFolder();
  const { updater, states, programFile } = await release(folder.path);
  expect(await updater("1.10.0").check()).toMatchObject({ status: "none" });
  states.length = 0;
  // 1.10.0 is newer as 10 > 9 in the second place, though as text it would sort before 1.9.0.
  const old = updater("1.9.0");
  expect(await old.check()).toMatchObject({ status: "available", version: "1.10.0" });
  expect(await old.download()).toMatchObject({ status: "ready" });
  expect(await old.install()).toBe(true);
  expect(states).toEqual(["checking", "available", "downloading", "ready"]);
  expect(readFileSync(programFile("version"), "utf8")).toBe("new");
  for (const kept of ["node_modules/package", "data/events", "more data/events"])
    expect(existsSync(programFile(kept))).toBe(true);
});

it("brings back the data that an update left when the power went, and gives up no others", async () => {
  using folder = newFolder();
  const { updater, programFile } = await release(folder.path);
  const left = join(folder.path, "program.previous");
  const update = async () => {
    const old = updater("1.9.0");
    await old.check();
    await old.download();
    return old.install();
  };
  mkdirSync(left);
  // As if the power went after the folders were swapped and before the data moved: the program has
  // none, so the install fetches them back first.
  renameSync(programFile("data"), join(left, "data"));
  expect(await update()).toBe(true);
  expect(existsSync(programFile("data/events"))).toBe(true);

  // Now both folders hold data. What is left can't be moved over the program's own, and going on
  // would delete it, so the install refuses.
  mkdirSync(join(left, "data"), { recursive: true });
  await expect(update()).rejects.toThrow("holds data");
  expect(existsSync(join(left, "data"))).toBe(true);
});

it("offers what could not be installed only to who asks", async () => {
  using folder = newFolder();
  const { updater, programFile } = await release(folder.path, { isPacked: false });
  const old = updater("1.9.0");
  await old.check({ isAsked: false });
  expect(await old.download()).toMatchObject({ status: "ready" });
  await expect(old.install()).rejects.toThrow();
  expect(readFileSync(programFile("version"), "utf8")).toBe("old");
  // The failed install left the version's name in the download folder, where a new updater finds
  // it. The old one is still "ready" and would return that without looking.
  expect(await updater("1.9.0").check({ isAsked: false })).toMatchObject({ status: "none" });
  expect(await updater("1.9.0").check()).toMatchObject({ status: "available" });
});

it("refuses what its maker did not sign, and a file that isn't the released one", async () => {
  using folder = newFolder();
  const forged = await release(folder.path, { key: generateKeyPairSync("ed25519").privateKey });
  expect(await forged.updater("1.9.0").check()).toMatchObject({ status: "error" });
  // This second release overwrites the forged one in the same folder, now with the right key.
  const swapped = (await release(folder.path, { sha256: "00" })).updater("1.9.0");
  await swapped.check();
  expect(await swapped.download()).toMatchObject({ status: "error" });
  expect(await swapped.install()).toBe(false);
  // The archive is longer than 10 bytes, so reading stops before the hash is ever compared.
  const endless = (await release(folder.path, { size: 10 })).updater("1.9.0");
  await endless.check();
  expect(await endless.download()).toMatchObject({ error: expect.stringContaining("sends more") as string });
});

it("lets one of two apps replace the folder that both run from", async () => {
  using folder = newFolder();
  const { updater } = await release(folder.path);
  // Separate download folders, as an install deletes its archive even when it fails and could take
  // it from the other.
  const both = [updater("1.9.0"), updater("1.9.0", "other updates")];
  for (const one of both) {
    await one.check();
    await one.download();
  }
  // The first install takes the lock before it awaits anything, so it is certain to win.
  const [first, second] = await Promise.allSettled(both.map((one) => one.install()));
  expect(first).toMatchObject({ value: true });
  expect(second).toMatchObject({ status: "rejected" });
});

it("is unsupported without a release address", async () => {
  // The state is settled in the constructor, and a check returns it before reading anything.
  const settings = { version: "1.0.0", releases: "", releaseKey: "", downloadFolder: "", programFolder: "" };
  expect(await new AutoUpdater(settings, () => {}).check()).toMatchObject({ status: "unsupported" });
});
