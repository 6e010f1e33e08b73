/*
 * Plays whole studio events in real pages: a director puts people, banners, clips and web pages on
 * the air, and the tests check what the guests receive. What is on the air is judged at the
 * guest's own `#studioVideo`, by the colour of one pixel and by the loudness of its sound. Both
 * arrive with a delay, so most looks are polled. The steps of a test share one event and one
 * stage, and later steps count on what earlier ones left there, so their order matters.
 */
import type { Page } from "@playwright/test";
import { loudnessOf } from "./media/streams.ts";
import { control, createMeeting, join, perceive, start, withCamera } from "./meeting.ts";
import { emailOf, expect, test } from "./people.ts";
import { open, press, studioEvent, writeColour } from "./studio.ts";
import { openBrowser, signUp } from "./visitors.ts";

/**
 * The file lands in the running test's own output folder, so tests don't overwrite each other's.
 * The ending decides what is made: "logo.png" becomes a single frame, "clip.mp4" a video of 30
 * seconds with a tone. The path comes back, ready for `setInputFiles`.
 */
const fileOf = (colour: string, name: string) => writeColour(test.info().outputPath(name), colour);

/** The programme's colour at a place, in shares of its size. A camera's picture is green. */
const colourAt = (page: Page, x: number, y: number) =>
  page.locator("#studioVideo").evaluate(
    (video: HTMLVideoElement, [x, y]) => {
      const context = new OffscreenCanvas(1, 1).getContext("2d");
      // One pixel of the video's own size is copied, whatever size the page shows it at: x = 0.1
      // in a picture 1280 wide reads column 128. A video that has no frame yet draws nothing, so
      // the pixel stays 0,0,0.
      context?.drawImage(video, x * video.videoWidth, y * video.videoHeight, 1, 1, 0, 0, 1, 1);
      const [red = 0, green = 0, blue = 0] = context?.getImageData(0, 0, 1, 1).data ?? [];
      // Each channel is merely on or off, which forgives what video compression does to a colour.
      // Magenta at about 255,0,255 gives "true,false,true" and so "pink".
      const isOn = [red > 90, green > 90, blue > 90].join();
      const colours = { "true,false,false": "red", "false,true,false": "green", "true,false,true": "pink" };
      // Mixtures without a name, such as red with green, count as "dark", and so does an empty
      // pixel. A check for "dark" thus says that the former colour is gone, not that a picture has
      // arrived.
      return { ...colours, "true,true,true": "light" }[isOn] ?? "dark";
    },
    [x, y] as const,
  );

async function shows(pages: Page[], x: number, y: number, colour: string) {
  // A look that fails counts as "nothing", which is no colour, so the poll looks again instead of
  // ending the test. The pages are asked one after the other, each with its own time limit.
  for (const page of pages) await expect.poll(() => colourAt(page, x, y).catch(() => "nothing")).toBe(colour);
}

/** The loudest moment of the programme within a second. */
const loudness = (page: Page) => loudnessOf(page.locator("#studioVideo"));

