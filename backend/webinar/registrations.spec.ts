/*
 * Drives the back end's calls for registering, entering, selling tickets and deleting a webinar,
 * and checks who holds a seat, which code opens what, and whose money is still in play. The setup
 * before each test gives a host one event with three seats, a passcode and a form, and the helpers
 * follow whatever id the shared variable holds. For paid tickets, a small HTTP server plays the
 * payment provider. Many tests hold back one of its answers with a promise and wait until the back
 * end has asked, which fixes the order in which competing requests meet.
 */
import type { IncomingHttpHeaders } from "node:http";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { beforeEach, expect, it } from "vitest";
import { standIn } from "../../e2e/stand-in.ts";
import { Person } from "../room/room-fixture.ts";
import { testBackend } from "../testing.ts";

const { call, createEvent, dataFolder, signUp, restart, url } = testBackend();
const hour = 60 * 60 * 1000;
const start = Date.now() + hour;
/**
 * Answers are keyed by the label of their question, which is why `register` sends "Full Name".
 */
const page = {
  blocks: [
    {
      id: "form",
      type: "form",
      data: {
        fields: [
          { type: "text", label: "Full Name", required: true },
          { type: "email", label: "Email Address", required: true },
          { type: "select", label: "Role", options: ["Designer", "Engineer"] },
        ],
      },
    },
  ],
};
/**
 * Despite `isPaid`, a webinar without a `ticketPrice` is free, and registering gives the code at
 * once. Three seats are few enough for tests to fill.
 */
const webinar = {
  eventName: "Design systems",
  eventNumber: "PW123456",
  eventPass: "milk",
  enablePassword: true,
  startTime: start,
  endTime: start + hour,
  isWebinarMode: true,
  isPaid: true,
  enableRegistrationForm: true,
  ticketQuantity: 3,
};

let ana = "";
let eventId = 0;
beforeEach(async () => {
  ana = await signUp("ana@example.com");
  eventId = (await call("/event/createEvent", { event: webinar }, ana))["event"].eventId as number;
  await change({ registrationPageConfig: JSON.stringify(page) });
});

/**
 * Repeats the fields of `webinar` in each call, so `ticketQuantity` falls back to 3 and the number
 * to PW123456 unless they are passed again. The form isn't among them and stays as the setup
 * stored it.
 */
const change = (fields: object) =>
  call("/event/updateWebinarEventById", { event: { ...webinar, eventId, ...fields } }, ana);
const register = (email: string, answers: object = {}, token = "") =>
  call("/webinar/register", { eventid: eventId, responses: { email, "Full Name": "Nora Lind", ...answers } }, token);
/**
 * Works for an address that is new to the webinar. Whoever types a known one without being signed
 * in gets no code.
 */
const codeOf = async (email: string) => (await register(email))["registration"].accessCode as string;
const people = async () => (await call("/webinar/getAttendees", { eventid: eventId }, ana))["attendees"];
const enter = (accesscode: string) => call("/event/roomJoinVerify", { eventnumber: "PW123456", accesscode });

const openCheckout = { status: "open", payment_status: "unpaid" };
const endedCheckout = { status: "expired", payment_status: "unpaid" };
/** Sells tickets at a provider whose checkouts are "cs_1", "cs_2" and so on. Each opens once `mayOpen` resolves. */
async function sellAt(
  answers: Parameters<typeof standIn>[0],
  mayOpen: (checkout: number) => unknown = () => Promise.resolve(),
) {
  let opened = 0;
  const provider = await standIn({
    "GET /v1/checkout/sessions": () => Response.json({}),
    "POST /v1/checkout/sessions": async () => {
      // The number is taken before the wait, so a checkout that is held back keeps its place and
      // the next one can't get the same id.
      const checkout = ++opened;
      await mayOpen(checkout);
      return { id: `cs_${String(checkout)}`, url: `https://pay.example.com/${String(checkout)}` };
    },
    ...answers,
  });
  // The restart comes first, so that the key is handed to a back end that already talks to this
  // provider. Setting the price comes last, as selling needs a key.
  await restart({ VIMO_PAYMENTS: provider.url });
  await call("/user/paymentKey", { stripeSecretKey: "sk_test_51HxSecret4242" }, ana);
  await change({ ticketPrice: 5 });
  return provider;
}

it("gives a seat and a code that opens the webinar, whatever its passcode is by then", async () => {
  // The address is typed with capitals and is listed in lower case below, so both spellings mean
  // one person.
  const code = await codeOf("Nora@Example.com");
  await change({ eventPass: "honey" });
  expect(await enter(code)).toMatchObject({ status: 200 });
  expect(await enter("ABCDEFGHJ")).toMatchObject({ status: 403 });
  expect(await call("/webinar/verifyAccessCode", { eventId: "PW123456", accessCode: code })).toMatchObject({
    valid: true,
    isPresenter: false,
  });
  expect(await people()).toMatchObject([{ full_name: "Nora Lind", email: "nora@example.com" }]);
  const moved = { startTime: start + hour, endTime: start + 2 * hour };
  await change(moved);
  // Whoever kept the page open may have seen the former time, so the answer to a registration
  // carries the present one.
  expect(await register("late@example.com"), "with a form that was opened before").toMatchObject(moved);
});

