/*
 * Plays out what a stranger can do by sending much, from Ada's own network or from another, and
 * checks that Ada can still do the same kind of thing afterwards. The table of cases drives the
 * main test: a case prepares its events, its flood is repeated until the backend answers 409 or
 * 429, and then Ada's single request must bring 200. The tests after it follow their own course,
 * with half-sent requests, rooms, event numbers, access codes, sign-ups and the deletion of an
 * account. Before each test the accounts are made anew, and their tokens lie in variables that the
 * cases read only once they run.
 */
import { once } from "node:events";
import { connect, type Socket } from "node:net";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { setImmediate } from "node:timers/promises";
import { io } from "socket.io-client";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { Person } from "./room/room-fixture.ts";
import { type Answer, testBackend } from "./testing.ts";

const { call, createEvent, dataFolder, restart, signUp, url } = testBackend();
/**
 * A request's network is given with the call, or as X-Forwarded-For where a test opens its own
 * connection. All connections really come from this machine, so these two addresses are what tells
 * neighbours from strangers.
 */
const [home, elsewhere] = ["10.0.0.1", "10.0.1.1"];
const phone = { mobileNumber: "+46701740605" };
const password = "a good password";

/** Ada has had her account for a day, and a laptop. Eve has an account of today. */
let [host, ada, eve, laptop] = ["", "", "", ""];
// The order matters: the host and Ada sign up before the restart, Eve after it. Ada's login at
// home also yields the device id that the laptop case later sends along.
beforeEach(async () => {
  // Only Date is faked, so sockets and real timers go on working. The faked clock stands still
  // until something sets it, so a long flood doesn't outlast a time limit just by being slow.
  vi.useFakeTimers({ toFake: ["Date"] }); // codes have a pause between them
  [host, ada] = [await signUp("host@example.com"), await signUp("ada@example.com", "Ada Byron")];
  await restart();
  laptop = (await call("/user/login", { email: "ada@example.com", password }, "", home))["device"] as string;
  eve = await signUp("eve@example.com");
});
const people: Person[] = [];
// The splice empties the shared list while it disconnects, so that the next test doesn't meet
// these people again.
afterEach(() => {
  for (const { socket } of people.splice(0)) socket.disconnect();
  vi.useRealTimers();
});

const webinar = { isWebinarMode: true, isPaid: true, enableRegistrationForm: true };
/**
 * An empty token means a request without an account. The answer holds the registration, with an
 * access code or a payment link that some cases use later.
 */
const register = (eventid: number, email: string, token: string, network: string) =>
  call("/webinar/register", { eventid, responses: { email } }, token, network);
const sellingTickets = async (ticketQuantity: number) => {
  await call("/user/paymentKey", { stripeSecretKey: "sk_test_51HxSecret4242" }, host);
  const { eventId } = await createEvent({ ...webinar, ticketPrice: 5, ticketQuantity }, host);
  return eventId;
};

/**
 * Writes straight into the database, as 3000 requests would be slow and could themselves be
 * refused. The rows run from 'p1' with 'code 1' to 'p3000' with 'code 3000', all confirmed.
 */
function fillHall(eventId: number) {
  const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
  database.exec(`
    WITH RECURSIVE people (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM people WHERE n < 3000)
    INSERT INTO registrations (eventId, email, name, status, accessCode, answers, registeredAt)
    SELECT ${String(eventId)}, 'p' || n, '', 'confirmed', 'code ' || n, '{}', 0 FROM people
  `);
  database.close();
}

function fillWaitingList(eventId: number) {
  const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
  database.exec(`
    WITH RECURSIVE teams (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM teams WHERE n < 500)
    INSERT INTO tournamentTeams (teamId, tournamentId, teamName, players, payer)
    SELECT 'team ' || n, ${String(eventId)}, 'Made up ' || n, '[]', '10.1.' || (n % 10) || '.1' FROM teams
  `);
  database.close();
}

/**
 * Both functions share what the case has prepared. The time counts from 0, and Ada's request
 * learns which network was flooded, for the cases in which that changes what she sends.
 */
