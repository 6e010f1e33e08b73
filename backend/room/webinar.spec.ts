/*
 * Plays webinars through with simulated people and checks who is told of a lost presenter, who
 * holds a key to go live, and when the event ends. Each test starts its own rooms, mostly through
 * `open`, and leaves them in `rooms`, which is closed after it. People act by requests, and the
 * test then looks at what other pages were told. As those messages pile up, `forget` comes before
 * the step whose messages are to be judged.
 */
import { setTimeout } from "node:timers/promises";
import { afterEach, expect, it } from "vitest";
import { connectMedia, dtlsParameters } from "../../e2e/media/connection.ts";
import { ProducerKind } from "../../protocol/enumerations.ts";
import type { EventRecord } from "../../protocol/event-record.ts";
import type { MediaTransport } from "../media/media-engine.ts";
import { guestToken, hostToken, startRooms } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
afterEach(() => rooms.close());

/**
 * The fields of `event` come last and win, so a test can pass an empty `presenterInviteList` to
 * start with nobody invited.
 */
const open = (event: Partial<EventRecord> = {}) =>
  startRooms({ isWebinarMode: true, presenterInviteList: "guest@vimo.test,", ...event });

it("tells the audience when someone of the stage is lost and when they are back, and nothing of each other", async () => {
  rooms = await open();
  const { host, ana, bo } = await rooms.meet();
  await host.losesConnection();
  expect(await ana.hears("presenterAway")).toEqual({ peerId: host.id, isAway: true });
  ana.forget();
  await host.join();
  expect(await ana.hears("presenterAway")).toEqual({ peerId: host.id, isAway: false });
  ana.forget();
  // Bo sits in the audience, so neither his loss nor his return may add a message to what Ana
  // hears.
  await bo.losesConnection();
  await bo.join();
  // The tablet carries the host's token and is a second page of the same person. Neither page
  // sends media yet, so the one still connected covers all that the other did.
  const tablet = rooms.person("tablet00", { token: hostToken });
  await tablet.join();
  await tablet.losesConnection();
  expect(await ana.heard("presenterAway"), "the host is there").toEqual([]);
  await tablet.join();
  // Now only this page sends a camera. The tablet is connected but has none, so the loss of this
  // page is noticed and told, and so is its return.
  await host.produce("video", ProducerKind.Webcam);
  ana.forget();
  await host.losesConnection();
  await host.join();
  const ofHost = [true, false].map((isAway) => ({ peerId: host.id, isAway }));
  expect(await ana.heard("presenterAway"), "their camera was missed").toEqual(ofHost);
  // The host's page came back without its media and has to produce again. With a camera on both
  // pages, the tablet sends all that the lost page did, and Ana isn't told.
  for (const page of [host, tablet]) await page.produce("video", ProducerKind.Webcam);
  ana.forget();
  await host.losesConnection();
  expect(await ana.heard("presenterAway"), "they have moved to the tablet").toEqual([]);
});

it("tells that a presenter is lost before their slides end, also when their page closed its media first", async () => {
  rooms = await open();
  const { host, ana } = await rooms.meet();
  const { data } = await host.ask("createWebRtcTransport", { direction: "send" });
  const { id: transportId, ...parameters } = data as MediaTransport["parameters"];
  // Started but not awaited yet: the DTLS handshake needs both sides, and the server gets the
  // parameters of this one only with the next request.
  const connecting = connectMedia(parameters);
  await host.ask("connectWebRtcTransport", { transportId, dtlsParameters });
  const media = await connecting;
  const codecs = [{ mimeType: "video/VP8", payloadType: 96, clockRate: 90_000 }];
  const rtpParameters = { codecs, encodings: [{ ssrc: 1 }] };
  const appData = { sourceType: ProducerKind.PresentationVideo };
  await host.ask("produce", { transportId, kind: "video", rtpParameters, appData });
  await ana.hears("producerStatusChanged");

  ana.forget();
  // The media connection says goodbye while the page's socket is still open, and the pause gives
  // the server time to notice. The audience must even so hear of the lost presenter first and of
  // the ended slides second.
  await media.client.close({ notify: true });
  await setTimeout(200);
  await host.losesConnection();
  await ana.hears("producerStatusChanged");
  media.close();
  expect(ana.told.map(({ type }) => type)).toEqual(["presenterAway", "producerStatusChanged"]);
});

it("waits for nobody who came back in another window", async () => {
  rooms = await open();
  const { ana } = await rooms.meet();
  const [before, after] = ["elena000", "elena001"].map((id) => rooms.person(id, { token: guestToken }));
  await before?.join();
  // Without this the old page would reconnect by itself. Closing the engine below drops the
  // transport without a Socket.IO disconnect, so the room sees a lost line and not somebody who
  // leaves.
  before?.socket.io.reconnection(false);
  before?.socket.io.engine.close();
  await ana.hears("presenterAway");
  expect(await after?.join()).toMatchObject({ me: { isWebinarPresenter: true } });
  // The new window has another id but the same token. Its arrival ends the wait for the old page,
  // which is then told as closed.
  expect(await ana.hears("peerClosed")).toEqual({ peerId: before?.id });
});

