/*
 * Brings 26 people into a meeting in the desktop app and measures the same eight seconds of room
 * life twice, first without and then with a recording running. Counters inside the page give
 * pictures, pauses and sound, while the browser reports the processor time of its processes.
 * Connections have to be noted before the room is entered, since the sound figures are read from
 * them later. The finished video file is examined last.
 */
import { readdirSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { Backend } from "../backend.ts";
import { smoothCamera } from "../chromium.ts";
import { Extra } from "../crowd.ts";
import { createRapidEvent, DesktopApp, signUp } from "../desktop-app.ts";
import { Film } from "../media/film.ts";
import { passDeviceCheck, withCamera } from "../meeting.ts";
import { Screen } from "../screen.ts";
import { picturesOf } from "../video-file.ts";

const others = 25;
const speakers = 3;
const seconds = 8;

/** What a full meeting loses while it is recorded, without a graphics card. */
export async function measure() {
  const backend = new Backend();
  await backend.start();
  const screen = await Screen.open();
  const app = new DesktopApp(backend.url, screen.name);
  // The flag is added before the app starts, as the launch is where it can take effect.
  app.flags.push(smoothCamera);
  const film = new Film();
  try {
    const dashboard = await app.start();
    await signUp(dashboard);
    await createRapidEvent(dashboard);
    const room = await app.window("room");
    await enlarge(room);
    // Only connections made after this call are noted, so it precedes the device check and
    // everything that follows it.
    await noteConnections(room);
    await passDeviceCheck(room, withCamera);
    const { pathname, searchParams } = new URL(room.url());
    const meeting = {
      eventNumber: pathname.split("/").at(-1) ?? "",
      passcode: searchParams.get("pwd") ?? "",
      link: "",
    };
    await film.play();
    for (let index = 0; index < others; index++)
      await (await Extra.join(backend.url, meeting, index)).show(film, index < speakers);
    await room.getByRole("button", { name: "Admit All" }).click();
    // The measurement must not start in a half-filled room: exactly 25 videos have to be there,
    // and five more seconds let the rush of joining pass.
    await room.waitForFunction((count) => document.querySelectorAll("app-peer video").length === count, others);
    await room.waitForTimeout(5000);

    const before = await perceive(room);
    await room.getByRole("button", { name: "Record this event" }).click();
    await room.getByRole("button", { name: "Stop recording" }).waitFor();
    const during = await perceive(room);
    await room.getByRole("button", { name: "Stop recording" }).click();
    // The recordings folder is read only after the app has announced the recording, otherwise the
    // video might not be there yet.
    await room.getByText("is in Dashboard").waitFor();

    const [video = ""] = readdirSync(app.recordings, { recursive: true }).filter((name) =>
      String(name).endsWith(".mp4"),
    );
    const { rate, gap, size } = picturesOf(join(app.recordings, String(video)));
    // Puts the value without a recording first and the one with it second, such as "60; 58", and
    // the unit once at the end.
    const both = (name: keyof typeof before, unit: string, digits = 0) =>
      `${before[name].toFixed(digits)}; ${during[name].toFixed(digits)}${unit}`;
    const figure = (name: string, value: string) => ({ name: `${String(others + 1)} people: ${name}`, value });
    return [
      figure("pictures that the page draws a second, without and with a recording", both("drawn", "")),
      figure("pictures of the others a second", both("moved", "")),
      figure("longest pause of the page", both("pause", " ms")),
      figure("sound that is missing", both("missing", "%", 1)),
      figure("processor time for drawing", both("drawing", " cores", 2)),
      figure("processor time for all else on the page", both("page", " cores", 2)),
      figure(`pictures a second in the recording, ${size}; longest gap`, `${rate.toFixed(0)}; ${gap.toFixed(0)} ms`),
    ];
  } finally {
    film.end();
    await app.remove();
    screen.close();
    await backend.remove();
  }
}

/**
 * The bounds set the outer window, so the height of its bars is added to leave the page 1080 high.
 * With bars of 85, the window becomes 1165 high.
 */
async function enlarge(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  const { windowId } = await devtools.send("Browser.getWindowForTarget");
  const bars = await page.evaluate(() => outerHeight - innerHeight);
  await devtools.send("Browser.setWindowBounds", { windowId, bounds: { width: 1920, height: 1080 + bars } });
}

interface Noted {
  connections: RTCPeerConnection[];
}

/**
 * Swaps the page's connection class for a subclass that remembers each instance. The right side is
 * evaluated first, so the subclass still extends the native class. The list is put on the global
 * object because a later evaluate call shares no variables with this one, and a reload would lose
 * it.
 */
const noteConnections = (page: Page) =>
  page.evaluate(() => {
    const connections: RTCPeerConnection[] = [];
    window.RTCPeerConnection = class extends RTCPeerConnection {
      constructor(configuration?: RTCConfiguration) {
        super(configuration);
        connections.push(this);
      }
    };
    Object.assign(globalThis, { connections });
  });

async function perceive(page: Page) {
  const browser = await page.context().browser()?.newBrowserCDPSession();
  // Sums the processor seconds that all processes of one kind have used since they started. Only
  // the difference of two readings has a meaning: 4 seconds more within 8 seconds are 0.5 cores.
  const worked = async (kind: string) => {
    const { processInfo = [] } = (await browser?.send("SystemInfo.getProcessInfo")) ?? {};
    return processInfo.reduce((sum, { type, cpuTime }) => sum + (type === kind ? cpuTime : 0), 0);
  };
  const before = { drawing: await worked("GPU"), page: await worked("renderer") };
  const perceived = await page.evaluate(async (seconds) => {
    // Reads running totals over all connections. The reports hold entries of many kinds, and those
    // without sample counts add 0.
    const sound = async () => {
      const { connections } = globalThis as unknown as Noted;
      const reports = await Promise.all(connections.map((connection) => connection.getStats()));
      const heard = reports.flatMap((report) => [...(report.values() as Iterable<RTCInboundRtpStreamStats>)]);
      const sum = (name: "concealedSamples" | "totalSamplesReceived") =>
        heard.reduce((total, { [name]: samples = 0 }) => total + samples, 0);
      return { missing: sum("concealedSamples"), all: sum("totalSamplesReceived") };
    };
    // The frame counts of the videos also only grow, so the caller subtracts an earlier sum. That
    // holds as long as no video leaves the page meanwhile.
    const moved = () =>
      [...document.querySelectorAll<HTMLVideoElement>("app-peer video")].reduce(
        (sum, video) => sum + video.getVideoPlaybackQuality().totalVideoFrames,
        0,
      );
    const before = await sound();
    const movedBefore = moved();
    let [drawn, pause, last] = [0, 0, performance.now()];
    const draw = () => {
      drawn++;
      frame = requestAnimationFrame(draw);
    };
    let frame = requestAnimationFrame(draw);
    // A beat is due every 5 ms, and whatever blocks the page delays it. The longest gap between
    // two beats is therefore the longest pause, and even an idle page shows about 5 ms.
    const beat = setInterval(() => {
      const now = performance.now();
      [pause, last] = [Math.max(pause, now - last), now];
    }, 5);
    await new Promise((later) => setTimeout(later, seconds * 1000));
    cancelAnimationFrame(frame);
    clearInterval(beat);
    const after = await sound();
    // The share of samples that had to be made up within the span: 4800 of 384,000 give 1.25 %. If
    // no sound arrived at all, the result is NaN.
    const missing = ((after.missing - before.missing) / (after.all - before.all)) * 100;
    return { drawn: drawn / seconds, moved: (moved() - movedBefore) / seconds, pause, missing };
  }, seconds);
  return {
    ...perceived,
    drawing: ((await worked("GPU")) - before.drawing) / seconds,
    page: ((await worked("renderer")) - before.page) / seconds,
  };
}