interface Case {
  /** What a stranger sends again and again. The number says which time it is. */
  flood: (network: string, time: number) => Promise<Answer>;
  /** What Ada does once, at home. */
  once: (flooded: string) => Promise<Answer>;
}

/**
 * Each key completes the test's name after "Ada can". The values are functions, because host, ada,
 * eve and laptop are still empty when this table is built and get their tokens only before each
 * test.
 */
const cases: Record<string, () => Case | Promise<Case>> = {
  "sign in": () => ({
    flood: async (network, time) => {
      // From home the guesses go to new addresses, such as p7.1 to p7.4 in round 7, so that they
      // burden the network and not Ada's account. From elsewhere they all go to her address.
      const guess = (index: number) => {
        const email = network === home ? `p${String(time)}.${String(index)}@example.com` : "ada@example.com";
        return call("/user/login", { email, password: "a guess" }, "", network);
      };
      // Four guesses are sent at once, but only the first one's answer is handed back. A refusal
      // of just the others therefore doesn't end the flood yet.
      const [first] = await Promise.all([1, 2, 3, 4].map(guess));
      return first as Answer;
    },
    once: () => call("/user/login", { email: "ada@example.com", password }, "", home),
  }),
  "sign in on her laptop": () => ({
    flood: (network) => call("/user/login", { email: "ada@example.com", password: "a guess" }, "", network),
    // She signs in from the flooded network itself, so only the device id sets her apart from
    // whoever has been guessing there.
    once: (flooded) => call("/user/login", { email: "ada@example.com", password, device: laptop }, "", flooded),
  }),
  "get a code for her phone": () => ({
    flood: (network) => {
      // Moves the clock on by 61 seconds before each request, so that the pause between codes
      // isn't what stops the flood. Even 1200 rounds take 73,200 seconds, a little over 20 hours,
      // and so stay within one day.
      vi.setSystemTime(Date.now() + 61_000);
      return call("/user/sendLinkCredentialOtp", phone, eve, network);
    },
    once: () => call("/user/sendLinkCredentialOtp", phone, ada, home),
  }),
  "get her first code as somebody new": async () => {
    const mia = await signUp("mia@example.com");
    return {
      flood: async (network) => {
        const ask = () => call("/user/sendLinkCredentialOtp", phone, eve, network);
        // The clock isn't moved here, and 400 requests go out together in each round. The last
        // one's answer decides whether the flood is over. Mia asks for another number than the
        // flooded one.
        const answers = await Promise.all(Array.from({ length: 400 }, ask)); // without the pause
        return answers.at(-1) as Answer;
      },
      once: () => call("/user/sendLinkCredentialOtp", { mobileNumber: "+46701740606" }, mia, home),
    };
  },
  "enter an event with a passcode": async () => {
    const { eventPass } = await call("/event/generateEventDetail", {}, host);
    const { eventNumber } = await createEvent({ enablePassword: true, eventPass: eventPass as string }, host);
    const enter = (eventpass: string, network: string) =>
      call("/event/roomJoinVerify", { eventnumber: eventNumber, eventpass }, "", network);
    return { flood: (network) => enter("a guess", network), once: () => enter(eventPass as string, home) };
  },
  "come in with her access code": async () => {
    const { eventId, eventNumber } = await createEvent(webinar, host);
    const { accessCode } = (await register(eventId, "ada@example.com", ada, home))["registration"] as Answer;
    // Ada's own registration has to come first, as her code must exist before the hall is filled
    // and the guessing begins.
    fillHall(eventId);
    const verify = async (code: string, network: string) => {
      const answer = await call("/webinar/verifyAccessCode", { eventId: eventNumber, accessCode: code }, "", network);
      // A wrong code is reported by the field valid, so it is turned into a 403. Otherwise a
      // refused code of Ada's could pass as a 200. As 403 isn't among the statuses that end a
      // flood, the guessing goes on until there is a real refusal.
      return answer["valid"] === false ? { ...answer, status: 403 } : answer;
    };
    return { flood: (network) => verify("ABCDEFGHJKLM", network), once: () => verify(accessCode as string, home) };
  },
  "enter a room whose passcode is short": async () => {
    const { eventNumber } = await createEvent({ enablePassword: true, eventPass: "milk" }, host);
    return {
      flood: (network) => call("/event/roomJoinVerify", { eventnumber: eventNumber, eventpass: "tea" }, "", network),
      once: async () => {
        const query = { roomId: eventNumber, peerId: "ada00000", passcode: "milk" };
        const extraHeaders = { "x-forwarded-for": home };
        const socket = io(url(), { query, auth: { token: ada }, extraHeaders, transports: ["websocket"] });
        // A socket has no status to compare, so connecting counts as 200 and a failure as 403.
        // Only the first outcome counts, as a promise settles once.
        const status = await new Promise<number>((tell) => {
          socket.on("connect", () => tell(200));
          socket.on("connect_error", () => tell(403));
        });
        // Closes the socket after a failure too, which also keeps the client from trying to
        // connect again.
        socket.close();
        return { status };
      },
    };
  },
  "enter it by its link, without an account": async () => {
    const { eventNumber } = await createEvent({ enablePassword: true, eventPass: "milk" }, host);
    const enter = (eventpass: string, network: string) =>
      call("/event/roomJoinVerify", { eventnumber: eventNumber, eventpass }, "", network);
    // The link's passcode is fetched before the flood and from the other network. Ada later sends
    // it in place of "milk", without a token.
    const { linkPasscode } = (await enter("milk", elsewhere))["event"] as Answer;
    return { flood: (network) => enter("tea", network), once: () => enter(linkPasscode as string, home) };
  },
  "sign up a team": async () => {
    const { eventId, eventNumber } = await createEvent({ isTournamentMode: true }, host);
    const signUpTeam = (teamName: string, token: string, network: string) => {
      const playerDetails = [{ name: "Ada", email: "ada@example.com" }];
      return call(
        "/form/rest/gaming/rsvp/createRSVP",
        { tournamentId: eventNumber, teamName, playerDetails },
        token,
        network,
      );
    };
    // The list already holds 500 teams when the flood starts. The stranger's further teams have a
    // new name each time and no account, while Ada signs up with hers.
    fillWaitingList(eventId);
    return {
      flood: (network, time) => signUpTeam(`Team ${String(time)}`, "", network),
      once: () => signUpTeam("Foxes", ada, home),
    };
  },
  "ask to come": async () => {
    // The stranger floods Eve's event and Ada asks for the host's. In the run from home both share
    // a network and neither has an account, so only the event and the address differ.
    const [other, { eventNumber }] = [
      await createEvent({ isMakeitPrivate: true }, eve),
      await createEvent({ isMakeitPrivate: true }, host),
    ];
    const ask = (number: string, email: string, token: string, network: string) =>
      call("/event/askForInvitation", { ...nobody, eventNumber: number, email }, token, network);
    return {
      flood: (network, time) => ask(other.eventNumber, `p${String(time)}@example.com`, "", network),
      once: () => ask(eventNumber, "ada@example.com", "", home),
    };
  },
  "get the code again that she has lost": async () => {
    const { eventId } = await createEvent(webinar, host);
    await register(eventId, "ada@example.com", "", home);
    return {
      flood: (network) => register(eventId, "ada@example.com", "", network),
      // Without her token, her request from a flooded home would be exactly the same as the
      // stranger's, so there she shows her account. If the flood came from elsewhere, her network
      // is enough.
      once: (flooded) => register(eventId, "ada@example.com", flooded === home ? ada : "", home),
    };
  },
  "pay for the ticket that she has begun to buy": async () => {
    const eventId = await sellingTickets(10);
    const { paymentUrl } = (await register(eventId, "ada@example.com", ada, home))["registration"] as Answer;
    return {
      flood: (network) => register(eventId, "ada@example.com", "", network),
      once: async () => {
        // The payment page is left by redirects, which fetch follows, so the final address tells
        // how it ended. Anything but the success page counts as 409.
        const { url: page } = await fetch(`${String(paymentUrl)}/pay`, { method: "POST" });
        return { status: page.includes("registration-success") ? 200 : 409 };
      },
    };
  },
  "buy a ticket beside a dozen accounts": async () => {
    const eventId = await sellingTickets(20);
    const dozen = Array.from({ length: 12 }, (_, index) => `eve${String(index)}@example.com`);
    const signUps = dozen.map((email) => call("/user/signup", { fullName: "Eve", email, password }, "", elsewhere));
    const tokens = (await Promise.all(signUps)).map(({ token }) => token as string);
    await restart();
    return {
      flood: (network, time) =>
        register(eventId, `p${String(time)}@example.com`, tokens[time % tokens.length] ?? "", network),
      once: () => register(eventId, "ada@example.com", ada, home),
    };
  },
  "buy one of the last tickets": async () => {
    const eventId = await sellingTickets(10);
    return {
      flood: (network, time) => register(eventId, `p${String(time)}@example.com`, "", network),
      once: () => register(eventId, "ada@example.com", ada, home),
    };
  },
};
/**
 * Stands below the table that uses it, which works because it is read only when a request is sent.
 */
