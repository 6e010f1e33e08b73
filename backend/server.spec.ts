/*
 * Runs a whole back end and talks to it through REST calls, raw TCP lines and socket.io. It checks
 * what survives a restart, how sessions end, how wrong or oversized requests are answered, that
 * closing doesn't hang on open lines, and that older data is taken over. Many tests sign up the
 * same person and carry the returned token from call to call. Raw lines are used where the timing
 * of bytes or a half-open connection matters, which fetch can't control.
 */
import { once } from "node:events";
import { writeFileSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { DatabaseSync } from "node:sqlite";
import { setTimeout } from "node:timers/promises";
import { io } from "socket.io-client";
import { expect, it, onTestFinished, vi } from "vitest";
import { startBackend } from "./server.ts";
import { settingsOf } from "./settings.ts";
import { testBackend } from "./testing.ts";

const { call, restart, dataFolder, url } = testBackend();
const ana = { fullName: "Ana Lopez", email: "ana@example.com", password: "a good password" };

it("keeps accounts and sessions over a restart, until signing out", async () => {
  const { token } = await call("/user/signup", ana);
  await restart();
  // The token from before the restart still works, and the one full name comes back split in two.
  expect(await call("/user/getUserDetails", undefined, token)).toMatchObject({
    user: { firstName: "Ana", lastName: "Lopez" },
  });
  await call("/user/logout", {}, token);
  expect(await call("/user/getUserDetails", undefined, token)).toMatchObject({ status: 401, error: "Sign in first" });
});

it("ends a session that nobody has used for 40 days", async () => {
  const { token } = await call("/user/signup", ana);
  // Only Date is replaced. Faked timers would stall the HTTP calls that the test makes meanwhile.
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const statusAfter = async (days: number) => {
    vi.setSystemTime(Date.now() + days * 24 * 60 * 60_000);
    return (await call("/user/getUserDetails", undefined, token)).status;
  };
  // The steps run from left to right and each adds to the clock that the last one moved. The
  // second is 78 days after signing up but passes, because the first counted as use. The third
  // comes 41 days after the last use and fails.
  expect([await statusAfter(39), await statusAfter(39), await statusAfter(41)]).toEqual([200, 200, 401]);
});

it.each([
  ["no JSON", "/user/signup", "{", 400],
  ["a missing field", "/user/signup", { email: ana.email }, 400],
  ["an endless address", "/user/signup", { ...ana, email: `${"a".repeat(300)}@example.com` }, 400],
  ["a short password", "/user/signup", { ...ana, password: "short" }, 400],
  ["a taken address, in capitals", "/user/signup", { ...ana, email: "ANA@example.com" }, 409],
  ["a wrong password", "/user/login", { email: ana.email, password: "wrong" }, 403],
  ["an unknown address", "/user/login", { email: "bo@example.com", password: ana.password }, 403],
])("answers %s with a reason", async (_, path, body, status) => {
  // Signs up first in every case, as a taken address and a wrong password need an account to clash
  // with. An unknown address gets the same 403 as a wrong password.
  await call("/user/signup", ana);
  const answer = await call(path, body);
  expect(answer.status).toBe(status);
  expect(answer.error).toBeTruthy();
});

it("hears out what is too large, so that a slow line gets its answer", async () => {
  const line = connect(Number(new URL(url()).port), "127.0.0.1");
  // Announces 800,000 bytes, which are the eight parts of 100,000 sent below with pauses.
  line.write("POST /user/login HTTP/1.1\r\nHost: localhost\r\nContent-Length: 800000\r\n\r\n");
  for (let part = 0; part < 8; part++) {
    line.write("x".repeat(100_000));
    await setTimeout(100);
  }
  // A second request on the same line. It can only be read as one if the server took in the whole
  // body before it, otherwise the rest of the x's would stand in its way.
  line.end("GET /user/getUserDetails HTTP/1.1\r\nHost: localhost\r\nConnection: close\r\n\r\n");
  // Both answers arrive on one line and in order: 413 for the large body, then 401 for the call
  // without a token. The s flag lets the dot run across line breaks.
  expect(await text(line)).toMatch(/^HTTP\/1\.1 413 .*HTTP\/1\.1 401 /s);
});

it.each([
  ["was refused a socket", "/nothing", 403],
  ["was refused a stream", "/game-streams/app/nothing", 403],
  ["sleeps in a room", "/socket.io/?EIO=4&transport=websocket&roomId=try-vimo&peerId=ana00000", 101],
])("starts anew without a word of who %s", async (_, path, status) => {
  // With allowHalfOpen this end stays open even after the server has ended its own, like a client
  // that is asleep. A restart that waited for such a line would run into the time limit of the
  // test.
  const line = connect({ port: Number(new URL(url()).port), host: "127.0.0.1", allowHalfOpen: true });
  const key = "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==";
  line.write(`GET ${path} HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n${key}\r\n\r\n`);
  // Waiting for the answer makes sure that the upgrade has been dealt with before the restart
  // begins. 101 means that the socket was accepted.
  expect(String(await once(line, "data"))).toContain(`HTTP/1.1 ${String(status)}`);
  await restart();
  line.destroy();
});

it("keeps a second back end out of its data", async () => {
  // Port 0 takes any free port, so the refusal can only come from the shared data folder and not
  // from a port in use.
  const second = startBackend(settingsOf({ VIMO_PORT: "0", VIMO_DATA: dataFolder() }), dataFolder());
  await expect(second).rejects.toThrow("Another Vimo uses");
});

it("signs people in although its first start was cut off", async () => {
  // The empty file stands for a start that ended after creating the secret but before filling it.
  // The second restart then shows that a session made after such a start lasts.
  writeFileSync(join(dataFolder(), "token-secret"), "");
  await restart();
  const { token } = await call("/user/signup", ana);
  await restart();
  expect(await call("/user/getUserDetails", undefined, token)).toMatchObject({ status: 200 });
});

it("takes over what earlier versions kept", async () => {
  // The data is made by the present code and then turned back by hand, so the tables that aren't
  // touched below keep their present form.
  const { token } = await call("/user/signup", ana);
  const event = { eventName: "Tea", eventNumber: "Tea1", startTime: Date.now(), endTime: Date.now() + 60_000 };
  const eventId = String((await call("/event/createEvent", { event }, token))["event"].eventId);
  await restart({}, () => {
    const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
    // Sets the version number to 0, as in a database that nobody has numbered, and drops or
    // renames what newer versions have. The mails and the banner come back in their older tables
    // with one row each, so the checks below can find them again after the restart.
    database.exec(`
      PRAGMA user_version = 0;
      DROP TABLE letters; DROP TABLE mails; DROP TABLE banners; DROP TABLE profilePictures; DROP TABLE countedInvitations;
      ALTER TABLE events DROP COLUMN longTexts;
      ALTER TABLE eventDesigns DROP COLUMN designsSavedBy; ALTER TABLE paymentKeys DROP COLUMN isRefused;
      DROP INDEX rsvpsOfPayer;
      ALTER TABLE registrations RENAME COLUMN payer TO network;
      ALTER TABLE registrations RENAME COLUMN mailedCode TO presenterCode;
      ALTER TABLE rsvps DROP COLUMN payer; ALTER TABLE rsvps DROP COLUMN isLinkSent;
      ALTER TABLE sessions DROP COLUMN usedAt;
      ALTER TABLE tournamentTeams DROP COLUMN payer; ALTER TABLE tournamentTeams DROP COLUMN signUpId;
      ALTER TABLE pollLinkVotes DROP COLUMN isProved;
      ALTER TABLE occurrences DROP COLUMN endTime;
      UPDATE events SET record = json_set(record, '$.eventDescription', 'With cake');
      ALTER TABLE users DROP COLUMN emailVerified; ALTER TABLE users DROP COLUMN mobileVerified;
      CREATE TABLE mails (
        id INTEGER PRIMARY KEY AUTOINCREMENT, recipient TEXT NOT NULL, sentAt INTEGER NOT NULL,
        sender TEXT NOT NULL, subject TEXT NOT NULL, html TEXT NOT NULL
      ) STRICT;
      INSERT INTO mails VALUES (1, 'ana@example.com', 5, 'Bo', 'Tea', '<p>Come</p>');
      CREATE TABLE banners (
        eventId INTEGER PRIMARY KEY REFERENCES events ON DELETE CASCADE,
        name TEXT NOT NULL, type TEXT NOT NULL, bytes BLOB NOT NULL
      ) STRICT;
      INSERT INTO banners VALUES (${eventId}, 'a.gif', 'image/gif', CAST('GIF89a, and more of it' AS BLOB));
    `);
    database.close();
  });
  // The column that tells of a proved address was dropped, and the account counts as proved all
  // the same: people from before it existed aren't asked again.
  expect(await call("/user/getUserDetails", undefined, token)).toMatchObject({ user: { isEmailVerify: true } });
  expect(await call("/outbox/getMails", {}, token)).toMatchObject({ mails: [{ from: "Bo", html: "<p>Come</p>" }] });
  const read = { eventId: Number(eventId) };
  expect(await call("/event/getEventById", read, token)).toMatchObject({ event: { eventDescription: "With cake" } });
  const picture = await fetch(`${url()}/event/getImageByEventId/${eventId}`);
  expect([picture.headers.get("content-type"), await picture.text()]).toEqual(["image/gif", "GIF89a, and more of it"]);
  // Deleting has to work on the tables taken over as well, and takes the event along: its number
  // is unknown afterwards.
  await call("/user/deleteAccount", { password: ana.password }, token);
  expect(await call("/event/roomJoinVerify", { eventnumber: "Tea1" })).toMatchObject({ status: 404 });
});

it("deletes an account with its events, for whoever knows the password", async () => {
  const { token } = await call("/user/signup", ana);
  const startTime = Date.now() + 1000;
  const event = { eventName: "Tea", eventNumber: "Tea1", startTime, endTime: startTime };
  expect(await call("/event/createEvent", { event }, token)).toMatchObject({ success: true });
  // A wrong password must leave the account as it is, which the next call relies on.
  expect(await call("/user/deleteAccount", { password: "guess" }, token)).toMatchObject({ status: 403 });
  expect(await call("/user/deleteAccount", { password: ana.password }, token)).toMatchObject({ success: true });
  expect(await call("/user/getUserDetails", undefined, token)).toMatchObject({ status: 401 });
  expect(await call("/event/roomJoinVerify", { eventnumber: "Tea1" })).toMatchObject({ status: 404 });
});

it("puts out of a meeting who came in by a session that has ended, and nobody else", async () => {
  const { token } = await call("/user/signup", ana);
  // A second session of the same account, as only a session other than the one that changes the
  // password should end.
  const { token: otherToken } = await call("/user/login", ana);
  const { eventNumber: roomId } = await call("/event/generateEventDetail", {}, token);
  const event = { eventName: "Tea", eventNumber: roomId, startTime: Date.now(), endTime: Date.now() + 60_000 };
  await call("/event/createEvent", { event }, token);
  const enter = async (peerId: string, token: string) => {
    const socket = io(url(), { query: { roomId, peerId }, transports: ["websocket"], forceNew: true });
    const me = { peerId, peerDisplayName: "Ana", isNewEvent: true, roomId, password: null, accessCode: null };
    // A peer has to be registered before it joins the room, so each step waits for its
    // acknowledgement.
    await socket.emitWithAck("REGISTER_PEER", { ...me, token, secret: `the secret of ${peerId}` });
    await socket.emitWithAck("joinRoom", { device: { flag: "web" }, rtpCapabilities: null, isViewOnly: false });
    return socket;
  };
  const [mine, other] = [await enter("ana00000", token), await enter("ana11111", otherToken)];
  // Listens before the password changes, as a disconnect that came earlier than the listener would
  // be missed and the test would wait in vain.
  const isOut = new Promise((out) => other.once("disconnect", out));
  const change = { oldPassword: ana.password, newPassword: "AnotherGood1!" };
  expect(await call("/user/changePassword", change, token)).toMatchObject({ success: true });
  await isOut;
  // The session that changed the password stays in the meeting: its socket still gets an answer.
  expect(await mine.emitWithAck("muteAllPeers")).toMatchObject({ success: true });
  for (const socket of [mine, other]) socket.disconnect();
});
