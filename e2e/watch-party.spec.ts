/*
 * Drives watch parties with several browser pages at once and checks that everybody gets the same
 * film, sound and controls. Most checks poll, because pages catch up with each other over time:
 * one helper compares film positions, another measures the colour and loudness that a player
 * really puts out. Films come from the back end's own streams or from a script that makes a plain
 * picture with a tone. Within a test the steps build on each other, so a lock, a pause or a seek
 * still holds for those that follow.
 */
import { execFileSync } from "node:child_process";
import { writeFileSync } from "node:fs";
import { join as pathOf } from "node:path";
import type { Page } from "@playwright/test";
import { isNativeHere } from "../backend/media/start-media.ts";
import { filmsApart, jump } from "./film-clock.ts";
import { addQuestion, take } from "./game.ts";
import { control, createMeeting, hearsOnly, join, perceive, smallWindow, start } from "./meeting.ts";
import { expect, password, test } from "./people.ts";

const party = (host: Page, linkType: string, partyLink: string) =>
  createMeeting(host, { eventName: "Film club", isScheduleMode: false, isWatchPartyMode: true, linkType, partyLink });

/** Waits until all pages show the same picture, after a second of the film. */
const seeTheSame = (pages: readonly Page[], beyond: number, videoId?: string) =>
  expect
    .poll(async () => {
      // Both conditions have to hold in the same poll. With beyond at 60, pages that agree on
      // second 58 do not pass, nor do pages at 61 that are 100 or more apart.
      const { apart, position } = await filmsApart(pages, videoId);
      return position >= beyond && apart < 100;
    })
    .toBe(true);

test("friends see one film at the same moment, whatever happens to them", async ({ person, visitor, backend }) => {
  const hanna = await person("Hanna Berg", smallWindow);
  const [ana, bo, cy] = [await visitor(), await visitor(), await visitor()];
  const meeting = await party(hanna, "HLS", `${backend.url}/streams/film/film.m3u8`);
  await start(hanna, meeting);
  await join(ana, meeting, "Ana");
  await join(bo, meeting, "Bo");

  await hanna.getByRole("button", { name: "Play for everyone" }).click();
  await seeTheSame([hanna, ana, bo], 1);
  await jump(hanna, 60);
  await seeTheSame([hanna, ana, bo], 60);
  // Cy comes when the film is already past 60 and has to land where the others are, not at its
  // beginning.
  await join(cy, meeting, "Cy");
  await ana.getByRole("button", { name: "Choose microphone and speaker" }).click();
  await ana.getByRole("radiogroup", { name: "Speaker" }).getByRole("radio", { name: "Fake Audio Output 2" }).click();
  // The choice of the speaker has to survive this reload, which the outputs below show.
  await ana.reload();
  await ana.getByRole("button", { name: "Join event" }).click();
  await seeTheSame([hanna, ana, bo, cy], 60);
  // Gives the number of players, then each different speaker once. Ana's page has the film and the
  // voices of three others, so 4 and a single id are expected. If one voice stayed on another
  // speaker, the list would have a third entry and fail. The pattern asks for at least one
  // character, because the default speaker has an empty id.
  const outputs = () =>
    ana.evaluate(() => {
      const players = [...document.querySelectorAll<HTMLMediaElement>("party-player video, audio[data-peer]")];
      return [players.length, ...new Set(players.map(({ sinkId }) => sinkId))];
    });
  await expect.poll(outputs, "the film and all voices on the chosen speaker").toEqual([4, expect.stringMatching(/./)]);

  // This pauses the film for Ana alone. She is left out of the next comparison, in which the
  // others have to move on together, and has to catch up after "Back to everyone".
  await ana.getByRole("button", { name: "Pause", exact: true }).click();
  await seeTheSame([hanna, bo, cy], 62);
  await ana.getByRole("button", { name: "Back to everyone" }).click();
  await seeTheSame([hanna, ana, bo, cy], 62);

  // Only Bo's browser context loses the network. The others must not wait for him, and he has to
  // find the common position again without a reload.
  await bo.context().setOffline(true);
  await expect(bo.getByText("Connection lost")).toBeVisible();
  await seeTheSame([hanna, ana, cy], 62);
  await bo.context().setOffline(false);
  await expect(bo.getByText("Connection lost")).toBeHidden();
  await seeTheSame([hanna, ana, bo, cy], 62);

  // The back end goes down with everybody in the room. Nobody reloads, so the pages have to
  // connect again by themselves, and a film that began anew would fail the check for 62.
  await backend.kill();
  await backend.start();
  for (const page of [hanna, ana, bo, cy]) await expect(page.getByText("Connection lost")).toBeHidden();
  await seeTheSame([hanna, ana, bo, cy], 62);
  await jump(hanna, 62); // on a slow machine the film may be over by now
  await hanna.getByRole("button", { name: "Pause for everyone" }).click();
  await expect(ana.getByText("Paused by the host")).toBeVisible();
  // Positions equal to the limit pass, so a film that was paused right at 62 is good enough.
  await seeTheSame([hanna, ana, bo, cy], 62);

  await test.step("a guest looks again while the others wait", async () => {
    await ana.getByRole("button", { name: "Play", exact: true }).click();
    // The film stands still for Bo and runs for Ana, so the distance between the two grows until
    // it is beyond the limit.
    await expect.poll(async () => (await filmsApart([ana, bo])).apart).toBeGreaterThan(1000);
    await expect(bo.getByText("Paused by the host")).toBeVisible();
    await ana.getByRole("button", { name: "Back to everyone" }).click();
    await seeTheSame([hanna, ana, bo, cy], 62);
  });

  await test.step("the host chooses another film and locks the lobby, and the room follows", async () => {
    // A second page in the same context shares Hanna's session, while her first page stays in the
    // room and has to follow the change like those of the guests.
    const dashboard = await hanna.context().newPage();
    await dashboard.goto("/dashboard");
    await dashboard.getByRole("button", { name: "Actions for Film club" }).first().click();
    await dashboard.getByRole("menuitem", { name: "Edit Event" }).click();
    await dashboard.getByLabel("Watch party link").fill(`${backend.url}/streams/live/live.m3u8`);
    await dashboard.getByRole("switch", { name: "Lobby locked" }).click();
    await dashboard.getByRole("button", { name: /^Update/ }).click();
    for (const page of [hanna, ana, bo]) await expect(page.locator("party-player").getByText("Live")).toBeVisible();
    await dashboard.close();
  });

  await test.step("who comes to watch unseen waits in the lobby until the host lets them in", async () => {
    const eve = await person("Eve Stone");
    // The same meeting under another path, for people who only watch. Eve has to wait because the
    // step before locked the lobby, so the two steps cannot change places.
    await eve.goto(meeting.link.replace("/home/", "/viewWatchParty/"));
    await eve.getByRole("button", { name: "Join event", exact: true }).click();
    await expect(eve.getByText("Please wait, the host will admit you soon.")).toBeVisible();
    await hanna
      .getByRole("button", { name: /^Admit/ })
      .first()
      .click();
    await expect(eve.locator("party-player").getByText("Live")).toBeVisible();
  });
});

