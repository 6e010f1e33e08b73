/*
 * Signs up two accounts, makes one thing of each kind for the first, and then sends the same calls
 * about those things with the second account's token and with the owner's. The ids travel from
 * `thingsOf` into `callsAbout`, which keys a request body by the name of its call; method and path
 * come from `everyCall`. Bo has to go before Ana, as her round ends by deleting what both rounds
 * name. The comparison of names before these rounds fails as soon as a signed-in call belongs to
 * neither list.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { everyCall } from "../e2e/every-call.ts";
import { sheetCells } from "../protocol/question-sheet.ts";
import { testBackend } from "./testing.ts";

const { call, createEvent, dataFolder, signUp } = testBackend();

/** Calls that name nothing of anybody else, or answer with what everybody may see. */
const aboutOneself = `
  getPricingConfig getWebinarTransactions createBrand getMyBrands generateEventDetails verifyCustomEventId
  createMyEvent getOnlyMyEvents getMyEvents getMyViewAllEvents getInvitationEvents getPastEvents getCalendarDots
  getCustomCalendarEvents getEventsByName getAllWatchPartyPastEvent getPublicWatchParty resolveHighlightLink
  getMails readPaymentKeyStatus saveStripeSecretKey disconnectStripeIntegration getPollSettings completeUserDetail
  saveProfile removeProfile sendLinkCredentialOtp verifyLinkCredentialOtp changePassword getTriviaCategory
  getallTriviaSubCategory getTriviaSubCategory setRandomQuestionBank getCloudRecordingDetails
  getSharedRecordingDetails getStorageUsed submitSupportMessage getuploadexceldetails getUserDetails
  getPreferences updatePreferences logout deleteAccount
`
  .trim()
  .split(/\s+/);

/**
 * Without an event or a trivia type, as these are added where the question is used. Creating and
 * editing thus send the same fields.
 */
const question = { questionText: "Which one?", optionA: "This", optionB: "That", correctOption: "A", time: 5000 };
const poll = { questionText: "Tea?", optionA: "Yes", optionB: "No" };

/** Makes one thing of each kind for Ana. */
async function thingsOf(ana: string) {
  // Binds Ana's token, so that whatever is made through it belongs to her.
  const make = (path: string, body?: object) => call(path, body, ana);
  // Both ids are kept, as the calls differ in which one they take: `getPollDetail`, for one, wants
  // the number in a field named `eventId`.
  const { eventId, eventNumber } = await createEvent({ isTriviaMode: true }, ana);
  // Times of 1 and 2 lie at the very beginning of the clock, so the party is over by the time the
  // calls about past events name it.
  const party = { isWatchPartyMode: 1, linkType: "karaoke", vodLink: "/film", startTime: 1, endTime: 2 };
  const past = await createEvent(party, ana);
  const webinar = await createEvent({ isWebinarMode: true, isPaid: true, enableRegistrationForm: true }, ana);
  // Room for three teams of two: the one team of one player made below stays under both limits.
  const cup = await createEvent({ isTournamentMode: true, maxnumofteams: 3, maxnumofplayersperteam: 2 }, ana);

  const triviaQuestion = { ...question, eventId: eventNumber, triviaType: "normal" };
  const { questionId } = (await make("/trivia/submitNewQuestion", { questionBank: triviaQuestion }))["questionBank"];
  const { pollId } = await make("/poll/createPollDetail", { pollQuestionBank: { ...poll, eventId: eventNumber } });
  const { brand } = await make("/brand/createBrand", { brand: { name: "Friday", config: {} } });
  await make("/webinar/importAttendees", {
    eventId: webinar.eventId,
    attendees: [{ name: "Cy", email: "cy@vimo.test" }],
  });
  // Read back from the list, because the later calls about a registration need the id that the
  // attendee has got there.
  const [attendee] = (await make("/webinar/getAttendees", { eventid: webinar.eventId }))["attendees"];
  const players = [{ name: "Cy", email: "cy@vimo.test" }];
  await make("/form/rest/gaming/rsvp/createRSVP", {
    tournamentId: cup.eventNumber,
    teamName: "Foxes",
    playerDetails: players,
  });
  // The team is read back for its `teamId`, which finalizing and deleting it need.
  const [team] = (await make("/form/rest/gaming/rsvp/getRSVPTeams", { tournamentId: cup.eventNumber }))["teams"];

  // The folder bears the address that Ana signs up with in the test. Both have to change together,
  // or `recording` could be undefined and `callsAbout` would fail while taking it apart.
  const folder = join(dataFolder(), "recordings", "ana@example.com");
  mkdirSync(folder, { recursive: true });
  // Video and captions share a name up to the ending, so that they are listed as one recording
  // with a `ccFileName`. Empty files will do, but they must be there before the list is asked for.
  for (const ending of ["mp4", "cc"]) writeFileSync(join(folder, `Tea - 13 Oct 2026, 01.15 PM (1m 05s).${ending}`), "");
  const [recording] = (await make("/recording/mine"))["recordings"];
  return { eventId, eventNumber, past, webinar, cup, questionId, pollId, brand, attendee, team, recording };
}

