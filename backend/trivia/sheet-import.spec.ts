/*
 * Tests the import of question sheets in three parts: reading and judging rows, the kept reports,
 * and the fetching of files from outside addresses. The first calls the functions directly, the
 * second goes through the backend. The third starts a small web server on this machine before each
 * test, which plays the outside host and answers with pictures, redirects or errors.
 */
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { afterEach, beforeEach, describe, expect, it } from "vitest";
import { answerTimeOf, answerTimeText, type SheetRow } from "../../protocol/question-sheet.ts";
import { testBackend } from "../testing.ts";
import { isPublic, OutsideFiles } from "../files/outside-files.ts";
import { judgeRows } from "./sheet-check.ts";

/**
 * A row without faults, with spaces around its letter to show that these don't matter. Tests
 * change single cells of it.
 */
const row = (change: Partial<SheetRow> = {}): SheetRow => ({
  questionText: "which one?",
  questionImage: null,
  questionVideo: null,
  startTime: null,
  endTime: null,
  optionA: "this",
  optionAImage: null,
  optionB: "that",
  optionBImage: null,
  optionC: null,
  optionCImage: null,
  optionD: null,
  optionDImage: null,
  correctOption: " A ",
  time: "30 Sec",
  eventId: "100",
  triviaType: "normal",
  ...change,
});

// Case and extra spaces are forgiven, but a number without a unit is not: "30" gives null. The
// last column is the tidy form in which a readable time is written back.
it.each([
  ["45 Sec", 45_000, "45 Sec"],
  [" 2  min ", 120_000, "2 Min"],
  ["1 Min 30 sec", 90_000, "1 Min 30 Sec"],
  ["soon", null, ""],
  ["30", null, ""],
  ["", null, ""],
])("reads the time %j as %s ms", (text, time, words) => {
  expect(answerTimeOf(text)).toBe(time);
  if (time !== null) expect(answerTimeText(time)).toBe(words);
});

it.each<[Partial<SheetRow>, string]>([
  [{}, ""],
  [{ time: "soon" }, "The time “soon” can't be read. Write 30 Sec, 2 Min or 1 Min 30 Sec"],
  [{ optionB: " " }, "Write option B"],
  [{ correctOption: "C" }, "Option C is blank"],
  [{ correctOption: "  THAT" }, ""],
  [{ correctOption: "yes" }, "Correct Option: “yes” is none of the options. Write its letter"],
  [{ correctOption: "" }, "Choose the correct option"],
  [{ questionImage: "picture.png" }, "Question Image: “picture.png” isn't a web address"],
  [{ questionVideo: "https://a.test/b.mp4", startTime: "0:00:00", endTime: "0:02:00" }, "maximum 1 minute"],
])("says what is wrong with a row: %j", (change, problem) => {
  const [judged] = judgeRows([row(change)], []);
  expect(judged).toMatchObject({ validRow: problem ? 0 : 1, duplicateRow: 0 });
  // Any text contains "", so for the good rows it is `validRow` above that does the checking.
  expect(judged?.problem).toContain(problem);
});

it("finds what the event has already, and what stands there twice", () => {
  const rows = ["Which  ONE?", "New?", "new?"].map((questionText) => row({ questionText }));
  // The first row matches the event's own question, the second is new, and the third repeats the
  // second.
  expect(judgeRows(rows, [{ questionText: "Which one?" }]).map(({ duplicateRow }) => duplicateRow)).toEqual([1, 0, 1]);
  // The first row fails because of its letter, so the second, with the same question, is no
  // duplicate.
  const corrected = [row({ correctOption: "E" }), row({})];
  expect(judgeRows(corrected, []).map(({ validRow, duplicateRow }) => [validRow, duplicateRow])).toEqual([
    [0, 0],
    [1, 0],
  ]);
});

describe("the report of a sheet", () => {
  const backend = testBackend();

  it("is there again for who had it checked, the last ten of them", async () => {
    const [hanna, ana] = [await backend.signUp("hanna@vimo.test"), await backend.signUp("ana@vimo.test")];
    const { eventId, eventNumber } = await backend.createEvent({ isTriviaMode: true }, hanna);
    // The second row is invalid because of its time and also a duplicate, as it repeats the good
    // question above it. That is why the log below counts one of each among two rows.
    const rows = judgeRows([row({ eventId: eventNumber }), row({ eventId: eventNumber, time: "soon" })], []);
    const log = { validData: 1, inValidData: 1, duplicateData: 1, totalData: 2 };
    const keep = (fileName: string, token: string) =>
      backend.call(
        "/trivia/importValidQuestion",
        { questionBank: rows, validationApiLog: { ...log, fileName } },
        token,
      );
    // Eleven files are one more than an account keeps, so "1.xlsx" must drop out.
    for (let file = 1; file <= 11; file++) await keep(`${String(file)}.xlsx`, hanna);
    // Ana doesn't own the event, so her report is refused, and her own list stays empty below.
    expect(await keep("mine.xlsx", ana)).toMatchObject({ status: 404 });

    const logsOf = async (token: string) =>
      (await backend.call("/trivia/getUploadExcelDetails", undefined, token))["logs"] as { uploadId: number }[];
    const [last, ...others] = await logsOf(hanna);
    expect(last).toMatchObject({ ...log, fileName: "11.xlsx", eventId: eventNumber });
    // The newest comes first; with these nine it makes ten.
    expect(others).toHaveLength(9);
    expect(await logsOf(ana)).toEqual([]);
    const report = `/trivia/getUploadExcelQuestions/${eventNumber}/${String(last?.uploadId)}`;
    expect(await backend.call(report, undefined, hanna)).toMatchObject({ questionBank: rows });
    expect(await backend.call(report, undefined, ana)).toMatchObject({ status: 404 });
    // Reports go with their event.
    await backend.call("/event/deleteEventById", { eventId }, hanna);
    expect(await logsOf(hanna)).toEqual([]);
  });
});