test("a quiz in the break leads back to the same friends, and to where the film was", async ({
  person,
  visitor,
  backend,
}) => {
  const hanna = await person("Hanna Berg");
  const [ana, bo] = [await visitor(), await visitor()];
  const meeting = await party(hanna, "HLS", `${backend.url}/streams/film/film.m3u8`);
  await addQuestion(hanna, meeting, "Who is it?");
  await start(hanna, meeting);
  await join(ana, meeting, "Ana");
  await join(bo, meeting, "Bo");
  // Bo leaves for a group of his own, and Ana stays with Hanna. All checks of who hears whom rest
  // on this split.
  await control(bo, "New group").click();
  await expect(ana.locator("group-name-panel").getByText("Group 2")).toBeVisible();
  // Waits until exactly these people are loud enough on a page. Names have to be given in
  // alphabetical order, since the heard ones are sorted: with Hanna at 0.2 and Ana at 0.005, the
  // result is just "Hanna". Without names it waits for silence.
  const hears = (page: Page, ...names: string[]) =>
    expect
      .poll(async () => {
        const heard = Object.entries(await perceive(page)).filter(([, { loudness }]) => loudness > 0.01);
        return heard.map(([name]) => name).sort();
      })
      .toEqual(names);
  await hears(ana, "Hanna");
  await hanna.getByRole("button", { name: "Play for everyone" }).click();
  await jump(hanna, 60);
  await seeTheSame([hanna, ana, bo], 60);

  const choose = async (name: string) => {
    await control(hanna, "More").click();
    await hanna.getByRole("menuitem", { name }).click();
  };
  await choose("Begin Trivia");
  await expect(hanna.getByText("Groups stay as they were. Press to bring everybody together.")).toBeVisible();
  await hanna.getByRole("button", { name: "Create Your Own Trivia" }).click();
  await take(hanna, "Continue");
  await expect(hanna.getByText("2 groups will play.")).toBeVisible();
  await take(hanna, "Start Trivia");
  await take(hanna, "Reveal Options");
  // Bo hears the host across groups while the question is open, but not Ana, who could give away
  // what her group thinks.
  await hears(bo, "Hanna");
  await bo.getByRole("region", { name: "Trivia" }).getByRole("button", { name: "Right" }).click();
  await take(hanna, "Reveal Correct Answer");
  // Once the answer is out, the groups hear each other as well.
  await hears(bo, "Ana", "Hanna");
  await take(hanna, "Finish Trivia");
  await take(hanna, "Yes, finish it");
  await expect(hanna.getByText("Only your group hears you now. Press to speak to all groups.")).toBeVisible();
  await choose("Back to the film");
  await seeTheSame([hanna, ana, bo], 60);
  const { position } = await filmsApart([hanna, ana, bo]);
  // The film was put to 60 before the quiz. Below 75, it has played for less than 15 seconds
  // before and after the break together.
  expect(position, "it has waited").toBeLessThan(75);
  await hears(ana, "Hanna");
  // No names: Bo is alone in his group again and hears nobody, not even the host.
  await hears(bo);
});

