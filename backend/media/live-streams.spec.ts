/*
 * Tests streams from outside the rooms, both how one is accepted and how it is watched. The first
 * test sends an offer to the WHIP route. The others talk to `StreamViewers` over real WebSockets,
 * with requests that carry an id and answers that repeat it, while plain objects stand in for the
 * router, its connections and its consumers. Places for pictures come from a real `Forwarding`,
 * which a test can share among several viewers.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { Hono } from "hono";
import { expect, it, onTestFinished } from "vitest";
import { WebSocket } from "ws";
import { whipPath } from "../../protocol/stream-viewing.ts";
import { Attempts } from "../brakes/attempts.ts";
import { Shares } from "../brakes/shares.ts";
import { Listeners } from "../listeners.ts";
import { answerError } from "../rest.ts";
import { serveSockets } from "../upgrades.ts";
import type { LiveStreams } from "./live-streams.ts";
import { Forwarding, rank } from "./forwarding.ts";
import { StreamViewers } from "./stream-viewers.ts";
import { serveWhip } from "./whip.ts";

it("takes no stream whose key was changed while its offer came", async () => {
  let key = "former";
  const app = new Hono().onError(answerError);
  const liveStreams = { take: () => Promise.reject(new Error("taken")) } as unknown as LiveStreams;
  const games = { nameOfToken: (token: string) => (token === key ? "game" : null) };
  serveWhip(app, { liveStreams, attempts: new Attempts(), webinarStreams: { nameOfToken: () => null }, games });
  const offer = new ReadableStream(
    {
      // With a high-water mark of 0 this is called only when somebody reads the body. So the key
      // changes while the offer is being read, and not already when the stream is made.
      pull(rest) {
        key = "new";
        rest.enqueue(new TextEncoder().encode("v=0"));
        rest.close();
      },
    },
    { highWaterMark: 0 },
  );
  const headers = { authorization: "Bearer former", "content-length": "3" };
  const request = { method: "POST", headers, body: offer, duplex: "half" };
  const incoming = { socket: { remoteAddress: "127.0.0.1", setTimeout: () => {} }, headers: {} };
  expect((await app.request(whipPath, request, { incoming })).status).toBe(401);
});

/** The socket of somebody who watches the only stream there is. */
async function watch(
  stream: object,
  forwarding = new Forwarding({ mostPictures: Infinity, isInThread: false }),
  network = "",
) {
  // Whatever name is asked for, the same stream is found.
  const streams = { changed: new Listeners(), named: () => stream } as unknown as LiveStreams;
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const end = serveSockets(server, { "/watch/": new StreamViewers(streams, forwarding) }, new Shares(1000));
  onTestFinished(() => {
    end();
    server.close();
  });
  const socket = new WebSocket(`ws://127.0.0.1:${String((server.address() as AddressInfo).port)}/watch/game`, {
    headers: { "x-forwarded-for": network },
  });
  await once(socket, "open");
  const answers: number[] = [];
  socket.on("message", (data) => {
    // Messages without an id answer no request, so they are left out.
    const { id } = JSON.parse((data as Buffer).toString()) as { id?: number };
    if (id !== undefined) answers.push(id);
  });
  return {
    answers,
    ask: (id: number, name: string, data: object | null = null) => socket.send(JSON.stringify({ id, name, data })),
  };
}

it("opens one connection at a time for a viewer, however many they ask for at once", async () => {
  let [open, most] = [0, 0];
  const createTransport = async () => {
    // Counts a connection from the start of its opening, and the pause after it gives requests
    // that run side by side time to overlap.
    most = Math.max(most, ++open);
    await new Promise((opened) => setTimeout(opened, 1));
    return { parameters: {}, close: () => open-- };
  };
  const { answers, ask } = await watch({ isOnAir: true, router: { createTransport } });
  const ids = [...Array(100).keys()];
  for (const id of ids) ask(id, "createWebRtcTransport");
  // The answers also have to come in the order of the requests.
  await expect.poll(() => answers).toEqual(ids);
  expect(most, "the new one, and the one that it replaces").toBe(2);
});

/** A stream with a picture. */
function filmed(resume = () => {}, pause = () => {}) {
  const createTransport = () => {
    const closed = new Listeners();
    // The connection below uses the same `close`, so closing it closes its consumer too, as
    // `MediaTransport` demands.
    const consumer = { kind: "video", closed, resume, pause, close: () => closed.call() };
    return Promise.resolve({ parameters: {}, consume: () => Promise.resolve(consumer), close: consumer.close });
  };
  return { isOnAir: true, router: { createTransport }, producers: [{}] };
}

it("keeps no place for a picture whose connection is gone", async () => {
  const forwarding = new Forwarding({ mostPictures: 1, isInThread: false });
  const { answers, ask } = await watch(filmed(), forwarding);
  ask(1, "createWebRtcTransport");
  ask(2, "connectConsumers", { rtpCapabilities: {} });
  // Replaces the connection that carried the consumer, so the request to resume finds its picture
  // gone.
  ask(3, "createWebRtcTransport");
  ask(4, "resumeConsumers");
  await expect.poll(() => answers).toEqual([1, 2, 3, 4]);
  // A place still held by the viewer would make this false: one picture isn't two more than none,
  // so it wouldn't give way even to a screen.
  expect(forwarding.fits(["somebody else"], rank.show)).toBe(true);
});

it("shows a stream to who comes later, however often one network watches it", async () => {
  const forwarding = new Forwarding({ mostPictures: 3, isInThread: false });
  const shown: string[] = [];
  const come = async (network: string) => {
    const stream = filmed(
      () => shown.push(network),
      () => shown.splice(shown.indexOf(network), 1),
    );
    // Each viewer gets a server of their own, and only `forwarding` is common to all of them.
    const { answers, ask } = await watch(stream, forwarding, network);
    ask(1, "createWebRtcTransport");
    ask(2, "connectConsumers", { rtpCapabilities: {} });
    ask(3, "resumeConsumers");
    await expect.poll(() => answers).toEqual([1, 2, 3]);
  };
  for (const network of ["10.0.0.1", "10.0.0.1", "10.0.0.1", "10.0.0.1", "10.9.0.1"]) await come(network);
  // The first network fills the 3 places, and its fourth viewer gets none. With 3 against 0 the
  // other network may take one, which pauses a picture of the first and leaves it 2.
  expect(shown).toEqual(["10.0.0.1", "10.0.0.1", "10.9.0.1"]);
});
