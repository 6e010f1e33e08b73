/*
 * Tests a webinar's documents through the calls of a running test backend: storing them, merging
 * lists, conflicts between windows, who may see what, limits, and uploaded files. Each test signs
 * up two hosts and creates its own webinars with the helpers below. Ana owns the webinars, while
 * Bo stands for a host without any right to them. Checks read the event again after a call, so
 * they show what was stored and not just what was answered.
 */
import { beforeEach, expect, it } from "vitest";
import { testBackend } from "../testing.ts";

const { call, signUp, restart, url } = testBackend();
const hour = 60 * 60 * 1000;
/**
 * An hour ahead, so that the webinar is yet to come while the tests run.
 */
const start = Date.now() + hour;
/**
 * The same blocks give the same text, so stored documents can be compared letter by letter.
 */
const page = (...blocks: object[]) => JSON.stringify({ backgroundColor: "#123456", blocks });
/**
 * The passcode "milk" and the address of cy are also what a later test searches answers for.
 */
const webinar = {
  eventName: "Design systems",
  eventNumber: "PWDESIGN",
  eventPass: "milk",
  enablePassword: true,
  startTime: start,
  endTime: start + hour,
  isWebinarMode: true,
  isPaid: true,
  bccInviteEmaillist: "cy@example.com",
};
const png = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==",
  "base64",
);

let ana = "";
let bo = "";
// Defaults such as `token = ana` are evaluated at each call, so the helpers use the tokens of the
// current test.
beforeEach(async () => {
  ana = await signUp("ana@example.com");
  bo = await signUp("bo@example.com", "Bo Chen");
});

const create = async (event: object = {}, token = ana) =>
  (await call("/event/createEvent", { event: { ...webinar, ...event } }, token))["event"].eventId as number;
/**
 * Sends all fields of the common webinar again. One with another number must bring it along, or it
 * would be sent PWDESIGN.
 */
const save = (eventId: number, documents: object, token = ana) =>
  call("/event/updateWebinarEventById", { event: { ...webinar, eventId, ...documents } }, token);
const stored = async (eventId: number) => (await call("/event/getEventById", { eventId }, ana))["event"];

/**
 * The file is called photo.png whatever its bytes are, so a film or a text has to be recognized by
 * its content.
 */
function upload(eventId: number, bytes: Uint8Array<ArrayBuffer> = png, token = ana, path = "uploadRegistrationMedia") {
  const form = new FormData();
  form.append("eventId", String(eventId));
  form.append("file", new Blob([bytes]), "photo.png");
  return call(`/event/${path}`, form, token);
}

it("keeps a webinar's documents, and those that a save doesn't bring", async () => {
  const eventId = await create();
  const mails = JSON.stringify({ settings: { followUp: true } });
  expect(await save(eventId, { registrationPageConfig: page(), emailSectionConfig: mails })).toMatchObject({
    status: 200,
  });
  // Brings no emails, which must survive, and adds a key to show that the page is kept as it was
  // sent.
  await save(eventId, { registrationPageConfig: page({ id: "a", type: "text", ofTomorrow: 1 }) });
  // Afterwards the documents can only come from the database, not from memory.
  await restart();
  const event = await stored(eventId);
  expect(event.emailSectionConfig).toBe(mails);
  expect(event.registrationPageConfig).toContain("ofTomorrow");
});

it("keeps the presenters whom two windows have chosen, and without those whom one has removed", async () => {
  const eventId = await create({ presenterInviteList: "bo@example.com,cy@example.com" });
  const change = (presenterInviteList: string) => {
    // The same for each change, as if all these windows had been opened at the same moment.
    const listsBefore = { presenterInviteList: "bo@example.com,cy@example.com", inviteEmaillist: "bo@example.com" };
    return call("/event/updateWebinarEventById", { event: { eventId, presenterInviteList }, listsBefore }, ana);
  };
  await change("bo@example.com,cy@example.com,Di@example.com");
  // This window doesn't know of di, who therefore stays; it leaves out cy, who goes.
  await change("bo@example.com,eva@example.com");
  expect((await stored(eventId)).presenterInviteList).toBe("bo@example.com,di@example.com,eva@example.com");
  // Cy was removed meanwhile and isn't new to this window, so cy doesn't return. Bo, di, eva and
  // fay remain, which makes four presenters where three were accepted.
  expect(await change("bo@example.com,cy@example.com,fay@example.com")).toMatchObject({ status: 400 });
});

it("tells a window before it puts its documents in the place of another's", async () => {
  const eventId = await create();
  const saveIn = (window: string, text: string, former: string | null = null) => {
    const event = { eventId, registrationPageConfig: page({ id: "a", type: "text", text }) };
    return call("/event/updateWebinarEventById", { event, editImg: true, savedBy: { window, former } }, ana);
  };
  // A window may save repeatedly without naming a former one, as the last to save was itself.
  for (const text of ["one", "two"]) expect(await saveIn("first", text)).toMatchObject({ status: 200 });
  const { designsSavedBy } = await stored(eventId);
  // Naming the first window as the one whose documents it has read lets the second replace them.
  expect(await saveIn("second", "three", designsSavedBy as string)).toMatchObject({ status: 200 });
  await upload(eventId, png, ana, "updateEventImage");
  // The first window doesn't know of the second one's save. It also asks to remove the banner
  // uploaded just before, which must not happen when the save is refused.
  const refused = await saveIn("first", "four");
  expect(refused).toMatchObject({ status: 409, error: { code: "CHANGED_ELSEWHERE", savedBy: "second" } });
  const banner = await fetch(`${url()}/event/getImageByEventId/${String(eventId)}`);
  expect(banner.headers.get("Content-Type"), "which it wanted to remove").toBe("image/png");
  expect((await stored(eventId)).registrationPageConfig).toContain("three");
  // Once it names the second window as read, the same save goes through.
  expect(await saveIn("first", "four", "second")).toMatchObject({ status: 200 });
});

