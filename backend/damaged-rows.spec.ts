/*
 * Checks that one unreadable row costs its reader just that row. Things are made in pairs through
 * the calls, so that the first of each can be lost and the second must still show. During a
 * restart the database file is opened directly and the first JSON text of each table is cut to one
 * character. The lists are then read through the calls again, and the mails that were waiting go
 * to a test mailbox.
 */
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { expect, it } from "vitest";
import { mailbox } from "../e2e/mailbox.ts";
import { sheetCells } from "../protocol/question-sheet.ts";
import { testBackend } from "./testing.ts";

const { call, createEvent, dataFolder, restart, signUp } = testBackend();

/**
 * Each cell of a sheet as null. It is spread first into a row, so that the cells given after it
 * win.
 */
const emptyRow = Object.fromEntries(Object.keys(sheetCells).map((cell) => [cell, null]));

/** Cuts off the first JSON text of each table, and returns which. */
function damage(database: DatabaseSync) {
  // Finds the text columns from the schema, so new tables are covered without a change here.
  // Tables without a rowid are left out by wr = 0, because the update below picks its row by
  // rowid.
  const texts = database
    .prepare(
      `SELECT tables.name AS "table", columns.name AS "column" FROM pragma_table_list AS tables
       JOIN pragma_table_info(tables.name) AS columns
       WHERE tables.type = 'table' AND tables.wr = 0 AND tables.name NOT LIKE 'sqlite%' AND columns.type = 'TEXT'`,
    )
    .all() as { table: string; column: string }[];
  return texts.flatMap(({ table, column }) => {
    // A text such as {"a":1} becomes {, which no longer parses. Plain texts don't begin with a
    // bracket and stay whole. At most one row changes, so changes is 0 or 1, and a table with two
    // JSON columns is named twice.
    const { changes } = database
      .prepare(
        `UPDATE "${table}" SET "${column}" = substr("${column}", 1, 1)
         WHERE rowid = (SELECT min(rowid) FROM "${table}") AND ("${column}" LIKE '{%' OR "${column}" LIKE '[%')`,
      )
      .run();
    return changes ? table : [];
  });
}

it("loses the one row of each table that can't be read, and nothing else", async () => {
  const [ana, server] = [await signUp("ana@example.com"), await mailbox()];
  const invitation = { isOnlyInvitedAttendees: 1, toInviteEmaillist: "bo@example.com" };
  // The order matters: "Damaged" gets the lower rowid and is the one that is cut. Both events
  // invite Bo, so one of the two mails can still arrive.
  for (const eventName of ["Damaged", "Whole"]) await createEvent({ eventName, ...invitation }, ana);
  const cup = await createEvent({ eventName: "Cup", isTournamentMode: true, maxnumofteams: 3 }, ana);
  const webinar = await createEvent(
    { eventName: "Talk", isWebinarMode: true, isPaid: true, registrationCloseTime: Date.now() + 60_000 },
    ana,
  );
  const { eventNumber } = cup;
  const options = { optionA: "Yes", optionB: "No" };
  // "One" is stored before "Two" in each table, so "One" is lost and "Two" is what the lists below
  // must still hold.
  for (const name of ["One", "Two"]) {
    const question = { eventId: eventNumber, questionText: name, ...options };
    const trivia = { ...question, triviaType: "normal", correctOption: "A", time: 30_000 };
    const row = { ...emptyRow, ...question, triviaType: "normal", time: 30_000, validRow: 1, duplicateRow: 0 };
    const log = { fileName: name, validData: 1, inValidData: 0, duplicateData: 0, totalData: 1 };
    const playerDetails = [{ name: "Bo", email: `${name}@example.com` }];
    for (const [path, body] of [
      ["/poll/createPollDetail", { pollQuestionBank: { ...question, pollType: "Private" } }],
      ["/trivia/submitNewQuestion", { questionBank: trivia }],
      ["/trivia/importValidQuestion", { questionBank: [row], validationApiLog: log }],
      ["/form/rest/gaming/rsvp/createRSVP", { tournamentId: eventNumber, teamName: name, playerDetails }],
      ["/webinar/register", { eventid: webinar.eventId, responses: { email: `${name}@example.com` } }],
    ] as const)
      expect(await call(path, body, ana)).toMatchObject({ success: true });
  }

  let damaged: string[] = [];
  // The mails made so far have waited, and are sent once the backend starts again with a mail
  // server.
  await restart({ VIMO_SMTP: server.url, VIMO_MAIL_FROM: "v@example.org", VIMO_PUBLIC_URL: "http://127.0.0.1" }, () => {
    const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
    database.exec("UPDATE mails SET dueAt = 0"); // as if a mail server had been there
    damaged = damage(database);
    database.close();
  });
  // Further tables may be damaged too. These must be, or the checks below would pass without
  // testing anything.
  expect(damaged).toEqual(
    expect.arrayContaining(["events", "letters", "polls", "registrations", "tournamentTeams", "triviaQuestions"]),
  );

  const list = async (path: string, name: string, body?: object) => (await call(path, body, ana))[name] as object[];
  expect(await list("/event/getOnlyMyEvents", "events", { startTime: 0 })).toMatchObject([
    { eventName: "Whole" },
    { eventName: "Cup" },
    { eventName: "Talk" },
  ]);
  // Three readable events remain for a page of two, so the page must be filled up past the damaged
  // row and not come out one short.
  const page = { pageSize: 2, pageIndex: 0, startTime: 0 };
  expect(await list("/event/getMyViewAllEvents", "events", page), "a full page").toHaveLength(2);
  expect(await list("/event/getEventsByName", "events", { name: "whole" })).toHaveLength(1);
  expect(await list(`/poll/getPollDetail/${eventNumber}`, "pollQuestionBank")).toHaveLength(1);
  expect(await list(`/trivia/getQuestionByIdByType/${eventNumber}/normal`, "questionBank")).toHaveLength(1);
  expect(await list("/trivia/getUploadExcelDetails", "logs")).toMatchObject([{ fileName: "Two" }]);
  expect(await list("/form/rest/gaming/rsvp/getRSVPTeams", "teams", { tournamentId: eventNumber })).toHaveLength(1);
  expect(await list("/webinar/getAttendees", "attendees", { eventid: webinar.eventId })).toHaveLength(2);
  // Mails are sent in the background after the start, so this asks repeatedly until the one from
  // the undamaged letter is there.
  await expect.poll(() => server.mails.filter(({ to }) => to[0] === "bo@example.com").length).toBe(1);
});
