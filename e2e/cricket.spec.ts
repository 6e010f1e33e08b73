/*
 * Plays cricket watch parties in three settings: a host who shows clips to everybody, a studio's
 * live programme beside which each viewer opens clips alone, and a public page where a stranger
 * finds matches. Pages are compared with each other to tell what is shared from what stays with
 * one viewer. The studio is no page but an `Extra` that joins with an account's token and sends an
 * `RtpFilm`. Within a test the steps hand their state on, so they can't be reordered or run alone.
 */
import type { Page } from "@playwright/test";
import { RtpFilm } from "../backend/streams/rtp-film.ts";
import { Extra } from "./crowd.ts";
import { filmsApart } from "./film-clock.ts";
import { control, covers, createMeeting, join, passDeviceCheck, start } from "./meeting.ts";
import { emailOf, expect, test } from "./people.ts";

/** Waits for the celebration of a six. Call it before that begins, as it lasts for only three seconds. */
const celebratesSix = (page: Page) => page.locator("celebration-badge", { hasText: "6" }).waitFor();

test("a host plays a match to everybody from its score card", async ({ person, visitor, backend }) => {
  const hanna = await person("Hanna Berg");
  const [ana, bo] = [await visitor(), await visitor()];
  // The film comes from the test's own backend, so the match needs no outside service.
  const partyLink = `${backend.url}/streams/match/match.m3u8`;
  const match = { eventName: "Final replay", isScheduleMode: false, isWatchPartyMode: true, linkType: "cricket" };
  const meeting = await createMeeting(hanna, { ...match, partyLink });
  await start(hanna, meeting);
  await join(ana, meeting, "Ana");

  for (const page of [hanna, ana]) {
    await expect(page.getByText("Both team's highlights")).toBeVisible();
    await page.getByRole("button", { name: "Score Card" }).click();
  }
  // Both waits begin before the click, since the badge may be gone again by the time a later wait
  // would start.
  const celebrated = Promise.all([celebratesSix(hanna), celebratesSix(ana)]);
  await hanna.getByRole("button", { name: "Amara Singh's 2nd six" }).click();
  await celebrated;
  for (const page of [hanna, ana]) {
    const six = page.getByRole("button", { name: "Amara Singh's 2nd six" });
    await expect(six).toHaveAttribute("aria-pressed", "true");
    await expect(page.getByText("/ 00:00:20")).toBeVisible();
  }

  await test.step("who looks at the other team disturbs nobody", async () => {
    await ana.getByRole("radio", { name: "Northern Lights" }).click();
    await expect(ana.getByRole("button", { name: "Luca Moretti's 3rd wicket" })).toBeDisabled();
    // The host's card still lists the first team, so the choice of a team stays on the page that
    // made it.
    await expect(hanna.getByRole("button", { name: "Amara Singh's 2nd six" })).toBeVisible();
  });

  await test.step("a clip that isn't there is told, and the old one goes on", async () => {
    // Only the host's page gets the 404. The guest's page must keep the old clip because the host
    // never switches the room over.
    await hanna.route("**/_FOUR_*", (route) => route.fulfill({ status: 404 }));
    await hanna.getByRole("button", { name: "Watch 4's" }).click();
    await expect(hanna.getByText("These highlights are not ready yet")).toBeVisible();
    await hanna.getByRole("button", { name: "Got it" }).click();
    await expect(ana.getByText("Amara Singh's 2nd six", { exact: true })).toBeVisible();
    // The next step asks for the very clip that was refused here.
    await hanna.unroute("**/_FOUR_*");
  });

  await test.step("a late guest is in the running clip with the others", async () => {
    await hanna.getByRole("button", { name: "Watch 4's" }).click();
    await join(bo, meeting, "Bo");
    await expect(bo.getByText("Harbour City team's fours")).toBeVisible();
    // Polled, as the late page needs a while to catch up with the other two.
    await expect.poll(async () => (await filmsApart([hanna, ana, bo], "cricketinbdexerVideo")).apart).toBeLessThan(100);
  });

  await test.step("a co-host takes over", async () => {
    await control(hanna, /^Attendees/).click();
    await hanna.locator("attendee-list").getByRole("button", { name: "Actions for Ana" }).click();
    await hanna.getByRole("menuitem", { name: "Make Host" }).click();
    // These wickets are on her card because she switched to the other team in an earlier step.
    await ana.getByRole("button", { name: "Luca Moretti's all wickets" }).click();
    // Looks at the other two pages, as the point is that her choice reaches the room.
    for (const page of [hanna, bo]) await expect(page.getByText("Luca Moretti's all wickets")).toBeVisible();
  });

  await test.step("on a phone the counts of the sheet lead to the clips", async () => {
    await ana.setViewportSize({ width: 390, height: 844 });
    // On the narrow screen this button opens a menu of single clips, whereas on the wide one it
    // played them all.
    await ana.getByRole("button", { name: "Luca Moretti's all wickets" }).click();
    await ana.getByRole("menuitem", { name: "Luca Moretti's 2nd wicket" }).click();
    for (const page of [hanna, bo]) await expect(page.getByText("Luca Moretti's 2nd wicket")).toBeVisible();
  });

  await test.step("on its side, the room's bars leave the film's buttons free", async () => {
    await ana.setViewportSize({ width: 844, height: 390 });
    await expect.poll(() => covers(ana, "controlbar", "party-player .keys button")).toBe(false);
    await expect.poll(() => covers(ana, "top-bar", "party-player .top button")).toBe(false);
  });
});

