import type { AddressInfo } from "node:net";
import type { Server as HttpServer } from "node:http";
import { type HttpBindings, serve } from "@hono/node-server";
import { type Context, Hono } from "hono";
import { cors } from "hono/cors";
import { Server } from "socket.io";
import { desktopOrigin } from "../protocol/page-policy.ts";
import { pageSettingsCalls, pageSettingsOf } from "../protocol/page-settings.ts";
import { gamePath, viewerPath } from "../protocol/stream-viewing.ts";
import { billingCalls } from "../protocol/rest/billing-calls.ts";
import { brandCalls } from "../protocol/rest/brand-calls.ts";
import { captionCalls } from "../protocol/rest/caption-calls.ts";
import { eventCalls, eventImagePath } from "../protocol/rest/event-calls.ts";
import { eventDesignCalls, webinarMediaPath } from "../protocol/rest/event-design-calls.ts";
import { eventListCalls } from "../protocol/rest/event-list-calls.ts";
import { eventPeopleCalls } from "../protocol/rest/event-people-calls.ts";
import { outboxCalls } from "../protocol/rest/outbox-calls.ts";
import { paymentKeyCalls } from "../protocol/rest/payment-key-calls.ts";
import { feedbackCalls } from "../protocol/rest/feedback-calls.ts";
import { linkVoteCalls, pollCalls } from "../protocol/rest/poll-calls.ts";
import { attendeeCalls, registerCalls, registrationMailCalls } from "../protocol/rest/registration-calls.ts";
import { recordingCalls } from "../protocol/rest/recording-calls.ts";
import { supportCalls } from "../protocol/rest/support-calls.ts";
import { profileCalls } from "../protocol/rest/profile-calls.ts";
import { summaryCalls } from "../protocol/rest/summary-calls.ts";
import { randomTriviaCalls } from "../protocol/rest/random-trivia-calls.ts";
import { tournamentCalls } from "../protocol/rest/tournament-calls.ts";
import { triviaCalls } from "../protocol/rest/trivia-calls.ts";
import { userCalls } from "../protocol/rest/user-calls.ts";
import { webinarCalls } from "../protocol/rest/webinar-calls.ts";
import { Accounts } from "./accounts/accounts.ts";
import { CredentialCodes } from "./accounts/credential-codes.ts";
import { CredentialLinks } from "./accounts/credential-links.ts";
import { profileHandlers } from "./accounts/profile-handlers.ts";
import { serveProfilePictures } from "./accounts/profile-pictures.ts";
import { userHandlers } from "./accounts/user-handlers.ts";
import { Attempts } from "./attempts.ts";
import { billingHandlers } from "./billing.ts";
import { brandHandlers, BrandStore } from "./brands.ts";
import { serveBanners } from "./events/banners.ts";
import { eventHandlers } from "./events/event-handlers.ts";
import { eventListHandlers } from "./events/event-list-handlers.ts";
import { eventPeopleHandlers } from "./events/event-people-handlers.ts";
import { EventStore } from "./events/event-store.ts";
import { Invitations } from "./events/invitations.ts";
import { RsvpStore } from "./events/rsvp-store.ts";
import { GameStreams } from "./game-streams/game-streams.ts";
import { StreamKeys } from "./game-streams/stream-keys.ts";
import { summaryHandlers } from "./intelligence/summaries.ts";
import { Outbox, outboxHandlers } from "./outbox/outbox.ts";
import { MailSender, mailServerOf } from "./outbox/mail-sender.ts";
import { TextMessages } from "./outbox/text-messages.ts";
import { secretOf } from "./data-secret.ts";
import { lockFolder, openDatabase } from "./database.ts";
import { LiveStreams } from "./media/live-streams.ts";
import { startMedia } from "./media/start-media.ts";
import { StreamViewers } from "./media/stream-viewers.ts";
import { ownToken, serveWhip } from "./media/whip.ts";
import { servePage } from "./page.ts";
import { ownPageOf } from "./own-page.ts";
import { paymentKeyHandlers } from "./payments/payment-key-handlers.ts";
import { PaymentKeys } from "./payments/payment-keys.ts";
import { Checkouts } from "./payments/checkouts.ts";
import { LiveProvider } from "./payments/payment-provider.ts";
import { TestProvider } from "./payments/test-provider.ts";
import { KeptPictures, pictureFolder } from "./pictures.ts";
import { linkVoteHandlers } from "./polls/link-vote-handlers.ts";
import { LinkVotes } from "./polls/link-votes.ts";
import { pollHandlers } from "./polls/poll-handlers.ts";
import { PollStore } from "./polls/poll-store.ts";
import { RunningPolls } from "./polls/running-polls.ts";
import { StandalonePolls } from "./polls/standalone-polls.ts";
import { CloudRecordings } from "./recordings/cloud-recordings.ts";
import { recordingHandlers, serveRecordings } from "./recordings/recording-handlers.ts";
import { BoardSpace } from "./room/board-space.ts";
import { serveBoardPictures } from "./room/board-pictures.ts";
import { chatFilesIn, serveChatFiles } from "./room/chat-files.ts";
import { serveWebinarDocuments, webinarDocumentHandlers } from "./room/document-calls.ts";
import { publicAddress } from "./public-address.ts";
import { Refusal } from "./refusal.ts";
import type { RoomPlatform } from "./room/platform.ts";
import { RoomStore } from "./room/room-store.ts";
import { serveRooms } from "./room/rooms.ts";
import { socketOptions } from "./room/socket-options.ts";
import { answerError, expectPatience, hearOut, serveCalls, takeTurn } from "./rest.ts";
import { SampleScores } from "./scores/sample-scores.ts";
import { serveScores } from "./scores/score-server.ts";
import { ScoreService } from "./scores/score-service.ts";
import { type Settings, WrongSetting } from "./settings.ts";
import { captionHandlers, chooseSpeech } from "./speech/speech.ts";
import { SpeechSessions } from "./speech/speech-sessions.ts";
import { FilmMaker } from "./streams/film-maker.ts";
import { SampleStreamer } from "./streams/sample-streamer.ts";
import { RunningMatch } from "./streams/running-match.ts";
import { serveStreamer, serveStreams, serveVideoCopies } from "./streams/stream-server.ts";
import { VideoCopies } from "./streams/video-copies.ts";
import { supportHandlers } from "./support.ts";
import { tournamentHandlers } from "./tournaments/tournament-handlers.ts";
import { TournamentTeams } from "./tournaments/tournament-teams.ts";
import { questionHandlers } from "./trivia/question-handlers.ts";
import { OutsideFiles } from "./files/outside-files.ts";
import { serveQuestionMedia } from "./trivia/question-media-calls.ts";
import { QuestionRights } from "./trivia/question-rights.ts";
import { QuestionStore } from "./trivia/question-store.ts";
import { randomTriviaHandlers } from "./trivia/random-trivia-handlers.ts";
import { Seal } from "./sealed.ts";
import { Turns } from "./turns.ts";
import { serveSockets } from "./upgrades.ts";
import { designHandlers } from "./webinar/design-handlers.ts";
import { EventDesigns } from "./webinar/event-designs.ts";
import { feedbackHandlers } from "./webinar/feedback-handlers.ts";
import { FeedbackStore } from "./webinar/feedback-store.ts";
import { attendeeHandlers, registerHandlers } from "./webinar/registration-handlers.ts";
import { followChange } from "./webinar/registered-people.ts";
import { registrationMailHandlers, serveCalendarEntries } from "./webinar/registration-mail-handlers.ts";
import { RegistrationMails } from "./webinar/registration-mails.ts";
import { Registrations } from "./webinar/registrations.ts";
import { Reminders } from "./webinar/reminders.ts";
import { serveWebinarMedia } from "./webinar/webinar-media.ts";
import { WebinarDocuments } from "./webinar/webinar-documents.ts";