test("everybody watches what the broadcaster directs, in groups that talk, and a reload changes nothing", async ({
  backend,
  person,
  visitor,
}) => {
  const [hanna, ana] = [await person("Hanna Berg"), await person("Ana Lopez")];
  const event = await studioEvent(hanna, "Ana Lopez");
  await start(hanna, event, withCamera);
  await start(ana, event, withCamera);
  const [gus, eve] = [await visitor(), await visitor()];
  await join(gus, event, "Gus");
  await join(eve, event, "Eve");
  // Eve leaves for a group of her own, so Gus can hear neither her nor Ana except through the
  // programme. The next step depends on it.
  await control(eve, "New group").click();
  const guests = [gus, eve];

  await test.step("a person, seen and heard once", async () => {
    await press(hanna, "Add Ana to stream");
    await shows(guests, 0.1, 0.5, "green");
    for (const guest of guests) await expect.poll(() => loudness(guest)).toBeGreaterThan(0.01);
    // Names whoever Gus hears directly, apart from the programme. An empty list means that Ana's
    // voice reaches him once, through the video, and not a second time from her own connection.
    const heard = async () =>
      Object.entries(await perceive(gus)).flatMap(([name, { loudness }]) => (loudness > 0.01 ? name : []));
    await expect.poll(heard, "Eve stands in another group, and Ana in the programme").toEqual([]);
  });

  const clips = hanna.locator("clip-section");
  await test.step("after a break the stage is as it was, and her clip is still there", async () => {
    await open(hanna, "Video clips");
    await hanna.getByLabel("Add a video clip").last().setInputFiles(fileOf("red", "clip.mp4"));
    const choose = async (name: string) => {
      await control(hanna, "More").click();
      await hanna.getByRole("menuitem", { name }).click();
    };
    await choose("Begin Conference");
    // The programme has to be gone first. Otherwise the green seen after the break could be the
    // picture from before it.
    for (const guest of guests) await expect(guest.locator("#studioVideo")).toBeHidden();
    await choose("Back to the stream");
    await shows(guests, 0.1, 0.5, "green");
    // A click on the summary opens a folded section and folds an open one. The section was opened
    // before the break, so this click shows the clip only because the panel comes back folded.
    await open(hanna, "Video clips");
    await expect(clips.getByText("clip.mp4")).toBeVisible();
    await open(hanna, "Video clips"); // folds them away
  });

  await test.step("without a camera she is seen by her initials, and heard", async () => {
    await control(ana, "Camera").click();
    // The card with her initials isn't green, so the place where her camera was turns dark. Her
    // voice is checked next, as she must stay on the air without a picture.
    await shows(guests, 0.1, 0.5, "dark");

    for (const guest of guests) await expect.poll(() => loudness(guest)).toBeGreaterThan(0.01);
    await expect(control(hanna, "Annotate")).toBeHidden();
    await expect(control(ana, "Bird's Eye View")).toBeHidden();
    await control(ana, "Camera").click();
    await shows(guests, 0.1, 0.5, "green");
  });

  await test.step("a muted voice comes back as loud as it was, whatever was closed meanwhile", async () => {
    const mixer = hanna.getByRole("dialog", { name: "Audio mixer" });
    const mute = mixer.getByRole("button", { name: "MUTE" });
    const volume = mixer.getByRole("slider", { name: "Volume of Ana" });
    await press(hanna, "Audio Mixer");
    // Half volume is set before muting, so that coming back at full volume would be noticed. The
    // slider's 0.5 is the "50" read from the status further down.
    await volume.fill("0.5");
    await mute.click();
    await expect.poll(() => loudness(gus)).toBeLessThan(0.005);
    // Closing and opening the mixer builds the trap: the volume from before the mute has to
    // outlive the dialog. The status first reads "0", then "50" once the mute is lifted.
    await mixer.getByRole("button", { name: "Close" }).click();
    await press(hanna, "Audio Mixer");
    await expect(mixer.getByRole("status")).toHaveText("0");
    await mute.click();
    await expect(mixer.getByRole("status")).toHaveText("50");
    // The bound is half of the usual 0.01, as Ana now plays at half her volume.
    await expect.poll(() => loudness(gus)).toBeGreaterThan(0.005);
    await mixer.getByRole("button", { name: "Close" }).click();
  });

  await test.step("another ratio, another layout", async () => {
    await open(hanna, "Layout");
    await hanna.getByRole("radio", { name: "1:1" }).click();
    // In a square programme her picture no longer reaches a tenth of the way in from the left,
    // which makes this place a good witness for the move that follows.
    await shows(guests, 0.1, 0.5, "dark");
    await press(hanna, "Edit Layout");
    await hanna.getByRole("group", { name: /^Ana:/ }).focus();
    // The keys go to the element in focus, so Ana's box is focused first. Seven steps carry it far
    // enough left to cover the place at 0.1.
    for (let step = 0; step < 7; step++) await hanna.keyboard.press("Shift+ArrowLeft");
    // Here something must not happen, and a poll for "dark" would pass at its first look. So the
    // test gives a wrongly sent change half a second to arrive and then looks once.
    await hanna.waitForTimeout(500);
    expect(await colourAt(gus, 0.1, 0.5), "not before it is saved").toBe("dark");
    await press(hanna, "Save Layout");
    await shows(guests, 0.1, 0.5, "green");
  });

  await test.step("a logo, a banner, a clip", async () => {
    await open(hanna, "Logo");
    await hanna.getByLabel("Add a logo").last().setInputFiles(fileOf("magenta", "logo.png"));
    await press(hanna, "Add To Stream");
    // The logo sits in the top left corner, and it stays on the air from here on. The step that
    // loads the page again looks for it at this same place.
    await shows(guests, 0.04, 0.04, "pink");
    await press(hanna, "Banners");
    await press(hanna, "New Banner");
    // The empty lines make the banner tall enough to reach half the height, where its red
    // background is looked for.
    await hanna.getByLabel("Text", { exact: true }).fill("\n\n\n\n\n\n\n\n\n\nGood evening");
    // The background section has a field with the same label, so the search is kept to the banner
    // list.
    await hanna.locator("banner-list").getByLabel("Background Color").fill("#ff0000");
    await press(hanna, "Save");
    await press(hanna, "Add To Stream");
    await shows(guests, 0.04, 0.5, "red");
    await press(hanna, "Remove From Stream");
    await shows(guests, 0.04, 0.5, "green");
    // Leads from the banners back to the panel that holds the sections, where the clip is waiting.
    await press(hanna, "Brand");
    await open(hanna, "Video clips");
    await clips.getByRole("button", { name: "Add To Stream" }).click();
    // Ana was moved to the left, so the right edge is dark without the clip. Red there can only
    // come from the clip, as the banner is already off.
    await shows(guests, 0.9, 0.5, "red");
    // The clip's button is looked up within its section and without `exact`, so upper and lower
    // case don't matter. `press` does ask for the exact name.
    await clips.getByRole("button", { name: "Remove from Stream" }).click();
    await shows(guests, 0.9, 0.5, "dark");
  });

  await test.step("a picture from the web, which its director hears too", async () => {
    await open(hanna, "Web input sources");
    // The back end's own page serves as the web input, so the test needs no outside site.
    await hanna.getByLabel("Address of a web input").fill(`${backend.url}/streamer`);
    await press(hanna, "Save");
    const inputs = hanna.locator("web-input-section");
    await inputs.getByRole("button", { name: "Add To Stream" }).click();
    const sound = hanna.locator("programme-stage audio");
    // An audio element may exist without playing. Its clock moving past 0 shows that the director
    // really gets sound.
    await expect.poll(() => sound.evaluate(({ currentTime }: HTMLAudioElement) => currentTime)).toBeGreaterThan(0);
    await inputs.getByRole("button", { name: "Remove From Stream" }).click();
    // The element has to go altogether, not just fall silent.
    await expect(sound).toHaveCount(0);
  });

  await test.step("a camera without the green behind it", async () => {
    // Ana leaves the stage before the filter changes and comes back after it, both when it is put
    // on and when it is taken off.
    await press(hanna, "Remove Ana from stream");
    await press(hanna, "Apply Chroma Key Filter");
    await press(hanna, "Add Ana to stream");
    // The empty stage is dark as well, so a look straight away would prove nothing. The wait
    // leaves time for an unfiltered green picture to arrive.
    await hanna.waitForTimeout(1500);
    await shows([gus], 0.5, 0.5, "dark"); // the fake camera is green alone
    await press(hanna, "Remove Chroma Key Filter");
    await press(hanna, "Remove Ana from stream");
    await press(hanna, "Add Ana to stream");
    await shows(guests, 0.5, 0.5, "green");
  });

  await test.step("the broadcaster's page is loaded again", async () => {
    await press(hanna, "Banners");
    await press(hanna, "New Banner");
    // This banner is left unsaved on purpose. The step ends by finding the same words in the field
    // after the reload.
    await hanna.getByLabel("Text", { exact: true }).fill("See you next Fri");
    // Changes of the last second, by the page's own clock, may be lost.
    await hanna.evaluate(() => new Promise((kept) => setTimeout(kept, 1500)));
    // These handles hold the very elements the guests have now. If a guest's page replaced its
    // player during the reload, `isConnected` would be false for the old one, though a new one
    // might look just the same.
    const players = await Promise.all(guests.map((guest) => guest.locator("#studioVideo").elementHandle()));
    await hanna.reload();
    // Her page has restored the stage by itself once it offers to remove Ana. Only then do looks
    // at the guests say something about the new page.
    await expect(hanna.getByRole("button", { name: "Remove Ana from stream" })).toBeVisible();
    await shows(guests, 0.5, 0.5, "green");
    await shows(guests, 0.04, 0.04, "pink");
    for (const player of players)
      expect(await player?.evaluate(({ isConnected }) => isConnected), "the last picture stays until then").toBe(true);
    await expect(gus.getByText("The studio may be back in a moment")).toBeHidden();
    for (const guest of guests) await expect.poll(() => loudness(guest)).toBeGreaterThan(0.01);
    await press(hanna, "Banners");
    await expect(hanna.getByLabel("Text", { exact: true })).toHaveValue("See you next Fri");
    await press(hanna, "Cancel");
  });

  await test.step("the back end crashes", async () => {
    await backend.kill();
    await expect(hanna.getByText("Connection lost")).toBeVisible();
    await expect(control(hanna, "Reactions")).toBeVisible(); // the bar stays as it was
    await expect(control(hanna, "My Group View")).toBeHidden();
    await backend.start();
    // The guests must reconnect by themselves, as nobody presses anything after the back end
    // starts. The picture is looked at only when the notice is gone.
    for (const guest of guests) await expect(guest.getByText("Connection lost")).toBeHidden();
    await shows(guests, 0.5, 0.5, "green");
  });

  await test.step("who is taken off the stage is neither seen nor heard", async () => {
    await press(hanna, "Remove Ana from stream");
    await shows(guests, 0.5, 0.5, "dark");
    await expect.poll(() => loudness(gus)).toBeLessThan(0.005);
  });
});

