/*
 * One test records a meeting in the desktop app on an X display of its own, and disturbs the
 * window while the recording runs. It measures how many pictures the page draws before and after
 * each disturbance, then examines the finished video for speed, gaps, standstills, sound and the
 * delay between the two. A mark that blinks together with a tone is put into the page so that this
 * delay can be measured. The order matters, as the drawing rate before the recording is the
 * yardstick for the later ones.
 */
import { readdirSync } from "node:fs";
import { join as pathOf } from "node:path";
import { expect, type Page } from "@playwright/test";
import { createRapidEvent, DesktopApp, lend, playToEnd, signUp, test as inApp } from "./desktop-app.ts";
import { control, join, passDeviceCheck, withCamera } from "./meeting.ts";
import { Screen } from "./screen.ts";
import { delayOfPicture, longestStandstills, loudness, picturesOf } from "./video-file.ts";

/**
 * The app depends on the display, so the screen opens before the app starts and closes after the
 * app has ended.
 */
const test = inApp.extend<{ display: Screen }>({
  display: async ({ browserName: _ }, use) => {
    const screen = await Screen.open();
    await use(screen);
    screen.close();
  },
  app: ({ backend, display }, use, info) => lend(new DesktopApp(backend.url, display.name), use, info),
});
test.skip(process.platform !== "linux", "Takes an X display");

/**
 * These are shares of the picture, the same top left tenth that the blinking mark covers in the
 * page.
 */
const corner = [0, 0, 0.1, 0.1] as const;

/** Makes a corner of the page white for a moment once a second, and begins a tone with it. */
const blinkAndBeep = (page: Page) =>
  page.evaluate(() => {
    const mark = document.body.appendChild(document.createElement("canvas")); // covers on purpose
    mark.style.cssText = "position: fixed; z-index: 9999; inset: 0 auto auto 0; width: 10vw; height: 10vh";
    const audio = new AudioContext();
    const out = new MediaStreamAudioDestinationNode(audio);
    const gain = new GainNode(audio, { gain: 0 });
    const tone = new OscillatorNode(audio, { frequency: 880 });
    tone.connect(gain).connect(out);
    tone.start();
    const player = document.body.appendChild(document.createElement("audio"));
    player.srcObject = out.stream;
    void player.play();
    setInterval(() => {
      // Picture and tone follow one clock and change in the same step, so a delay in the video
      // comes from the way there. At 3150 ms the rest is 150 and both are on; at 3200 ms both are
      // off.
      const isOn = performance.now() % 1000 < 200;
      mark.style.background = isOn ? "white" : "black";
      gain.gain.value = isOn ? 0.5 : 0;
    }, 10);
  });

/** Pictures per second that the page draws. */
const drawn = (page: Page, seconds = 4) =>
  page.evaluate(async (seconds) => {
    // The browser calls back once for each picture it draws: 240 calls in 4 seconds make 60 a
    // second.
    let count = 0;
    const draw = () => {
      count++;
      frame = requestAnimationFrame(draw);
    };
    let frame = requestAnimationFrame(draw);
    await new Promise((later) => setTimeout(later, seconds * 1000));
    cancelAnimationFrame(frame);
    return count / seconds;
  }, seconds);

test(
  "a recording goes on while its window is made smaller, covered and minimised, and the meeting moves as before",
  { tag: "@alone" },
  async ({ app, display, visitor }) => {
    const dashboard = await app.start();
    await signUp(dashboard);
    await createRapidEvent(dashboard);
    const room = await app.window("room");
    await passDeviceCheck(room, withCamera);
    const link = await room.evaluate(() => location.pathname.replace("/room/", "/home/") + location.search);
    const others = [await visitor(), await visitor()] as const;
    for (const [index, other] of others.entries()) await join(other, { link }, `Guest ${String(index)}`, withCamera);
    await room.getByRole("button", { name: "Admit All" }).click();
    await expect(room.locator("app-peer video")).toHaveCount(2);
    await control(room, "Microphone").click();

    const before = await drawn(room);
    const heightBefore = await room.evaluate(() => innerHeight);
    await room.getByRole("button", { name: "Record this event" }).click();
    await room.getByRole("button", { name: "Stop recording" }).waitFor();
    // This takes about four seconds while the guests can still be heard. The loudness check at the
    // end listens to that stretch, so their microphones are switched after it.
    const during = [await drawn(room)];
    expect(await room.evaluate(() => innerHeight)).toBe(heightBefore); // no bar says that the window is shared
    // With the guests silent, the tone is what the delay is measured by.
    for (const other of others) await control(other, "Microphone").click();
    await blinkAndBeep(room);

    const devtools = await room.context().newCDPSession(room);
    const { windowId } = await devtools.send("Browser.getWindowForTarget");
    await devtools.send("Browser.setWindowBounds", { windowId, bounds: { width: 1000, height: 640 } });
    during.push(await drawn(room));
    await dashboard.bringToFront();
    during.push(await drawn(room));
    // The recording must go on in the same video. The gap this leaves may not reach 1500 ms.
    display.endPictures(); // as if FFmpeg had crashed
    const title = await room.title();
    await display.minimise(title);
    during.push(await drawn(room));
    await display.minimise(title, false);
    during.push(await drawn(room));
    await room.getByRole("button", { name: "Stop recording" }).click();
    await room.getByText("is in Dashboard").waitFor();

    const [name = ""] = readdirSync(app.recordings, { recursive: true }).filter((name) =>
      String(name).endsWith(".mp4"),
    );
    const video = pathOf(app.recordings, String(name));
    const { rate, gap } = picturesOf(video);
    // The cap keeps a fast screen from asking too much: at 60 drawn pictures a second the video
    // needs more than 24, and at 20 it needs more than 16.
    expect(rate).toBeGreaterThan(0.8 * Math.min(before, 30));
    expect(gap).toBeLessThan(1500);
    expect(longestStandstills(video, { all: [0, 0, 1, 1] }).all).toBeLessThan(2);
    expect(Math.abs(delayOfPicture(video, corner))).toBeLessThan(0.2);
    expect(loudness(video, 0.5, 3)).toBeGreaterThan(-30); // the others
    // The browser's own capture would leave a third. Benchmarks tell how little is lost on a quiet machine.
    for (const rate of during) expect(rate).toBeGreaterThan(0.5 * before);
    const [recording] = (await dashboard.evaluate(() => window.vimo?.listRecordings())) ?? [];
    // Playing must come within a second of the stated length: 30000 ms asks for more than 29. If
    // no recording is listed, the limit is not a number and the check fails.
    expect(await playToEnd(dashboard, recording, 0, 8)).toBeGreaterThan((recording?.durationMs ?? NaN) / 1000 - 1);
  },
);