it.each([
  ["without an address", { email: "nora" }, "email address"],
  ["without a name", { "Full Name": "" }, "Full Name"],
  ["with a choice that isn't there", { Role: "Boss" }, "Role"],
  ["with an answer to no question", { Salary: "1" }, "form has changed"],
])("refuses answers %s", async (_, answers, told) => {
  // An error may be a plain text or an object with a message. Searching the JSON finds the words
  // in either.
  expect(JSON.stringify(await register("nora@example.com", answers))).toContain(told);
  expect(await people()).toEqual([]);
});

// Each row changes the event so that one reason applies. The closing time of 5 is a few
// milliseconds after 1970. With `start` one hour ahead, the webinar of yesterday began 25 hours
// ago and ended 24 hours ago.
it.each([
  ["off", { enableRegistrationForm: false }, "not available"],
  ["sold out", { ticketAvailability: "sold_out" }, "sold out"],
  ["not open yet", { registrationOpenTime: start }, "Registration opens on"],
  ["over", { registrationCloseTime: 5 }, "Registration closed on"],
  ["for a webinar of yesterday", { startTime: start - 26 * hour, endTime: start - 25 * hour }, "This event has ended"],
  ["for others", { isOnlyInvitedAttendees: true }, "Only invited people"],
])("registers nobody while registration is %s", async (_, fields, told) => {
  await change(fields);
  expect(JSON.stringify(await register("nora@example.com"))).toContain(told);
});

it("takes the answers to the longest form that a webinar may have", async () => {
  const fields = Array.from({ length: 200 }, (_, index) => ({ type: "text", label: `Question ${String(index)}` }));
  const form = { id: "form", type: "form", data: { fields } };
  await change({ registrationPageConfig: JSON.stringify({ blocks: [form] }) });
  const answers = Object.fromEntries(fields.map(({ label }) => [label, "Yes"]));
  // Goes round `register`, which would add "Full Name", a question that this form doesn't have.
  const responses = { email: "nora@example.com", ...answers };
  expect(await call("/webinar/register", { eventid: eventId, responses })).toMatchObject({ status: 200 });
});

// In neither case does a confirmation leave at once. The limit has to count the registrations all
// the same, since reminders or a ticket would follow.
it.each([
  ["confirm nothing", { emailSettings: JSON.stringify({ confirmationEmail: false }) }],
  ["sell tickets", { ticketPrice: 5 }],
])(
  "lets nobody register a stranger again and again, also for hosts who %s: they are written to later",
  async (_, kind) => {
    await call("/user/paymentKey", { stripeSecretKey: "sk_test_51HxSecret4242" }, ana);
    const statuses = [];
    for (let index = 0; index <= 50; index++) {
      // Moves the shared id to a new event of the same host, so that the calls below reach it.
      // Each event needs its number passed to `change` as well, or it would be set back to
      // PW123456.
      ({ eventId } = await createEvent({ ...webinar, eventNumber: `PW${String(index)}` }, ana));
      await change({ eventNumber: `PW${String(index)}`, registrationPageConfig: JSON.stringify(page), ...kind });
      statuses.push((await register("nora@example.com")).status);
    }
    // The loop runs 51 times, from 0 to 50. The first 50 registrations pass and the last one is
    // refused.
    expect([new Set(statuses.slice(0, -1)), statuses.at(-1)]).toEqual([new Set([200]), 429]);
  },
);

it("gives the last seat to one person", async () => {
  // All twenty are sent without waiting for one another, so counting the seats and taking one must
  // not be torn apart by another request.
  const answers = await Promise.all(
    Array.from({ length: 20 }, (_, index) => register(`p${String(index)}@example.com`)),
  );
  expect(answers.filter(({ status }) => status === 200)).toHaveLength(3);
  expect(answers.at(-1)).toMatchObject({ status: 409, error: { code: "SOLD_OUT" } });
  const seen = await call("/event/getEventByEventNumber", { eventnumber: webinar.eventNumber }, ana);
  expect(seen).toMatchObject({ event: { ticketsSold: 3 } });
});

it("tells nobody the code of an address that they only typed", async () => {
  await change({ presenterInviteList: "grace@example.com" });
  const code = await codeOf("nora@example.com");
  // Nora is registered already and Grace is a presenter. Both get the same kind of answer, one
  // that points to their mail and shows no code.
  for (const email of ["nora@example.com", "grace@example.com"]) {
    const answer = await register(email);
    expect(answer).toMatchObject({ status: 200, message: expect.stringContaining("mail") as string });
    expect(answer["registration"].accessCode).toBeUndefined();
  }
  const nora = await signUp("nora@example.com", "Nora Lind");
  const own = (await register("nora@example.com", {}, nora))["registration"].accessCode as string;
  // There are two codes for one seat: the one shown to whoever typed the address, and the one for
  // its owner, who reads the mail or is signed in.
  expect(own).not.toBe(code);
  expect(await call("/event/getInvitationEvents", {}, nora)).toMatchObject({ events: [{ attendeeAccessCode: own }] });
  // Ending the reminders takes the owner's code. The one shown to a stranger is answered as
  // unknown.
  const endReminders = async (accessCode: string) => (await call("/webinar/endReminders", { accessCode })).status;
  expect([await endReminders(code), await endReminders(own)]).toEqual([404, 200]);
});