const nobody = { firstName: "Nobody", lastName: "", companyName: "", region: "" };

it.each(
  Object.entries(cases).flatMap(([what, prepare]) => [
    { what, prepare, network: elsewhere, where: "another network" },
    { what, prepare, network: home, where: "her own network" },
  ]),
)("Ada can $what, whatever a stranger has sent from $where", async ({ prepare, network }) => {
  const { flood, once } = await prepare();
  // Stops at the first 409 or 429. A flood that is never refused ends after 1200 rounds, and Ada's
  // request is checked all the same.
  for (let time = 0, isRefused = false; time < 1200 && !isRefused; time++)
    isRefused = [409, 429].includes((await flood(network, time)).status);
  expect(await once(network)).toMatchObject({ status: 200 });
});

it("takes a long page while a neighbour begins to send much, and never ends", async () => {
  // Announces a long body but sends only its first brace, so the backend keeps waiting for the
  // rest. The empty string in the list makes the blank line that ends the headers.
  const begin = (length: number) => {
    const line = connect(Number(new URL(url()).port), "127.0.0.1");
    const head = ["POST /intelligence/summary HTTP/1.1", "Host: localhost", `X-Forwarded-For: ${home}`];
    line.write([...head, `Content-Length: ${String(length)}`, "", "{"].join("\r\n"));
    return line;
  };
  const begun: Socket[] = [];
  for (const length of [1_400_000, 60_000]) {
    const some = Array.from({ length: 60 }, () => begin(length));
    // Waits until any of the 60 lines is answered. As no body is complete, an answer shows that
    // the backend has stopped waiting for that one. The others stay open until the end, so that
    // Ada's neighbour still holds them during the long update.
    await Promise.race(some.map((line) => once(line, "data"))); // one too many
    begun.push(...some);
  }
  const { eventId } = await createEvent(webinar, host);
  const registrationPageConfig = JSON.stringify({ blocks: [], notes: "x".repeat(100_000) });
  const event = { ...webinar, eventId, registrationPageConfig };
  expect(await call("/event/updateWebinarEventById", { event }, host, home)).toMatchObject({ status: 200 });
  for (const line of begun) line.destroy();
});