/** What a viewer's studio player shows and plays: how bright it is in the corner for addresses, and how loud. */
const programmeOn = (page: Page) =>
  page.locator("#studioVideo").evaluate(async (video: HTMLVideoElement) => {
    // The picture is scaled to a fixed size, so the corner below has the same coordinates whatever
    // the video's resolution.
    const canvas = new OffscreenCanvas(640, 360);
    const context = canvas.getContext("2d") as OffscreenCanvasRenderingContext2D;
    context.drawImage(video, 0, 0, 640, 360);
    // Covers x from 400 to 639 and y from 330 to 359, the lower right corner.
    const corner = context.getImageData(400, 330, 240, 30).data;
    let loudness = 0;
    // Without an audio track `createMediaStreamSource` would throw, so such a stream counts as
    // silent.
    if (video.srcObject instanceof MediaStream && video.srcObject.getAudioTracks().length) {
      const audio = new AudioContext();
      const analyser = new AnalyserNode(audio);
      audio.createMediaStreamSource(video.srcObject).connect(analyser);
      // The analyser holds only zeros until some sound has run through it.
      await new Promise((heard) => setTimeout(heard, 300));
      const samples = new Float32Array(analyser.fftSize);
      analyser.getFloatTimeDomainData(samples);
      // The samples come from the stream and not from the element, so a muted player has to be
      // ruled out separately.
      loudness = video.muted ? 0 : Math.max(...samples);
      // Each poll opens another context, and a browser may limit how many stay open.
      await audio.close();
    }
    // Every fourth byte is alpha, 255 in an opaque picture, and would always pass the threshold.
    // The film's colour 0x203040 is 32, 48 and 64, so only something brighter drawn over it
    // exceeds 150.
    return { isStamped: Math.max(...corner.filter((_, index) => index % 4 !== 3)) > 150, isHeard: loudness > 0.02 };
  });