test("brands keep the look of a studio, each for its owner", async ({ person }) => {
  const hanna = await person("Hanna Berg");
  const event = await studioEvent(hanna);
  await start(hanna, event);
  // Saves the present look under a name. The wait for the heading matters, as callers change the
  // look straight afterwards and that change has to meet the new brand.
  const saveAs = async (name: string) => {
    await press(hanna, "Brand options");
    await hanna.getByRole("menuitem", { name: "Save As Brand" }).click();
    await hanna.getByLabel("Brand Name").fill(name);
    await hanna.getByLabel("Brand Name").press("Enter");
    await expect(hanna.getByRole("heading", { name, exact: true })).toBeVisible();
  };
  const colour = hanna.locator("background-section").getByLabel("Background Color");
  await open(hanna, "Background");
  await colour.fill("#aa0000");
  await saveAs("Friday");
  // Friday was saved with #aa0000, but it is still the open brand, so this change goes into it as
  // well. Applying Friday near the end of the test must give #00aa00.
  await colour.fill("#00aa00"); // the brand takes it over
  await open(hanna, "Logo");
  await hanna.getByLabel("Add a logo").last().setInputFiles(fileOf("magenta", "logo.png"));
  const logo = hanna.locator("logo-section img");
  await expect(logo).toHaveCount(1);
  await press(hanna, "Add To Stream");
  const beginNewLook = async () => {
    await press(hanna, "Brand options");
    await hanna.getByRole("menuitem", { name: "Create New Brand" }).click();
  };
  await beginNewLook();
  // With the logo on the air, a new look asks first. Declining keeps everything, so the logo can
  // still be taken off by the next line.
  await press(hanna, "No, Keep It");
  await press(hanna, "Remove From Stream"); // from then on nothing would go off the air
  await beginNewLook();
  // No question is answered here: with nothing on the air the new look begins at once, with a
  // black background.
  await expect(colour).toHaveValue("#000000");
  await colour.fill("#0000aa"); // which no brand keeps
  await press(hanna, "Saved");
  await expect(logo).toHaveCount(0);
  // The blue look belongs to no brand and would be lost, so applying another brand asks first.
  // After a "no" the colour must still be #0000aa.
  await press(hanna, "Apply Brand Friday");
  await press(hanna, "No, Keep It");
  await press(hanna, "Brand");
  await expect(colour).toHaveValue("#0000aa");
  await saveAs("Monday");
  await press(hanna, "Saved");
  // Now that blue is kept as Monday, Friday is applied without a question. Its logo comes back as
  // a data address, which holds the picture itself.
  await press(hanna, "Apply Brand Friday");
  await expect(logo).toHaveAttribute("src", /^data:image/);
  await expect(colour).toHaveValue("#00aa00");
  await press(hanna, "Saved");
  await press(hanna, "Delete Monday");
  await press(hanna, "Yes, Delete It");
  // Given a list, `toHaveText` also checks the number of items, so this proves that Monday is gone
  // and Friday is the one brand left.
  await expect(hanna.locator("brand-list li")).toHaveText([/^Friday/]);

  await test.step("another window, opened and closed, leaves the first one its programme", async () => {
    await press(hanna, "Add yourself to stream");
    // A page of the same context shares the login and the browser's storage with the first window,
    // as two windows of one user do.
    const other = await hanna.context().newPage();
    await other.goto("/dashboard");
    await start(other, event);
    await expect(other.getByText("Your stream comes from another window")).toBeVisible();
    await other.close();
    await hanna.reload();
    await expect(hanna.getByRole("heading", { name: "Friday", exact: true })).toBeVisible();
    await expect(hanna.getByRole("button", { name: "Remove yourself from stream" })).toBeVisible();
  });

  await test.step("what can't be read of the last programme is left, and a new one begins", async () => {
    // Overwrites each kept programme with "{}". The cache is opened before `caches.open` is
    // replaced, or this code would wait forever too. The reload brings the real `caches.open`
    // back.
    await hanna.evaluate(async () => {
      const kept = await caches.open("vimo-studio");
      caches.open = () => new Promise(() => {}); // the page would keep its programme once more
      for (const studio of await kept.keys()) await kept.put(studio, new Response("{}"));
    });
    await hanna.reload();
    // That she can be added again shows an empty stage, and "New look" shows that no brand was
    // carried over.
    await press(hanna, "Add yourself to stream");
    await expect(hanna.getByRole("heading", { name: "New look" })).toBeVisible();
  });

  const bo = await person("Bo Chen");
  await test.step("somebody knocks while a banner is written", async () => {
    await hanna.getByRole("button", { name: "Lobby and groups" }).click();
    // A locked event makes Bo wait in the lobby, which brings up the notice in the middle of
    // Hanna's typing.
    await hanna.getByRole("radio", { name: "Lock", exact: true }).click();
    await hanna.keyboard.press("Escape");
    await press(hanna, "Banners");
    await press(hanna, "New Banner");
    await hanna.getByLabel("Text", { exact: true }).fill("Good eve");
    await bo.goto(event.link);
    // The two buttons differ only in a capital letter: the first belongs to the event's page, the
    // second comes after it. `press` tells them apart by the exact name.
    await press(bo, "Join Event");
    await press(bo, "Join event");
    await expect(hanna.getByText("Bo is waiting in the lobby").first()).toBeVisible();
    // Types into whatever has the focus, without clicking the field again. "Good eve" becomes
    // "Good evening" only if the notice left the focus where it was.
    await hanna.keyboard.type("ning");
    await expect(hanna.getByLabel("Text", { exact: true })).toHaveValue("Good evening");
    await hanna.reload();
    await expect(hanna.getByText("Bo is waiting in the lobby").first()).toBeVisible();
    await press(hanna, "Banners"); // nothing has taken their place
  });

  // Bo directs an event of his own and must find no brands, although Hanna has kept Friday.
  const own = await createMeeting(bo, {
    isScheduleMode: false,
    isStudioMode: true,
    broadcasterEmailId: emailOf("Bo Chen"),
  });
  await start(bo, own);
  await press(bo, "Saved");
  await expect(bo.getByText("No brands yet")).toBeVisible();
});