describe("files at outside addresses", () => {
  const png = Buffer.concat([Buffer.from("89504e470d0a1a0a", "hex"), Buffer.alloc(5000)]);
  // What the server answers for each path. For the status 302 the second value is the address to
  // go on to, otherwise it is the body. Other paths get 404.
  const answers: Partial<Record<string, [status: number, body: Buffer | string]>> = {
    "/good.png": [200, png],
    "/moved": [302, "/good.png"],
    "/inside": [302, "http://127.0.0.1:1/"],
    "/circle": [302, "/circle"],
    "/notes.png": [200, "no picture at all"],
    "/large.png": [200, Buffer.concat([png, Buffer.alloc(6_000_000)])],
  };
  let server: Server;
  let host: string;
  beforeEach(async () => {
    server = createServer((request, response) => {
      const [status, body] = answers[request.url ?? ""] ?? [404, ""];
      response.writeHead(status, status === 302 ? { location: String(body) } : {}).end(body);
    });
    // Port 0 lets the system choose a free port, so `host` can be set only once the server
    // listens.
    await new Promise<void>((ready) => server.listen(0, "127.0.0.1", ready));
    host = `127.0.0.1:${String((server.address() as AddressInfo).port)}`;
  });
  afterEach(() => void server.close());

  it.each([
    ["8.8.8.8", true],
    ["172.32.0.1", true],
    ["2606:4700::1111", true],
    ["127.0.0.1", false],
    ["172.16.0.1", false],
    ["169.254.169.254", false],
    ["::1", false],
    ["::ffff:10.0.0.1", false],
    ["fe80::1", false],
    ["2002:7f00:1::", false],
  ])("%s is public: %s", (address, expected) => {
    expect(isPublic(address)).toBe(expected);
  });

  it("come from the public web alone, also by a name and after being sent on", async () => {
    const port = host.split(":")[1] ?? "";
    const inHouse = "Only public addresses can be used";
    const anyone = new OutsideFiles([]);
    for (const address of [host, `localhost:${port}`, `[::1]:${port}`, `2130706433:${port}`])
      await expect(anyone.open(`http://${address}/good.png`)).rejects.toThrow(inHouse);
    // Admits the server by address and port together. "/inside" leads to port 1 of the same
    // address, which isn't admitted, so the refusal shows that a redirect's target is checked too.
    const admitted = new OutsideFiles([host]);
    for (const [path, reason] of [
      ["inside", inHouse],
      ["circle", "in a circle"],
      ["gone", "nothing at this address (404)"],
    ])
      await expect(admitted.open(`http://${host}/${path ?? ""}`)).rejects.toThrow(reason);
    expect((await admitted.open(`http://${host}/moved`)).statusCode).toBe(200);
  });

  const backend = testBackend();

  it("are fetched with the good rows; what fails is named and harms no other question", async () => {
    // Without this setting the test's own server would be refused as not public.
    await backend.restart({ VIMO_MEDIA_HOSTS: host });
    const hanna = await backend.signUp("hanna@vimo.test");
    const { eventNumber } = await backend.createEvent({ isTriviaMode: true }, hanna);
    const at = (path: string) => `http://${host}/${path}`;
    // The fourth row repeats the first and the fifth has no readable time, so three questions are
    // stored. Their files fail in four ways: nothing there, no picture, too large, and not public.
    // Only the first row's question image arrives, after a redirect.
    const rows = [
      { questionText: "one", questionImage: at("moved"), optionAImage: at("gone") },
      { questionText: "two", questionImage: at("notes.png"), optionBImage: at("large.png") },
      { questionText: "three", questionImage: "http://10.0.0.1/" },
      { questionText: "one" },
      { questionText: "four", time: "soon" },
    ].map((change) => row({ eventId: eventNumber, ...change }));
    const { questionBank, missing } = await backend.call("/trivia/importQuestionBank", { questionBank: rows }, hanna);
    expect(questionBank).toMatchObject([
      { questionText: "One", isQuestionImageAvailable: true, isOptionAImageAvailable: false },
      { questionText: "Two", isQuestionImageAvailable: false },
      { questionText: "Three" },
    ]);
    // Several files are fetched at the same time and failures are noted as they happen, so their
    // order isn't fixed until sorted.
    expect((missing as string[]).sort()).toEqual([
      "One – Option A Image: There is nothing at this address (404)",
      "Three – Question Image: Only public addresses can be used",
      "Two – Option B Image: Use a file of at most 5 MB",
      "Two – Question Image: Use a JPG, PNG, WebP or BMP picture",
    ]);
  });
});
