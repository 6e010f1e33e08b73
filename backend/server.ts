/*
 * Builds the back end into one Hono app, puts it on a port and returns what its starter needs to
 * print, ask and close. A request first has its address checked, then may be answered by the parts
 * of the page, then takes its turn and goes on to the REST calls and file routes, with the page's
 * remaining routes last. The order of registration is therefore the order of precedence. The
 * platform is opened before anything listens, while parts that need the real port learn it
 * afterwards. Web sockets go past the app and are handed out by path.
 */
import type { Server as HttpServer } from "node:http";
import type { AddressInfo, Socket } from "node:net";
import { createAdaptorServer, type HttpBindings } from "@hono/node-server";
import { type Context, Hono } from "hono";
import { cors } from "hono/cors";
import { desktopOrigin } from "../protocol/page-policy.ts";
import { pageSettingsCalls, pageSettingsOf } from "../protocol/page-settings.ts";
import { billingCalls } from "../protocol/rest/billing-calls.ts";
import { brandCalls } from "../protocol/rest/brand-calls.ts";
import type { RestCall, RestHandlers } from "../protocol/rest/call.ts";
import { captionCalls } from "../protocol/rest/caption-calls.ts";
import { eventCalls } from "../protocol/rest/event-calls.ts";
import { eventDesignCalls } from "../protocol/rest/event-design-calls.ts";
import { eventListCalls } from "../protocol/rest/event-list-calls.ts";
import { eventPeopleCalls } from "../protocol/rest/event-people-calls.ts";
import { feedbackCalls } from "../protocol/rest/feedback-calls.ts";
import { outboxCalls } from "../protocol/rest/outbox-calls.ts";
import { paymentKeyCalls } from "../protocol/rest/payment-key-calls.ts";
import { linkVoteCalls, pollCalls } from "../protocol/rest/poll-calls.ts";
import { profileCalls } from "../protocol/rest/profile-calls.ts";
import { randomTriviaCalls } from "../protocol/rest/random-trivia-calls.ts";
import { recordingCalls } from "../protocol/rest/recording-calls.ts";
import { attendeeCalls, registerCalls, registrationMailCalls } from "../protocol/rest/registration-calls.ts";
import { summaryCalls } from "../protocol/rest/summary-calls.ts";
import { supportCalls } from "../protocol/rest/support-calls.ts";
import { tournamentCalls } from "../protocol/rest/tournament-calls.ts";
import { triviaCalls } from "../protocol/rest/trivia-calls.ts";
import { userCalls } from "../protocol/rest/user-calls.ts";
import { webinarCalls } from "../protocol/rest/webinar-calls.ts";
import { gamePath, viewerPath } from "../protocol/stream-viewing.ts";
import type { UserRecord } from "../protocol/user-record.ts";
import { profileHandlers } from "./accounts/profile-handlers.ts";
import { serveProfilePictures } from "./accounts/profile-pictures.ts";
import { userHandlers } from "./accounts/user-handlers.ts";
import { billingHandlers } from "./billing.ts";
import { brandHandlers, serveBrandPictures } from "./brands.ts";
import { serveBanners } from "./events/banners.ts";
import { eventHandlers } from "./events/event-handlers.ts";
import { eventListHandlers } from "./events/event-list-handlers.ts";
import { eventPeopleHandlers } from "./events/event-people-handlers.ts";
import { shareDisk } from "./files/disk-shares.ts";
import { summaryHandlers } from "./intelligence/summaries.ts";
import { shareLines } from "./lines.ts";
import { serveWhip } from "./media/whip.ts";
import { outboxHandlers } from "./outbox/outbox.ts";
import { OwnLook } from "./own-look.ts";
import { PageFiles } from "./page.ts";
import { paymentKeyHandlers } from "./payments/payment-key-handlers.ts";
import { openPlatform, type Platform } from "./platform.ts";
import { linkVoteHandlers } from "./polls/link-vote-handlers.ts";
import { pollHandlers } from "./polls/poll-handlers.ts";
import { recordingHandlers, serveRecordings } from "./recordings/recording-handlers.ts";
import { Refusal } from "./refusal.ts";
import { answerError, expectPatience, hearOut, serveCalls, takeTurn } from "./rest.ts";
import { serveBoardPictures } from "./room/board-pictures.ts";
import { serveChatFiles } from "./room/chat-files.ts";
import { serveWebinarDocuments } from "./room/document-calls.ts";
import { serveScores } from "./scores/score-server.ts";
import { type Settings, WrongSetting } from "./settings.ts";
import { SpeechSessions } from "./speech/speech-sessions.ts";
import { captionHandlers } from "./speech/speech.ts";
import { serveStreamer, serveStreams, serveVideoCopies } from "./streams/stream-server.ts";
import { supportHandlers } from "./support.ts";
import { tournamentHandlers } from "./tournaments/tournament-handlers.ts";
import { questionHandlers } from "./trivia/question-handlers.ts";
import { serveQuestionMedia } from "./trivia/question-media-calls.ts";
import { randomTriviaHandlers } from "./trivia/random-trivia-handlers.ts";
import { serveSockets } from "./upgrades.ts";
import { attendeeHandlers } from "./webinar/attendee-handlers.ts";
import { designHandlers } from "./webinar/design-handlers.ts";
import { feedbackHandlers } from "./webinar/feedback-handlers.ts";
import { registerHandlers } from "./webinar/registration-handlers.ts";
import { registrationMailHandlers, serveCalendarEntries } from "./webinar/registration-mail-handlers.ts";
import { webinarHandlers } from "./webinar/webinar-handlers.ts";
import { serveWebinarMedia } from "./webinar/webinar-media.ts";

