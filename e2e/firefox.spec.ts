/*
 * Puts Firefox on one side of a meeting, a film, a webinar and a live stream, and pages that open
 * without it on the other. The network is entered first, then one Firefox starts for each worker,
 * and its tests share it through the visitor fixture. The first two tests bring Ben in Firefox as
 * a guest, while the third makes Firefox the host's browser. Most checks look at what arrives on
 * the other page, as a sender's own page doesn't show whether anything got through.
 */
import { setTimeout as wait } from "node:timers/promises";
import type { Browser, Page } from "@playwright/test";
import { chooseMint, isMint } from "./backdrop.ts";
import { openFirefox } from "./firefox.ts";
import { filmsApart } from "./film-clock.ts";
import { enter, streamStudio, webinarOf } from "./live-webinar.ts";
import { enterOwnNetwork } from "./media/own-network.ts";
import { leaving, turnAway, watchConnections } from "./media/streams.ts";
import { canMakeNetworks } from "./media/two-machines.ts";
import { control, createMeeting, join, perceive, seesAndHears, start, withCamera } from "./meeting.ts";
import { isFirefoxHere } from "./other-browsers.ts";
import { expect, test as base } from "./people.ts";
import { signUp } from "./visitors.ts";

/** One of the people comes with Firefox, which never connects to 127.0.0.1 for sound and pictures. */
const test = base.extend<object, { network: undefined; firefox: Browser }>({
  network: [
    async ({ browserName: _ }, use) => {
      // Runs once in each worker and before Firefox starts, because the firefox fixture asks for
      // this one.
      if (canMakeNetworks) enterOwnNetwork(); // others have that of their machine
      await use(undefined);
    },
    { scope: "worker", auto: true },
  ],
  firefox: [
    async ({ network: _ }, use) => {
      // Shared by all tests of a worker. Closing it also ends its screen and its sound output,
      // which wait for the browser's disconnected event.
      const firefox = await openFirefox();
      await use(firefox);
      await firefox.close();
    },
    { scope: "worker" },
  ],
  // Asking for a fixture under its own name gives the one that is being replaced, so this restarts
  // the base's backend. The restart is awaited, so that no test meets a server that is still on
  // its way up.
  backend: async ({ backend }, use) => {
    await backend.restart({ VIMO_MEDIA_ADDRESS: "" }); // as it is without a setting
    await use(backend);
  },
});
// Stands outside the tests and so holds for the whole file. Skipped tests set up no fixtures, so
// nothing tries to start a Firefox that isn't there.
test.skip(!isFirefoxHere, "Needs Firefox and PulseAudio");

const sharedScreen = (page: Page) => page.locator("share-screen-view");

test("two people meet, one of them in Firefox", async ({ firefox, person, visitor }) => {
  const [hanna, ben] = [await person("Hanna Berg"), await visitor({ viewport: null }, firefox)]; // his screen is real
  const meeting = await createMeeting(hanna);
  // Comes before start and join, so that the watching is in place when the two connect.
  for (const page of [hanna, ben]) await watchConnections(page);
  await start(hanna, meeting, withCamera);
  await join(ben, meeting, "Ben", withCamera);
  await Promise.all([seesAndHears(hanna, "Ben"), seesAndHears(ben, "Hanna")]);

  await test.step("a camera goes out in the sizes that somebody sees, the smallest always", async () => {
    // Hanna's number comes first, then Ben's. The pair goes from [2, 2] to [1, 1] once both have
    // turned away, and back again. It is polled because a sender learns only after a while what
    // the other page shows.
    const sizes = () => Promise.all([leaving(hanna, "video"), leaving(ben, "video")]);
    await expect.poll(sizes).toEqual([2, 2]);
    for (const page of [hanna, ben]) await turnAway(page);
    await expect.poll(sizes).toEqual([1, 1]);
    for (const page of [hanna, ben]) await turnAway(page, false);
    await expect.poll(sizes).toEqual([2, 2]);
  });

  await ben.getByRole("button", { name: "Choose camera and background" }).click();
  await chooseMint(ben);
  // Looked for on Hanna's page, as the background has to be in the video that Ben sends and not
  // just in his own preview.
  await expect.poll(() => isMint(hanna, "app-peer video")).toBe(true);
  await ben.keyboard.press("Escape");

  // Each of the two speaks once and listens once, so Firefox is tested both as sender and as
  // receiver. The name is the one under which the listener finds the speaker.
  for (const [speaker, listener, name] of [
    [hanna, ben, "Hanna"],
    [ben, hanna, "Ben"],
  ] as const) {
    await control(speaker, "Microphone").click();
    // If the speaker is missing from the list, this is undefined, which doesn't pass as silence.
    await expect.poll(async () => (await perceive(listener))[name]?.loudness).toBeLessThan(0.001);
    await control(speaker, "Share Screen").click();
    await expect(sharedScreen(listener)).toContainText(`${name}'s shared screen`);
    const width = () =>
      sharedScreen(listener)
        .locator("video")
        .evaluate((video: HTMLVideoElement) => video.videoWidth);
    // A video has a width of 0 until it knows its picture's size, so this waits for the shared
    // screen itself and not just for its frame.
    await expect.poll(width).toBeGreaterThan(0);
    await expect(speaker.getByText("your whole screen")).toBeVisible();
    // The notice above has to be visible first. Otherwise this could pass before the speaker's
    // page knows that it shares anything.
    await expect(sharedScreen(speaker), "it would show itself without end").toBeHidden();
    // The second press ends the sharing, so that the next round begins with no shared screen.
    await control(speaker, "Share Screen").click();
    await expect(sharedScreen(listener)).toBeHidden();
  }
});

