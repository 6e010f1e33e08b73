import { randomBytes } from "node:crypto";
import { existsSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const secretLength = 32;

/** A data folder's secret, from which all its keys are made. Made at the first start, readable by this user alone. */
export function secretOf(folder: string): Uint8Array {
  const file = join(folder, "token-secret");
  const stored = existsSync(file) && readFileSync(file);
  if (stored && stored.length === secretLength) return stored;
  const secret = randomBytes(secretLength);
  // Written whole or not at all, whenever the machine stops.
  writeFileSync(`${file}.new`, secret, { mode: 0o600, flush: true });
  renameSync(`${file}.new`, file);
  return secret;
}