it("shows the page to everyone, mails and form to the host alone", async () => {
  const eventId = await create();
  // Both texts contain the same words, so one pattern finds either of them in an answer.
  const secrets = { emailSectionConfig: '{"subject":"For hosts"}', feedbackFormConfig: '{"title":"For hosts"}' };
  await save(eventId, { ...secrets, registrationPageConfig: page() });
  const { data } = await call("/event/getRegistrationPageData", { eventNumber: "PWDESIGN" });
  expect(data).toMatchObject({ eventId, eventName: "Design systems", registrationPageConfig: page() });
  // One body serves all three calls: one goes by the name, others by the time.
  const lists = ["getOnlyMyEvents", "getEventsByName", "getMyEvents"].map((name) =>
    call(`/event/${name}`, { startTime: 0, name: "design" }, ana),
  );
  const entered = call("/event/roomJoinVerify", { eventnumber: "PWDESIGN", eventpass: "milk" });
  for (const answer of [data, ...(await Promise.all([...lists, entered]))]) {
    // Makes sure that the webinar is in the answer, as an empty one would pass the next check too.
    expect(JSON.stringify(answer)).toContain("Design systems");
    expect(JSON.stringify(answer)).not.toMatch(/For hosts|cy@example/);
  }
  expect(JSON.stringify(data)).not.toContain("milk");
  // Another host gets the same status as for a webinar that doesn't exist.
  expect(await save(eventId, { registrationPageConfig: page() }, bo)).toMatchObject({ status: 404 });
  expect(await call("/event/getEventById", { eventId }, bo)).toMatchObject({ status: 404 });
});

it.each([
  ["one that is damaged", { registrationPageConfig: "{" }, "registration page can't be stored: it is damaged"],
  [
    "one without blocks",
    { registrationPageConfig: '{"blocks":5}' },
    "registration page can't be stored: it is damaged",
  ],
  [
    "one of 2 MB",
    { emailSectionConfig: JSON.stringify({ subject: "a".repeat(2_000_000) }) },
    "too much for your emails",
  ],
])("refuses a document: %s", async (_, documents, reason) => {
  const eventId = await create();
  await save(eventId, { registrationPageConfig: page() });
  // Changes the name in the same call, to show below that a refused document keeps the rest from
  // being saved too.
  const answer = await save(eventId, { ...documents, eventName: "Changed" });
  expect(answer.error).toContain(reason);
  expect(await stored(eventId)).toMatchObject({ eventName: "Design systems", registrationPageConfig: page() });
});

it("keeps pictures by what they are, for the host's own webinars", async () => {
  const eventId = await create();
  const { fileUrl } = await upload(eventId);
  // The last part of the address names the file, which a second path serves as well.
  const name = (fileUrl as string).split("/").at(-1) ?? "";
  for (const path of [fileUrl as string, `/webinar/getPaidContentBanner/${name}`])
    expect((await fetch(url() + path)).headers.get("content-type")).toBe("image/png");
  // Begins like an MP4 film. Registration pages take films, mails only pictures.
  const film = new Uint8Array(Buffer.from("0000ftypisom0000"));
  expect(await upload(eventId, film)).toMatchObject({ status: 200 });
  expect(await upload(eventId, film, ana, "uploadEmailMedia")).toMatchObject({
    error: "Use a JPG, PNG, GIF, WebP or BMP picture",
  });
  expect((await upload(eventId, new Uint8Array(Buffer.from("hello")))).error).toContain("Use a picture");
  expect(await upload(eventId, png, bo)).toMatchObject({ status: 404 });
});

it("gives a copy files of its own, which outlive the original", async () => {
  const first = await create();
  const { fileUrl } = await upload(first);
  const copy = await create({ eventNumber: "PWCOPY" });
  // The copy's page still points to the file of the first webinar; saving it has to give the copy
  // its own.
  const withPicture = page({ id: "a", type: "image", data: { src: fileUrl } });
  await save(copy, { eventNumber: "PWCOPY", registrationPageConfig: withPicture });
  await call("/event/deleteEventById", { eventId: first }, ana);
  const { blocks } = JSON.parse((await stored(copy)).registrationPageConfig);
  expect(blocks[0].data.src).not.toBe(fileUrl);
  expect((await fetch(url() + (blocks[0].data.src as string))).status).toBe(200);
  // The original's file went with its webinar, so the copy's picture can't depend on it.
  expect((await fetch(url() + (fileUrl as string))).status).toBe(404);
});
