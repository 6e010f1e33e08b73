// A worker that plays many people to the media server, without the cost of browsers: some send a picture of the right
// size, all others count what reaches them and how long it took.
import { parentPort } from "node:worker_threads";
import { RtpHeader } from "werift";
import type { MediaTransport } from "../../backend/media/media-engine.ts";
import { connectMedia, dtlsParameters } from "./connection.ts";

type Task =
  | { task: "join"; parameters: MediaTransport["parameters"] }
  | { task: "send"; transportId: string; ssrc: number }
  | { task: "measure" }
  | { task: "rest"; milliseconds: number };

const framesPerSecond = 30;
const packetsPerFrame = 3;
const keyFrames = 32;
const payload = Buffer.alloc(833, 0x55);
/** The layer of each picture, as browsers send them. Whoever wants fewer pictures gets each second or fourth. */
const temporalLayers = [0, 2, 1, 2];

const sessions = new Map<string, (header: RtpHeader, payload: Buffer) => void>();
const delays: number[] = [];
const clock = () => Math.round(performance.now() * 90) >>> 0;

async function join({ id, ...parameters }: MediaTransport["parameters"]) {
  const { sendMedia } = await connectMedia(parameters, (packet) =>
    delays.push((clock() - packet.readUInt32BE(4)) / 90),
  );
  sessions.set(id, sendMedia);
}

function sendPicture(transportId: string, ssrc: number) {
  let sequenceNumber = 0;
  let frame = 0;
  const started = performance.now();
  setInterval(() => {
    for (; frame < ((performance.now() - started) * framesPerSecond) / 1000; frame++)
      for (let part = 0; part < packetsPerFrame; part++) {
        const first = part === 0;
        const layer = temporalLayers[frame % temporalLayers.length] ?? 0;
        const isKey = frame % keyFrames === 0;
        const start = [first ? 0x90 : 0x80, 0xf0, 0x80 | ((frame >> 8) & 0x7f), frame & 0xff]; // VP8's own header
        payload.set([...start, (frame >> 2) & 0xff, (layer << 6) | (layer ? 0x20 : 0), first && isKey ? 0 : 1]);
        const header = new RtpHeader({
          version: 2,
          payloadType: 96,
          sequenceNumber: sequenceNumber++ & 0xffff,
          timestamp: clock(),
          ssrc,
          marker: part === packetsPerFrame - 1,
        });
        sessions.get(transportId)?.(header, payload);
      }
  }, 5);
}

parentPort?.on("message", async (task: Task) => {
  switch (task.task) {
    case "join":
      await join(task.parameters);
      return parentPort?.postMessage({});
    case "send":
      return sendPicture(task.transportId, task.ssrc);
    case "measure": {
      const sorted = delays.splice(0).sort((a, b) => a - b);
      return parentPort?.postMessage({
        packets: sorted.length,
        delay: sorted[Math.floor(sorted.length * 0.95)] ?? Infinity,
      });
    }
    case "rest": // nobody takes what arrives, and nobody has to be woken for it
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, task.milliseconds);
      parentPort?.postMessage({});
  }
});
parentPort?.postMessage(dtlsParameters);