test("a studio's match: each viewer opens clips for themselves, until the host withdraws them", async ({
  backend,
  person,
  visitor,
}) => {
  const [hanna, ana, bo] = [await person("Hanna Berg"), await person("Ana Lopez"), await visitor()];
  const studio = await person("Studio Nord");
  const meeting = await createMeeting(hanna, {
    eventName: "The final, live",
    isScheduleMode: false,
    isWatchPartyMode: true,
    linkType: "cricket-studio",
    broadcasterEmailId: emailOf("Studio Nord"),
    isMakeitPrivate: true,
    maxNoOfDevice: 2,
  });
  await start(hanna, meeting);
  await start(ana, meeting);
  await join(bo, meeting, "Bo");
  // The token makes the `Extra` join as the account whose address the meeting names as its
  // broadcaster.
  const token = await studio.evaluate(() => localStorage.getItem("jwt"));
  const broadcaster = await Extra.join(backend.url, meeting, 0, token);
  // At 25 pictures a second, `-g 25` gives a key frame at least every second, so a viewer who
  // comes later soon has a picture.
  const film = new RtpFilm(
    "color=0x203040:s=640x360:r=25 [pictures]; sine=frequency=440 [sound]",
    "-b:v",
    "500k",
    "-g",
    "25",
  );
  await broadcaster.broadcast(film);
  await film.play();
  try {
    await expect.poll(() => programmeOn(ana)).toEqual({ isStamped: true, isHeard: true });
    await expect.poll(() => programmeOn(bo)).toEqual({ isStamped: false, isHeard: true }); // guests have no address

    await broadcaster.ask("shareClubIdMatchIdToPeer", { clubId: "1", matchId: "1" });
    const choose = async (line: string) => {
      await control(hanna, "More").click();
      await hanna.getByRole("menuitem", { name: line }).click();
    };
    await choose("Allow Live Highlights");
    await ana.getByRole("button", { name: "Score Card" }).click();
    // Begins before the click for the same reason as in the first test.
    const celebrated = celebratesSix(ana);
    await ana.getByRole("button", { name: "Ruan de Wit's 1st six" }).click(); // once it was hit
    await expect(ana.getByText("Playing Now: Ruan de Wit's 1st six")).toBeVisible();
    await celebrated;
    // The other viewer was never taken away from the live programme, so there is nothing to return
    // from.
    await expect(bo.getByRole("button", { name: "Go To Live" })).toBeHidden();

    await choose("Stop Live Highlights");
    await expect(ana.getByRole("button", { name: "Go To Live" })).toBeHidden();
    for (const page of [ana, bo]) await expect.poll(async () => (await programmeOn(page)).isHeard).toBe(true);
    // The stamp has to come back with the live picture, not just the sound.
    await expect.poll(async () => (await programmeOn(ana)).isStamped).toBe(true);

    await test.step("an account watches on no more devices than the host allows", async () => {
      // Copies cookies and local storage, so the two new contexts are the same account on further
      // devices.
      const storageState = await ana.context().storageState();
      const [second, third] = [await visitor({ storageState }), await visitor({ storageState })];
      await second.goto("/dashboard");
      await start(second, meeting);
      await third.goto(meeting.link.replace("/home/", "/room/"));
      await third.getByRole("button", { name: "Join event", exact: true }).click();
      // The first page and the second fill the limit of 2, so the third is turned away.
      await expect(third.getByText("You are watching on 2 devices already")).toBeVisible();
      // The reloaded page must get its own place back: counted as a new device, it would be
      // refused like the third.
      await ana.reload();
      await ana.getByRole("button", { name: /^(join|start) event$/i }).click();
      await expect.poll(async () => (await programmeOn(ana)).isHeard).toBe(true);
    });
  } finally {
    film.end();
  }
});

test("a stranger finds a match to see again, and one that is live", async ({ backend, person, visitor }) => {
  const hanna = await person("Hanna Berg");
  const party = { isScheduleMode: false, isWatchPartyMode: true };
  const recording = `${backend.url}/streams/match/match.m3u8`;
  // Start and end lie far in the past, which puts the event under the Past tab.
  const past = { linkType: "cricket", partyLink: recording, vodLink: recording, startTime: 1, endTime: 2 };
  await createMeeting(hanna, { ...party, ...past, eventName: "Lakeside v Old Mill" });
  const live = { ...party, linkType: "cricket-studio", broadcasterEmailId: emailOf("Studio Nord"), isMakeitLive: true };
  const final = await createMeeting(hanna, { ...live, eventName: "The final, live" });
  await createMeeting(hanna, { ...live, eventName: "For members", isMakeitPrivate: true });
  await start(hanna, final);
  // The host's first page stays in the running event, so the dashboard gets a page of its own.
  const dashboard = await hanna.context().newPage();
  await dashboard.goto("/dashboard");
  await dashboard.getByRole("tab", { name: /Past/ }).click();
  await dashboard.getByRole("button", { name: "Actions for Lakeside v Old Mill" }).click();
  await dashboard.getByRole("menuitem", { name: "Show recording to everyone" }).click();
  await expect(dashboard.getByText("Everyone can watch this recording now")).toBeVisible();

  const stranger = await visitor();
  await stranger.goto("/skyopen");
  // Part of the name in other capitals must still find "Lakeside".
  await stranger.getByLabel("Search public events").fill("LAKE");
  await stranger.getByRole("link", { name: "Highlights" }).click();
  await expect(stranger).toHaveURL("/login"); // it goes on after signing in, like any link to a recording
  await stranger.goBack();

  await stranger.getByRole("tab", { name: "Live" }).click();
  // Comes before the check for absence, so that a list which hasn't loaded yet can't pass it.
  await expect(stranger.getByText("The final, live")).toBeVisible();
  await expect(stranger.getByText("For members")).toBeHidden();
  await stranger.getByRole("link", { name: "Watch Live" }).click();
  await stranger.getByLabel("Full Name").fill("Sam");
  await stranger.getByRole("button", { name: "Join Event", exact: true }).last().click();
  await passDeviceCheck(stranger);
  // Nobody broadcasts in this test, so the notice is as far as a viewer gets.
  await expect(stranger.getByText("The studio's picture appears here when it is on air")).toBeVisible();
});