it("lets those who have a place in by their address alone, when nobody else can register", async () => {
  const nora = await signUp("nora@example.com", "Nora Lind");
  const code = (await register("nora@example.com", {}, nora))["registration"].accessCode as string;
  // Sends no name, though the form requires one. Those who have a seat get in regardless, because
  // their answers are stored already.
  const byAddress = (email: string, isReturning = false) =>
    call("/webinar/register", { eventid: eventId, responses: { email }, isReturning }, nora);
  expect(await byAddress("bo@example.com", true), "and registers nobody who only looks").toMatchObject({ status: 404 });
  await change({ ticketAvailability: "sold_out" });
  // Being sold out stops newcomers, not those who come back for the code of a seat that they have.
  expect((await byAddress("nora@example.com"))["registration"]).toEqual({ accessCode: code });
  expect(await byAddress("bo@example.com")).toMatchObject({ status: 409 });
});

it("opens the stage to presenters by the code that was mailed, and the audience to whoever typed their address", async () => {
  const code = await codeOf("ida@example.com");
  // The host's list shows the code that was mailed, which differs from the one that the
  // registration just answered with.
  const [{ registration_id: registrationId, access_code: mailedCode }] = await people();
  const promoted = await call("/webinar/promoteAttendee", { registrationId, eventId }, ana);
  expect(promoted).toMatchObject({ presenterInviteList: "ida@example.com" });
  expect(await people()).toMatchObject([{ role: "presenter", access_code: mailedCode as string }]);
  const isPresenter = async (accessCode: string) =>
    (await call("/webinar/verifyAccessCode", { eventId: "PW123456", accessCode }))["isPresenter"] as boolean;
  // Promoting someone must not hand the stage to whoever typed the address before, so the code
  // from the form still opens no more than the audience.
  expect([await isPresenter(code), await isPresenter(mailedCode as string)]).toEqual([false, true]);
  await call("/webinar/downgradeAttendee", { registrationId, eventId }, ana);
  expect(await isPresenter(mailedCode as string)).toBe(false);
  // Losing the stage doesn't cost the seat: the same code now opens the audience.
  expect((await enter(mailedCode as string)).status).toBe(200);
});

it("lets a host reject and approve, within the seats", async () => {
  const code = await codeOf("sam@example.com");
  const [{ registration_id: registrationId, access_code: mailedCode }] = await people();
  const bo = await signUp("bo@example.com", "Bo Chen");
  const reject = (token: string) => call("/webinar/reject-attendee", { registrationId, reason: "Full" }, token);
  expect(await reject(bo)).toMatchObject({ status: 404 });
  expect(await reject(ana)).toMatchObject({ status: 200 });
  expect((await enter(code)).status).toBe(403);
  expect((await register("sam@example.com")).error).toContain("Ask its host");
  // Three others take all the seats, so approving Sam needs a fourth one first.
  for (const name of ["a", "b", "c"]) await codeOf(`${name}@example.com`);
  const approve = () => call("/webinar/approveAttendee", { registrationId }, ana);
  expect((await approve()).error).toContain("All seats are taken");
  await change({ ticketQuantity: 4 });
  // Approving brings back the code that was mailed to Sam before, so the earlier mail works again.
  expect((await approve())["attendee"].accessCode).toBe(mailedCode);
});

it("imports a list as far as there are seats, and says who was left out", async () => {
  await codeOf("nora@example.com");
  // One of three seats is Nora's. The first address is hers, the second isn't an address, b@ gets
  // a seat and is then refused as a repeat, c@ gets the last seat and d@ finds none. That makes
  // two successes and four errors, told in the order of the list.
  const attendees = ["Nora@example.com", "none", "b@example.com", "b@example.com", "c@example.com", "d@example.com"];
  const sent = { eventId, attendees: attendees.map((email) => ({ name: 'O"Brien, Ana', email })) };
  const { results } = await call("/webinar/importAttendees", sent, ana);
  expect(results).toMatchObject({ successCount: 2, failedCount: 4 });
  expect(results.errors.map(({ reason }: { reason: string }) => reason)).toEqual([
    "Registered already",
    "This isn't an email address",
    "Registered already",
    "All seats are taken",
  ]);
});