/** Starts REST, sockets, files and the page on one port of this machine. */
export async function startBackend(settings: Settings, pageFolder: string) {
  const pageSettings = pageSettingsOf(settings);
  const platform = await openPlatform(settings);
  const { addresses, isOwnPage, publicUrl, speechSessions } = platform;
  const app = new Hono();
  app.onError(answerError);
  // Stays undefined without a public address, and every use of it below is then skipped.
  const ownLook = publicUrl ? new OwnLook(publicUrl, isOwnPage) : undefined;
  // Registered first, so a request under a foreign address reaches neither files nor calls. The
  // request is heard before the check, so even one that is refused below has been noticed.
  app.use(async ({ env: { incoming } }: Context<{ Bindings: HttpBindings }>, next) => {
    ownLook?.hear(incoming);
    if (!isOwnPage(incoming)) {
      // A proxy that rewrites Host is the likely cause when the address in the browser is right,
      // so the answer quotes the Host that came in. A proxy that sends "localhost" reads "says
      // localhost" here.
      const advice = publicUrl
        ? `If you are there, its proxy has to pass Host on as it comes, and says ${incoming.headers.host ?? "nothing"}`
        : "The setting VIMO_PUBLIC_URL names another address";
      throw new Refusal(`Open Vimo at ${publicUrl ?? "127.0.0.1"}. ${advice}`, 403);
    }
    await next();
  });
  const page = new PageFiles(pageFolder, pageSettings);
  // Comes before takeTurn, so a request that is answered with a part of the page takes no turn.
  app.use(page.serveParts);
  app.use(takeTurn);
  // Scripts of another origin can't read the Date header unless it is exposed by name, and can't
  // send the headers listed here unless they are allowed.
  const answerDesktop = cors({
    origin: desktopOrigin,
    allowHeaders: ["authorization", "content-type", "x-client-type"],
    exposeHeaders: ["date"],
  });
  // Only for the app, as setting headers before an answer costs a copy of it.
  app.use((context, next) => (context.req.header("origin") === desktopOrigin ? answerDesktop(context, next) : next()));
  app.use(shareDisk(platform));
  answerCalls(app, platform);
  // Answers with the same object that the page files were given above, so both tell the page the
  // same settings until the next start.
  serveCalls(app, platform, pageSettingsCalls, { getPageSettings: () => pageSettings });
  serveFiles(app, platform);
  // Has to stay behind the calls and files, as Hono tries handlers in the order in which they were
  // added and a broad route of the page could hide them.
  page.serveRest(app);

  const server = await listen(app, settings.VIMO_PORT, platform.hostname, !!publicUrl);
  // The connections that are open now. Each takes itself out when it closes, so the set doesn't
  // grow over the life of the server, and closing knows what is left to cut.
  const lines = new Set<Socket>();
  server.on("connection", (line: Socket) => {
    lines.add(line);
    line.once("close", () => lines.delete(line));
  });
  shareLines(server, platform.mostLines);
  platform.io.attach(server);
  // Read back from the server, as a VIMO_PORT of 0 lets the system choose. The address for the
  // starter is asked of the platform only after it has been told this port.
  const { port } = server.address() as AddressInfo;
  platform.listensOn(port);
  ownLook?.begin(port);
  // Gives each path of web sockets its handler. The path for speech is there only when speech
  // sessions exist, as spreading undefined adds nothing. The same address check as for requests is
  // passed along, because upgrades don't run through the app's middleware.
  const closeSockets = serveSockets(
    server,
    {
      [viewerPath]: platform.streamViewers,
      [gamePath]: platform.games,
      ...(speechSessions && { [SpeechSessions.path]: speechSessions }),
    },
    platform.sockets,
    isOwnPage,
  );

  // The notes are put together once, at the start, and leave out what doesn't apply: a warning
  // without a cause adds an empty list. Whether there are guests is looked up anew at each call.
  return {
    url: platform.addressOfPlatform(),
    /** What to print for whoever starts it. */
    notes: [
      `Media: ${platform.media.summary}${publicUrl ? `, by ${platform.media.ports} of ${addresses.all.join(", ")}` : ""}`,
      ...(addresses.isHalfOpen
        ? ["People outside your network hear and see nobody: VIMO_MEDIA_ADDRESS can say at which address they find you"]
        : []),
      ...(publicUrl && !settings.VIMO_SMTP
        ? ["People can sign up with anybody's address: no mail server proves whose it is"]
        : []),
    ],
    /** Whether anybody is in an event. */
    hasGuests: () => platform.runningEvents.isAnybodyHere,
    close: async () => {
      ownLook?.close();
      closeSockets();
      // Begun before the lines are cut but awaited after it. Awaiting it first could wait for
      // connections that nobody ends, such as that of a sleeping client.
      const closed = platform.close();
      for (const line of lines) line.destroy(); // they could take half a minute to close
      await closed;
    },
  };
}

