import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { expect, it, onTestFinished, vi } from "vitest";
import { mailbox } from "../../e2e/mailbox.ts";
import { inParts } from "../brakes/in-parts.ts";
import { openDatabase } from "../database.ts";
import { MailCounts } from "./mail-counts.ts";
import { MailSender } from "./mail-sender.ts";
import { Outbox } from "./outbox.ts";

function newOutbox() {
  const database = new DatabaseSync(":memory:");
  return { database, outbox: new Outbox(database, database, true) };
}
const letter = { from: "Ana Lopez", subject: "Tea", html: "<p>Come</p>" };
const crowd = Array.from({ length: 5000 }, (_, index) => `p${String(index)}@example.com`);

it("lets a code pass all others, and a small invitation most of a large one, which is kept once", () => {
  const { database, outbox } = newOutbox();
  outbox.send(crowd, { ...letter, about: "webinar 1" });
  outbox.send("bo@example.com", { ...letter, subject: "Cake" });
  for (const address of crowd.slice(0, 50))
    outbox.send(address, { ...letter, subject: "Made up", awaitedBy: "10.0.0.2" });
  outbox.send("cy@example.com", { ...letter, subject: "Your code", awaitedBy: "10.0.0.1" });
  expect(database.prepare("SELECT count(*) AS count FROM letters").get()).toEqual({ count: 4 });
  const order: string[] = [];
  for (let mail; order.length < 70 && (mail = outbox.next(new Set())); outbox.remove(mail.id))
    order.push(mail.recipient);
  expect(order.indexOf("cy@example.com")).toBeLessThan(3);
  expect(order).toContain("bo@example.com");
  expect(outbox.waitingAbout("webinar 1")).toBe(5000 - 18);
});

it("tells each recipient their own, with a text, a picture and a calendar entry", async () => {
  const server = await mailbox();
  const { outbox } = newOutbox();
  const picture = `${import.meta.dirname}/../../docs/meeting.png`;
  const own = { url: server.url, from: "vimo@example.org", publicUrl: "https://meet.example.org" };
  const sender = new MailSender(outbox, own, (address) => (address === "/webinar/media/a" ? picture : null));
  onTestFinished(() => sender.close());
  const values = { first_name: "<b>Bo</b>", join_link: "/join/Tea?code=B1" };
  outbox.send(["nobody", { address: "bo@example.com", values }], {
    from: "Ana Lopez",
    subject: "{first_name}, come to {tea}",
    html: '<p>Hi {first_name}</p><img src="/webinar/media/a" alt=""><img src="/webinar/media/gone"><a style="x" href="{join_link}">Join</a>',
    text: "Hi {first_name}, join: {join_link}",
    attachments: [{ name: "tea.ics", type: "text/calendar", content: "URL:{join_link}" }],
  });
  await expect.poll(() => server.mails).toHaveLength(1);
  const text = server.mails[0]?.text.replace(/=\r\n/g, "").replaceAll("=3D", "=") ?? "";
  expect(text).toContain("From: Ana Lopez via Vimo <vimo@example.org>");
  expect(text).toContain("Subject: <b>Bo</b>, come to {tea}");
  expect(text).toContain("Hi <b>Bo</b>, join: https://meet.example.org/join/Tea?code=B1");
  expect(text).toContain("<p>Hi &#60;b&#62;Bo&#60;/b&#62;</p>");
  expect(text).toMatch(
    /src="cid:(\S+)"[^]*src="https:\/\/meet.example.org\/webinar\/media\/gone"[^]*Content-Id: <\1>/i,
  );
  expect(text).toMatch(/Content-Type: text\/calendar; name=tea.ics/);
  expect(text).toContain(Buffer.from("URL:https://meet.example.org/join/Tea?code=B1").toString("base64"));
});

it("sends a mail once that can't be taken off the list, as the disk is full", async () => {
  const server = await mailbox();
  const { outbox } = newOutbox();
  vi.spyOn(outbox, "remove").mockImplementation(() => {
    throw new Error("database or disk is full");
  });
  vi.spyOn(console, "error").mockReturnValue();
  const own = { url: server.url, from: "vimo@example.org", publicUrl: "https://meet.example.org" };
  const sender = new MailSender(outbox, own);
  onTestFinished(() => sender.close());
  outbox.send("bo@example.com", letter);
  await expect.poll(() => server.mails).toHaveLength(1);
  outbox.onWaiting();
  await new Promise((later) => setTimeout(later, 200));
  expect(server.mails).toHaveLength(1);
});

it("brings nobody more than a day's mails of one host, also at several events and under other names of a mailbox", () => {
  const { outbox } = newOutbox();
  const countOf = (addresses: string[], isAwaited = false) =>
    addresses.filter(
      (address, index) =>
        outbox.send(address, {
          ...letter,
          awaitedBy: isAwaited ? "bo" : "",
          ofEvent: { userId: 1, eventId: isAwaited ? index : 1 },
        }).reached,
    ).length;
  expect(countOf(Array<string>(20).fill("bo@example.com"))).toBe(12);
  expect(countOf(Array<string>(100).fill("bo@example.com"), true)).toBe(60 - 12);
  expect(countOf(Array.from({ length: 300 }, (_, index) => `cy+${String(index)}@example.com`))).toBe(200);
  expect(countOf(["c.y@example.com", "c.y@gmail.com"])).toBe(2);
});

it("waits for the disk once for each hundred people to whom a host writes", async () => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const database = openDatabase(folder);
  onTestFinished(() => database.close());
  const outbox = new Outbox(database, database, true);
  database.exec("PRAGMA wal_autocheckpoint = 0");
  /** How many writes there were: each ends with a page of the log that says so. */
  const writes = () => {
    const log = readFileSync(join(folder, "vimo.sqlite-wal"));
    const page = 24 + log.readUInt32BE(8);
    let count = 0;
    for (let start = 32; start < log.length; start += page) count += Number(log.readUInt32BE(start + 4) > 0);
    return count;
  };
  const before = writes();
  for await (const some of inParts(crowd.slice(0, 2000)))
    outbox.send(some, { ...letter, ofEvent: { userId: 1, eventId: 1 } });
  expect(writes() - before).toBe(20);
});

it("lets a host write, however many registrations strangers have made up", () => {
  const counts = new MailCounts(new DatabaseSync(":memory:"));
  const webinar = { userId: 1, eventId: 1 };
  for (let index = 0; index <= 60_000; index++)
    counts.add(webinar, `p${String(index)}@example.com`, { isAnswer: true, isLast: false });
  expect(counts.add(webinar, "ada@example.com", { isAnswer: false, isLast: false })).toBe(true);
});
