/*
 * Measures two loads of trivia questions: importing them from a spreadsheet, and bringing one
 * large picture to a whole game at once. The import is driven through the host's page. For the
 * picture, the host's token serves both to store the question over HTTP and to let a leader
 * without a page run the game, while one real page and many plain requests fetch the image
 * together.
 */
import type { Page } from "@playwright/test";
import { questionPicturePath, questionUploadPath } from "../../protocol/rest/question-media.ts";
import type { TriviaQuestion } from "../../protocol/trivia-question.ts";
import { crowd, Extra } from "../crowd.ts";
import { triviaEvent } from "../game.ts";
import { createMeeting, join, start } from "../meeting.ts";
import { sheetOf } from "../sheet.ts";
import { inWorld } from "../visitors.ts";

/**
 * One of them is the visitor's page, so the crowd below has one fewer.
 */
const players = 50;

export const measure = async () => [...(await sheets()), ...(await picture())];

/**
 * Times a step until its promise resolves. A step that fails passes its error on, so no figure
 * comes from a broken run.
 */
const took = async (step: () => Promise<unknown>) => {
  const started = performance.now();
  await step();
  return `${(performance.now() - started).toFixed(0)} ms`;
};

/** Milliseconds from the press on "Continue" until the page says what it has found. */
const sheets = () =>
  inWorld(async ({ host }) => {
    await start(host, await createMeeting(host, triviaEvent));
    await host.getByRole("button", { name: "Create Your Own Trivia" }).click();
    await host.getByRole("button", { name: /Import Excel/ }).click();
    const read = async (rows: number, found: string) => {
      const questions = Array.from({ length: rows }, (_, row) => [
        `Question ${String(row)}?`,
        "Yes",
        "No",
        "A",
        "30 Sec",
      ]);
      // The first row holds the headings, so the sheet has one row more than it has questions.
      const file = await sheetOf("questions.xlsx", [["What", "One", "Other", "Right", "Time"], ...questions]);
      await host.locator("trivia-panel input[type=file]").setInputFiles(file);
      // Making and choosing the file lies outside the time; it runs from the press to the expected
      // text.
      return took(async () => {
        await host.getByRole("button", { name: "Continue" }).click();
        await host.getByText(found).waitFor();
      });
    };
    // Entries are worked out in order, and both use the same panel: the refused sheet goes first,
    // the one that is read comes last.
    return [
      { name: "Trivia: a sheet of 2,000 questions is refused", value: await read(2000, "50 questions at most") },
      { name: "Trivia: a sheet of 50 questions is read", value: await read(50, "Which column") },
    ];
  });

/** How long a picture of 1 MB takes to all screens of a game. One is a page, the others ask as pages do. */
const picture = () =>
  inWorld(async ({ backend: { url }, host, visitor }) => {
    const meeting = await createMeeting(host, triviaEvent);
    // The host's sign-in, read from the page's storage. It authorizes the requests in pictured and
    // makes the extra that joins with it the leader.
    const token = (await host.evaluate(() => localStorage.getItem("jwt"))) ?? "";
    const question = await pictured(host, url, token, meeting.eventNumber);
    const leader = await Extra.join(url, meeting, 999, token);
    const page = await visitor();
    await join(page, meeting, "Ana", false);
    const others = await crowd(url, meeting, players - 1);
    await leader.ask("enableBreakoutRoom");
    await leader.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "hostgrup" });
    await leader.ask("startTrivia", { triviaStatus: true, participantstatus: true });
    // Asks in the name of one player, with that player's own id and secret.
    const fetchPicture = async ({ id: peerId, secret }: Extra) => {
      const request = { questionId: question.questionId, imageBasedOn: "questionText", peerId, secret };
      const body = JSON.stringify({ ...request, eventId: meeting.eventNumber });
      const answer = await fetch(url + questionPicturePath, { method: "POST", body });
      if (!answer.ok) throw new Error(await answer.text());
      // Reads the body to its end, since fetch already resolves when the headers are there.
      await answer.arrayBuffer();
    };
    await leader.ask("startQuestion", { starttriviaquestionbank: [question] });
    await page.getByRole("heading", { name: "Which one?" }).waitFor(); // everybody gets ready first
    const value = await took(async () => {
      // Resolves when the image is loaded and decoded, not merely when its element exists.
      const seen = page.getByAltText("Picture of the question").evaluate((shown: HTMLImageElement) => shown.decode());
      // The slowest of the 50 decides the figure.
      await Promise.all([seen, ...others.map(fetchPicture)]);
    });
    return [{ name: `Trivia: a picture of 1 MB is on the pages of ${String(players)} players`, value }];
  });

/** A question with a picture that can't be made smaller. */
async function pictured(host: Page, url: string, token: string, eventId: string) {
  const authorization = { authorization: token };
  const texts = { questionText: "Which one?", optionA: "This", optionB: "That", correctOption: "A", time: 30_000 };
  const body = JSON.stringify({ questionBank: { eventId, triviaType: "normal", ...texts } });
  const answer = await fetch(`${url}/trivia/submitNewQuestion`, { method: "POST", headers: authorization, body });
  // The answer brings the id under which the question was stored, and the upload below needs it to
  // attach the picture.
  const { questionBank } = (await answer.json()) as { questionBank: TriviaQuestion };
  const noise = await host.evaluate(() => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 590, height: 590 });
    const pixels = new ImageData(590, 590);
    // Every fourth byte is the alpha value and stays at 255. The other three are random and don't
    // compress: 590 * 590 * 3 is 1,044,300 bytes, about 1 MB as a PNG.
    pixels.data.forEach((_, at) => (pixels.data[at] = at % 4 === 3 ? 255 : Math.random() * 256));
    canvas.getContext("2d")?.putImageData(pixels, 0, 0);
    // A data URL has its base64 text after the comma; only that part is decoded for the upload.
    return canvas.toDataURL("image/png").split(",")[1] ?? "";
  });
  const form = new FormData();
  for (const [name, text] of Object.entries({
    questionId: questionBank.questionId,
    imagebasedon: "questionText",
    starttimeduration: "null",
    endtimeduration: "null",
  }))
    form.append(name, text);
  form.append("file", new Blob([Buffer.from(noise, "base64")]), "noise.png");
  await fetch(url + questionUploadPath, { method: "POST", headers: authorization, body: form });
  // The question was read before its picture was uploaded, so the flag is set here by hand. This
  // object is what the leader then sends to the room.
  return { ...questionBank, isQuestionImageAvailable: true };
}
