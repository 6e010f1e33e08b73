/*
 * Asks a running back end for the files of a small built page, which are written anew before each
 * test. Paths that look like parts of the page get that file or a 404, and other addresses get
 * index.html. The tests follow both ways through packing, versions and headers, and end with a
 * crowd that asks at once.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { Agent, get, type IncomingMessage } from "node:http";
import { join } from "node:path";
import { beforeEach, expect, it } from "vitest";
import { testBackend } from "./testing.ts";

const { dataFolder, url } = testBackend();
/**
 * The eight characters after the dash make this a name with a hash, which is what earns it the
 * immutable header.
 */
const script = "chunk-CjvGslws.js";
const code = "export const tea = 'Thursday';".repeat(100);

// `mkdirSync` throws if the folder exists, so each test needs a data folder without assets.
beforeEach(() => {
  mkdirSync(join(dataFolder(), "assets"));
  writeFileSync(join(dataFolder(), "index.html"), "<title>Vimo</title>");
  writeFileSync(join(dataFolder(), script), code);
  writeFileSync(join(dataFolder(), "assets", "a.svg"), "<svg></svg>");
});

const ask = (path: string, headers: Record<string, string> = {}) => fetch(url() + path, { headers });

it("sends a script packed, for good, and to whoever can't unpack it as it is", async () => {
  const answer = await ask(`/${script}`);
  expect(answer.headers.get("cache-control")).toContain("immutable");
  expect(answer.headers.get("content-security-policy")).toContain("default-src 'self'");
  expect(answer.headers.get("cross-origin-opener-policy")).toBe("same-origin");
  // The code has 3,000 characters, so a length below 200 shows that it came packed. fetch asks for
  // gzip and unpacks it by itself.
  expect(Number(answer.headers.get("content-length"))).toBeLessThan(200);
  expect(await answer.text()).toBe(code);
  const plain = await ask(`/${script}`, { "accept-encoding": "identity" });
  expect([plain.headers.get("content-encoding"), await plain.text()]).toEqual([null, code]);
});

it.each(["/assets/a.svg", "/joinevent/Tea1"])("sends %s again only when it has changed", async (path) => {
  const version = (await ask(path)).headers.get("etag") ?? "";
  expect(await ask(path, { "if-none-match": version })).toMatchObject({ status: 304 });
  // One of the two files answers either path. The new text is as long as the old svg, 11 bytes, so
  // a version made of the size alone would fail here.
  for (const file of ["assets/a.svg", "index.html"]) writeFileSync(join(dataFolder(), file), "A new build");
  const changed = await ask(path, { "if-none-match": version });
  expect([changed.status, await changed.text()]).toEqual([200, "A new build"]);
});

it("tells a page that was open during an update that its script is gone", async () => {
  expect(await ask("/chunk-01gZIPLO.js", { accept: "*/*" })).toMatchObject({ status: 404 });
  // This path looks like a script as well, but whoever accepts text/html is opening a page and
  // gets index.html.
  expect(await ask("/joinevent/Tea.js", { accept: "text/html,*/*" })).toMatchObject({ status: 200 });
});

it("tells the page when another site has led to it, also where the browser has it already", async () => {
  const toldOf = async (from: string, version = "") => {
    const headers = { "sec-fetch-site": from, "if-none-match": version };
    // Not fetch, which sets this header itself.
    const answer = await new Promise<IncomingMessage>((answered) =>
      get(`${url()}/room/Tea1`, { headers }, (incoming) => answered(incoming.resume())),
    );
    return [answer.statusCode, answer.headers["server-timing"]];
  };
  const version = (await ask("/room/Tea1")).headers.get("etag") ?? "";
  expect(await toldOf("cross-site")).toEqual([200, "elsewhere"]);
  // The header has to come with a 304 too, or the browser would go by the one it kept from an
  // earlier visit.
  expect(await toldOf("same-site", version)).toEqual([304, "elsewhere"]);
  expect(await toldOf("none", version)).toEqual([304, "here"]);
});

it("answers a whole hall that opens its event at once behind one network", async () => {
  // At most 500 connections are open at a time, and the other requests wait in the agent until one
  // is free, about 20 for each connection.
  const agent = new Agent({ keepAlive: true, maxSockets: 500 });
  const load = () =>
    new Promise((answered, failed) => {
      // `get` doesn't ask for gzip by itself, and without it each answer would be unpacked
      // separately instead of sharing the packed bytes.
      const options = { agent, headers: { "accept-encoding": "gzip" } };
      get(`${url()}/${script}`, options, (answer) =>
        answer.resume().once("end", () => answered(answer.statusCode)),
      ).once("error", failed);
    });
  // A single failed connection rejects the whole wait, so the set of statuses below stands for all
  // 10,000 answers.
  const statuses = await Promise.all(Array.from({ length: 10_000 }, load));
  agent.destroy();
  expect(new Set(statuses)).toEqual(new Set([200]));
});
