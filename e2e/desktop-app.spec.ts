/*
 * Drives the real desktop app with Playwright, on folders that the `app` fixture makes for one
 * scenario and deletes after it. `app.start()` launches the process and gives the dashboard page,
 * and `app.window("room")` waits for an event window. Killing the app and starting it again on the
 * same folders shows what outlives a crash. The recording scenarios call the `window.vimo` bridge
 * from within the page, then play the result or read its file. Where other people are needed, they
 * take part in browsers of their own on the same back end.
 */
import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { readFileSync, statSync } from "node:fs";
import { createServer, type IncomingMessage, request } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { expect } from "@playwright/test";
import { createRapidEvent, playToEnd, signUp, test } from "./desktop-app.ts";
import { openInApp } from "./live-webinar.ts";
import { control, createMeeting, start } from "./meeting.ts";
import { emailOf, password } from "./people.ts";
import { block, intruder, publishWebinar } from "./registration-page.ts";
import { open } from "./studio.ts";

/** Forty seconds in fragments, as recorders write them. */
function makeLargeClip(path: string) {
  // Blocks until ffmpeg has ended and throws if it fails, so the second call can count on a
  // complete short file.
  const ffmpeg = (...values: string[]) => execFileSync("ffmpeg", ["-loglevel", "error", ...values]);
  const short = `${path}.short`;
  // Noise leaves the encoder little to save, which is how forty seconds of a small picture get
  // beyond the 200 MB that the test asks for.
  const noise = "testsrc2=s=640x360:r=25,noise=alls=60:allf=t";
  // At 25 pictures a second, `-g 25` puts a key frame into every second. The fragments below begin
  // at key frames, so each holds about one second.
  const encoding = ["-c:v", "libx264", "-preset", "ultrafast", "-qp", "20", "-g", "25", "-pix_fmt", "yuv420p"];
  ffmpeg("-f", "lavfi", "-i", noise, "-t", "4", ...encoding, "-f", "mp4", short);
  // With `empty_moov` the header comes first and lists no frames; every fragment describes its
  // own. A file cut anywhere can therefore still be read up to its last whole fragment.
  const fragments = ["-movflags", "frag_keyframe+empty_moov+default_base_moof"];
  // Nine repeats after the first pass make 10 × 4 = 40 seconds. The streams are copied, so the
  // slow encoding happens for four seconds only.
  ffmpeg("-stream_loop", "9", "-i", short, "-c", "copy", ...fragments, path);
}

test("an event opens in a window of its own, and closing it leads back to the dashboard", async ({ app, backend }) => {
  const dashboard = await app.start();
  await signUp(dashboard);
  await createRapidEvent(dashboard);

  const room = await app.window("room");
  await room.getByRole("button", { name: "Start event" }).click();
  await expect(room).toHaveURL(/\/room\/\d+/);
  await expect(dashboard).toHaveURL(/\/dashboard/);

  // The wait has to begin before the window opens, or its event could pass unheard. `void` keeps
  // `evaluate` from trying to hand back a window object.
  const [help] = await Promise.all([
    dashboard.context().waitForEvent("page"),
    dashboard.evaluate(() => void window.open("/dashboard", "_blank", "noopener")),
  ]);
  await expect(help.getByText("Maya Lindqvist")).toBeVisible();
  await help.getByRole("button", { name: "Create event" }).click();
  await help.getByRole("button", { name: /^Rapid/ }).click();
  await help.getByLabel("Event name").fill("Next week");
  // Playwright answers a dialog on its own as long as nobody listens. An empty listener keeps it
  // from doing so.
  help.on("dialog", () => {}); // the app answers itself
  // With `runBeforeUnload` this doesn't wait for the page to close, which leaves the page there to
  // show its question.
  await help.close({ runBeforeUnload: true });
  await expect(help.getByRole("alertdialog")).toContainText("What you haven't saved will be lost.");
  const isClosed = help.waitForEvent("close");
  await help.getByRole("button", { name: "Close", exact: true }).last().click();
  await isClosed;

  // `text` resolves when the output ends, so the second process must have let go of it and not
  // stayed open. `spawn` also leaves the app's own process untouched, which `app.ended()` asks
  // about below.
  const second = app.spawn();
  expect(await text(second.stdout)).toContain("Vimo is already open.");
  const elsewhere = app.spawn("http://10.0.0.5:4280");
  expect(await text(elsewhere.stdout)).toContain(`Vimo is already open for ${backend.url}. Close it first`);

  // This window must be gone before the next lookup: `app.window("room")` returns the first page
  // of that role and would find this one again.
  await Promise.all([room.waitForEvent("close"), room.close({ runBeforeUnload: true })]);

  await dashboard.evaluate(() => window.vimo?.openRoomWindow({ url: "/room/123", session: {} }));
  const nowhere = await app.window("room");
  await expect(nowhere.getByRole("alertdialog")).toContainText("You could not join the event");
  await Promise.all([nowhere.waitForEvent("close"), nowhere.getByRole("button", { name: "Close" }).click()]);

  await dashboard.getByRole("button", { name: "Create event" }).click();
  await dashboard.getByRole("button", { name: /^Rapid/ }).click();
  await dashboard.getByLabel("Event name").fill("Quiz night");
  dashboard.on("dialog", () => {}); // the app answers itself
  await dashboard.close({ runBeforeUnload: true });
  await expect(dashboard.getByRole("alertdialog")).toContainText("What you haven't saved will be lost.");
  await dashboard.getByRole("button", { name: "Close", exact: true }).last().click();
  // The app ends with its last window. Zero means that it exited by itself, since an end by a
  // signal would give `null`.
  expect(await app.ended()).toBe(0);
  await expect.poll(() => app.processes()).toEqual([]); // Chromium's helpers outlive it for a moment
});

