import { open } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { Backend } from "../backend.ts";
import { DesktopApp } from "../desktop-app.ts";

const megabytes = 200;

/** The time from the program's start to the first thing to see, and how fast a recording reaches the disk. */
export async function measure() {
  const backend = new Backend();
  await backend.start();
  const app = new DesktopApp(backend.url);
  try {
    const asked = Date.now();
    const evaluate = await pageOf(await app.launch());
    const painted = await evaluate(firstPaint);
    const plain = await writePlainly(join(app.folder, "plain"));
    await evaluate(writeRecording); // the app has just started and is still busy with itself
    const recorded = await evaluate(writeRecording);
    const speed = (milliseconds: number) => `${((megabytes / milliseconds) * 1000).toFixed(0)} MB/s`;
    return [
      { name: "Start of the desktop app to first paint", value: `${(painted - asked).toFixed(0)} ms` },
      { name: `Recording of ${String(megabytes)} MB in chunks`, value: speed(recorded) },
      { name: "The same written plainly", value: speed(plain) },
    ];
  } finally {
    await app.remove();
    await backend.remove();
  }
}

const firstPaint = `new Promise((painted) => new PerformanceObserver((list) =>
  painted(performance.timeOrigin + list.getEntries()[0].startTime)).observe({ type: "paint", buffered: true }))`;

/** Writes as a recorder does, which hands over its next chunk while the last ones are still being written. */
const writeRecording = `(async () => {
  const { sessionId } = await vimo.startRecordingFile({ fileName: "Bench", extension: "mp4" });
  const chunk = new Uint8Array(1e6);
  const chunks = [];
  const began = performance.now();
  for (let written = 0; written < ${String(megabytes)}; written++) {
    await chunks[written - 4];
    chunks.push(vimo.writeRecordingChunk(sessionId, chunk));
  }
  await Promise.all(chunks);
  await vimo.discardRecordingFile(sessionId); // brings it to the disk first
  return performance.now() - began;
})()`;

async function writePlainly(path: string) {
  const file = await open(path, "w");
  const chunk = new Uint8Array(1e6);
  const began = performance.now();
  for (let written = 0; written < megabytes; written++) await file.appendFile(chunk);
  await file.sync();
  const ended = performance.now();
  await file.close();
  return ended - began;
}

/** Runs scripts in the dashboard's page. A test tool would copy every chunk that the page sends. */
async function pageOf(address: string) {
  let page: { url: string; webSocketDebuggerUrl: string } | undefined;
  while (!page) {
    const targets = (await (await fetch(`${address}/json`)).json()) as (typeof page & object)[];
    page = targets.find(({ url }) => /^http:\/\/vimo\.localhost\/(?!~)/.test(url));
    if (!page) await wait(20);
  }
  const socket = new WebSocket(page.webSocketDebuggerUrl);
  await new Promise((opened) => (socket.onopen = opened));
  return (expression: string) => {
    const request = {
      id: 1,
      method: "Runtime.evaluate",
      params: { expression, awaitPromise: true, returnByValue: true },
    };
    const ask = () => socket.send(JSON.stringify(request));
    ask();
    return new Promise<number>((answer) => {
      socket.onmessage = ({ data }) => {
        const { result } = JSON.parse(String(data)) as { result?: { result: { value: number } } };
        if (result) answer(result.result.value);
        else ask(); // the page was still on its way into the window
      };
    });
  };
}