test("a director's second window takes over while the first has no line, and gives the programme back", async ({
  person,
  visitor,
}) => {
  const hanna = await person("Hanna Berg");
  const event = await studioEvent(hanna);
  await start(hanna, event, withCamera);
  await press(hanna, "Add yourself to stream");
  const gus = await visitor();
  await join(gus, event, "Gus");
  await shows([gus], 0.5, 0.5, "green");

  const other = await hanna.context().newPage();
  const asked: string[] = [];
  // Has to listen before the reload below, which could make the page ask whether to leave. A
  // dialog is noted and accepted, as an unanswered one would hold the page up.
  other.on("dialog", (dialog) => {
    asked.push(dialog.type());
    void dialog.accept();
  });
  await other.goto("/dashboard");
  await start(other, event);
  await expect(other.getByText("Your stream comes from another window")).toBeVisible();
  await other.reload();
  expect(asked, "nothing ends with this window").toEqual([]);
  await expect(other.getByText("Your stream comes from another window")).toBeVisible();
  await open(other, "Background");
  // The top right corner tells the windows apart: Hanna's camera fills it with green in the first,
  // and this background makes it red in the second.
  await other.locator("background-section").getByLabel("Background Color").fill("#ff0000");
  await press(other, "Banners");
  await press(other, "New Banner");
  await other.getByLabel("Text", { exact: true }).fill("Back in a minute");
  await press(other, "Save");
  await press(other, "Add To Stream");

  // Cuts the line of this one page. `setOffline` of the context would cut both windows, and nobody
  // could take over. A throughput of -1 means no limit.
  const line = await hanna.context().newCDPSession(hanna);
  const setOffline = (offline: boolean) =>
    line.send("Network.emulateNetworkConditions", {
      offline,
      latency: 0,
      downloadThroughput: -1,
      uploadThroughput: -1,
    });
  await setOffline(true);
  await shows([gus], 0.9, 0.1, "red");
  await setOffline(false);
  await expect(hanna.getByText("Your stream comes from another window")).toBeVisible();
  await expect(hanna.getByText("Your stream can't be sent")).toBeHidden();
  // Closing the second window is what hands the programme back. Until then the first one, though
  // online again, leaves the sending to it.
  await other.close();
  await shows([gus], 0.9, 0.1, "green");
});