function answerCalls(app: Hono, platform: Platform) {
  // Ties a group of calls to its handlers by one type parameter, so handlers of another group
  // don't pass the type check.
  const answer = <Calls extends Record<string, RestCall>>(calls: Calls, handlers: RestHandlers<Calls, UserRecord>) =>
    serveCalls(app, platform, calls, handlers);
  // The handlers are made here once, when the back end starts, and not for each request. What they
  // keep in memory is shared by all requests. A new group of calls needs a line here to be
  // answered at all.
  answer(userCalls, userHandlers(platform));
  answer(profileCalls, profileHandlers(platform));
  answer(eventCalls, eventHandlers(platform));
  answer(eventDesignCalls, designHandlers(platform));
  answer(eventListCalls, eventListHandlers(platform));
  answer(eventPeopleCalls, eventPeopleHandlers(platform));
  answer(tournamentCalls, tournamentHandlers(platform));
  answer(webinarCalls, webinarHandlers(platform));
  answer(registerCalls, registerHandlers(platform));
  answer(attendeeCalls, attendeeHandlers(platform));
  answer(registrationMailCalls, registrationMailHandlers(platform));
  answer(feedbackCalls, feedbackHandlers(platform));
  answer(triviaCalls, questionHandlers(platform));
  answer(randomTriviaCalls, randomTriviaHandlers(platform));
  answer(pollCalls, pollHandlers(platform));
  answer(linkVoteCalls, linkVoteHandlers(platform));
  answer(captionCalls, captionHandlers(platform));
  answer(recordingCalls, recordingHandlers(platform));
  answer(paymentKeyCalls, paymentKeyHandlers(platform));
  answer(summaryCalls, summaryHandlers(platform));
  answer(outboxCalls, outboxHandlers(platform));
  answer(billingCalls, billingHandlers(platform));
  answer(brandCalls, brandHandlers(platform));
  answer(supportCalls, supportHandlers(platform));
}