test("a window that still says goodbye leads into the event again, also for the next account", async ({
  app,
  person,
}) => {
  const hanna = await person("Hanna Berg");
  const dashboard = await app.start();
  await signUp(dashboard);
  // His page isn't used. He comes in through the app further down and needs an account for that.
  await person("Bo Chen");
  const both = `maya@example.com,${emailOf("Bo Chen")}`;
  const invited = { toInviteEmaillist: both, inviteEmaillist: both };
  const tea = await createMeeting(hanna, { eventName: "Tea", lockLobby: 0, ...invited });
  await start(hanna, tea);

  await dashboard.getByRole("button", { name: "Refresh" }).first().click();
  // A locator searches anew at each click, so this one also serves after the event has restarted
  // and on the next account's dashboard.
  const join = dashboard.getByRole("button", { name: "Join", exact: true }).first();
  await join.click();
  const room = await app.window("room");
  const enter = room.getByRole("button", { name: "Join event" });
  await enter.click();
  await control(hanna, "End").click();
  await hanna.getByRole("menuitem", { name: "End for everyone" }).click();
  await hanna.getByRole("button", { name: "Yes" }).click();
  await expect(room.getByText("The host has ended this event")).toBeVisible();

  await start(hanna, tea);
  // `room` is still the page of the first Join. The following clicks succeed only if the app leads
  // that same window back into the event.
  await join.click();
  await enter.click();
  await expect(control(room, "Microphone")).toBeVisible();

  await dashboard.getByRole("button", { name: /^Account of/ }).click();
  await dashboard.getByRole("menuitem", { name: "Log Out" }).click();
  await dashboard.getByRole("button", { name: "Sign out" }).click();
  await expect(room.getByText("You were signed out")).toBeVisible();
  await dashboard.getByLabel("Email").fill(emailOf("Bo Chen"));
  await dashboard.getByLabel("Password").fill(password);
  await dashboard.getByRole("button", { name: "Sign in" }).click();
  await join.click();
  await enter.click();
  // Checked on Hanna's side, because entering alone wouldn't show under whose name the window
  // joined.
  await expect(hanna.getByRole("group", { name: "Bo" })).toBeVisible();
});