/** Calls that name one of Ana's things. Those that delete it come last. */
function callsAbout(own: Awaited<ReturnType<typeof thingsOf>>): Record<string, Record<string, unknown>> {
  const { eventId, eventNumber, past, webinar, cup, questionId, pollId, brand, attendee, team, recording } = own;
  const period = { joindatetime: 1, enddatetime: 2 };
  const reply = { eventId, email: "cy@vimo.test" };
  const triviaQuestion = { ...question, eventId: eventNumber, triviaType: "normal" };
  // A row with all columns of the sheet, empty at first, so that a column added to `sheetCells`
  // turns up here by itself.
  const cells = Object.fromEntries(Object.keys(sheetCells).map((name) => [name, null]));
  // Later parts win: the question fills its own columns, and its time of 5000 then gives way to "5
  // sec", the way a sheet writes it.
  const row = { ...cells, ...triviaQuestion, time: "5 sec" };
  // The counts agree with the single row sent along: 1 valid, 0 invalid and 0 duplicate make 1 in
  // total.
  const log = { fileName: "questions.xlsx", validData: 1, inValidData: 0, duplicateData: 0, totalData: 1 };
  const registration = { registrationId: attendee.id, eventId: webinar.eventId };
  const { recordingId, recordingUrl, ccFileName } = recording;
  // The order counts, as the test sends these one by one in the order of the keys. Within the
  // deleting calls, too, the event comes last, since others before it still name it.
  return {
    getBrandById: { id: brand.id },
    updateBrandConfig: { brand: { ...brand, config: {} } },
    getMyEventsById: { eventId },
    getEventByEventNumber: { eventnumber: eventNumber },
    updateMyEventById: { event: { eventId, eventName: "Friday" } },
    deleteMyEventImageById: { eventId },
    updateWebinarEventById: { event: { eventId: webinar.eventId, eventName: "Friday" } },
    pastEventPrivacyUpate: { data: { eventId: past.eventId, iswatchpartypublic: false, status: null } },
    playHighlightWatchParty: { eventId: past.eventId },
    getWatchPartyRsvpReplies: { eventId: eventNumber },
    acceptWatchPartyRsvpReply: reply,
    rejectWatchPartyRsvpReply: reply,
    cancelWatchPartyRsvpReply: reply,
    sendEmailToRsvpReply: { eventId, emailsData: [] },
    getEventLog: { eventid: eventNumber },
    getPeerLog: { eventid: eventNumber, ...period },
    getPastEventTableLog: { eventid: eventId, ...period },
    findOccurrenceParticipants: { peername: "", eventid: eventId, ...period },
    getViewPastEventTableLog: { eventid: eventNumber },
    getParticipantExportLogs: { eventid: eventId },
    getPeopleCounts: { eventId: webinar.eventId },
    getFeedback: { eventId: webinar.eventId },
    createPollDetail: { pollQuestionBank: { ...poll, eventId: eventNumber } },
    updatePollDetail: { pollQuestionBank: { ...poll, pollId } },
    getPollDetail: { eventId: eventNumber },
    importrandomquestion: { questionBank: [triviaQuestion] },
    getdeletequestionbank: { eventId: eventNumber },
    getFileCCFromURL: { ccFileName },
    shareRecording: { recording_id: recordingId, emailList: [] },
    getSharedToEmails: { recordingId },
    getAttendees: { eventid: webinar.eventId },
    approveAttendee: registration,
    promoteAttendee: registration,
    downgradeAttendee: registration,
    rejectAttendee: { ...registration, reason: "" },
    importAttendees: { eventId: webinar.eventId, attendees: [] },
    resendInvitationForWebinar: { eventId: webinar.eventId, toList: [], ccList: [], bccList: [] },
    sendReminderEmail: { eventId: webinar.eventId, type: "1h" },
    getMailState: { eventId: webinar.eventId },
    getRSVPTeams: { tournamentId: cup.eventNumber },
    finalizeRSVP: { teamId: team.teamId },
    submitnewquestion: { questionBank: triviaQuestion },
    editquestion: { questionBank: { ...triviaQuestion, questionId } },
    getquestionbytriviatype: { eventId: eventNumber, triviaType: "normal" },
    createImange: { questionId, questionImage: [] },
    updateQuestionImage: { questionId, questionImage: [] },
    getOnlineVideoByQuestionId: { questionId, imageBasedOn: "questionText" },
    validatequestion: { questionBank: [row] },
    importvalidquestion: { questionBank: [{ ...row, validRow: 1, duplicateRow: 0 }], validationApiLog: log },
    getuploadexcelquestions: { eventId: eventNumber, uploadId: 1 },
    importquestion: { questionBank: [row] },

    adddeletequestionbank: { randomQuestionTempDelete: { questionId } },
    deletequestion: { questionId },
    deleteQuestionById: { questionId },
    deleteallquestion: { eventId: eventNumber },
    deleteQuestionBankByEventId: { eventId: eventNumber },
    deletePollDetail: { eventId: eventNumber, pollId },
    deleteStandalonePollDetail: { eventId: eventNumber },
    deleteBrandById: { id: brand.id },
    deleteRecording: { path: recordingUrl, fileName: "" },
    deleteRSVPByTeamId: { teamId: team.teamId },
    deleteMyEventById: { eventId },
  };
}