test("marks are seen on a film in full screen, a whiteboard leads people out of it, and its host can still pause the film", async ({
  backend,
  person,
  visitor,
}) => {
  const [hanna, ana] = [await person("Hanna Berg"), await visitor()];
  const meeting = await party(hanna, "HLS", `${backend.url}/streams/film/film.m3u8`);
  await start(hanna, meeting);
  await join(ana, meeting, "Ana");
  await hanna.getByRole("button", { name: "Play for everyone" }).click();
  await ana.locator("party-player").getByRole("button", { name: "Full screen" }).click();
  await expect(ana.getByRole("button", { name: "Minimize" })).toBeVisible();

  await control(hanna, "Annotate").click();
  // The drawing surface has to be there before the mouse moves, or the stroke would go to the page
  // below it.
  await hanna.locator("#canSvg").waitFor();
  await hanna.mouse.move(500, 300);
  await hanna.mouse.down();
  // Five steps send moves between the two ends, as a hand would, instead of one leap.
  await hanna.mouse.move(700, 400, { steps: 5 });
  await hanna.mouse.up();
  // An element in full screen covers the rest of the page. Only what is in the browser's top layer
  // too, such as an open popover, can be seen above it, so it is not enough that the stroke
  // exists.
  await expect(ana.locator("white-board:popover-open path[id^=pencil]")).toBeVisible();
  await control(hanna, "Annotate").click();
  await hanna.getByRole("button", { name: "End board" }).click();

  await control(hanna, "WhiteBoard").click();
  await hanna.getByRole("button", { name: "Start", exact: true }).click();
  await ana.getByRole("button", { name: "The whiteboard is open. Show it" }).click();
  // Ana's click on the notice has to end her full screen too, as the whiteboard would otherwise
  // stay behind the film.
  await expect.poll(() => ana.evaluate(() => document.fullscreenElement)).toBeNull();
  await control(hanna, "Pause film").click();
  await expect(control(hanna, "Play film")).toBeVisible();
  await control(ana, "Share Screen").click();
  await expect(ana.getByText("Others see your screen in a small window while the whiteboard is open")).toBeVisible();
});

test("a karaoke night changes singers for everybody", async ({ person, visitor, backend }) => {
  const [hanna, ana] = [await person("Hanna Berg", { viewport: { width: 1366, height: 768 } }), await visitor()];
  const meeting = await party(hanna, "karaoke", `${backend.url}/streams/karaoke/karaoke.m3u8`);
  await start(hanna, meeting);
  await join(ana, meeting, "Ana");
  await hanna.getByRole("button", { name: "Full Event" }).click();
  await hanna.getByRole("button", { name: "Play Priya Raman" }).click();
  await expect(ana.getByRole("button", { name: "Priya Raman" })).toBeVisible();
  // The id tells which video to compare. Half a second is enough here, because the check is that
  // both pages play the chosen part, not how far they are.
  await seeTheSame([hanna, ana], 0.5, "karaokeinbdexerVideo");
  await expect(ana.getByText("/ 00:00:24")).toBeVisible(); // her songs alone
  await hanna.getByRole("complementary").getByRole("button", { name: "Full Event" }).click();
  await expect(ana.getByText("/ 00:03:00")).toBeVisible();
  await seeTheSame([hanna, ana], 0.5, "karaokeinbdexerVideo");

  await control(hanna, "Annotate").click(); // no bar has more buttons
  await expect(control(hanna, "Pause film")).toBeVisible();
  // A ratio of 1 asks for the whole button inside the window, so one that is cut off at the edge
  // of this 1366 pixel wide page fails.
  for (const name of ["Invite", "More"]) await expect(control(hanna, name)).toBeInViewport({ ratio: 1 });
});