/** Starts REST, sockets, files and the page on one port of this machine. */
export async function startBackend(settings: Settings, pageFolder: string) {
  const dataFolder = settings.VIMO_DATA;
  const pageSettings = pageSettingsOf(settings);
  const mailServer = mailServerOf(settings);
  const lock = lockFolder(dataFolder); // two back ends would end each other's meetings
  const database = openDatabase(dataFolder);
  const roomDatabase = openDatabase(dataFolder); // for what mustn't wait for the disk
  const attempts = new Attempts();
  const accounts = new Accounts(database, dataFolder, attempts, !!mailServer);
  const pictures = pictureFolder(dataFolder);
  const profilePictures = new KeptPictures(database, pictures, "profilePictures", { table: "users", key: "userId" });
  const events = new EventStore(database, !!mailServer);
  const banners = new KeptPictures(database, pictures, "banners", { table: "events", key: "eventId" });
  const designs = new EventDesigns(database, dataFolder);
  const rsvps = new RsvpStore(database);
  const outbox = new Outbox(database, roomDatabase, !!mailServer);
  const credentialLinks = new CredentialLinks(
    accounts,
    new CredentialCodes(database, new Seal(secretOf(dataFolder), "codes"), attempts),
    outbox,
    settings.VIMO_SMS ? new TextMessages(settings.VIMO_SMS, settings.VIMO_SMS_KEY) : null,
    attempts,
  );
  const paymentKeys = new PaymentKeys(database, new Seal(secretOf(dataFolder), "payment keys"));
  const registrations = new Registrations(database);
  const registrationMails = new RegistrationMails({ outbox, accounts, designs, banners });
  const testProvider = settings.VIMO_PAYMENTS ? null : new TestProvider(database, () => address);
  const paymentProvider = testProvider ?? new LiveProvider(settings.VIMO_PAYMENTS ?? "");
  const checkouts = new Checkouts({
    registrations,
    events,
    keys: paymentKeys,
    provider: paymentProvider,
    addressOfPlatform: () => address,
    onPaid: (event, registration) => registrationMails.confirm(event, registration),
  });
  const questions = new QuestionStore(database, dataFolder);
  events.deleted.add((eventId) => {
    designs.media.forget(eventId);
    questions.media.forgetEvent(eventId);
  });
  const polls = new PollStore(database);
  const runningPolls = new RunningPolls(polls, settings.VIMO_POLL_ACCOUNT);
  const invitations = new Invitations(outbox, attempts, accounts, events);
  const teams = new TournamentTeams(database, events, invitations);
  const recordings = new CloudRecordings(database, dataFolder);
  const roomStore = new RoomStore(roomDatabase);
  const chatFiles = chatFilesIn(dataFolder);
  const webinarDocuments = new WebinarDocuments(dataFolder);
  const { url: publicUrl, hostname, media: addresses } = await publicAddress(settings.VIMO_PUBLIC_URL);
  const media = await startMedia({
    engine: settings.VIMO_MEDIA,
    addresses,
    firstPort: publicUrl && settings.VIMO_PORT ? settings.VIMO_PORT + 1 : undefined,
  });
  const liveStreams = new LiveStreams(media);
  const streamViewers = new StreamViewers(liveStreams);
  const streamKeys = new StreamKeys(database, new Seal(secretOf(dataFolder), "game streams"));
  const games = new GameStreams(streamKeys, liveStreams, streamViewers, !!settings.VIMO_GAME_STREAMS);

  const isOwnPage = ownPageOf(publicUrl);
  const turns = new Turns();
  const speech = chooseSpeech(settings);
  const speechSessions = speech && new SpeechSessions(speech.engine);

  const io = new Server({
    ...socketOptions(isOwnPage),
    cors: { origin: desktopOrigin },
    // Pages say when the pings stay out. A broken connection is given up after 15 seconds, at both ends.
    pingInterval: 2000,
    pingTimeout: 13_000,
  });
  const platform: RoomPlatform = {
    store: roomStore,
    media,
    attempts,
    boardSpace: new BoardSpace(),
    turns,
    polls: runningPolls,
    documents: webinarDocuments,
    liveScoreCards: settings.VIMO_CRICKET?.replace(/\/$/, "") ?? "/streams/live-match",
    games,
    // An outside service costs money: it is for events whose host is known.
    captionSourceOf: ({ userId = 0 }) =>
      speech?.source === "service" && !accounts.isProved(userId) ? null : (speech?.source ?? null),
    userOfToken: (token) => accounts.userOfToken(token),
    eventByNumber: (eventNumber) => events.eventByNumber(eventNumber),
    teamsOf: ({ eventId = 0 }) => teams.eventsOf(eventId),
    attendeeByAccessCode: (eventNumber, accessCode) => {
      const event = events.eventByNumber(eventNumber);
      return event && registrations.attendeeOf(event, accessCode);
    },
    forgetChatFiles: (roomId) => chatFiles.forget(roomId),
    forgetDrawnQuestions: (roomId) => {
      const event = events.eventByNumber(roomId);
      if (event) questions.forgetDrawn(event);
    },
  };
  const linkVotes = new LinkVotes(roomDatabase);
  const standalonePolls = new StandalonePolls(io, events, polls, runningPolls, linkVotes, turns);
  const rooms = serveRooms(io, platform);
  accounts.signedOut.add((userId) => rooms.signOut(userId));

  const streamer = new SampleStreamer();
  const app = new Hono();
  app.onError(answerError);
  app.use(async (context: Context<{ Bindings: HttpBindings }>, next) => {
    if (!isOwnPage(context.env.incoming))
      throw new Refusal(
        `Open Vimo at ${publicUrl ?? "127.0.0.1"}. The setting VIMO_PUBLIC_URL names another address`,
        403,
      );
    await next();
  });
  app.use(takeTurn);
  app.use(cors({ origin: desktopOrigin, allowHeaders: ["authorization", "content-type", "x-client-type"] }));
  serveCalls(app, accounts, userCalls, userHandlers(accounts, events, rooms, outbox, profilePictures, recordings));
  serveCalls(app, accounts, profileCalls, profileHandlers(accounts, profilePictures, credentialLinks));
  serveProfilePictures(app, accounts, profilePictures);
  const ofRegistrations = { database, events, designs, registrations, checkouts, mails: registrationMails, attempts };
  const reminders = new Reminders({ ...ofRegistrations, running: rooms, roomStore });
  const ofEvents = eventHandlers({ ...ofRegistrations, banners, invitations, running: rooms, teams });
  serveCalls(app, accounts, eventCalls, ofEvents);
  serveCalls(
    app,
    accounts,
    eventDesignCalls,
    designHandlers(events, designs, registrations, ofEvents.updateMyEventById, (before, event) =>
      followChange({ ...ofRegistrations, reminders }, before, event),
    ),
  );
  serveCalls(app, accounts, eventListCalls, eventListHandlers(events, accounts, attempts, registrations));
  serveCalls(
    app,
    accounts,
    eventPeopleCalls,
    eventPeopleHandlers(events, rsvps, accounts, invitations, roomStore, attempts),
  );
  serveCalls(
    app,
    accounts,
    tournamentCalls,
    tournamentHandlers({ database, events, teams, accounts, running: rooms, attempts }),
  );
  serveCalls(app, accounts, webinarCalls, {
    verifyAccessCode: ({ eventId, accessCode }, _, sender) => {
      const attendee = platform.attendeeByAccessCode(eventId, accessCode);
      const valid = attempts.isRight(sender, `access code of ${eventId}`, () => attendee !== null);
      return { valid, isPresenter: attendee?.isPresenter ?? false };
    },
    ...webinarDocumentHandlers(webinarDocuments, rooms),
  });
  serveCalls(app, accounts, registerCalls, registerHandlers(ofRegistrations));
  serveCalls(app, accounts, attendeeCalls, attendeeHandlers(ofRegistrations));
  serveCalls(
    app,
    accounts,
    registrationMailCalls,
    registrationMailHandlers({ ...ofRegistrations, reminders, invitations, outbox }),
  );
  serveCalendarEntries(app, events, registrations, () => address);
  const feedback = new FeedbackStore(database);
  serveCalls(app, accounts, feedbackCalls, feedbackHandlers({ ...ofRegistrations, feedback, running: rooms }));
  testProvider?.serve(app);
  const outsideFiles = new OutsideFiles(settings.VIMO_MEDIA_HOSTS, settings.VIMO_SHARE_HOST);
  const questionRights = new QuestionRights(events, questions, rooms);
  serveCalls(app, accounts, triviaCalls, questionHandlers(questionRights, questions, outsideFiles, attempts));
  serveCalls(app, accounts, randomTriviaCalls, randomTriviaHandlers(questionRights, questions));
  serveQuestionMedia(app, accounts, questions, questionRights, rooms);
  serveCalls(app, accounts, pollCalls, pollHandlers(events, polls, runningPolls, linkVotes, rooms));
  serveCalls(
    app,
    accounts,
    linkVoteCalls,
    linkVoteHandlers(events, runningPolls, linkVotes, standalonePolls, attempts),
  );
  serveCalls(app, accounts, captionCalls, captionHandlers(speechSessions, rooms, attempts, accounts));
  serveCalls(app, accounts, recordingCalls, recordingHandlers(recordings));
  serveRecordings(app, recordings);
  serveCalls(app, accounts, paymentKeyCalls, paymentKeyHandlers(paymentKeys, paymentProvider, checkouts, attempts));
  serveCalls(app, accounts, summaryCalls, summaryHandlers(settings, rooms, attempts, accounts));
  serveCalls(app, accounts, outboxCalls, outboxHandlers(outbox));
  serveCalls(app, accounts, billingCalls, billingHandlers(dataFolder));
  serveCalls(app, accounts, brandCalls, brandHandlers(new BrandStore(database), attempts));
  serveCalls(app, accounts, supportCalls, supportHandlers(outbox, attempts, settings.VIMO_SUPPORT));
  serveBanners(app, accounts, events, banners);
  serveWebinarMedia(app, accounts, events, designs.media);
  serveChatFiles(app, chatFiles, rooms);
  serveBoardPictures(app, chatFiles, rooms);
  serveWebinarDocuments(app, webinarDocuments, rooms);
  const match = new RunningMatch();
  serveStreams(app, new FilmMaker(dataFolder), match, accounts, rooms);
  const scores = settings.VIMO_SCORES ? new ScoreService(settings.VIMO_SCORES, settings) : new SampleScores(match);
  serveScores(app, scores, accounts);
  serveWhip(app, liveStreams, attempts, (token) => ownToken(token) ?? games.nameOfToken(token));
  serveStreamer(app, streamer);
  serveVideoCopies(app, new VideoCopies(dataFolder, settings.VIMO_VIDEO_COPIER), accounts, rooms, attempts);
  serveCalls(app, accounts, pageSettingsCalls, { getPageSettings: () => pageSettings });
  servePage(app, pageFolder, pageSettings);

  const server = await new Promise<HttpServer>((ready, failed) => {
    const starting = serve({ fetch: app.fetch, autoCleanupIncoming: false, port: settings.VIMO_PORT, hostname }, () =>
      ready(starting),
    ) as HttpServer;
    starting.on("request", hearOut);
    starting.on("request", expectPatience);
    starting.once("error", (error: NodeJS.ErrnoException) => {
      const faults: Partial<Record<string, string>> = { EADDRINUSE: "is in use", EACCES: "is kept for administrators" };
      const fault = faults[error.code ?? ""];
      const advice = `Port ${String(settings.VIMO_PORT)} ${fault ?? ""}. Choose another: VIMO_PORT=0 takes a free one`;
      failed(fault ? new WrongSetting(advice) : error);
    });
  });
  io.attach(server);
  const address = publicUrl ?? `http://127.0.0.1:${String((server.address() as AddressInfo).port)}`;
  const pictureAt = (address: string) =>
    address.startsWith(webinarMediaPath)
      ? designs.media.pathOf(address.slice(webinarMediaPath.length))
      : address.startsWith(eventImagePath)
        ? banners.pathOf(parseInt(address.slice(eventImagePath.length)))
        : null;
  const mailSender = mailServer && new MailSender(outbox, mailServer, pictureAt);
  const closeSockets = serveSockets(
    server,
    {
      [viewerPath]: streamViewers,
      [gamePath]: games,
      ...(speechSessions && { [SpeechSessions.path]: speechSessions }),
    },
    isOwnPage,
  );

  return {
    url: address,
    /** What whoever starts it should know. */
    notes: [
      `Media: ${media.summary}`,
      ...(publicUrl && !mailServer
        ? ["People can sign up with anybody's address: no mail server proves whose it is"]
        : []),
    ],
    close: async () => {
      mailSender?.close();
      checkouts.stop();
      reminders.stop();
      rooms.suspend();
      closeSockets();
      speech?.engine.close();
      liveStreams.close();
      const closed = io.close();
      server.closeAllConnections(); // it would wait for them
      await closed;
      media.close();
      lock.close();
      roomDatabase.close();
      database.close();
    },
  };
}
