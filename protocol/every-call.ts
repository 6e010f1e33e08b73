// For tests that try all calls, also the next one.
import { globSync } from "node:fs";
import { join } from "node:path";
import type { RestCall } from "./rest/call.ts";

type Exported = Record<string, Record<string, Partial<RestCall> | undefined>>;

/** The platform's calls, by their names. */
export async function everyCall() {
  const { dirname } = import.meta;
  const files = globSync("rest/*-calls.ts", { cwd: dirname }).map(
    (file) => import(join(dirname, file)) as Promise<Exported>,
  );
  return (await Promise.all(files))
    .flatMap((file) => Object.values(file))
    .flatMap((list) => Object.entries(list))
    .filter((entry): entry is [string, RestCall] => !!entry[1]?.method && !!entry[1].body);
}