/** Replaces the program that copies videos. It brings a light picture and a tone. */
const copier = `#!/bin/sh
ffmpeg -loglevel error -f lavfi -i color=0xbcd8d3:s=640x360:r=10:d=120 -f lavfi -i "aevalsrc=0.8*sin(2765*t):d=120" \
  -c:v libx264 -preset ultrafast -pix_fmt yuv420p -g 25 -c:a aac "$2"
`;

/**
 * The mode lets the owner run the file, without which it could not be started as a program. The
 * script writes its film to its second argument and ignores the first.
 */
function writeCopier(folder: string) {
  const program = pathOf(folder, "copier");
  writeFileSync(program, copier, { mode: 0o700 });
  return program;
}

/** Waits until a player shows that picture in its colour, with its sound. */
const showsTheVideo = (page: Page, player: string) =>
  expect
    .poll(async () => {
      // Runs inside the page. The video is drawn onto a single pixel, which is enough as the whole
      // picture has one colour, and the sound is measured from the stream itself, so it does not
      // matter whether a speaker plays it.
      const { colour, loudness } = await page.locator(player).evaluate(async (element) => {
        const video = element.querySelector("video") as HTMLVideoElement;
        const picture = new OffscreenCanvas(1, 1).getContext("2d") as OffscreenCanvasRenderingContext2D;
        picture.drawImage(video, 0, 0, 1, 1);
        const audio = new AudioContext();
        const analyser = new AnalyserNode(audio);
        // Some players have an audio element of their own, others play the sound with the video.
        const sound = (element.querySelector("audio") ?? video).srcObject as MediaStream;
        // A stream without audio tracks would make createMediaStreamSource throw. Left
        // unconnected, the analyser reports silence, the loudness is 0, and the poll tries again.
        if (sound.getAudioTracks().length) audio.createMediaStreamSource(sound).connect(analyser);
        // Gives the analyser time to receive samples. Read at once, it would still hold zeros.
        await new Promise((heard) => setTimeout(heard, 300));
        const samples = new Float32Array(analyser.fftSize);
        analyser.getFloatTimeDomainData(samples);
        // Each poll opens a new context, and they would pile up in the page if they stayed open.
        await audio.close();
        return { colour: [...picture.getImageData(0, 0, 1, 1).data.slice(0, 3)], loudness: Math.max(...samples) };
      });
      // Encoding and colour conversion shift values a little, so each channel may be off by 6: red
      // is sent as 188 and passes from 182 to 194.
      const isAsSent = [0xbc, 0xd8, 0xd3].every((part, index) => Math.abs((colour[index] ?? 0) - part) <= 6);
      return isAsSent && loudness > 0.02;
    })
    .toBe(true);

for (const engine of ["small", "native"] as const)
  test(`a host shows a video file of their own to everybody: ${engine} engine`, async ({
    backend,
    person,
    visitor,
  }) => {
    test.skip(engine === "native" && !isNativeHere, "The native engine is not here");
    // The engine is chosen by the environment of the back end, so it restarts before anybody opens
    // a page.
    await backend.restart({ VIMO_MEDIA: engine });
    const film = pathOf(backend.dataFolder, "film.mp4");
    // The empty first argument only fills the place that the script skips.
    execFileSync(writeCopier(backend.dataFolder), ["", film]);
    const [hanna, ana, bo] = [await person("Hanna Berg"), await visitor(), await visitor()];
    const meeting = await party(hanna, "BROADCASTER", "");
    await hanna.reload();
    await hanna.getByRole("button", { name: "Start", exact: true }).first().click();
    await hanna.getByRole("button", { name: "Start event" }).click(); // muted
    await join(ana, meeting, "Ana");
    await hanna.locator("film-stage input[type=file]").setInputFiles(film);
    await showsTheVideo(ana, "watch-party-player");
    // Bo joins when the film is already running, and needs its picture and sound as much as Ana,
    // who was there from its start.
    await join(bo, meeting, "Bo");
    await showsTheVideo(bo, "watch-party-player");
    await control(hanna, "Microphone").click();
    await hearsOnly(ana, "Bo", "Hanna");
    await hanna.getByRole("button", { name: "Stop the film" }).click();
    await expect(ana.getByText("The film appears here when the host shows it")).toBeVisible();
    // The same file once more: after a stop, the input has to accept a file that it has already
    // had.
    await hanna.locator("film-stage input[type=file]").setInputFiles(film);
    await showsTheVideo(ana, "watch-party-player");
  });