it("sells a ticket once the provider says that it is paid", async () => {
  // The handlers below change this one object, so it is the provider's memory of the checkout, and
  // a test can set it to paid.
  const session = { id: "cs_1", status: "open", payment_status: "unpaid", client_reference_id: "", amount_total: 0 };
  let form = new URLSearchParams();
  const provider = await standIn({
    "GET /v1/checkout/sessions": () => Response.json({}),
    "POST /v1/checkout/sessions": (asked) => {
      form = new URLSearchParams(asked.body);
      Object.assign(session, {
        client_reference_id: form.get("client_reference_id"),
        amount_total: Number(form.get("line_items[0][price_data][unit_amount]")),
      });
      // Amounts are in hundredths, so a price of "0.20" arrives as 20 and is refused, while
      // "25.50" arrives as 2550.
      if (session.amount_total < 50) return Response.json({ error: { code: "amount_too_small" } }, { status: 400 });
      return Response.json({ ...session, url: "https://pay.example.com/1" });
    },
    // People may pay in their own currency.
    "GET /v1/checkout/sessions/cs_1": () =>
      Response.json({ ...session, amount_total: 2390, currency: "eur", payment_intent: "pi_1" }),
    "POST /v1/checkout/sessions/cs_1/expire": () => Response.json({ ...session, status: "expired" }),
  });
  await restart({ VIMO_PAYMENTS: provider.url });
  await change({ ticketPrice: "25.50", ticketQuantity: 1 });
  expect((await register("nora@example.com")).error).toContain("tell the host");
  await call("/user/paymentKey", { stripeSecretKey: "sk_test_51HxSecret4242" }, ana);
  await change({ ticketPrice: "0.20", ticketQuantity: 1 });
  expect((await register("nora@example.com")).error).toContain("refuses the host's price");
  await change({ ticketPrice: "25.50", ticketQuantity: 1 });

  const sold = await register("nora@example.com");
  expect(sold["registration"]).toEqual({ paymentUrl: "https://pay.example.com/1", requiresPayment: true });
  expect(session.amount_total).toBe(2550);
  // The secret is part of the address that the buyer returns to. It is read from the latest order,
  // so its value changes whenever a new checkout is opened.
  const secretNow = () => new URL(form.get("success_url") ?? "").searchParams.get("session_id") ?? "";
  const ofStranger = secretNow(); // a stranger's, who typed her address first
  expect((await register("nora@example.com"))["registration"].paymentUrl).toBe("https://pay.example.com/1");
  // The only seat is held while its checkout is open, so nobody else can buy it meanwhile.
  expect(await register("bo@example.com")).toMatchObject({ error: { code: "SOLD_OUT" } });

  const confirmation = (secret = secretNow()) => call(`/webinar/registration-success/${secret}`);
  expect(await confirmation()).toMatchObject({ status: "pending" });
  // The provider's own id of the checkout is no secret and doesn't lead to the confirmation.
  expect((await call("/webinar/registration-success/cs_1")).status).toBe(404);
  session.payment_status = "paid";
  await expect.poll(() => confirmation()).toMatchObject({ status: "confirmed" });
  const { accessCode } = await confirmation();
  // The secret of the checkout that was replaced stays worthless after the payment, or a stranger
  // who typed the address first would get the code.
  expect(await confirmation(ofStranger)).toMatchObject({ status: 404 });
  expect(await enter(accessCode as string)).toMatchObject({ status: 200 });
  // The list keeps the host's price of 25.50, not the 2390 that the provider reports in the
  // buyer's currency.
  const paid = { status: "paid", price: 25.5, transaction_id: "pi_1" };
  expect(await people()).toMatchObject([paid]);

  const [{ id: registrationId }] = (await people()) as [{ id: number }];
  const attendees = [{ name: "Nora Lind", email: "nora@example.com" }];
  // Whichever way the host lets a rejected buyer back in, the ticket is still paid, with its price
  // and its payment.
  for (const [path, body] of [
    ["/webinar/approveAttendee", { registrationId }],
    ["/webinar/importAttendees", { eventId, attendees }],
  ] as const) {
    await call("/webinar/reject-attendee", { registrationId, reason: "" }, ana);
    expect(await people()).toMatchObject([{ status: "rejected" }]);
    await call(path, body, ana);
    expect(await people()).toMatchObject([paid]);
  }
});

it("hears what is paid at one host while another one's tickets are still asked about", async () => {
  const references: string[] = [];
  const provider = await standIn({
    "GET /v1/checkout/sessions": () => Response.json({}),
    "POST /v1/checkout/sessions": ({ body }) => {
      references.push(new URLSearchParams(body).get("client_reference_id") ?? "");
      return { id: `cs_${String(references.length)}`, url: "https://pay.example.com" };
    },
    "GET /v1/checkout/sessions/cs_1": () => new Promise<never>(() => {}),
    "GET /v1/checkout/sessions/cs_2": () => {
      const paid = { payment_status: "paid", payment_intent: "pi_2", amount_total: 500, currency: "usd" };
      return { ...paid, client_reference_id: references[1] };
    },
  });
  await restart({ VIMO_PAYMENTS: provider.url });
  const bo = await signUp("bo@example.com");
  // The order matters: Ana's ticket becomes cs_1, whose question hangs, and Bo's becomes cs_2,
  // which is paid.
  for (const host of [ana, bo]) {
    await call("/user/paymentKey", { stripeSecretKey: "sk_test_51HxSecret4242" }, host);
    const times = { startTime: start, endTime: start + hour };
    // These events have no form of their own, so the address alone is enough to register.
    ({ eventId } = await createEvent({ isWebinarMode: true, isPaid: true, ticketPrice: 5, ...times }, host));
    await call("/webinar/register", { eventid: eventId, responses: { email: "nora@example.com" } });
  }
  // After a restart the back end has to pick up the open checkouts from its database and ask about
  // them again.
  await restart({ VIMO_PAYMENTS: provider.url });
  await expect
    .poll(async () => (await call("/webinar/getAttendees", { eventid: eventId }, bo))["attendees"], { timeout: 5000 })
    .toMatchObject([{ status: "paid" }]);
});