test("a recording that was cut off plays after the next start", async ({ app }) => {
  const page = await app.start();
  await page.evaluate(async () => {
    const canvas = document.createElement("canvas");
    const context = canvas.getContext("2d");
    // A page that stands still gives a capture few new pictures. The hue moves one degree every 5
    // ms, so each repaint after 30 ms differs by about six degrees.
    setInterval(() => {
      if (context) context.fillStyle = `hsl(${String(performance.now() / 5)} 50% 50%)`;
      context?.fillRect(0, 0, canvas.width, canvas.height);
    }, 30);
    const file = await window.vimo?.startRecordingFile({
      fileName: "Planning",
      extension: "webm",
      eventName: "Planning",
    });
    document.body.append(canvas);
    await window.vimo?.getRecordingSource();
    const ownPage = await navigator.mediaDevices.getDisplayMedia({ video: true, audio: true });
    const recorder = new MediaRecorder(ownPage, { mimeType: "video/webm;codecs=vp8,opus" });
    let chunks = 0;
    // The recorder delivers about once a second, and a chunk counts only after its write has
    // resolved. So at least five chunks were accepted after some five seconds, and neither the
    // recorder nor the file is ever finished.
    await new Promise<void>((enough) => {
      recorder.ondataavailable = async ({ data }) => {
        await window.vimo?.writeRecordingChunk(file?.sessionId ?? "", new Uint8Array(await data.arrayBuffer()));
        if (++chunks === 5) enough();
      };
      recorder.start(1000);
    });
  });
  // Resolves once no process of the app is left. Otherwise the next start could meet the old one
  // and end by itself.
  await app.kill();

  const again = await app.start();
  const recordings = () => again.evaluate(() => window.vimo?.listRecordings());
  // Asked repeatedly, since the recording need not be ready as soon as the dashboard is there.
  await expect.poll(async () => (await recordings())?.[0]?.status).toBe("ready");
  await expect.poll(async () => (await recordings())?.[0]?.thumbnailUrl).toBeTruthy();
  const [recording] = (await recordings()) ?? [];
  expect(recording).toMatchObject({ title: "Planning", fileExists: true });
  expect(recording?.fileName).toMatch(/^Planning \(\d+s\)\.webm$/);
  // `decode` rejects if the picture can't be loaded, which fails the test before any width is
  // compared.
  const thumbnail = await again.evaluate(async (address) => {
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    return picture.naturalWidth;
  }, recording?.thumbnailUrl ?? "");
  expect(thumbnail).toBe(480);
  // Starts at second 2 of about five. Ending beyond 2.9 shows that the video can be entered in the
  // middle and goes on from there.
  expect(await playToEnd(again, recording, 2)).toBeGreaterThan(2.9);
});

test("a long recording survives the end of the app in the middle of it", async ({ app }) => {
  // Put among the recordings before the app starts, so that the app lists it and the page can
  // fetch its bytes through `videoUrl`.
  const clip = join(app.recordings, "Long.mp4");
  makeLargeClip(clip);
  expect(statSync(clip).size).toBeGreaterThan(200e6);

  const page = await app.start();
  await page.evaluate(async () => {
    const [long] = (await window.vimo?.listRecordings()) ?? [];
    const video = document.createElement("video");
    video.src = long?.videoUrl ?? "";
    const bytes = new Uint8Array(await (await fetch(video.src)).arrayBuffer());
    const file = await window.vimo?.startRecordingFile({ fileName: "Cut off", extension: "mp4", eventName: "Cut off" });
    let written = 0;
    // The start is read before `written` grows: the first call takes bytes 0 to 1,000,000, the
    // next one goes on from there. `subarray` stops at the end of the data.
    const writeNext = () =>
      window.vimo?.writeRecordingChunk(file?.sessionId ?? "", bytes.subarray(written, (written += 1e6)));
    // Half of the clip is written for certain. The timer then goes on without waiting and stops at
    // nine tenths, so the kill finds an unfinished file wherever it falls.
    while (written < bytes.length / 2) await writeNext();
    setInterval(() => written < bytes.length * 0.9 && void writeNext(), 50); // it is still recording when the app ends
  });
  await app.kill();

  const again = await app.start();
  // Looked up by title, because the clip that supplied the bytes is in the list as well.
  const cutOff = async () =>
    (await again.evaluate(() => window.vimo?.listRecordings()))?.find(({ title }) => title === "Cut off");
  await expect.poll(async () => (await cutOff())?.status).toBe("ready");
  const recording = await cutOff();
  const seconds = (recording?.durationMs ?? 0) / 1000;
  // Half of 40 seconds is 20 and nine tenths are 36, so the bounds leave room for a fragment lost
  // at the cut. A missing duration counts as 0 and fails here.
  expect(seconds).toBeGreaterThan(19);
  expect(seconds).toBeLessThan(39);
  // Plays the last two seconds and must end within one second of the stated duration, so a length
  // that the file doesn't hold would be noticed.
  expect(await playToEnd(again, recording, seconds - 2)).toBeGreaterThan(seconds - 1);
});