it("brings who was invited meanwhile onto the stage as they come back, once", async () => {
  rooms = await open({ presenterInviteList: "" });
  const { host, ana } = await rooms.meet();
  const guest = rooms.person("guest000", { token: guestToken });
  expect(await guest.join()).toMatchObject({ me: { isWebinarPresenter: false } });
  // The guest is already in the room as an attendee. The new invitation takes effect as they come
  // back, which is why the connection is lost next.
  rooms.save({ presenterInviteList: "guest@vimo.test" });
  ana.forget();
  await guest.losesConnection();
  const { me, groups } = await guest.join();
  expect(me).toMatchObject({ isWebinarPresenter: true });
  // Exactly these two ids in this order: the guest is added behind the host and isn't listed
  // twice.
  expect(groups?.find(({ isPanelGroup }) => isPanelGroup)?.peers).toEqual([host.id, guest.id]);
  expect(await ana.hears("newPeer")).toMatchObject({ id: guest.id, isWebinarPresenter: true });

  // Being taken off the stage by hand outweighs the invitation, which is still on the list and
  // must not count a second time.
  await host.ask("removePresenter", { peerId: guest.id });
  await guest.losesConnection();
  expect(await guest.join()).toMatchObject({ me: { isWebinarPresenter: false } });
  // The same page id comes without a token and then with it again. This change of identity must
  // not make the old invitation count anew either.
  await rooms.person(guest.id).join(); // signed out
  const signedIn = rooms.person(guest.id, { token: guestToken });
  expect(await signedIn.join()).toMatchObject({ me: { isWebinarPresenter: false } });
});

it("ends at its time, a late one after its full length, and warns the stage alone", async () => {
  // The room opens an hour after `startTime`, so the planned end moves by that hour to about 60.3
  // seconds from now. The warning for five minutes no longer fits, and the one for one minute is
  // due after about 300 ms. Had `endTime` been used, the end would be two hours away and no
  // warning would come in time.
  const hour = 3_600_000;
  const startTime = Date.now() - hour;
  // The end in lists has been moved since.
  rooms = await open({ startTime, endTime: startTime + 2 * hour, plannedEnd: startTime + 60_300 });
  const { host, ana } = await rooms.meet();
  expect(await host.hears("WEBINAR_TIME_WARNING")).toMatchObject({ minutesLeft: 1 });
  expect(await ana.heard("WEBINAR_TIME_WARNING")).toEqual([]);
  const { event } = await ana.join();
  // Pages get the moved end. The planned one, not moved, would lie nearly an hour in the past.
  expect((event?.endTime ?? 0) - Date.now()).toBeGreaterThan(50_000);
});

it.each([
  ["free", {}, true],
  ["paid", { isPaid: true }, false],
])("sends people away at the end of a %s webinar: %s, %s", async (_kind, event, ends) => {
  // The room opens about a second late, which moves the end from 600 ms ago to about 400 ms from
  // now.
  const startTime = Date.now() - 1000;
  rooms = await open({ startTime, endTime: startTime + 400, ...event });
  const host = rooms.person("host0000", { token: hostToken });
  await host.join();
  if (ends)
    expect(await host.hears("meetingEnded")).toMatchObject({ message: expect.stringContaining("time") as string });
  else {
    // Long enough to pass that end, so the silence shows that people who paid may stay.
    await setTimeout(500);
    expect(await host.heard("meetingEnded")).toEqual([]);
  }
});

