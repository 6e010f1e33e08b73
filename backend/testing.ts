import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach } from "vitest";
import { startBackend } from "./server.ts";
import { settingsOf } from "./settings.ts";

/** A call's answer. Specs look at its fields, and nothing relies on them. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Answer = { status: number; error?: string } & Record<string, any>;

/** A back end of its own for each test, with an empty data folder. */
export function testBackend() {
  const dataFolder = () => folder;
  let folder: string;
  let backend: Awaited<ReturnType<typeof startBackend>>;
  const start = async (settings: Record<string, string> = {}) => {
    const environment = {
      VIMO_PORT: "0",
      VIMO_DATA: folder,
      VIMO_MEDIA: "small",
      VIMO_MEDIA_ADDRESS: "127.0.0.1",
      ...settings,
    };
    backend = await startBackend(settingsOf(environment), folder);
  };
  beforeEach(async () => {
    folder = mkdtempSync(join(tmpdir(), "vimo-"));
    await start();
  });
  afterEach(async () => {
    await backend.close();
    rmSync(folder, { recursive: true });
  });

  async function call(path: string, body?: unknown, token = "", network = ""): Promise<Answer> {
    const answer = await fetch(backend.url + path, {
      headers: { authorization: token, "x-forwarded-for": network },
      ...(body === undefined ? {} : { method: "POST", body: bodyOf(body) }),
    });
    return { status: answer.status, ...((await answer.json()) as object) };
  }

  return {
    dataFolder,
    url: () => backend.url,
    /** Starts it again with the same data, and with other settings if they are given. */
    restart: async (settings?: Record<string, string>, meanwhile = () => {}) => {
      await backend.close();
      meanwhile();
      await start(settings);
    },
    call,
    /** Makes an account and resolves with its token. */
    signUp: async (email: string, fullName = "Ana Lopez") =>
      (await call("/user/signup", { fullName, email, password: "a good password" }))["token"] as string,
    /** Makes an event of this kind, within the next hour. */
    createEvent: async (kind: object, token: string) => {
      const { eventNumber } = await call("/event/generateEventDetail", {}, token);
      const times = { startTime: Date.now(), endTime: Date.now() + 3_600_000 };
      const event = { eventName: "Thursday", eventNumber: eventNumber as string, ...times, ...kind };
      return (await call("/event/createEvent", { event }, token))["event"] as { eventId: number; eventNumber: string };
    },
  };
}

const bodyOf = (body: unknown) => (typeof body === "string" || body instanceof FormData ? body : JSON.stringify(body));
