/*
 * One test plays a whole trivia question with media, from the host's form to the players' results.
 * The host uploads two pictures and a clip made by FFmpeg, and two visitors must get each of them
 * at its moment and not before. Every picture request of Ana's page is noted in one list, which
 * later serves to repeat a request too early and to count them all. The checks follow the order of
 * the game, so moving a step changes what the players may see.
 */
import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join as pathOf } from "node:path";
import type { Page } from "@playwright/test";
import { findFfmpeg } from "../app/programs.ts";
import { take, triviaEvent } from "./game.ts";
import { createMeeting, join, start } from "./meeting.ts";
import { expect, test } from "./people.ts";

const panel = (page: Page) => page.getByRole("region", { name: "Trivia" });

/** A film of moving pictures with a tone, long enough for all players to see it. */
function madeClip() {
  // A new folder for each call keeps runs at the same time from writing over each other's clip.
  const path = pathOf(mkdtempSync(pathOf(tmpdir(), "vimo-")), "clip.webm");
  // Both sources last 12 seconds: 15 pictures a second make 180 pictures, and the tone runs beside
  // them. The labels out0 and out1 make them two streams of one input.
  const scene = "testsrc2=s=320x180:r=15:d=12 [out0]; sine=frequency=440:d=12 [out1]";
  // The call blocks until FFmpeg ends and throws if it fails, so the file is complete when it is
  // read. Where no program is found, the name is left to the search path.
  execFileSync(findFfmpeg() ?? "ffmpeg", [
    "-v",
    "error",
    "-f",
    "lavfi",
    "-i",
    scene,
    "-c:v",
    "libvpx",
    "-c:a",
    "libopus",
    path,
  ]);
  return readFileSync(path);
}

async function choose(host: Page, place: string, file: { name: string; mimeType: string; buffer: Buffer }) {
  // The wait begins before the click and is awaited after it. Begun later, it could miss the event
  // and hang.
  const chooser = host.waitForEvent("filechooser");
  await host.getByRole("button", { name: `Upload ${place}` }).click();
  await (await chooser).setFiles(file);
}

/** What a player's page shows of the clip, and how loud it is. */
const clipOn = (page: Page) =>
  page.evaluate(async () => {
    const video = document.querySelector<HTMLVideoElement>("trivia-video-player video");
    // Null means not yet, and the polling test asks again. The check for a sound track must come
    // first, as an audio source can't be made from a stream without one.
    if (!(video?.srcObject instanceof MediaStream) || !video.srcObject.getAudioTracks().length) return null;
    const audio = new AudioContext();
    const analyser = new AnalyserNode(audio);
    audio.createMediaStreamSource(video.srcObject).connect(analyser);
    // The analyser starts out with silence and needs time to fill. Its 2048 samples last about 43
    // ms at 48 kHz, so 300 ms are plenty.
    await new Promise((next) => setTimeout(next, 300));
    const samples = new Float32Array(analyser.fftSize);
    analyser.getFloatTimeDomainData(samples);
    await audio.close();
    return { isSeen: video.videoWidth > 0, isHeard: Math.max(...samples) > 0.01 };
  });

test("a question with a picture, a clip and pictures of its options, which nobody sees before their time", async ({
  person,
  visitor,
}) => {
  const [nora, ana, bo] = [await person("Nora Petrova"), await visitor(), await visitor()];
  const asked: string[] = [];
  ana.on("request", (request) => {
    // The body is kept because it says which picture is meant, and the address is the same for all
    // of them.
    if (request.url().endsWith("getImageByQuestionId")) asked.push(request.postData() ?? "");
  });
  const meeting = await createMeeting(nora, triviaEvent);
  await start(nora, meeting);
  await join(ana, meeting, "Ana", false);
  await join(bo, meeting, "Bo", false);

  await nora.getByRole("button", { name: "Create Your Own Trivia" }).click();
  await nora.getByRole("button", { name: /Write Questions/ }).click();
  await nora.getByLabel("Question", { exact: true }).fill("Which one?");
  await nora.getByLabel("Option A").fill("This");
  await nora.getByLabel("Option B").fill("That");
  const picture = { name: "picture.png", mimeType: "image/png", buffer: await nora.screenshot() };
  // The name and type claim a picture but the bytes are words, so the refusal must come from the
  // content.
  await choose(nora, "Question image", { ...picture, buffer: Buffer.from("no picture") });
  await expect(nora.getByText("Please verify your selected file.")).toBeVisible();
  for (const place of ["Question image", "OptionA image"]) await choose(nora, place, picture);
  await choose(nora, "Question Video", { name: "clip.webm", mimeType: "video/webm", buffer: madeClip() });
  await nora.getByLabel("Correct Option").click();
  await nora.getByRole("option", { name: "A", exact: true }).click();
  await nora.getByLabel("Answer Time").click();
  await nora.getByRole("option", { name: "15 Sec" }).click();
  // One upload fails and later ones go through. The question must survive that, so that the same
  // form can send it again as an update.
  await nora.route("**/uploadImg", (route) => route.abort(), { times: 1 });
  await nora.getByRole("button", { name: "Save & Add Another Question" }).click();
  await expect(nora.getByText("“picture.png” could not be sent")).toBeVisible();
  await nora.getByRole("button", { name: "Update Question" }).click();
  await expect(nora.getByText("Your question has been updated.")).toBeVisible();

  await take(nora, "Continue");
  await take(nora, "Start Trivia");
  await expect(panel(ana).getByAltText("Picture of the question")).toBeVisible();
  // The handle is fetched beforehand so that both clicks can happen in one step inside the page.
  // Two clicks from the test would leave the video time to arrive in between.
  const fold = await nora.getByRole("button", { name: "Collapse the trivia panel" }).elementHandle();
  const reveal = nora.getByRole("button", { name: "Reveal Video" });
  await expect(reveal).toBeEnabled();
  await reveal.evaluate((revealing: HTMLElement, folding) => {
    revealing.click();
    (folding as HTMLElement).click(); // before the video is on its way
  }, fold);
  const plays = (player: Page) => expect.poll(() => clipOn(player)).toEqual({ isSeen: true, isHeard: true });
  await Promise.all([plays(ana), plays(bo)]);
  await ana.getByRole("button", { name: "Collapse the trivia panel" }).click();
  // Folding the panel must not stop the clip, neither its picture nor its sound.
  await plays(ana);
  for (const page of [nora, ana]) await page.getByRole("button", { name: "Open the trivia panel" }).click();

  // The noted request for the question's picture becomes one for option A, whose options aren't
  // revealed yet. It is sent from Ana's page with her own session, so the refusal is about the
  // time and not about who asks. It also lands in the list, which explains the count of three
  // below.
  const early = await ana.evaluate(
    async (body) => (await fetch("/trivia/getImageByQuestionId", { method: "POST", body })).status,
    (asked[0] ?? "").replace("questionText", "optionA"),
  );
  expect(early).toBe(403);
  await take(nora, "Reveal Options");
  await expect(panel(ana).getByRole("button", { name: "This" }).locator("img")).toBeVisible();
  expect(asked).toHaveLength(3); // each picture once, and once too early

  await take(nora, "Reveal Correct Answer");
  await take(nora, "Finish Trivia");
  await take(nora, "Yes, finish it");
  await take(ana, "View Correct Answer");
  // Neither Ana nor Bo has chosen an option, so the results must manage without an answer.
  await expect(panel(ana)).toContainText("No one from your group answered this question.");
  await expect(panel(ana).locator("question-media img")).toHaveCount(2);
});
