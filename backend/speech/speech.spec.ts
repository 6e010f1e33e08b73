import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from "vitest";
import { WebSocket, WebSocketServer } from "ws";
import type { EventRecord } from "../../protocol/event-record.ts";
import { speechFormat } from "../../protocol/speech.ts";
import { Attempts } from "../brakes/attempts.ts";
import { Shares } from "../brakes/shares.ts";
import { refuse } from "../room/refuse.ts";
import { testBackend } from "../testing.ts";
import { serveSockets } from "../upgrades.ts";
import { englishModel, speechLibrary } from "./english.ts";
import { LocalEngine } from "./local-engine.ts";
import { OutsideEngine } from "./outside-engine.ts";
import { captionHandlers } from "./speech.ts";
import type { SpeechEngine } from "./speech-engine.ts";
import { type Speaker, SpeechSessions } from "./speech-sessions.ts";
import { written } from "./written.ts";

/** One second of silence, the sentence "He might even have been made amiable himself", and silence. */
const speech = readFileSync(join(import.meta.dirname, "../../e2e/media/speech.wav")).subarray(44);
const setup = { setup: { model: "any" } };
const audio = (sound: Buffer) => ({
  realtimeInput: { audio: { data: sound.toString("base64"), mimeType: speechFormat } },
});
const tenths = Array.from({ length: Math.floor(speech.length / 3200) }, (_, at) =>
  speech.subarray(at * 3200, (at + 1) * 3200),
);

async function serve(engine: SpeechEngine) {
  const server = createServer();
  const sessions = new SpeechSessions(engine);
  const close = serveSockets(server, { [SpeechSessions.path]: sessions }, new Shares(1000));
  await new Promise<void>((ready) => server.listen(0, "127.0.0.1", ready));
  const origin = `ws://127.0.0.1:${String((server.address() as AddressInfo).port)}`;
  return {
    sessions,
    origin,
    open: (id: string, share: Omit<Speaker, "id"> = { payer: id, among: "one host", most: 100 }) =>
      new Page(origin + SpeechSessions.path + sessions.configFor({ id, ...share }).token),
    close: () => {
      close();
      engine.close();
      server.close();
    },
  };
}

/** Speaks to the recognition as a page does. */
class Page {
  readonly socket: WebSocket;
  readonly texts: string[] = [];
  readonly closed: Promise<number>;
  #changed = () => {};

  constructor(address: string) {
    this.socket = new WebSocket(address);
    this.socket.on("error", () => {});
    this.closed = new Promise((done) => this.socket.once("close", done));
    this.socket.on("open", () => this.send(setup));
    this.socket.on("message", (data) => {
      this.texts.push((data as Buffer).toString());
      this.#changed();
    });
  }

  send = (message: object) => this.socket.send(JSON.stringify(message));