it("lets a host change the key while many tickets are being paid for: several are asked about at once", async () => {
  const asked: (() => void)[] = [];
  let opened = 0;
  // Holds back each answer until as many requests have come as checkouts were opened, here two.
  // Asking one at a time would never get the first answer, and the change of key would hang.
  const expire = () =>
    new Promise<object>((answer) => {
      asked.push(() => answer({ id: "cs", status: "expired", payment_status: "unpaid" }));
      if (asked.length === opened) for (const go of asked) go();
    });
  const provider = await standIn({
    "GET /v1/checkout/sessions": () => Response.json({}),
    "POST /v1/checkout/sessions": () => ({ id: `cs_${String(++opened)}`, url: "https://pay.example.com" }),
    "GET /v1/checkout/sessions/cs_1": { id: "cs", status: "open", payment_status: "unpaid" },
    "POST /v1/checkout/sessions/cs_1/expire": expire,
    "POST /v1/checkout/sessions/cs_2/expire": expire,
  });
  await restart({ VIMO_PAYMENTS: provider.url });
  const connect = (stripeSecretKey: string) => call("/user/paymentKey", { stripeSecretKey }, ana);
  await connect("sk_test_51HxSecret4242");
  await change({ ticketPrice: 5 });
  for (const email of ["nora@example.com", "bo@example.com"]) await register(email);
  expect(await connect("sk_test_51HxSecret4343")).toMatchObject({ status: 200 });
  // The former key's checkouts are ended before the new key takes over, and their seats are free
  // again.
  expect(await people()).toMatchObject([{ status: "cancelled" }, { status: "cancelled" }]);
});

it("lets nobody pay for what is gone, nor twice for one seat", async () => {
  let last = 0;
  const opening = Promise.withResolvers<void>();
  const provider = await sellAt(
    {
      "GET /v1/checkout/sessions/cs_1": endedCheckout,
      "POST /v1/checkout/sessions/cs_2/expire": endedCheckout,
      "POST /v1/checkout/sessions/cs_3/expire": endedCheckout,
    },
    (checkout) => (last = checkout) === 3 && opening.promise,
  );
  await register("nora@example.com");
  // The first checkout has ended, so a new one is needed. Both requests must share it, or Nora
  // could pay twice for one seat.
  const both = await Promise.all([register("nora@example.com"), register("nora@example.com")]);
  expect(both.map(({ registration }) => registration.paymentUrl as string)).toEqual(
    Array(2).fill("https://pay.example.com/2"),
  );

  const buying = register("bo@example.com");
  // Waits until Bo's checkout has been ordered. Its answer is held back, so the back end doesn't
  // know its id yet when the deletion begins.
  await expect.poll(() => last).toBe(3);
  const deleting = call("/event/deleteEventById", { eventId }, ana);
  await expect.poll(() => provider.asked.at(-1)?.path).toContain("cs_2/expire");
  // While the deletion ends the open checkouts nobody may begin a new one, as that could be paid
  // for after the event is gone.
  expect((await register("ida@example.com")).error).toContain("Try again in a minute");
  opening.resolve();
  await Promise.all([buying, deleting]);
  // The checkout that came to life during the deletion has to be ended too, which can't happen
  // before its id is known.
  expect(provider.asked.at(-1)?.path).toContain("cs_3/expire");
});

it("rejects nobody who can pay yet, also who began anew meanwhile", async () => {
  const first = Promise.withResolvers<object>();
  // Two requests want to end cs_1. The first, from the rejection, waits for `first`, and the
  // second, from Nora's new registration, is answered at once.
  const answers: unknown[] = [first.promise, endedCheckout];
  let isDown = true;
  await sellAt({
    "GET /v1/checkout/sessions/cs_1": openCheckout,
    "GET /v1/checkout/sessions/cs_2": openCheckout,
    "POST /v1/checkout/sessions/cs_1/expire": () => answers.shift() as object,
    "POST /v1/checkout/sessions/cs_2/expire": () => (isDown ? Response.json({}, { status: 503 }) : endedCheckout),
  });
  await register("nora@example.com");
  const [{ id: registrationId }] = await people();
  const reject = () => call("/webinar/reject-attendee", { registrationId, reason: "" }, ana);
  const rejecting = reject();
  // One answer left means that the rejection's request has arrived and is waiting, so Nora can now
  // overtake it.
  await expect.poll(() => answers.length).toBe(1);
  await register("nora@example.com");
  first.resolve(endedCheckout);
  // The rejection ended cs_1, but Nora has cs_2 by now, and the provider fails to end that one.
  // Rejecting her anyway could leave her paying for no seat.
  expect((await rejecting).error).toContain("being paid for");
  expect(await people()).toMatchObject([{ status: "pending" }]);
  isDown = false;
  expect(await reject()).toMatchObject({ status: 200 });
  expect(await people()).toMatchObject([{ status: "rejected" }]);
});

it("shows the checkout of an address's owner to no stranger who asks for one at the same moment", async () => {
  let last = 0;
  const [opening, first] = [Promise.withResolvers<void>(), Promise.withResolvers<object>()];
  // The stranger's request to end cs_1 gets the answer that waits, the owner's gets the one that
  // is ready. The owner thereby comes first, although she asked later.
  const answers: unknown[] = [first.promise, endedCheckout];
  const nora = await signUp("nora@example.com"); // a newcomer until the back end starts again
  await sellAt(
    {
      "GET /v1/checkout/sessions/cs_1": openCheckout,
      "POST /v1/checkout/sessions/cs_1/expire": () => answers.shift() as object,
    },
    (checkout) => (last = checkout) === 2 && opening.promise,
  );
  await register("nora@example.com");
  const stranger = register("nora@example.com");
  await expect.poll(() => answers.length).toBe(1);
  const owner = register("nora@example.com", {}, nora);
  // The owner's checkout is ordered but not yet open, which is the moment when the stranger goes
  // on.
  await expect.poll(() => last).toBe(2);
  first.resolve(endedCheckout);
  // The stranger must not be given the address of cs_2, which belongs to the signed-in owner.
  expect((await stranger).error).toContain("being paid for");
  opening.resolve();
  expect((await owner)["registration"].paymentUrl).toBe("https://pay.example.com/2");
});

