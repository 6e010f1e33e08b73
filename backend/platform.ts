/*
 * Builds the whole back end from its settings and gives it back as one record, with a way to start
 * and a way to stop. Stores on the two database connections come first, then mail and payments,
 * then media and the socket server, and last the running events, which draw on nearly all of
 * these. Where a part needs something that is made later, it gets a function or is joined by a
 * listener afterwards. Nothing here listens on a port: the caller does that and then reports the
 * port through listensOn. On closing, the databases go last.
 */
import { rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { getHeapStatistics } from "node:v8";
import { Server } from "socket.io";
import type { EventRecord } from "../protocol/event-record.ts";
import { desktopOrigin } from "../protocol/page-policy.ts";
import { eventImagePath } from "../protocol/rest/event-calls.ts";
import { webinarMediaPath } from "../protocol/rest/event-design-calls.ts";
import { Accounts } from "./accounts/accounts.ts";
import { CredentialCodes } from "./accounts/credential-codes.ts";
import { CredentialLinks } from "./accounts/credential-links.ts";
import { Answers } from "./answers.ts";
import { Attempts } from "./brakes/attempts.ts";
import { Shares } from "./brakes/shares.ts";
import { Turns } from "./brakes/turns.ts";
import { BrandStore } from "./brands.ts";
import { copyEachNight } from "./copies.ts";
import { secretOf } from "./data-secret.ts";
import { lockFolder, openDatabase, portFile } from "./database.ts";
import { EventPeople } from "./events/event-people.ts";
import { EventStore } from "./events/event-store.ts";
import { Invitations } from "./events/invitations.ts";
import { RsvpStore } from "./events/rsvp-store.ts";
import { DiskShares } from "./files/disk-shares.ts";
import { freeIn } from "./files/file-folder.ts";
import { KeptPictures, pictureFolder } from "./files/kept-pictures.ts";
import { OutsideFiles } from "./files/outside-files.ts";
import { GameStreams } from "./game-streams/game-streams.ts";
import { StreamKeys } from "./game-streams/stream-keys.ts";
import { mostOpen } from "./lines.ts";
import { contained } from "./listeners.ts";
import { Forwarding } from "./media/forwarding.ts";
import { LiveStreams } from "./media/live-streams.ts";
import { startMedia } from "./media/start-media.ts";
import { StreamViewers } from "./media/stream-viewers.ts";
import { WebinarStreams } from "./media/webinar-streams.ts";
import { HeldMails } from "./outbox/held-mails.ts";
import { MailSender, mailServerOf } from "./outbox/mail-sender.ts";
import { Outbox } from "./outbox/outbox.ts";
import { TextMessages } from "./outbox/text-messages.ts";
import { ownPageOf } from "./own-page.ts";
import { Checkouts } from "./payments/checkouts.ts";
import { PaymentKeys } from "./payments/payment-keys.ts";
import { LiveProvider, type PaymentProvider } from "./payments/payment-provider.ts";
import { TestProvider } from "./payments/test-provider.ts";
import { LinkVotes } from "./polls/link-votes.ts";
import { PollStore } from "./polls/poll-store.ts";
import { RunningPolls } from "./polls/running-polls.ts";
import { StandalonePolls } from "./polls/standalone-polls.ts";
import { PublicAddress } from "./public-address.ts";
import { Refusal } from "./refusal.ts";
import { CloudRecordings } from "./recordings/cloud-recordings.ts";
import { chatFilesIn } from "./room/chat-files.ts";
import { RoomStore } from "./room/room-store.ts";
import { serveRooms } from "./room/serve-rooms.ts";
import { socketOptions } from "./room/socket-options.ts";
import { SampleScores } from "./scores/sample-scores.ts";
import { ScoreService } from "./scores/score-service.ts";
import { Seal } from "./sealed.ts";
import type { Settings } from "./settings.ts";
import { SpeechSessions } from "./speech/speech-sessions.ts";
import { chooseSpeech, noCaptions } from "./speech/speech.ts";
import { FilmMaker } from "./streams/film-maker.ts";
import { RunningMatch } from "./streams/running-match.ts";
import { SampleStreamer } from "./streams/sample-streamer.ts";
import { VideoCopies } from "./streams/video-copies.ts";
import { TeamPlaces } from "./tournaments/team-places.ts";
import { TournamentTeams } from "./tournaments/tournament-teams.ts";
import { QuestionRights } from "./trivia/question-rights.ts";
import { QuestionStore } from "./trivia/question-store.ts";
import { SheetReports } from "./trivia/sheet-reports.ts";
import { EventDesigns } from "./webinar/event-designs.ts";
import { FeedbackStore } from "./webinar/feedback-store.ts";
import { RegistrationMails } from "./webinar/registration-mails.ts";
import { Registrations } from "./webinar/registrations.ts";
import { Reminders } from "./webinar/reminders.ts";
import { WebinarDocuments } from "./webinar/webinar-documents.ts";

/** Bytes that an idle socket costs, and that a plain connection may: half a request, or an unread answer. */
const [socketBytes, lineBytes] = [40_000, 50_000];

/**
 * Taken from the record itself, so a member added there is known to all users of this type at
 * once.
 */
export type Platform = Awaited<ReturnType<typeof openPlatform>>;

/**
 * Makes all parts of the back end, each after those that it needs. Handlers are given the whole record and take the few
 * members that they use; the parts in it are given what they need one by one.
 */
export async function openPlatform(settings: Settings) {
  const dataFolder = settings.VIMO_DATA;
  // Only the mail sender gets the server's details. Accounts, events and the outbox are just told
  // whether there is one.
  const mailServer = mailServerOf(settings);
  // Has to come before the port file is removed, as that file may belong to a back end that still
  // runs on this folder.
  const lock = lockFolder(dataFolder); // two back ends would end each other's meetings
  const forgetPort = () => rmSync(join(dataFolder, portFile), { force: true }); // anybody may take it next
  // Clears what a back end left behind that ended without close; its port would lead to nobody, or
  // to another program.
  forgetPort();
  const database = openDatabase(dataFolder);
  const roomDatabase = openDatabase(dataFolder); // for what mustn't wait for the disk
  const stopCopies = copyEachNight(dataFolder);
  // The purpose is part of how a seal is made. What is stored under "payment keys" has to be
  // opened with that same text, so these words can't be changed freely.
  const sealFor = (purpose: string) => new Seal(secretOf(dataFolder), purpose);
  /** Set as soon as the back end listens. */
  let address = "";
  // Reads the variable at each call. Parts that are made now thus see the address that listensOn
  // sets later; handed over as a plain value, it would stay as it is at this moment.
  const addressOfPlatform = () => address;

  // Attempts and accounts need each other. The function looks up `accounts` only when it is
  // called, which mustn't happen before the next line is done, or it throws. The written type
  // keeps TypeScript from inferring the two in a circle.
  const attempts: Attempts = new Attempts((userId) => accounts.madeWith(userId));
  const accounts = new Accounts(database, roomDatabase, dataFolder, attempts, !!mailServer);
  const pictures = pictureFolder(dataFolder);
  // Profile pictures and banners share a folder and a database. Each has a table of its own, tied
  // to the users or to the events.
  const profilePictures = new KeptPictures(database, pictures, "profilePictures", { table: "users", key: "userId" });
  const events = new EventStore(database, !!mailServer);
  const banners = new KeptPictures(database, pictures, "banners", { table: "events", key: "eventId" });
  const designs = new EventDesigns(database, dataFolder);
  const outbox = new Outbox(database, roomDatabase, !!mailServer);
  // Without VIMO_SMS, null takes the place of the text messages.
  const credentialLinks = new CredentialLinks(
    accounts,
    new CredentialCodes(database, sealFor("codes")),
    outbox,
    settings.VIMO_SMS ? new TextMessages(settings.VIMO_SMS, settings.VIMO_SMS_KEY) : null,
    attempts,
  );

  const paymentKeys = new PaymentKeys(database, sealFor("payment keys"));
  const registrations = new Registrations(database, attempts);
  // Held in a constant because both the registration mails and the handlers get it, and what one
  // seals the other can then open.
  const calendarSeal = sealFor("calendar entries");
  const registrationMails = new RegistrationMails({
    database,
    outbox,
    accounts,
    events,
    designs,
    banners,
    registrations,
    calendarSeal,
  });
  // The choice hangs on the setting alone. Without it, checkouts are pages of this platform, and
  // only keys with "_test_" in them are taken.
  const paymentProvider: PaymentProvider = settings.VIMO_PAYMENTS
    ? new LiveProvider(settings.VIMO_PAYMENTS)
    : new TestProvider(database, addressOfPlatform);
  const checkouts = new Checkouts({
    database,
    registrations,
    events,
    paymentKeys,
    paymentProvider,
    addressOfPlatform,
    // The last argument is the same for each call about one registration: number 17 always gives
    // "buyer 17".
    onPaid: (event, registration) =>
      registrationMails.confirm(event, registration, `buyer ${String(registration.registrationId)}`),
    onKeyRefused: ({ hostEmail }) =>
      outbox.send(hostEmail ?? "", {
        from: "Vimo",
        isOurOwn: true,
        subject: "Nobody can buy your tickets: connect Stripe again",
        html: [
          "<p>Stripe no longer accepts the key by which Vimo sells tickets for your webinars.</p>",
          '<p>Connect your account again in your <a href="/settings/payments">payment settings</a>. ',
          "Anyone who has already paid will then get their ticket.</p>",
        ].join(""),
      }),
  });

  const questions = new QuestionStore(database, dataFolder);
  // The event store is made before both of these and isn't given them, so the media of a deleted
  // event are reached through this listener.
  events.deleted.add((eventId) => {
    designs.media.forget(eventId);
    questions.media.forgetEvent(eventId);
  });
  const polls = new PollStore(database);
  const runningPolls = new RunningPolls(polls, settings.VIMO_POLL_ACCOUNT);
  // Uses the connection for what mustn't wait for the disk, while the polls themselves are on the
  // other one.
  const linkVotes = new LinkVotes(roomDatabase);
  const rsvps = new RsvpStore(database);
  const invitations = new Invitations(database, outbox, attempts, accounts, events, rsvps);
  const teams = new TournamentTeams(database, events);
  const heldMails = new HeldMails(accounts, [invitations, registrationMails]);
  const roomStore = new RoomStore(roomDatabase);
  const chatFiles = chatFilesIn(dataFolder);
  const webinarDocuments = new WebinarDocuments(dataFolder);

  // Must be found before the media start, as the engine is given these addresses.
  const addresses = await PublicAddress.find(settings);
  const { url: publicUrl, hostname } = addresses;
  // With a public address and VIMO_PORT at 3000, the media's ports begin at 3001. If either is
  // missing, no first port is given.
  const media = await startMedia({
    engine: settings.VIMO_MEDIA,
    addresses,
    firstPort: publicUrl && settings.VIMO_PORT ? settings.VIMO_PORT + 1 : undefined,
  });
  const forwarding = new Forwarding(media);
  const liveStreams = new LiveStreams(media);
  const streamViewers = new StreamViewers(liveStreams, forwarding);
  const streamKeys = new StreamKeys(database, sealFor("game streams"));
  const games = new GameStreams(streamKeys, liveStreams, streamViewers, !!settings.VIMO_GAME_STREAMS);
  const webinarStreams = new WebinarStreams(sealFor("live streams"));
  // A stream may end under a name that isn't live at the moment; then there is nothing to close.
  webinarStreams.ended.add((name) => liveStreams.named(name)?.close());
  const speech = chooseSpeech(settings);
  /** What makes an event's captions. An outside service costs money: it is only for events whose host is known. */
  const captionSourceOf = ({ userId = 0 }: EventRecord) => {
    // Without speech each request for captions ends here, whoever the host is.
    if (!speech) throw noCaptions();
    // Only the source "service" needs a proved host. An event without a userId is looked up as
    // user 0.
    if (speech.source === "service" && !accounts.isProved(userId))
      throw new Refusal("Captions start once the host has verified their email address");
    return speech.source;
  };
  const turns = new Turns();
  const isOwnPage = ownPageOf(publicUrl);
  const heap = getHeapStatistics().heap_size_limit;
  const files = mostOpen();
  // The scarcer of memory and open files sets the limit. With a heap of 4,000,000,000 bytes and
  // 65,536 files, memory would do for 100,000 sockets but the files for 26,214, so the files
  // decide. The other 0.6 of the files is left to mostLines, further down.
  const sockets = new Shares(Math.min(heap / socketBytes, 0.4 * files));
  const io = new Server({
    ...socketOptions(sockets, isOwnPage),
    cors: { origin: desktopOrigin },
    // Pages notice when pings stay out. Both ends give up a broken connection after 15 seconds.
    pingInterval: 2000,
    pingTimeout: 13_000,
  });
  const standalonePolls = new StandalonePolls(io, events, polls, runningPolls, linkVotes, turns);
  // Rooms get narrow functions for accounts, events, teams and registrations instead of those
  // stores, so what a room can ask of them is to be read here.
  const runningEvents = serveRooms(io, {
    roomStore,
    media,
    forwarding,
    attempts,
    memory: new Shares(heap / 8), // letters of two bytes
    turns,
    runningPolls,
    webinarDocuments,
    liveScoreCards: settings.VIMO_CRICKET?.replace(/\/$/, "") ?? "/streams/live-match",
    games,
    webinarStreams,
    captionSourceOf,
    userOfToken: (token) => accounts.userOfToken(token),
    eventByNumber: (eventNumber) => events.eventByNumber(eventNumber),
    teamsOf: ({ eventId = 0 }) => teams.eventsOf(eventId),
    // If no event has this number, the access code isn't looked at, and the missing event itself
    // is the answer.
    attendeeByAccessCode: (eventNumber, accessCode, asker) => {
      const event = events.eventByNumber(eventNumber);
      return event && registrations.attendeeOf(event, accessCode, asker);
    },
    forgetChatFiles: (roomId) => chatFiles.forget(roomId),
    // Votes are forgotten by the event's id, so an event without one is passed over. The same
    // holds for the drawn questions below.
    forgetLinkVotes: ({ eventId }) => {
      if (eventId) void contained("Forgetting votes", () => linkVotes.forget(eventId));
    },
    forgetDrawnQuestions: ({ eventId, eventNumber = "" }) => {
      if (eventId) questions.forgetDrawn({ eventId, eventNumber });
    },
  });
  // Can be joined only now: the running events look things up in both stores and so are made after
  // them. From here on, a changed event is followed in its room, and signing out of the account
  // reaches the rooms too.
  events.changed.add((eventNumber) => runningEvents.follow(eventNumber));
  accounts.signedOut.add((userId) => runningEvents.signOut(userId));
  const reminders = new Reminders({ database, events, registrations, registrationMails, runningEvents, roomStore });
  const eventPeople = new EventPeople({
    database,
    events,
    invitations,
    designs,
    registrations,
    registrationMails,
    reminders,
    runningEvents,
  });
  const teamPlaces = new TeamPlaces({ database, events, eventPeople, teams, accounts, runningEvents, attempts });
  // Stands outside the record because the sample scores must show the same match as the one that
  // the record hands out.
  const match = new RunningMatch();

  /** The path of a file whose address on the platform stands in a mail. */
  const pictureAt = (address: string) =>
    address.startsWith(webinarMediaPath)
      ? designs.media.pathOf(address.slice(webinarMediaPath.length))
      : address.startsWith(eventImagePath)
        ? banners.pathOf(parseInt(address.slice(eventImagePath.length)))
        : null;
  // Stays undefined until listensOn is called, and for good without a mail server, so close has to
  // allow for that.
  let mailSender: MailSender | undefined;

  // Parts made within the record, such as the feedback store, are those that no part above needs.
  // One that another part comes to need has to move up.
  return {
    settings,
    calendarSeal,
    database,
    attempts,
    accounts,
    answers: new Answers(roomDatabase),
    profilePictures,
    credentialLinks,
    events,
    eventPeople,
    banners,
    designs,
    rsvps,
    invitations,
    outbox,
    paymentKeys,
    paymentProvider,
    checkouts,
    registrations,
    registrationMails,
    reminders,
    feedbackStore: new FeedbackStore(database),
    webinarDocuments,
    questions,
    sheetReports: new SheetReports(database),
    questionRights: new QuestionRights(events, questions, runningEvents),
    outsideFiles: new OutsideFiles(settings.VIMO_MEDIA_HOSTS, settings.VIMO_SHARE_HOST),
    polls,
    runningPolls,
    linkVotes,
    standalonePolls,
    teams,
    teamPlaces,
    recordings: new CloudRecordings(database, dataFolder),
    brands: new BrandStore(database, dataFolder),
    io,
    runningEvents,
    roomStore,
    chatFiles,
    media,
    addresses,
    liveStreams,
    streamViewers,
    games,
    webinarStreams,
    captionSourceOf,
    speechSessions: speech && new SpeechSessions(speech.engine),
    films: new FilmMaker(dataFolder),
    streamer: new SampleStreamer(),
    videoCopies: new VideoCopies(dataFolder, settings.VIMO_VIDEO_COPIER),
    match,
    scores: settings.VIMO_SCORES ? new ScoreService(settings.VIMO_SCORES, settings) : new SampleScores(match),
    isOwnPage,
    sockets,
    mostLines: Math.min(heap / lineBytes, 0.6 * files),
    disk: new DiskShares(database, () => freeIn(dataFolder)),
    hostname,
    publicUrl,
    addressOfPlatform,
    /** Notes the port. People can come from now on: links lead here, and mails leave. */
    listensOn: (port: number) => {
      address = publicUrl ?? `http://127.0.0.1:${String(port)}`;
      void contained("Noting the port", () => writeFileSync(join(dataFolder, portFile), String(port)));
      if (mailServer) mailSender = new MailSender(outbox, mailServer, pictureAt);
    },
    close: async () => {
      // Goes first, so that nobody who reads the file is led to a back end that is shutting down.
      forgetPort();
      mailSender?.close();
      // From here to the held mails, parts that act by themselves are stopped while the stores
      // that they use are still open.
      checkouts.stop();
      reminders.stop();
      heldMails.stop();
      // Comes before the sockets are closed, so the disconnections that follow find the events
      // suspended already.
      runningEvents.suspend();
      speech?.engine.close();
      liveStreams.close();
      forwarding.close();
      // Closing disconnects each socket, and handlers of that may still use the media or a
      // database. Hence the wait here, with those closed only afterwards.
      await io.close();
      media.close();
      addresses.close();
      stopCopies();
      lock.close();
      // Both connections were opened separately and each needs its own close. They come last, as
      // nearly every part above holds one of them.
      roomDatabase.close();
      database.close();
    },
  };
}