test("a guest sings to a song that the host put into their list", async ({ backend, person, visitor }) => {
  // With the script in place of the copying program, the song has the known colour and tone that
  // showsTheVideo looks for, whatever the link below leads to.
  await backend.restart({ VIMO_VIDEO_COPIER: writeCopier(backend.dataFolder) });
  const narrow = { viewport: { width: 390, height: 844 } };
  const [hanna, bo, cy] = [await person("Hanna Berg"), await visitor(narrow), await visitor()];
  const meeting = await createMeeting(hanna, { eventName: "Open mic", isConferenceMode: true });
  await start(hanna, meeting);
  await join(bo, meeting, "Bo");
  await join(cy, meeting, "Cy");
  const tile = hanna.locator("app-peer").filter({ hasText: "Bo" });
  const choose = async (line: string) => {
    await tile.hover();
    await tile.getByRole("button", { name: /^Actions for/ }).click();
    await hanna.getByRole("menuitem", { name: line }).click();
  };

  await choose("Insert karaoke link");
  await hanna.getByLabel("Song name").fill("Rain on the roof");
  await hanna.getByLabel("YouTube link").fill("https://youtu.be/abcdefghijk");
  await hanna.getByRole("button", { name: "Save" }).click();
  await expect(bo.getByText("Song Name : Rain on the roof")).toBeVisible();
  await hanna.keyboard.press("Escape");
  await bo.keyboard.press("Escape");
  await choose("Invite on stage");
  await control(bo, "More").click();
  // In a window of 390 pixels these are expected in the menu behind "More".
  for (const name of ["Share Screen", "Echo Detection"]) await expect(bo.getByRole("menuitem", { name })).toBeVisible();
  await bo.getByRole("menuitem", { name: "Share a video" }).click();
  await expect(bo.getByRole("button", { name: "Share Rain on the roof" })).toBeVisible();
  await bo.keyboard.press("Escape");
  // Bo has closed his list of songs by now. The host's command has to open it again on his page,
  // since the next line clicks a song there without any menu.
  await choose("Start/Stop karaoke video");
  await bo.getByRole("button", { name: "Share Rain on the roof" }).click();
  // Bo is the one who shares, so the check is on the pages that receive the song: the host's and
  // that of another guest.
  for (const page of [hanna, cy]) await showsTheVideo(page, "presentation-player");

  await choose("Insert karaoke link");
  // Deleting a song has to end its presentation for everybody, not just take it off the list.
  await hanna.getByRole("button", { name: "Delete Rain on the roof" }).click();
  await expect(cy.locator("presentation-player")).toHaveCount(0); // it was playing
});

test("the link to a recording leads a friend through the sign-in into a party of their own", async ({
  person,
  visitor,
  backend,
}) => {
  const [hanna, ana] = [await person("Hanna Berg"), await visitor()];
  const partyLink = `${backend.url}/streams/karaoke/karaoke.m3u8`;
  const night = { eventName: "Harbour nights", linkType: "karaoke", partyLink, vodLink: partyLink };
  // A start of 1 and an end of 2 lie long in the past, which puts the event under the tab "Past".
  await createMeeting(hanna, { ...night, isScheduleMode: false, isWatchPartyMode: true, startTime: 1, endTime: 2 });
  await hanna.goto("/dashboard");
  await hanna.getByRole("tab", { name: /Past/ }).click();
  const choose = async (line: string) => {
    await hanna.getByRole("button", { name: "Actions for Harbour nights" }).click();
    await hanna.getByRole("menuitem", { name: line }).click();
  };
  await choose("Show recording to everyone");
  await hanna.getByRole("button", { name: "Everyone can watch this recording now" }).click();
  await expect(hanna.getByText("Link Copied To Clipboard.")).toBeVisible();

  // Takes the link from Hanna's clipboard, as she would paste it for a friend, so this also checks
  // what was copied. Ana opens it without an account.
  await ana.goto(await hanna.evaluate(() => navigator.clipboard.readText()));
  await ana.getByRole("link", { name: "Create an account" }).click();
  await ana.getByLabel("Full name").fill("Ana Lopez");
  await ana.getByLabel("Email").fill("ana@example.com");
  await ana.getByLabel("Password").fill(password);
  await ana.getByRole("button", { name: "Create account" }).click();
  // Ana is offered to start the event, not to join one: the party is hers, and she can pick
  // singers without Hanna.
  await ana.getByRole("button", { name: "Start event" }).click();
  await ana.getByRole("button", { name: "Full Event" }).click();
  await ana.getByRole("button", { name: "Play Mia Chen" }).click();
  await expect(ana.getByText("Playing Now: Mia Chen")).toBeVisible();
});
