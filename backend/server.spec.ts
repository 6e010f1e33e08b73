import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it } from "vitest";
import { startBackend } from "./server.ts";

let dataFolder: string;
let backend: Awaited<ReturnType<typeof startBackend>>;
const start = () => startBackend({ port: 0, dataFolder, pageFolder: dataFolder });

beforeEach(async () => {
  dataFolder = mkdtempSync(join(tmpdir(), "vimo-"));
  backend = await start();
});
afterEach(async () => {
  await backend.close();
  rmSync(dataFolder, { recursive: true });
});

async function call(path: string, body?: unknown, token = "") {
  const answer = await fetch(backend.url + path, {
    headers: { authorization: token },
    ...(body === undefined ? {} : { method: "POST", body: typeof body === "string" ? body : JSON.stringify(body) }),
  });
  return { status: answer.status, ...((await answer.json()) as { token: string; error: string; user: unknown }) };
}

const ana = { fullName: "Ana Lopez", email: "ana@example.com", password: "a good password" };

it("keeps accounts and sessions over a restart, until signing out", async () => {
  const { token } = await call("/user/signup", ana);
  await backend.close();
  backend = await start();
  expect(await call("/user/getUserDetails", undefined, token)).toMatchObject({
    user: { firstName: "Ana", lastName: "Lopez" },
  });
  await call("/user/logout", {}, token);
  expect(await call("/user/getUserDetails", undefined, token)).toMatchObject({ status: 401, error: "Sign in first" });
});

it.each([
  ["no JSON", "/user/signup", "{", 400],
  ["a missing field", "/user/signup", { email: ana.email }, 400],
  ["a short password", "/user/signup", { ...ana, password: "short" }, 400],
  ["a taken address, in capitals", "/user/signup", { ...ana, email: "ANA@example.com" }, 409],
  ["a wrong password", "/user/login", { email: ana.email, password: "wrong" }, 403],
  ["an unknown address", "/user/login", { email: "bo@example.com", password: ana.password }, 403],
])("answers %s with a reason", async (_, path, body, status) => {
  await call("/user/signup", ana);
  const answer = await call(path, body);
  expect(answer.status).toBe(status);
  expect(answer.error).toBeTruthy();
});
