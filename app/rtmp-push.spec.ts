/*
 * Drives `RtmpPush` as a page would: start a stream, write chunks, ask for figures, stop. Two
 * tests run real FFmpeg processes, once against a receiver that takes the stream and once against
 * servers that don't, and look for the stream key in process lists and logs. The other two need no
 * process, as they check the encoder's arguments and feed reports with made-up times to
 * `EncoderProgress`.
 */
import { spawn } from "node:child_process";
import { mkdtempDisposableSync, readdirSync, readFileSync } from "node:fs";
import { createServer, type AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { expect, it } from "vitest";
import { freePort, VideoPlatform } from "../e2e/video-platform.ts";
import { Log } from "./log.ts";
import { encoderArguments, EncoderProgress, RtmpPush } from "./rtmp-push.ts";
import { endWithUs, runProgram } from "./run-program.ts";
import type { AppWindow } from "./webshell/web-shell.ts";

/**
 * An empty object is enough, as `RtmpPush` uses a window only as the key of its map.
 */
const window = {} as AppWindow;
/** The command lines of all programs, which everybody who uses the computer can read. */
const commandLines = async () => (await runProgram("ps", ["-eo", "args"])).toString();

it("brings a page's chunks to an RTMP receiver as H.264 and AAC", async () => {
  using folder = mkdtempDisposableSync(join(tmpdir(), "vimo-rtmp-"));
  const platform = new VideoPlatform();
  await platform.start();
  const rtmp = new RtmpPush(new Log(folder.path));
  const address = `${platform.address}/key`;
  const start = { rtmpUrl: address, videoIsH264: false, inputFormat: "matroska", timestampOffset: 0 };
  // Starting first tries a connection to the address, so the platform must listen by now.
  expect(await rtmp.calls.startRtmpStream(window, start)).toEqual({ started: true, encoding: "transcode" });
  const inputs = "-re -f lavfi -i testsrc2=s=320x180:r=15 -f lavfi -i sine".split(" ");
  const codecs = "-c:v libvpx -deadline realtime -c:a libopus -f webm -live 1 -".split(" ");
  const page = endWithUs(spawn("ffmpeg", ["-loglevel", "error", ...inputs, ...codecs]));
  page.stdout.on("data", (chunk: Buffer<ArrayBuffer>) => rtmp.calls.writeRtmpChunk(window, chunk));
  expect(await commandLines()).not.toContain(address);

  const probe = ["-v", "error", "-show_entries", "stream=codec_name", "-of", "csv=p=0", address];
  // The probe may fail until the stream has arrived, so it is repeated. Sorting makes the order of
  // the streams irrelevant, and the empty string comes from the last line break.
  await expect
    .poll(async () => (await runProgram("ffprobe", probe, 10_000)).toString().split("\n").sort())
    .toEqual(["", "aac", "h264"]);
  await expect.poll(() => rtmp.calls.getRtmpStats(window)?.totalBytes).toBeGreaterThan(0);
  expect(await rtmp.calls.stopRtmpStream(window)).toMatchObject({ stopped: true });
  expect(rtmp.calls.writeRtmpChunk(window, new Uint8Array(1))).toBe("closed");
  // The test picture has no end, so this program wouldn't quit by itself.
  page.kill("SIGKILL");
  await platform.remove();
});

it("tells the page why the encoder ended, without the stream key", async () => {
  using folder = mkdtempDisposableSync(join(tmpdir(), "vimo-rtmp-"));
  const rtmp = new RtmpPush(new Log(folder.path));
  const start = { videoIsH264: true, inputFormat: "matroska", timestampOffset: 0 };
  const startAt = (rtmpUrl: string) => rtmp.calls.startRtmpStream(window, { ...start, rtmpUrl });
  await expect(startAt("http://x/y")).rejects.toThrow("RTMP address");
  await expect(startAt(`rtmp://127.0.0.1:${await freePort()}/live`)).rejects.toThrow("No server answers");

  // Accepts connections, so the check before the start passes, but answers with plain text. The
  // encoder then fails at the RTMP handshake.
  const server = createServer((socket) => socket.on("error", () => {}).end("no streaming server")).listen(
    0,
    "127.0.0.1",
  );
  await new Promise((ready) => server.on("listening", ready));
  // The slash in the query must not split the key: all of `s3cret?sign=s3/cret` belongs to it.
  await startAt(`rtmp://127.0.0.1:${(server.address() as AddressInfo).port}/live/s3cret?sign=s3/cret`);
  expect(await commandLines()).not.toContain("s3cret");
  const picture = "-loglevel error -f lavfi -i testsrc2=s=64x36:d=8 -c:v libvpx -deadline realtime -f webm -live 1 -";
  const video = await runProgram("ffmpeg", picture.split(" "), 10_000);
  // An encoder that has ended shows itself to the page only by the answer "closed".
  while (rtmp.calls.writeRtmpChunk(window, new Uint8Array(video)) !== "closed") await wait(50);
  expect(rtmp.calls.getRtmpStats(window)).toBeNull();
  // An ended push stays in the map until it is stopped, so the first stop still gets its last
  // lines and the second finds nothing.
  expect(await rtmp.calls.stopRtmpStream(window)).toMatchObject({ log: expect.stringMatching(/handshake/) as string });
  expect(await rtmp.calls.stopRtmpStream(window)).toBeNull();
  server.close();
  const [day = ""] = readdirSync(folder.path);
  const logged = readFileSync(join(folder.path, day, "main.log"), "utf8");
  expect(logged).toMatch(/ended: .*handshake/);
  expect(logged).not.toMatch(/s3|cret/);
});

it("shifts a resumed stream, a week at most", () => {
  expect(encoderArguments(true, "mp4", 12.5)).toContain("12.500");
  expect(encoderArguments(true, "mp4", 1e9)).toContain("604800.000");
  for (const offset of [0, -3, NaN, Infinity])
    expect(encoderArguments(true, "mp4", offset)).not.toContain("-output_ts_offset");
});

it("measures the last seconds, however well the stream went before", () => {
  const progress = new EncoderProgress();
  let bytes = 0;
  // One report a second. At speed 1 that is 500,000 bytes, or 4000 kbit.
  const goOn = (from: number, to: number, speed: number) => {
    for (let second = from; second < to; second++) {
      bytes += 500_000 * speed;
      const done = `out_time_us=${(second * 1e6 * speed).toFixed(0)}`;
      for (const line of [`total_size=${bytes}`, done, "drop_frames=3", "bitrate=N/A", "progress=continue"])
        progress.read(line, second * 1000);
    }
  };
  // A single report has no earlier one to compare with, so the rates stay 0.
  goOn(1, 2, 1);
  expect(progress.figures).toMatchObject({ kbps: 0, speed: 0, totalBytes: 500_000, droppedFrames: 3 });
  goOn(2, 600, 1);
  expect(progress.figures).toMatchObject({ kbps: 4000, speed: 1 });
  // The last report comes at 619 s, so the 15 s measured begin at 604 s and hold nothing of the
  // faster time.
  goOn(600, 620, 0.5);
  expect(progress.figures).toMatchObject({ kbps: 2000, speed: 0.5 });
  // 11 s without a report exceed the standstill of 5 s, so older blocks are dropped: 2,000,000
  // bytes in 2 s make 8000.
  goOn(630, 633, 2);
  expect(progress.figures, "what the line carries after a standstill").toMatchObject({ kbps: 8000 });
});
