import { spawn } from "node:child_process";
import { mkdtempDisposableSync, readdirSync, readFileSync } from "node:fs";
import { connect, createServer, type AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { expect, it, vi } from "vitest";
import { Log } from "./log.ts";
import { encoderArguments, readProgress, RtmpPush } from "./rtmp-push.ts";
import { endWithUs, runProgram } from "./run-program.ts";
import type { AppWindow } from "./webshell/web-shell.ts";

const window = {} as AppWindow;
const receiver = join(import.meta.dirname, "..", "node_modules/node-media-server/bin/app.js");

async function freePort() {
  const server = createServer().listen(0, "127.0.0.1");
  await new Promise((ready) => server.on("listening", ready));
  const { port } = server.address() as AddressInfo;
  await new Promise((closed) => server.close(closed));
  return port;
}

const isOpen = (port: number) =>
  new Promise<boolean>((answer) => {
    const socket = connect(port, "127.0.0.1", () => answer(true)).on("error", () => answer(false));
    socket.on("connect", () => socket.destroy());
  });

it("brings a page's chunks to an RTMP receiver as H.264 and AAC", { timeout: 60_000 }, async () => {
  using folder = mkdtempDisposableSync(join(tmpdir(), "vimo-rtmp-"));
  const port = await freePort();
  const ports = ["--rtmp-port", String(port), "--http-port", String(await freePort())];
  const values = [receiver, "--bind", "127.0.0.1", ...ports, "--data-path", folder.path, "--no-admin"];
  const server = endWithUs(spawn(process.execPath, values, { cwd: folder.path, stdio: "ignore" }));
  await vi.waitFor(async () => expect(await isOpen(port)).toBe(true), { timeout: 20_000 });

  const rtmp = new RtmpPush(new Log(folder.path));
  const address = `rtmp://127.0.0.1:${port}/live/key`;
  const start = { rtmpUrl: address, videoIsH264: false, inputFormat: "matroska", timestampOffset: 0 };
  expect(rtmp.calls.startRtmpStream(window, start)).toEqual({ started: true, encoding: "transcode" });
  const inputs = "-re -f lavfi -i testsrc2=s=320x180:r=15 -f lavfi -i sine".split(" ");
  const codecs = "-c:v libvpx -deadline realtime -c:a libopus -f webm -live 1 -".split(" ");
  const page = endWithUs(spawn("ffmpeg", ["-loglevel", "error", ...inputs, ...codecs]));
  page.stdout.on("data", (chunk: Buffer<ArrayBuffer>) => rtmp.calls.writeRtmpChunk(window, chunk));

  const probe = ["-v", "error", "-show_entries", "stream=codec_name", "-of", "csv=p=0", address];
  await vi.waitFor(
    async () =>
      expect((await runProgram("ffprobe", probe, 10_000)).toString().split("\n").sort()).toEqual(["", "aac", "h264"]),
    { timeout: 40_000 },
  );
  await vi.waitFor(() => expect(rtmp.calls.getRtmpStats(window)?.totalBytes).toBeGreaterThan(0), { timeout: 10_000 });
  expect(rtmp.stop(window)).toMatchObject({ stopped: true });
  expect(rtmp.calls.writeRtmpChunk(window, new Uint8Array(1))).toBe("closed");
  page.kill("SIGKILL");
  server.kill("SIGKILL");
});

it("tells the page when the encoder ended, without the stream key", { timeout: 20_000 }, async () => {
  using folder = mkdtempDisposableSync(join(tmpdir(), "vimo-rtmp-"));
  const rtmp = new RtmpPush(new Log(folder.path));
  const start = { videoIsH264: true, inputFormat: "matroska", timestampOffset: 0 };
  expect(() => rtmp.calls.startRtmpStream(window, { ...start, rtmpUrl: "http://x/y" })).toThrow("RTMP address");
  rtmp.calls.startRtmpStream(window, { ...start, rtmpUrl: "rtmp://127.0.0.1:1/live/s3cret?sign=s3/cret" });
  const picture = "-loglevel error -f lavfi -i testsrc2=s=64x36:d=8 -c:v libvpx -deadline realtime -f webm -live 1 -";
  const video = await runProgram("ffmpeg", picture.split(" "), 10_000);
  while (rtmp.calls.writeRtmpChunk(window, new Uint8Array(video)) !== "closed") await wait(50);
  expect(rtmp.calls.getRtmpStats(window)).toBeNull();
  await rtmp.end();
  const [day = ""] = readdirSync(folder.path);
  const logged = readFileSync(join(folder.path, day, "main.log"), "utf8");
  expect(logged).toMatch(/ended: .*refused/);
  expect(logged).not.toMatch(/s3|cret/);
});

it("shifts a resumed broadcast, a week at most", () => {
  expect(encoderArguments("rtmp://x", true, "mp4", 12.5)).toContain("12.500");
  expect(encoderArguments("rtmp://x", true, "mp4", 1e9)).toContain("604800.000");
  for (const offset of [0, -3, NaN, Infinity])
    expect(encoderArguments("rtmp://x", true, "mp4", offset)).not.toContain("-output_ts_offset");
});

it("reads the encoder's progress, and keeps figures that are not told yet", () => {
  const progress = { kbps: 5, totalBytes: 0, speed: 0, droppedFrames: 0, at: 0 };
  for (const line of ["bitrate=N/A", "total_size=2048", "speed=0.98x", "drop_frames=3", "progress=continue"])
    readProgress(progress, line);
  expect(progress).toMatchObject({ kbps: 5, totalBytes: 2048, speed: 0.98, droppedFrames: 3 });
  readProgress(progress, "bitrate= 2500.6kbits/s");
  expect(progress.kbps).toBe(2501);
  expect(progress.at).toBeGreaterThan(0);
});