test("chunks of any size reach the file in their order, and before it is finished", async ({ app }) => {
  const page = await app.start();
  const sizes = [10, 2e6, 1e6, 5e6, 1e6, 1e6, 1e6, 1e6, 1e6, 1e6, 3, 1e6];
  const path = await page.evaluate(async (sizes) => {
    const { vimo } = window;
    const file = await vimo?.startRecordingFile({ fileName: "Order", extension: "mp4" });
    const id = file?.sessionId ?? "";
    await vimo?.writeRecordingChunk(id, new Uint8Array(1)); // the fast way is there a moment after the first chunk
    await new Promise((later) => setTimeout(later, 500));
    // Nobody waits for these writes, and the finish is requested while they may still be under
    // way. It has to take all of them in first. Each chunk is filled with its own number from 1 to
    // 12, so a swapped or missing one changes the file.
    sizes.forEach((size, index) => void vimo?.writeRecordingChunk(id, new Uint8Array(size).fill(index + 1)));
    return (await vimo?.finishRecordingFile(id))?.filePath;
  }, sizes);
  const expected = [Buffer.alloc(1), ...sizes.map((size, index) => Buffer.alloc(size, index + 1))];
  // Compares 15,000,014 bytes as one boolean, which keeps a failure from printing both buffers.
  expect(readFileSync(path ?? "").equals(Buffer.concat(expected))).toBe(true);
});

test("a studio in the app shows the live score of its match, though the platform has another address", async ({
  app,
}) => {
  const dashboard = await app.start();
  await signUp(dashboard);
  // `signUp` returns right after its last click. The meeting below is created from this page, so
  // the dashboard has to be there first.
  await dashboard.getByRole("button", { name: "Create event" }).waitFor();
  // The address that `signUp` registers, which makes the app's user the broadcaster of this event.
  const broadcasterEmailId = "maya@example.com";
  const party = { isScheduleMode: false, isWatchPartyMode: true, linkType: "cricket-studio", broadcasterEmailId };
  const room = await openInApp(app, dashboard, await createMeeting(dashboard, party));
  await room.getByRole("button", { name: "Start event" }).click();
  await open(room, "Score overlay");
  await room.getByLabel("Match Id").fill("1");
  await room.getByLabel("Club Id").fill("1");
  await room.getByRole("button", { name: "Add Score Overlay" }).click();
  const score = room.frameLocator("iframe[src*=stumpline]").locator("main.shown");
  await expect(score).not.toBeEmpty();
  await expect(room.getByText("This match has no score yet")).toBeHidden();
});

test("a small window in front of all others needs no click", async ({ app }) => {
  const page = await app.start();
  const devtools = await page.context().newCDPSession(page);
  // Playwright's own `evaluate` would count as a click of the page's user.
  const ask = async (expression: string) => {
    const { result } = await devtools.send("Runtime.evaluate", { expression, awaitPromise: true });
    // Both expressions yield a boolean or a string, and the protocol returns such plain values
    // directly.
    return result.value as unknown;
  };
  // `app.start()` finds its window by `evaluate`, so an activation may still be running. It has to
  // lapse, or the window could open thanks to it.
  await expect.poll(() => ask("navigator.userActivation.isActive")).toBe(false);
  // A refusal becomes its text instead of an exception, so a failed comparison shows the browser's
  // reason.
  const open = "documentPictureInPicture.requestWindow({ width: 480, height: 270 }).then(() => 'open', String)";
  expect(await ask(open)).toBe("open");
});

