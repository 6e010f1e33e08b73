import { once } from "node:events";
import { setTimeout as wait } from "node:timers/promises";
import { Worker } from "node:worker_threads";
import type { types } from "mediasoup";
import type { DtlsParameters } from "mediasoup-client/types";
import { isNativeHere, startMedia } from "../../backend/media/start-media.ts";

const people = 10;
const step = 50;
const acceptableDelay = 50;
const settle = 1000;
const watch = 2000;
const packetsPerSecond = 90;

type Engine = "small" | "native";

/** How many pictures of 640x360 one process can forward until they come late. */
export async function measure() {
  const figures = await measureEngine("small");
  return isNativeHere ? [...figures, ...(await measureEngine("native"))] : figures;
}

/** Tells what the engine's one process has used of a core, in seconds. */
async function processorTime(name: Engine) {
  if (name === "small")
    return async () => {
      const { user, system } = process.threadCpuUsage();
      return (user + system) / 1e6;
    };
  const { observer } = await import("mediasoup");
  const started = once(observer, "newworker") as Promise<[types.Worker]>;
  return async () => {
    const { ru_utime: user, ru_stime: system } = await (await started)[0].getResourceUsage();
    return (user + system) / 1000;
  };
}

async function measureEngine(name: Engine) {
  const used = await processorTime(name);
  const engine = await startMedia({ engine: name, processes: 1 });
  const router = engine.openRoom();
  const crowd = new Worker(new URL("../media/crowd.ts", import.meta.url));
  const ask = async <Answer>(task?: object) => {
    if (task) crowd.postMessage(task);
    return ((await once(crowd, "message")) as [Answer])[0];
  };
  try {
    const dtlsParameters = await ask<DtlsParameters>();
    const join = async (direction: "send" | "recv") => {
      const transport = await router.createTransport(direction);
      await transport.connect(dtlsParameters);
      await ask({ task: "join", parameters: transport.parameters });
      return transport;
    };
    const producers = [];
    const receivers = [];
    for (let ssrc = 1; ssrc <= people; ssrc++) {
      const transport = await join("send");
      receivers.push(await join("recv"));
      const codecs = [{ mimeType: "video/VP8", payloadType: 96, clockRate: 90_000 }];
      producers.push(await transport.produce({ kind: "video", rtpParameters: { codecs, encodings: [{ ssrc }] } }));
      crowd.postMessage({ task: "send", transportId: transport.id, ssrc });
    }

    let forwarded = 0;
    let share = 0;
    for (let streams = step; ; streams += step) {
      for (let stream = streams - step; stream < streams; stream++) {
        const producer = producers[stream % people];
        if (producer)
          (await receivers[Math.floor(stream / people) % people]?.consume(producer, router.rtpCapabilities))?.resume();
      }
      await wait(settle);
      await ask({ task: "measure" });
      const started = performance.now();
      const usedBefore = await used();
      await wait(watch);
      const { packets, delay } = await ask<{ packets: number; delay: number }>({ task: "measure" });
      const seconds = (performance.now() - started) / 1000;
      share = ((await used()) - usedBefore) / seconds / (packets / packetsPerSecond / seconds);
      if (delay > acceptableDelay || packets < streams * packetsPerSecond * seconds * 0.95) break;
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
    await crowd.terminate();
  }
}