it("sells at the price that its host has set while the checkout before was ending", async () => {
  const ending: PromiseWithResolvers<object>[] = [];
  const expire = () => {
    ending.push(Promise.withResolvers<object>());
    return ending.at(-1)?.promise ?? {};
  };
  await sellAt({
    "GET /v1/checkout/sessions/cs_1": openCheckout,
    "GET /v1/checkout/sessions/cs_2": openCheckout,
    "POST /v1/checkout/sessions/cs_1/expire": expire,
    "POST /v1/checkout/sessions/cs_2/expire": expire,
  });
  await register("nora@example.com");
  // Registers again, waits until the back end asks to end the former checkout, changes the price
  // and only then lets the checkout end. The price that was read before the wait is out of date by
  // the time it is needed.
  const again = async (ticketPrice: number) => {
    const asked = ending.length;
    const answer = register("nora@example.com");
    await expect.poll(() => ending.length).toBe(asked + 1);
    await change({ ticketPrice });
    ending.at(-1)?.resolve(endedCheckout);
    return answer;
  };
  expect((await again(7))["registration"].paymentUrl).toBeTruthy();
  expect(await people()).toMatchObject([{ price: 7 }]);
  // The webinar became free halfway, so there is nothing to sell any more. The next attempt starts
  // over and gives the code straight away.
  expect((await again(0)).error).toContain("Try again");
  expect((await register("nora@example.com"))["registration"].accessCode, "now it is free").toBeTruthy();
});

it("has a checkout of its own where no money moves", async () => {
  await call("/user/paymentKey", { stripeSecretKey: "sk_test_51HxSecret4242" }, ana);
  await change({ ticketPrice: 5, eventName: "<b>Tea</b>" });
  const checkout = (await register("nora@example.com"))["registration"].paymentUrl as string;
  // No provider was set at the start, so the checkout page comes from the back end itself.
  expect(checkout.startsWith(url())).toBe(true);
  const shown = await (await fetch(checkout)).text();
  expect(shown).toContain("Test payment: no money moves");
  expect(shown).not.toContain("<b>Tea");
  await change({ ticketPrice: 6 });
  const corrected = (await register("nora@example.com", { "Full Name": "Nora Lindt" }))["registration"];
  // Registering again replaces the name and the price of the same entry and doesn't add a second
  // one.
  expect(await people()).toMatchObject([{ full_name: "Nora Lindt", price: 6 }]);
  // Redirects aren't followed, as the test reads where each of them leads.
  const press = (answer: string, at = corrected.paymentUrl as string) =>
    fetch(`${at}/${answer}`, { method: "POST", redirect: "manual" });
  // Cancelling takes two steps: the checkout leads back to the back end, which frees the seat and
  // then leads to the page for people.
  const cancelled = await fetch((await press("cancel")).headers.get("location") ?? "", { redirect: "manual" });
  expect(cancelled.headers.get("location")).toBe("/payment-cancelled?event=PW123456");
  expect(await people(), "the seat is free").toMatchObject([{ status: "cancelled" }]);

  const anew = (await register("nora@example.com"))["registration"].paymentUrl as string;
  const paidAt = new URL((await press("pay", anew)).headers.get("location") ?? "");
  const secret = paidAt.searchParams.get("session_id") ?? "";
  expect(await call(`/webinar/registration-success/${secret}`)).toMatchObject({
    accessCode: expect.any(String) as string,
  });
  // Someone may still have the way to cancel open after paying elsewhere. Following it must not
  // take the ticket away, and leads to the confirmation.
  const givenUp = await fetch(`${url()}/webinar/cancel-checkout/${secret}`, { redirect: "manual" });
  expect(givenUp.headers.get("location"), "paid in another tab").toBe(`/registration-success?session_id=${secret}`);

  // Bo has an open checkout when the price falls to nothing, and needn't pay: registering again
  // gives the code.
  await register("bo@example.com");
  await change({ ticketPrice: 0 });
  expect((await register("bo@example.com"))["registration"].accessCode, "now it is free").toBeTruthy();
});

it("frees the seats of open checkouts when their host has renewed the key, and sells them again", async () => {
  // The one key that the provider accepts at the moment. Changing it is how the host's stored key
  // becomes invalid without the back end hearing of it.
  let known = "sk_test_old4242";
  const session = { id: "cs_1", status: "open", payment_status: "unpaid", url: "https://pay.example.com/1" };
  const answer = ({ headers }: { headers: IncomingHttpHeaders }, ended = {}) =>
    headers["authorization"] === `Bearer ${known}`
      ? Response.json({ ...session, ...ended })
      : Response.json({}, { status: 401 });
  const provider = await standIn({
    "GET /v1/checkout/sessions": answer,
    "POST /v1/checkout/sessions": answer,
    "GET /v1/checkout/sessions/cs_1": answer,
    "POST /v1/checkout/sessions/cs_1/expire": (asked) => answer(asked, { status: "expired" }),
  });
  await restart({ VIMO_PAYMENTS: provider.url });
  const connect = (stripeSecretKey: string) => call("/user/paymentKey", { stripeSecretKey }, ana);
  await connect(known);
  await change({ ticketPrice: 5, ticketQuantity: 1 });
  await register("nora@example.com");
  known = "sk_test_new4242";
  // The provider refuses the stored key, so nobody can tell whether the checkout was paid. The
  // seat stays taken rather than being sold twice.
  expect((await register("nora@example.com")).error, "it may be paid yet").toContain("being paid");
  // With the new key the old checkout can be ended, which frees the only seat for Bo.
  expect(await connect(known)).toMatchObject({ status: 200 });
  expect(await people()).toMatchObject([{ status: "cancelled" }]);
  expect((await register("bo@example.com"))["registration"].paymentUrl).toBe(session.url);

  known = "sk_test_newer4242";
  expect(await call("/event/deleteEventById", { eventId }, ana)).toMatchObject({ refunds: 1 }); // it may be paid
});