/** Serves files, streams and pages of their own. */
function serveFiles(app: Hono, platform: Platform) {
  // Each of these adds its own routes and picks the parts of the platform that it needs. Like the
  // calls above, they have to be added before the page's routes.
  serveProfilePictures(app, platform);
  serveCalendarEntries(app, platform);
  // Only a payment provider with routes of its own has this method. For others nothing is added.
  platform.paymentProvider.serve?.(app);
  platform.checkouts.serve(app);
  serveQuestionMedia(app, platform);
  serveRecordings(app, platform);
  serveBanners(app, platform);
  serveBrandPictures(app, platform);
  serveWebinarMedia(app, platform);
  serveChatFiles(app, platform);
  serveBoardPictures(app, platform);
  serveWebinarDocuments(app, platform);
  serveStreams(app, platform);
  serveScores(app, platform);
  serveWhip(app, platform);
  serveStreamer(app, platform);
  serveVideoCopies(app, platform);
}

/** How long a request may take: a file of 25 MB does over the slowest lines, beside a camera. */
const longestRequest = 60 * 60_000;
/** Connections that may begin in one moment. Others try again, each time after twice as long. */
const mostAtOnce = 4096;

/**
 * Resolves with the server once it holds the port, and rejects when it can't get it. Failing to
 * listen arrives as an event and not as a thrown error, hence the promise around it.
 */
function listen(app: Hono, port: number, hostname: string, isPublic: boolean) {
  return new Promise<HttpServer>((ready, failed) => {
    const serverOptions = { requestTimeout: longestRequest };
    // Unread request bodies are not left to the adaptor's clean-up, as hearOut is attached below.
    // The cast is needed because the adaptor's type also covers HTTP/2 servers, which these
    // options don't ask for.
    const starting = createAdaptorServer({ fetch: app.fetch, autoCleanupIncoming: false, serverOptions }) as HttpServer;
    // The system may hold the backlog to a lower limit of its own.
    starting.listen({ port, host: hostname, backlog: mostAtOnce }, () => ready(starting));
    // Node calls listeners in the order in which they were added, so these two run after the
    // adaptor's own listener has begun on the same request.
    starting.on("request", hearOut);
    starting.on("request", expectPatience);
    starting.once("error", (error: NodeJS.ErrnoException) => {
      const faults: Partial<Record<string, string>> = { EADDRINUSE: "is in use", EACCES: "is kept for administrators" };
      // Only the two codes in the table become advice about a setting. Any other leaves this
      // undefined, and the error is passed on as it came.
      const fault = faults[error.code ?? ""];
      // A proxy has to know the port, so a free one picked at random would be no help behind it.
      // Without a public address, a port 4000 that is taken gives "Port 4000 is in use. Choose
      // another: VIMO_PORT=0 takes a free one".
      const choice = isPublic ? "with VIMO_PORT, and tell your proxy" : "VIMO_PORT=0 takes a free one";
      const advice = `Port ${String(port)} ${fault ?? ""}. Choose another: ${choice}`;
      failed(fault ? new WrongSetting(advice) : error);
    });
  });
}