test("a director who loads the page again is heard without a press, as the microphone is open", async ({
  backend,
  visitor,
}) => {
  // This flag belongs to a whole browser, so the test opens one of its own, signs Hanna up there
  // by hand and closes it at the end.
  const browser = await openBrowser("--autoplay-policy=document-user-activation-required"); // as users have it
  const hanna = await visitor({}, browser);
  await signUp(hanna, backend, "Hanna Berg");
  const event = await studioEvent(hanna);
  await start(hanna, event);
  await press(hanna, "Add yourself to stream");
  const gus = await visitor();
  await join(gus, event, "Gus");
  await expect.poll(() => loudness(gus)).toBeGreaterThan(0.01);
  // The id of the programme's audio track at Gus, or undefined while there is none. A new id means
  // that a new stream has replaced the one from before the reload.
  const soundOf = () =>
    gus
      .locator("#studioVideo")
      .evaluate((video: HTMLVideoElement) => (video.srcObject as MediaStream | null)?.getAudioTracks()[0]?.id);
  const before = await soundOf();
  await hanna.reload(); // from here on nothing may look at her page, as that counts as a press
  // A missing track counts as the old one, so the gap during the reload doesn't end the wait. With
  // "a" before, undefined gives false and "b" gives true. Without this wait, the loudness below
  // might be that of the old stream.
  await expect.poll(async () => ((await soundOf()) ?? before) !== before).toBe(true);
  await expect.poll(() => loudness(gus)).toBeGreaterThan(0.01);
  await browser.close();
});