it("leaves Ada her place in a free webinar for which a stranger has registered her", async () => {
  const { eventId } = await createEvent({ ...webinar, eventNumber: "100" }, host);
  const codeFor = async (token: string, network: string) =>
    ((await register(eventId, "ada@example.com", token, network))["registration"] as { accessCode: string }).accessCode;
  const enter = async (peerId: string, options: { token?: string; accessCode?: string }) => {
    const person = new Person(Number(new URL(url()).port), peerId, options);
    // Listed before joining, so that the socket is disconnected after the test even if joining
    // fails.
    people.push(person);
    await person.join();
    return person;
  };
  const maya = await enter("host0000", { token: host });
  const stranger = await enter("eve00000", { accessCode: await codeFor("", elsewhere) });
  // Ada registers the same address with her account, after the stranger has entered with a code
  // for it. She must get in before the stranger is kicked out and also afterwards, with the same
  // code and a new peer id. A join that rejects fails the test.
  const own = { accessCode: await codeFor(ada, home) };
  await enter("ada00000", own);
  await maya.ask("kickOutPeer", { peerId: stranger.id });
  await enter("ada00001", own);
});

it("keeps an event's id for its host, so that its link leads nobody into a stranger's room", async () => {
  const event = { eventName: "Tea", eventNumber: "Thursday", startTime: Date.now(), endTime: Date.now() + 3_600_000 };
  const create = (token: string) => call("/event/createEvent", { event }, token);
  const isTaken = async (token: string) =>
    (await call("/event/checkEventNumberExists", { eventNumber: "thursday" }, token))["exist"] as boolean;
  const { eventId } = (await create(ada))["event"] as { eventId: number };
  await call("/event/updateEventById", { event: { ...event, eventId, eventNumber: "Friday" } }, ada);
  // Ada's event is called Friday by now, yet Thursday still counts as taken for Eve and as free
  // for Ada. Asking for "thursday" shows that capitals make no difference.
  expect([await isTaken(eve), await isTaken(ada)]).toEqual([true, false]);
  expect(await create(eve)).toMatchObject({ status: 409 });
  expect(await create(ada)).toMatchObject({ status: 200 });
  await call("/user/deleteAccount", { password }, ada);
  // The id stays closed to others even when the account that had it is gone.
  expect(await create(eve)).toMatchObject({ status: 409 });
});