test("a site that a host shows in a page neither films nor opens a window that could pass for the app's", async ({
  app,
  person,
}) => {
  const host = await person("Hanna Berg");
  const { meeting } = await publishWebinar(host, {}, [
    block("other", "html", { html: intruder.markup }, 40, 300, 580, 200),
  ]);
  const page = await app.start();
  await intruder.arrive(page);
  await page.getByLabel("Email").waitFor();
  // As a link does, since an address from outside would look as if the window was closed.
  await page.evaluate((address) => location.assign(address), `/join-paid-event/${meeting.eventNumber}`);
  const got = await intruder.tries(page, "Film", "Watch", "Pass", "Lead");
  await expect(got).toHaveText("NotAllowedError NotAllowedError ");
  // Read from the log of the `xdg-open` script that the fixture puts first in `PATH`. Exactly one
  // address may have gone to the user's browser.
  await expect.poll(() => app.openedOutside()).toEqual(["https://elsewhere.example/more"]);
  await expect.poll(() => page.context().pages().length).toBe(1);
});

test("nobody else gets anything from the app", async ({ app }) => {
  // Not awaited yet, because the command lines below must be read while the app is starting.
  const starting = app.start();
  // Whoever else uses the computer can read with which words programs were started. They stand in another order once
  // Chromium itself follows its start script.
  const found = (words: RegExp) => words.exec(app.processes().join())?.[1] ?? "";
  let [port, opening] = ["", ""];
  // Stays empty until both are known. `||=` keeps what an earlier round found, even if the process
  // that showed it has ended since.
  const readBoth = () =>
    (port ||= found(/vimo\.localhost:80 127\.0\.0\.1:(\d+)/)) && (opening ||= found(/(\/~open\?[\w-]+)/));
  await expect.poll(readBoth, { intervals: [20] }).not.toBe("");
  // Node reports an accepted upgrade as `upgrade` and a refusal as `response`. Waiting for either
  // lets an unexpected acceptance fail the comparison instead of hanging the test.
  const answerTo = async (path: string, headers: Record<string, string>) => {
    const asked = request({ port, path, headers }).end();
    const [answer] = (await Promise.race([once(asked, "response"), once(asked, "upgrade")])) as [IncomingMessage];
    return answer;
  };
  const ask = async (path: string, headers: Record<string, string>) => (await answerTo(path, headers)).statusCode;
  const host = { Host: "vimo.localhost" };
  // Knowing the opening address yields no cookie here, and the app must still come up afterwards,
  // as the next line shows.
  expect((await answerTo(opening, host)).headers["set-cookie"]).toBeUndefined();
  const page = await starting;
  const upgrade = { ...host, Connection: "Upgrade", Upgrade: "websocket", "Sec-WebSocket-Version": "13" };
  expect(await ask("/", host)).toBe(403);
  expect(await ask("/~media/recording/x", { ...host, Cookie: "pass=guess" })).toBe(403);
  expect(await ask("/~open?guess", host)).toBe(403);
  expect(await ask("/~socket/guess", { ...upgrade, "Sec-WebSocket-Key": "AAAAAAAAAAAAAAAAAAAAAA==" })).toBe(403);

  // Chromium sends a cookie to all ports of a name, and hosts' pages show pictures from anywhere.
  const sent: unknown[] = [];
  // Notes every request, even one without a cookie, which would add `undefined`. The empty list
  // expected below thus means that no request came at all.
  const stranger = createServer((request, response) => {
    sent.push(request.headers.cookie);
    response.end();
  }).listen(0, "127.0.0.1");
  await once(stranger, "listening");
  await page.evaluate(
    async (place) => {
      const frame = document.createElement("iframe");
      frame.src = "/assets/webinar/host-frame.html";
      document.body.append(frame);
      await new Promise((loaded) => (frame.onload = loaded));
      const { body } = frame.contentDocument as Document;
      body.innerHTML = `<img src="http://vimo.localhost:${String(place)}/">`;
      // Waits until the picture has failed, since before that an empty list would prove nothing.
      await new Promise((failed) => ((body.firstChild as HTMLImageElement).onerror = failed));
    },
    (stranger.address() as AddressInfo).port,
  );
  expect(sent).toEqual([]);
  stranger.close();
});