test("a cricket party watches its broadcaster, with the live score over the picture", async ({ person, visitor }) => {
  const hanna = await person("Hanna Berg");
  const party = await createMeeting(hanna, {
    isScheduleMode: false,
    isWatchPartyMode: true,
    linkType: "cricket-studio",
    broadcasterEmailId: emailOf("Hanna Berg"),
  });
  await start(hanna, party);
  const gus = await visitor();
  await join(gus, party, "Gus");
  // While there is no programme to listen to, the failure counts as silence and the poll goes on.
  await expect.poll(() => loudness(gus).catch(() => 0), "heard before there is a picture").toBeGreaterThan(0.01);
  await control(hanna, "Camera").click();
  // This place, low on the left, is where the score will lie. Seeing green first makes sure that
  // the light colour later comes from the overlay.
  await shows([gus], 0.2, 0.92, "green");
  await open(hanna, "Score overlay");
  // Match 99 is one without a score. The overlay must say so, and be taken off before another
  // match is entered.
  await hanna.getByLabel("Match Id").fill("99");
  await hanna.getByLabel("Club Id").fill("1");
  await press(hanna, "Add Score Overlay");
  await expect(hanna.getByText("This match has no score yet")).toBeVisible();
  await press(hanna, "Remove Score Overlay");
  await hanna.getByLabel("Match Id").fill("1");
  await hanna.getByLabel("Club Id").fill("1");
  await press(hanna, "Add Score Overlay");
  await shows([gus], 0.2, 0.92, "light");
  await expect(gus.getByRole("button", { name: "Score Card" })).toBeVisible();
  await press(hanna, "Remove Score Overlay");
  await shows([gus], 0.2, 0.92, "green");
});