  async hears(words: string) {
    while (!this.texts.some((text) => text.includes(words))) await new Promise<void>((done) => (this.#changed = done));
  }
}

it.each([
  ["i think i'm late", true, "I think I'm late."],
  ["he was", false, "He was"],
  ["the", true, ""],
  ["", true, ""],
])("writes %j, whole: %j, as %j", (words, isWhole, text) => expect(written(words, isWhole)).toBe(text));

const library = speechLibrary();
describe.skipIf(!library)("the recognition of this machine (its optional packages are installed)", () => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  let engine: LocalEngine;
  let here: Awaited<ReturnType<typeof serve>>;
  beforeAll(async () => {
    engine = new LocalEngine(library ?? "", englishModel(folder) ?? "", ["en-US"]);
    here = await serve(engine);
  });
  afterAll(() => {
    here.close();
    rmSync(folder, { recursive: true });
  });

  it("writes what several people say at once, each on their own, and goes on after a crash", async () => {
    const speaks = async (who: string) => {
      const page = here.open(who);
      await page.hears("setupComplete");
      for (const tenth of tenths) page.send(audio(tenth));
      await page.hears('"inputTranscription":{"text":"He might even have been made amiable himself."');
      expect(page.texts.some((text) => text.includes("interimInputTranscription"))).toBe(true);
      return page;
    };
    const [ana] = await Promise.all([speaks("ana"), speaks("bo")]);
    process.kill(engine.processId ?? 0, "SIGKILL");
    expect(await ana.closed).toBe(1011);
    await speaks("ana");
  });
});

describe("sockets to the recognition", () => {
  const heard: number[] = [];
  const deaf: SpeechEngine = {
    model: "deaf",
    languageCodes: [],
    listen: (answer) => {
      answer({ setupComplete: {} });
      return { hear: (sound) => heard.push(sound.length), end: () => {}, close: () => {} };
    },
    close: () => {},
  };
  let here: Awaited<ReturnType<typeof serve>>;
  beforeAll(async () => (here = await serve(deaf)));
  afterAll(() => here.close());

  it("opens for each token once", async () => {
    const { token } = here.sessions.configFor({ id: "ana", payer: "ana", among: "one host", most: 6 });
    const first = new Page(here.origin + SpeechSessions.path + token);
    await first.hears("setupComplete");
    for (const again of [token, "", "guessed"])
      expect(await new Page(here.origin + SpeechSessions.path + again).closed).toBe(1006);
    first.socket.close();
  });

  it("hears somebody new before another session of who is heard, and cuts nobody off", async () => {
    const open = async (id: string, payer = id) => {
      const page = here.open(id, { payer, among: "a small host", most: 6 });
      await Promise.race([page.hears("setupComplete"), page.closed]);
      return page;
    };
    const ana = [await open("ana"), await open("ana"), await open("ana")];
    const others = [await open("bo", "a network"), await open("cy", "a network"), await open("di", "a network")];
    await Promise.all([ana[1]?.closed, ana[2]?.closed]);
    expect(await (await open("eve", "a network")).closed).toBe(1008);
    const heard = [...ana.slice(0, 1), ...others].map(({ socket }) => socket);
    expect(heard.map(({ readyState }) => readyState)).toEqual([1, 1, 1, 1]);
    for (const socket of heard) socket.close();
  });

  it("keeps the connection in use while nobody speaks", async () => {
    vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
    onTestFinished(() => void vi.useRealTimers());
    const ana = here.open("ana");
    await ana.hears("setupComplete");
    const used = once(ana.socket, "ping");
    vi.advanceTimersByTime(30_000);
    await used;
    ana.socket.close();
  });

  it("ends a session whose next minute isn't paid", async () => {
    vi.useFakeTimers({ toFake: ["Date"] });
    onTestFinished(() => void vi.useRealTimers());
    const payMinute = vi
      .fn()
      .mockImplementationOnce(() => {})
      .mockImplementation(() => {
        throw new Error("enough");
      });
    const ana = here.open("ana", { payer: "ana", among: "one host", most: 100, payMinute });
    await ana.hears("setupComplete");
    vi.setSystemTime(Date.now() + 200_000);
    for (let second = 0; second < 121; second++) ana.send(audio(Buffer.alloc(32_000)));
    expect(await ana.closed).toBe(1008);
    expect(payMinute).toHaveBeenCalledTimes(2);
  });

  it.each([
    ["no JSON", 1007, (page: Page) => page.socket.send("{")],
    ["other messages", 1007, (page: Page) => page.send({ prompt: "Tell me a joke" })],
    ["a huge one", 1009, (page: Page) => page.send(audio(Buffer.alloc(100_000)))],
    ["a flood", 1008, (page: Page) => Array.from({ length: 1000 }, () => page.send(audio(Buffer.alloc(2))))],
    [
      "more sound than anybody makes",
      1008,
      (page: Page) => tenths.concat(tenths, tenths).map((one) => page.send(audio(one))),
    ],
  ])("ends a session that sends %s, and no other", async (_, code, misbehave) => {
    const [ana, bo] = [here.open("ana"), here.open("bo")];
    await Promise.all([ana.hears("setupComplete"), bo.hears("setupComplete")]);
    misbehave(ana);
    expect(await ana.closed).toBe(code);
    heard.length = 0;
    bo.send(audio(Buffer.alloc(320)));
    await expect.poll(() => heard).toEqual([320]);
    bo.socket.close();
  });
});

describe("tokens", () => {
  it("come only where captions do, and as long as the host's minutes of an outside service last", async () => {
    const attempts = new Attempts();
    const person = { id: "bo", identity: { userId: null, network: "10.0.0.1" } };
    const ask = (userId: number) =>
      captionHandlers({
        speechSessions: new SpeechSessions(new OutsideEngine("ws://127.0.0.1:9", "secret", "fine-model")),
        captionSourceOf: ({ userId: host }: EventRecord) => (host === 1 ? "service" : refuse("Not for this host")),
        runningEvents: { personOf: () => ({ room: { id: "100", event: { userId } }, person }) },
        attempts,
        accounts: { isProved: () => true },
      } as never).getGeminiToken({ eventNumber: "100", peerId: "bo", secret: "" }, null, person.identity as never);
    expect(() => ask(2)).toThrow("Not for this host");
    expect(ask(1)).toMatchObject({ data: { model: "fine-model" } });
    attempts.expectFrom(attempts.askerOf(1), "minutes of speech", { within: 60_000 }, 9999);
    expect(() => ask(1)).toThrow("Captions heard much today");
  });

  const backend = testBackend();
  it("are for people in the event alone", async () => {
    const stranger = { eventNumber: "100", peerId: "stranger", secret: "a secret that was guessed" };
    expect(await backend.call("/captions/geminiToken", stranger)).toMatchObject({ status: 403 });
  });
});

it("passes speech on to an outside service, and asks it for nothing else", async () => {
  const service = new WebSocketServer({ port: 0, host: "127.0.0.1" });
  const asked: string[] = [];
  service.on("connection", (socket, { url }) => {
    asked.push(url ?? "");
    socket.on("message", (data) => {
      const message = (data as Buffer).toString();
      asked.push(message);
      const answer = { serverContent: { inputTranscription: { text: "Guten Tag." } } };
      socket.send(JSON.stringify(message.includes("setup") ? { setupComplete: {} } : answer));
    });
  });
  await once(service, "listening");
  const { port } = service.address() as AddressInfo;
  const here = await serve(new OutsideEngine(`ws://127.0.0.1:${String(port)}/listen`, "secret", "fine-model"));
  const page = here.open("ana");
  await page.hears("setupComplete");
  page.send(audio(Buffer.alloc(4)));
  await page.hears("Guten Tag.");
  expect(asked).toEqual([
    "/listen?key=secret",
    expect.stringContaining('"model":"models/fine-model"'),
    JSON.stringify(audio(Buffer.alloc(4))),
  ]);
  expect(page.texts.join()).not.toContain("secret");

  const warn = vi.spyOn(console, "warn").mockReturnValue();
  for (const socket of service.clients) socket.close(1007, "API key not valid");
  expect(await page.closed).toBe(1011);
  expect(warn.mock.calls).toEqual([[expect.any(String), "1007 API key not valid"]]);
  here.close();
  service.close();
});
