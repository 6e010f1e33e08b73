/*
 * Runs OwnLook against small local servers that play proxy and back end at once. A server passes
 * the headers it gets to `look.hear`, changed as a proxy would, or keeps them back, and the test
 * reads what reaches the mocked `console.warn`. `look` needs the server's port and so is made
 * after it; the handlers may use it because no request comes before `begin`.
 */
import { once } from "node:events";
import { createServer as createPlainServer } from "node:http";
import { createServer } from "node:https";
import type { AddressInfo } from "node:net";
import { createSelfSignedCertificate, HashAlgorithm, NamedCurveAlgorithm, SignatureAlgorithm } from "werift";
import { expect, it, onTestFinished, vi } from "vitest";
import { WebSocketServer } from "ws";
import { OwnLook } from "./own-look.ts";

/**
 * At an https address a look also reports a missing X-Forwarded-For, before it tries sockets, so
 * the case about sockets needs this too.
 */
const spokenFor = { "x-forwarded-for": "203.0.113.9" };

/** `changes` are what a proxy makes of the headers. */
it.each([
  ["a good proxy", { changes: spokenFor }, []],
  [
    "one that names itself",
    { changes: { ...spokenFor, host: "upstream" } },
    ["pass Host on as it comes, and says upstream"],
  ],
  ["one that speaks for nobody", { changes: {} }, ["X-Forwarded-For"]],
  ["one that keeps sockets out", { changes: spokenFor, refusesSockets: true }, ["pass web sockets on"]],
  [
    "another program",
    {},
    ["leads to another program, which answers with 200. It has to lead to http://127.0.0.1:4280"],
  ],
  ["nobody", { changes: spokenFor, isGone: true }, ["From this machine nobody answers at"]],
])("tells once what it meets at its own address: %s", async (_, { changes, refusesSockets, isGone }: Met, told) => {
  // Lets the look accept the self-signed certificate. Node warns about this setting, hence the
  // filter in `lines`.
  vi.stubEnv("NODE_TLS_REJECT_UNAUTHORIZED", "0");
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  const signature = { hash: HashAlgorithm.sha256_4, signature: SignatureAlgorithm.ecdsa_3 };
  const { certPem, keyPem } = await createSelfSignedCertificate(signature, NamedCurveAlgorithm.secp256r1_23);
  let looks = 0;
  const server = createServer({ cert: certPem, key: keyPem }, ({ headers }, answer) => {
    looks++;
    // The look's own random word stays among the headers, so `hear` recognises the request.
    // Without `changes` nothing is heard, and the server passes for another program.
    if (changes) look.hear({ headers: { ...headers, ...changes } });
    answer.end("{}");
  });
  if (!refusesSockets) new WebSocketServer({ server });
  await once(server.listen(0, "127.0.0.1"), "listening");
  const { port } = server.address() as AddressInfo;
  const look = new OwnLook(`https://127.0.0.1:${String(port)}`, ({ headers }) => headers.host !== "upstream");
  onTestFinished(() => {
    look.close();
    server.close();
    vi.unstubAllEnvs();
  });
  if (isGone) server.close();
  // The first look never prints, the second prints its fault, and the third finds it again without
  // another line.
  look.begin(4280, [0, 0, 0]);
  // A closed server counts no requests, so that case goes straight on to wait for its line.
  await expect.poll(() => isGone ?? looks >= 3).toBe(true);
  const lines = () => warn.mock.calls.flat().filter((line) => !String(line).includes("NODE_TLS"));
  await expect.poll(lines).toEqual(told.map((words) => expect.stringContaining(words) as string));
});

it("looks on until the proxy of a new platform is right", async () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  let isSetUp = false;
  const server = createPlainServer((request, answer) => {
    if (isSetUp) look.hear(request);
    answer.end("{}");
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  const look = new OwnLook(`http://127.0.0.1:${String((server.address() as AddressInfo).port)}`, () => true);
  onTestFinished(() => {
    look.close();
    server.close();
  });
  // The only pause comes again while a fault remains, so the looks go on without another `begin`.
  look.begin(4280, [0]);
  const told = (...words: string[]) => words.map((some) => [expect.stringContaining(some) as string]);
  await expect.poll(() => warn.mock.calls).toEqual(told("another program"));
  // Headers are heard from now on. Plain http needs no X-Forwarded-For, so the next fault is the
  // missing socket server.
  isSetUp = true;
  await expect.poll(() => warn.mock.calls).toEqual(told("another program", "web sockets"));
});

interface Met {
  changes?: Record<string, string>;
  refusesSockets?: boolean;
  isGone?: boolean;
}