it("lets nobody read, change or delete what is somebody else's", async () => {
  // One after the other, and Ana with the address that her recordings folder is named after.
  const [ana, bo] = [await signUp("ana@example.com"), await signUp("bo@example.com", "Bo Chen")];
  const calls = new Map((await everyCall()).filter(([, { who }]) => who === "signedIn"));
  const bodies = callsAbout(await thingsOf(ana));
  // Sorted, as the order of the two sides has no meaning here. It fails for a new call that nobody
  // has listed, for a listed call that no longer exists, and for a name that stands in both lists.
  expect([...Object.keys(bodies), ...aboutOneself].sort(), "each call stands in one of both lists").toEqual(
    [...calls.keys()].sort(),
  );

  // Sends all the bodies as one person and gives back the names of the calls that succeeded, in
  // the order of `bodies`.
  const allowedTo = async (token: string) => {
    const allowed: string[] = [];
    // Awaited in turn and not sent at once, or a deletion could overtake a call that still needs
    // the thing.
    for (const [name, body] of Object.entries(bodies)) {
      // The defaults are there for the types: the comparison above has shown that the name of each
      // body is a known call.
      const { method = "", path = "" } = calls.get(name) ?? {};
      // Fills placeholders from the body: with `{ id: 7 }`, a part `:id` becomes `7`. A
      // placeholder without a field of that name would become the text "undefined".
      const address = path.replace(/:(\w+)/g, (_, field: string) => String(body[field]));
      // A GET carries no body, so its values reach the back end through the address alone.
      const { success } = await call(address, method === "GET" ? undefined : body, token);
      if (success) allowed.push(name);
    }
    return allowed;
  };
  // Success alone doesn't tell that something was deleted. That Ana's brand is still there shows
  // in the next round, where `getBrandById` has to find it.
  expect(await allowedTo(bo), "which finds no brand of his, and leaves hers").toEqual(["deleteBrandById"]);
  // Gives the refusals their meaning: the same bodies work for their owner, so Bo wasn't turned
  // away for a malformed request, and his round has destroyed nothing that hers needs.
  expect(await allowedTo(ana)).toEqual(Object.keys(bodies));
});