test("a film and a webinar's stage play in Firefox", async ({ firefox, backend, person, visitor }) => {
  const [hanna, ben] = [await person("Hanna Berg"), await visitor({}, firefox)];
  const party = await createMeeting(hanna, {
    isScheduleMode: false,
    isWatchPartyMode: true,
    linkType: "HLS",
    partyLink: `${backend.url}/streams/film/film.m3u8`,
  });
  await start(hanna, party);
  await join(ben, party, "Ben");
  await hanna.getByRole("button", { name: "Play for everyone" }).click();
  // Two films at 5000 and 5060 ms at the same moment are 60 apart. If just one plays, the clock's
  // time since 1970 stays in the difference, which is then far above 100. Two films that stand
  // still at the same place pass too, so the loudness below shows that Ben's plays.
  await expect.poll(async () => (await filmsApart([hanna, ben])).apart).toBeLessThan(100);
  // Gives the highest sample of the film's own sound, which is 0 in silence. Each poll opens an
  // audio context of its own and closes it again, so that they don't pile up.
  const loudness = () =>
    ben.locator("#partyVideo").evaluate(async (video: HTMLVideoElement & { mozCaptureStream: () => MediaStream }) => {
      const audio = new AudioContext();
      const analyser = new AnalyserNode(audio);
      audio.createMediaStreamSource(video.mozCaptureStream()).connect(analyser);
      // The analyser holds only zeros until sound has run through it.
      await new Promise((heard) => setTimeout(heard, 500));
      const samples = new Float32Array(analyser.fftSize);
      analyser.getFloatTimeDomainData(samples);
      await audio.close();
      return Math.max(...samples);
    });
  await expect.poll(loudness).toBeGreaterThan(0.001);

  const webinar = await webinarOf(hanna);
  await enter(hanna, webinar);
  await ben.goto(webinar.link);
  await ben.getByLabel("Full Name").fill("Ben");
  await ben.getByRole("button", { name: "Join Event", exact: true }).click();
  await seesAndHears(ben, "Hanna");
});

test(
  "a host goes live from Firefox, whose page answers at once, also while it is hidden",
  { tag: "@alone" },
  async ({ firefox, backend, person, visitor }) => {
    const [hanna, elena, viewer] = [await visitor({}, firefox), await person("Elena Rossi"), await visitor()];
    await signUp(hanna, backend, "Hanna Berg");
    const webinar = await webinarOf(hanna, "Elena Rossi");
    for (const page of [hanna, elena]) await enter(page, webinar);
    await seesAndHears(hanna, "Elena");

    await control(hanna, "Go live").click();
    await streamStudio(hanna).getByRole("button", { name: "Go live" }).click();
    const status = hanna.getByRole("region", { name: "Stream status" });
    await expect(status.getByRole("heading", { name: "Live", exact: true })).toBeVisible();
    // The time runs from just before the press until the text is seen. Without it, a slow answer
    // would pass as long as it came within the timeout of the expectation.
    const pressed = performance.now();
    await status.getByRole("button", { name: "Copy link" }).click();
    await expect(hanna.getByText("Link copied")).toBeVisible();
    expect(performance.now() - pressed).toBeLessThan(2000);

    // The viewer follows what the button has put on the clipboard, so the copied link is tested as
    // well.
    await viewer.goto(await hanna.evaluate(() => navigator.clipboard.readText()));
    // A running total, and 0 as long as the page has no video.
    const pictures = () =>
      viewer.evaluate(() => document.querySelector("video")?.getVideoPlaybackQuality().totalVideoFrames ?? 0);
    await expect.poll(pictures).toBeGreaterThan(0);
    // Counts the pictures of three seconds: a total of 40 before and 115 after gives 75.
    const inAMoment = async () => {
      const before = await pictures();
      await wait(3000);
      return (await pictures()) - before;
    };
    // Measured while Hanna's page is still visible, as the yardstick for the hidden one. If it is
    // 75, more than 37 pictures have to arrive later.
    const usual = await inAMoment();
    // The wait begins before the window opens, or the event could be missed. The page is needed
    // only at the end, to close it.
    const opened = hanna.context().waitForEvent("page");
    // The void keeps the new window from being the result, which would have to be sent back to the
    // test.
    await hanna.evaluate(() => void window.open("/assets/vimo.svg"));
    // Counting may begin only when the browser itself calls the page hidden.
    await expect.poll(() => hanna.evaluate(() => document.hidden)).toBe(true);
    expect(await inAMoment()).toBeGreaterThan(usual / 2);
    await (await opened).close();
  },
);