it("gives a paid ticket once the host's account can be asked again, however late, and keeps its seat until then", async () => {
  let known = "sk_test_old4242";
  let order = new URLSearchParams();
  const provider = await standIn({
    "GET /v1/checkout/sessions": () => Response.json({}),
    "POST /v1/checkout/sessions": ({ body }) => {
      order = new URLSearchParams(body);
      return { id: "cs_1", url: "https://pay.example.com" };
    },
    "POST /v1/checkout/sessions/cs_1/expire": () => Response.json({}, { status: 400 }),
    "GET /v1/checkout/sessions/cs_1": ({ headers }) => {
      // This key is valid but belongs to an account that doesn't know the checkout. That is no
      // proof that nobody paid.
      if (headers["authorization"] === "Bearer sk_test_other4242") return Response.json({}, { status: 404 });
      if (headers["authorization"] !== `Bearer ${known}`) return Response.json({}, { status: 401 });
      const paid = { status: "complete", payment_status: "paid", payment_intent: "pi_1", amount_total: 500 };
      return Response.json({ ...paid, currency: "usd", client_reference_id: order.get("client_reference_id") });
    },
  });
  await restart({ VIMO_PAYMENTS: provider.url });
  const connect = (stripeSecretKey: string) => call("/user/paymentKey", { stripeSecretKey }, ana);
  await connect(known);
  await change({ ticketPrice: 5, ticketQuantity: 1 });
  await register("nora@example.com");
  known = "sk_test_new4242";

  const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
  database.exec("UPDATE registrations SET registeredAt = registeredAt - 3600000"); // an hour later
  database.close();
  // The reference ends with the time of registration. The row was moved back by 3,600,000 ms, so
  // the same amount is taken off here, or the provider's answer would no longer match the
  // registration.
  order.set(
    "client_reference_id",
    (order.get("client_reference_id") ?? "").replace(/\d+$/, (at) => `${Number(at) - 3_600_000}`),
  );
  const [{ id: registrationId }] = await people();
  const reject = () => call("/webinar/reject-attendee", { registrationId, reason: "" }, ana);
  const waits = { status: "pending", is_unclear: true };
  // Two attempts, both answered with a promise of mail, and still the host is told about the
  // refused key just once.
  const both = [await register("nora@example.com"), await register("nora@example.com")];
  expect(both.map(({ error }) => error)).toEqual(Array(2).fill(expect.stringContaining("comes by email")));
  expect(await people()).toMatchObject([waits]);
  expect(await call("/user/paymentKey/status", undefined, ana)).toMatchObject({ isRefused: true });
  expect((await call("/outbox/getMails", {}, ana))["mails"], "once").toMatchObject([
    { subject: expect.stringContaining("connect Stripe again") as string },
  ]);
  await fetch(`${url()}/user/paymentKey`, { method: "DELETE", headers: { authorization: ana } });
  await connect("sk_test_other4242");
  // Neither removing the key nor connecting another account settles the matter, so the seat stays
  // held and marked as unclear.
  expect(await people()).toMatchObject([waits]);
  await connect(known);
  expect(await people()).toMatchObject([{ status: "paid", transaction_id: "pi_1", is_unclear: false }]);
  // The money has been taken, so a rejection has to remind the host to give it back.
  expect(await reject()).toMatchObject({ message: expect.stringContaining("Refund it") as string });
});

it("says nothing against a host's new key when an answer about the one before it is late", async () => {
  const refused = () => Response.json({}, { status: 401 });
  const late = Promise.withResolvers<object>();
  // The first question about the checkout is answered late, and the next one with the old key is
  // refused at once. With the new key it has simply ended.
  const answers = [late.promise, refused()];
  const provider = await sellAt({
    "POST /v1/checkout/sessions/cs_1/expire": refused,
    "GET /v1/checkout/sessions/cs_1": ({ headers }) =>
      headers["authorization"] === "Bearer sk_test_new4242" ? endedCheckout : (answers.shift() ?? refused()),
  });
  await register("nora@example.com");
  const again = register("nora@example.com");
  await expect.poll(() => provider.asked.at(-1)?.path).toContain("cs_1");
  await call("/user/paymentKey", { stripeSecretKey: "sk_test_new4242" }, ana);
  // The refusal concerns the old key but arrives when the new one is stored. Counting it against
  // the new key would mark that as refused and send the host a needless mail.
  late.resolve(refused());
  await again;
  expect(await call("/user/paymentKey/status", undefined, ana)).toMatchObject({ isRefused: false });
  expect((await call("/outbox/getMails", {}, ana))["mails"]).toEqual([]);
});

