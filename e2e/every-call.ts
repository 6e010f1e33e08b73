// All calls of the platform, for tests that also try those added later.
import { globSync } from "node:fs";
import { join } from "node:path";
import type { RestCall } from "../protocol/rest/call.ts";

type Exported = Record<string, Record<string, Partial<RestCall> | undefined>>;

/** The platform's calls, by their names. */
export async function everyCall() {
  const folder = join(import.meta.dirname, "../protocol/rest");
  const files = globSync("*-calls.ts", { cwd: folder }).map((file) => import(join(folder, file)) as Promise<Exported>);
  return (await Promise.all(files))
    .flatMap((file) => Object.values(file))
    .flatMap((list) => Object.entries(list))
    .filter((entry): entry is [string, RestCall] => !!entry[1]?.method && !!entry[1].body);
}
