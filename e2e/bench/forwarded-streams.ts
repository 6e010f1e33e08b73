/*
 * Adds video streams between senders and receivers until an engine no longer delivers them in
 * time, and reports the last load that passed. measureEngine raises the load step by step, while
 * measureMeeting tests one fixed load in which everyone sees everyone else. Both let openCrowd set
 * up the transports, wait for the streams to settle, throw away what was counted until then and
 * measure a fresh span.
 */
import { once } from "node:events";
import { setTimeout as wait } from "node:timers/promises";
import { Worker } from "node:worker_threads";
import type { types } from "mediasoup";
import type { DtlsParameters } from "mediasoup-client/types";
import type { MediaEngine, MediaProducer, MediaTransport } from "../../backend/media/media-engine.ts";
import { isNativeHere, startMedia } from "../../backend/media/start-media.ts";

const people = 10;
const step = 50;
const acceptableDelay = 50;
const settle = 1000;
const watch = 2000;
const packetsPerSecond = 90;
const largeMeeting = 26;

type Engine = "small" | "native";

/** How many pictures of 640x360 one process can forward in time, and how late they come if all see all. */
export async function measure() {
  const figures = await measureEngine("small");
  return isNativeHere ? [...figures, ...(await measureEngine("native")), await measureMeeting()] : figures;
}

/** Returns a function that tells how many seconds of a core the engine's one process has used. */
async function processorTime(name: Engine) {
  if (name === "small")
    return async () => {
      const { user, system } = process.threadCpuUsage();
      return (user + system) / 1e6;
    };
  const { observer } = await import("mediasoup");
  // Listens for the first worker before it exists, which is why measureEngine calls processorTime
  // ahead of startMedia. The event would otherwise be over, and the first reading would wait for
  // good.
  const started = once(observer, "newworker") as Promise<[types.Worker]>;
  return async () => {
    const { ru_utime: user, ru_stime: system } = await (await started)[0].getResourceUsage();
    return (user + system) / 1000;
  };
}

/** People without browsers who all send a picture. `watch` lets one of them see another. */
async function openCrowd(engine: MediaEngine, size: number) {
  const router = engine.openRoom();
  const crowd = new Worker(new URL("../media/crowd.ts", import.meta.url));
  // Takes the next message from the worker as the answer. Nothing matches answers to questions, so
  // one has to be answered before the next is asked. Without a task it just waits for a message,
  // as for the DTLS parameters at the start.
  const ask = async <Answer>(task?: object) => {
    if (task) crowd.postMessage(task);
    return ((await once(crowd, "message")) as [Answer])[0];
  };
  const dtlsParameters = await ask<DtlsParameters>();
  const join = async (direction: "send" | "recv") => {
    const transport = await router.createTransport(direction);
    await transport.connect(dtlsParameters);
    await ask({ task: "join", parameters: transport.parameters });
    return transport;
  };
  const members: { producer: MediaProducer; receiver: MediaTransport }[] = [];
  for (let ssrc = 1; ssrc <= size; ssrc++) {
    const transport = await join("send");
    const codecs = [{ mimeType: "video/VP8", payloadType: 96, clockRate: 90_000 }];
    const producer = await transport.produce({ kind: "video", rtpParameters: { codecs, encodings: [{ ssrc }] } });
    members.push({ producer, receiver: await join("recv") });
    crowd.postMessage({ task: "send", transportId: transport.id, ssrc });
  }
  return {
    // Both numbers wrap around the crowd, so the load can outgrow the pairs there are. With ten
    // people, stream 37 lets viewer 3 see sender 7, and stream 100 starts again with viewer 0 and
    // sender 0.
    async watch(viewer: number, watched: number) {
      const [from, to] = [members[watched % size], members[viewer % size]];
      if (from && to) (await to.receiver.consume(from.producer, router.rtpCapabilities)).resume();
    },
    /** The packets that arrived since the last call, and the milliseconds within which 95 of 100 did. */
    arrived: () => ask<{ packets: number; delay: number }>({ task: "measure" }),
    leave: () => crowd.terminate(),
  };
}

async function measureEngine(name: Engine) {
  const used = await processorTime(name);
  const engine = await startMedia({ engine: name, processes: 1 });
  const crowd = await openCrowd(engine, people);
  try {
    let forwarded = 0;
    let share = NaN;
    for (let streams = step; ; streams += step) {
      for (let stream = streams - step; stream < streams; stream++)
        await crowd.watch(Math.floor(stream / people), stream);
      await wait(settle);
      await crowd.arrived();
      const started = performance.now();
      const usedBefore = await used();
      await wait(watch);
      const { packets, delay } = await crowd.arrived();
      const seconds = (performance.now() - started) / 1000;
      const work = (await used()) - usedBefore;
      // Stops at the first load that comes late or loses more than 5 % of its packets; forwarded
      // and share then still hold the values of the load before. For 50 streams over 2 seconds, at
      // least 50 * 90 * 2 * 0.95 = 8550 packets must arrive.
      if (delay > acceptableDelay || packets < streams * packetsPerSecond * seconds * 0.95) break;
      // Packets divided by the rate give seconds of streaming: 18,000 packets are 200 of them, so
      // 0.5 s of processor time makes 0.0025, shown as 0.25% of a core.
      share = work / (packets / packetsPerSecond);
      forwarded = streams;
    }
    return [
      {
        name: `Pictures of 640x360 that one process of the ${name} engine forwards before they come late`,
        value: String(forwarded),
      },
      { name: `Processor time for each of them, ${name} engine`, value: `${(share * 100).toFixed(2)}% of a core` },
    ];
  } finally {
    engine.close();
    await crowd.leave();
  }
}

async function measureMeeting() {
  const engine = await startMedia({ engine: "native" });
  const crowd = await openCrowd(engine, largeMeeting);
  try {
    for (let viewer = 0; viewer < largeMeeting; viewer++)
      for (let watched = 0; watched < largeMeeting; watched++)
        if (viewer !== watched) await crowd.watch(viewer, watched);
    await wait(settle);
    await crowd.arrived();
    const started = performance.now();
    await wait(watch);
    const { packets, delay } = await crowd.arrived();
    // Everyone sees all but themselves: 26 * 25 = 650 streams, which is 117,000 packets in 2
    // seconds. The loss is cut off at 0 because slightly more than that may arrive.
    const sent = (largeMeeting * (largeMeeting - 1) * packetsPerSecond * (performance.now() - started)) / 1000;
    return {
      name: `${largeMeeting} people with all cameras in sight of all: 95 of 100 pictures come within; lost`,
      value: `${delay.toFixed(0)} ms; ${Math.max(0, (1 - packets / sent) * 100).toFixed(1)}%`,
    };
  } finally {
    engine.close();
    await crowd.leave();
  }
}