it("slows guesses at the shorter access codes of earlier versions", async () => {
  const end = async (code: string) => (await call("/webinar/endReminders", { accessCode: code }, "", home)).status;
  const [short, long] = ["ABCDEFGHJ", "ABCDEFGHJKLM"];
  const answers = [];
  for (let time = 0; time < 51; time++) answers.push(await end(short));
  // The first short code is merely unknown, and the 51st is refused for coming too often. The long
  // code is tried last, from the same network, and still gets 404, so the brake on short codes
  // doesn't reach it.
  expect([answers[0], answers.at(-1), await end(long)]).toEqual([404, 429, 404]);
});

it("gives somebody an account whose address a stranger has claimed, and guessed at", async () => {
  const publicUrl = "http://127.0.0.1:4280";
  await restart({ VIMO_SMTP: "smtp://127.0.0.1:9", VIMO_MAIL_FROM: "vimo@example.com", VIMO_PUBLIC_URL: publicUrl });
  const signUpAs = (chosen: string) =>
    call("/user/signup", { fullName: "Mia Berg", email: "mia@example.com", password: chosen }, "", home);
  await signUpAs("a stranger's own");
  for (let time = 0; time < 6; time++)
    await call("/user/login", { email: "mia@example.com", password: "a guess" }, "", home);
  // The address was never confirmed, so a second sign-up with another password must succeed,
  // although the six wrong guesses came from the same network.
  expect(await signUpAs(password)).toMatchObject({ status: 200 });
});

it("has time for everybody while an account with many events is deleted", async () => {
  for (let time = 0; time < 20; time++) await createEvent({}, host);
  const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
  const events = database.prepare("SELECT count(*) AS count FROM events");
  const left = new Set<unknown>();
  const isDeleted = call("/user/deleteAccount", { password }, host).then(() => true);
  // Counts the events once per turn of the event loop until the deletion has answered;
  // setImmediate resolves with undefined, which keeps the loop going. Had all 20 gone in one step,
  // the set would hold about two counts. More than ten different ones show that other work gets
  // its turn in between.
  while (!(await Promise.race([isDeleted, setImmediate()]))) left.add(events.get()?.["count"]);
  database.close();
  expect(left.size).toBeGreaterThan(10);
});