it("begins anew with who registered while the back end stopped, before there was a checkout", async () => {
  await call("/user/paymentKey", { stripeSecretKey: "sk_test_51HxSecret4242" }, ana);
  await change({ ticketPrice: 5 });
  await register("nora@example.com");
  const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
  // Puts the row in the state between taking the seat and hearing from the provider, where a
  // sudden stop would leave it.
  database.exec("UPDATE registrations SET checkoutId = NULL, checkoutUrl = NULL");
  database.close();
  await restart();
  expect(await register("nora@example.com")).toMatchObject({ registration: { requiresPayment: true } });
});

// The last number of each row is both the refunds that the host is told of and the cancellation
// mails that Nora gets. With a guest in the room the webinar took place, and without one it
// didn't.
it.each([
  ["cancels nothing that was held, and speaks of no money", true, 0],
  ["tells who has a ticket that nobody came, and the host of their money", false, 1],
])("ends early, is deleted, and %s", async (_, hasGuest, refunds) => {
  const nora = await signUp("nora@example.com");
  const accessCode = (await register("nora@example.com", {}, nora))["registration"].accessCode as string;
  await change({ eventNumber: "100" });
  const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
  // Sets the ticket to paid without a checkout, and the start to the distant past, so that the
  // webinar counts as begun.
  database.exec("UPDATE registrations SET status = 'paid'; UPDATE events SET startTime = 1");
  database.close();
  const port = Number(new URL(url()).port);
  const [host, guest] = [new Person(port, "host0000", { token: ana }), new Person(port, "guest000", { accessCode })];
  await host.join();
  if (hasGuest) await guest.join();
  await host.ask("endWebinarEvent");
  expect(await call("/event/deleteEventById", { eventId }, ana)).toMatchObject({ refunds });
  const mails = (await call("/outbox/getMails", {}, nora))["mails"] as { subject: string }[];
  expect(mails.filter(({ subject }) => subject.startsWith("Cancelled"))).toHaveLength(refunds);
  for (const { socket } of [host, guest]) socket.disconnect();
});

it("tells those who would have come when their host's account goes, and nobody pays any more", async () => {
  const nora = await signUp("nora@example.com", "Nora Lind");
  await codeOf("nora@example.com");
  await call("/user/paymentKey", { stripeSecretKey: "sk_test_51HxSecret4242" }, ana);
  await change({ ticketPrice: 5 });
  const checkout = (await register("bo@example.com"))["registration"].paymentUrl as string;
  const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
  // Makes Nora the one who paid. Bo's checkout stays open, so the deletion meets both kinds and
  // counts one refund.
  database.exec("UPDATE registrations SET status = 'paid' WHERE email = 'nora@example.com'");
  database.close();
  const deleted = await call("/user/deleteAccount", { password: "a good password" }, ana);
  expect(deleted).toMatchObject({ success: true, refunds: 1 });
  const { mails } = await call("/outbox/getMails", {}, nora);
  expect(mails).toMatchObject([{ subject: "Cancelled: Design systems" }, {}]);
  // The page outlives the account, but must not take money any more.
  expect(await (await fetch(checkout)).text()).toContain("This checkout is over");
});

it("tells of a cancelled webinar once, also when its host deletes it in two windows", async () => {
  const ending = Promise.withResolvers<object>();
  const provider = await standIn({
    "GET /v1/checkout/sessions": () => Response.json({}),
    "POST /v1/checkout/sessions": { id: "cs_1", url: "https://pay.example.com" },
    "POST /v1/checkout/sessions/cs_1/expire": () => ending.promise,
    "GET /v1/checkout/sessions/cs_1": { status: "expired", payment_status: "unpaid" },
  });
  const nora = await signUp("nora@example.com", "Nora Lind");
  await change({ ticketQuantity: 500 });
  await codeOf("nora@example.com");
  const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
  // Copies Nora's row for 300 guests, each with an address and a code of its own, so that telling
  // everybody takes a while and a second deletion has time to interfere.
  database.exec(`
    WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 300)
    INSERT INTO registrations (eventId, email, name, status, accessCode, answers, registeredAt)
    SELECT eventId, 'guest' || n || '@example.com', 'Guest', status, 'CODE' || n, '{}', registeredAt FROM registrations, numbers
  `);
  database.close();
  await restart({ VIMO_PAYMENTS: provider.url });
  await call("/user/paymentKey", { stripeSecretKey: "sk_test_51HxSecret4242" }, ana);
  // The number of seats is passed again, since `change` would otherwise set it to 3, far below the
  // 301 that are taken, and Bo couldn't buy.
  await change({ ticketPrice: 5, ticketQuantity: 500 });
  await register("bo@example.com");
  const remove = () => call("/event/deleteEventById", { eventId }, ana);
  // Bo's open checkout has to end first, and that answer is held back, so both deletions are under
  // way before either can send a mail.
  const both = [remove(), remove()];
  await expect.poll(() => provider.asked.at(-1)?.path).toContain("cs_1/expire");
  ending.resolve({ status: "expired", payment_status: "unpaid" });
  await Promise.all(both);
  const { mails } = await call("/outbox/getMails", {}, nora);
  expect((mails as { subject: string }[]).filter(({ subject }) => subject.startsWith("Cancelled"))).toHaveLength(1);
});