it("gives a key to go live to the stage alone: each their own, always the same", async () => {
  rooms = await open();
  const { host, ana } = await rooms.meet();
  const presenter = rooms.person("elena000", { token: guestToken });
  await presenter.join();
  const keyOf = async (person: typeof host) => String((await person.ask("getLiveStreamKey")).data);
  // Looks a key up as the streaming side would: the stream's name while the key is valid, null
  // once it isn't.
  const nameOf = async (person: typeof host) => rooms.webinarStreams().nameOfToken(await keyOf(person));
  const name = await nameOf(host);
  expect(name).toMatch(/^live-[\w-]{24}$/);
  expect(await nameOf(presenter)).not.toBe(name);
  expect(await ana.send("getLiveStreamKey")).toMatchObject({ success: false });

  const key = await keyOf(presenter);
  const phone = rooms.person("elena001", { token: guestToken });
  await phone.join();
  // The phone is another page of the same presenter. Taking that one page off the stage must close
  // the key that the first page got.
  await host.ask("removePresenter", { peerId: phone.id });
  expect(rooms.webinarStreams().nameOfToken(key), "who is in the audience again, on all pages").toBeNull();
  await host.ask("makePresenter", { peerId: presenter.id });
  expect(rooms.webinarStreams().nameOfToken(key), "whose page goes on with it").not.toBeNull();
  // Back on the stage the person has the very same key, so a page that still holds it needn't ask
  // again.
  expect(await keyOf(presenter)).toBe(key);
  await host.ask("kickOutPeer", { peerId: presenter.id });
  expect(rooms.webinarStreams().nameOfToken(key), "who was removed").toBeNull();
  await host.ask("makePresenter", { peerId: ana.id });
  const formerKey = await keyOf(ana);
  const hostKey = await keyOf(host);
  await host.ask("removePresenter", { peerId: ana.id });

  // Keys that were closed must stay closed, while the host's works at once, though none of their
  // pages has joined again.
  await rooms.restart();
  for (const lost of [key, formerKey])
    expect(rooms.webinarStreams().nameOfToken(lost), "nor after a restart").toBeNull();
  expect(rooms.webinarStreams().nameOfToken(hostKey), "before their page is back").toBe(name);
  // Another page id with the same token: the name hangs on the account, not on the page.
  const again = rooms.person("host0001", { token: hostToken });
  await again.join();
  expect(await nameOf(again)).toBe(name);
});

it("takes the key of a presenter who comes back to a full stage, also after a restart", async () => {
  rooms = await open();
  const { host, ana, bo } = await rooms.meet();
  const [presenter, cy] = [rooms.person("elena000", { token: guestToken }), rooms.person("cy000000")];
  for (const one of [presenter, cy]) await one.join();
  const key = String((await presenter.ask("getLiveStreamKey")).data);
  presenter.socket.disconnect();
  await host.hears("peerClosed");
  // With the host, these three fill the stage while the presenter is away, so no place is left for
  // them.
  for (const { id: peerId } of [ana, bo, cy]) await host.ask("makePresenter", { peerId });
  // Being away takes no key. It is lost on the return below, when the presenter turns out to be in
  // the audience.
  expect(rooms.webinarStreams().nameOfToken(key), "who is away").not.toBeNull();
  presenter.socket.connect();
  expect(await presenter.join()).toMatchObject({ me: { isWebinarPresenter: false } });
  expect(rooms.webinarStreams().nameOfToken(key)).toBeNull();
  await rooms.restart();
  expect(rooms.webinarStreams().nameOfToken(key)).toBeNull();
});

it("takes stage and key from a presenter whom its host takes off the list, also while they are away, and at its end", async () => {
  rooms = await open();
  const { host } = await rooms.meet();
  const presenter = rooms.person("elena000", { token: guestToken });
  const keyOf = async (person: typeof host) => String((await person.ask("getLiveStreamKey")).data);
  const opens = (key: string) => rooms.webinarStreams().nameOfToken(key) !== null;
  await presenter.join();
  const key = await keyOf(presenter);
  rooms.save({ presenterInviteList: "" });
  expect(await presenter.hears("setPresentertStatus")).toEqual({ status: false });
  expect(opens(key)).toBe(false);

  rooms.save({ presenterInviteList: "guest@vimo.test" });
  await presenter.losesConnection();
  expect(await presenter.join(), "invited anew").toMatchObject({ me: { isWebinarPresenter: true } });
  // Asks again so that there is a key in use when the presenter leaves. It is the same as `key`,
  // which is looked up below.
  await keyOf(presenter);
  host.forget();
  presenter.socket.disconnect();
  await host.hears("peerClosed");
  // The presenter isn't there to be told, yet the key must close now and not only when they
  // return.
  rooms.save({ presenterInviteList: "" });
  expect(opens(key)).toBe(false);
  presenter.socket.connect();
  expect(await presenter.join()).toMatchObject({ me: { isWebinarPresenter: false } });

  const hostKey = await keyOf(host);
  // Checked before the end too, as otherwise a key that never opened would pass the last line.
  expect(opens(hostKey)).toBe(true);
  await host.ask("endMeeting");
  expect(opens(hostKey)).toBe(false);
});

it("puts out who came in by a code that its host has rejected", async () => {
  rooms = await open();
  const { host, ana } = await rooms.meet();
  const attendee = rooms.person("paid0000", { accessCode: "good code" });
  await attendee.join();
  // The list also holds a null. Only the page with the listed code may be put out, and Ana hears
  // of no removal.
  rooms.runningEvents().turnAway("100", ["good code", null]);
  expect(await attendee.hears("removePeer")).toMatchObject({ reason: "REJECTED" });
  expect(await host.hears("peerClosed")).toEqual({ peerId: attendee.id });
  expect(await ana.heard("removePeer")).toEqual([]);
});
