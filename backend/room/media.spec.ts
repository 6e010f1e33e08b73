/*
 * Tries out who may send which sound or picture in a room, who gets it, and when it is paused or
 * ended, by acting as people's pages and comparing the answers and messages they get. Before each
 * test a room is started with a host, Ana and Bo, and Bo gets a transport for receiving. `produce`
 * then sends a stream as one person and `watch` asks for it as another; both return the server's
 * answer, so a refusal can be compared by its error code. Tests that need another kind of event,
 * or an engine they can listen in on, close these rooms and start others in the same shared
 * variables.
 */
import { setImmediate } from "node:timers/promises";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { EventKind, isSound, ProducerKind } from "../../protocol/enumerations.ts";
import type { EventRecord } from "../../protocol/event-record.ts";
import { guestToken, startRooms, type Person } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
let host: Person;
let ana: Person;
let bo: Person;

beforeEach(async () => {
  rooms = await startRooms();
  ({ host, ana, bo } = await rooms.meet());
  // Bo is the usual viewer. A test in which somebody else watches successfully has to make a
  // receiving transport for them first.
  await bo.ask("createWebRtcTransport", { direction: "recv" });
});
// Closes whichever rooms the variable holds by then. A test that starts others must therefore
// close the earlier ones itself, before it overwrites the variable.
afterEach(() => rooms.close());

/**
 * Replaces the rooms of `beforeEach` by ones for another event. The three people are replaced too,
 * so anything taken from the earlier ones, such as a consumer's id, is of no use afterwards.
 */
async function meetAt(event: Partial<EventRecord>, mostPictures?: number) {
  await rooms.close();
  rooms = await startRooms(event, {}, mostPictures);
  ({ host, ana, bo } = await rooms.meet());
  await bo.ask("createWebRtcTransport", { direction: "recv" });
}

/**
 * The payload types 111 and 96 lie in RTP's dynamic range, 96 to 127, so they mean a codec only by
 * the `mimeType` next to them.
 */
const codecs = {
  audio: { mimeType: "audio/opus", payloadType: 111, clockRate: 48000, channels: 2 },
  video: { mimeType: "video/VP8", payloadType: 96, clockRate: 90000 },
};

/**
 * Keeps one sending transport for each person, so that several streams of theirs share it. The map
 * isn't emptied between tests and goes by object, not by id: it relies on new rooms bringing new
 * `Person` objects, as an old one would be sent with the id of a transport whose rooms are closed.
 */
const sendTransports = new Map<Person, string>();
/**
 * Counts on through all tests, so no two streams share a `mid` or an `ssrc`, even on one
 * transport.
 */
let streams = 0;

/**
 * Sends a stream as this person, with a transport made on first use. It doesn't throw when the
 * server refuses the stream, but returns that answer for the test to compare.
 */
async function produce(person: Person, kind: "audio" | "video", sourceType: ProducerKind, isPrivate?: boolean) {
  if (!sendTransports.has(person)) {
    const { id } = (await person.ask("createWebRtcTransport", { direction: "send" })).data as { id: string };
    sendTransports.set(person, id);
  }
  // `mid` is evaluated first and raises the counter, so both fields carry the same number: the
  // first stream has `mid` "1" and `ssrc` 1.
  const rtpParameters = { mid: String(++streams), codecs: [codecs[kind]], encodings: [{ ssrc: streams }] };
  // Without an `isPrivate` argument the field is left out altogether, which keeps "not said" apart
  // from an explicit false.
  const appData = { sourceType, ...(isPrivate !== undefined && { isPrivate }) };
  const answer = await person.send("produce", {
    transportId: sendTransports.get(person),
    kind,
    rtpParameters,
    appData,
  });
  // A refusal may come without data, so the id falls back to an empty string, and callers can
  // destructure it without a check.
  return { ...answer, id: (answer.data as { id: string } | undefined)?.id ?? "" };
}

/**
 * Names the stream by its sender and kind, not by a producer's id. So a test can also ask for
 * something that nobody sends, and expects `NOT_SENDING` then.
 */
const watch = (viewer: Person, sender: Person, connectionType: ProducerKind) =>
  viewer.send("connectConsumer", { peerId: sender.id, connectionType });

it("tells who sends what, and gives it to who asks", async () => {
  expect(await watch(bo, ana, ProducerKind.Webcam)).toMatchObject({ errorCode: "NOT_SENDING" });
  const camera = await produce(ana, "video", ProducerKind.Webcam);
  const started = { peerId: ana.id, sourceType: "webcam", status: true };
  expect(await bo.hears("producerStatusChanged")).toEqual(started);
  expect(await watch(bo, ana, ProducerKind.Webcam)).toMatchObject({
    data: { producerId: camera.id, kind: "video", appData: { peerId: ana.id, sourceType: "webcam" } },
  });
  // Bo knows the id from Ana's answer, but the producer isn't his, and he is told the same as if
  // it didn't exist. That it went on running shows below, where his consumer closes only after Ana
  // has disconnected.
  expect(await bo.send("closeProducer", { producerId: camera.id })).toMatchObject({ errorCode: "PRODUCER_GONE" });

  // Drops the messages so far, so that the status awaited below is the one about the end and not
  // an earlier one.
  bo.forget();
  ana.socket.disconnect();
  await bo.hears("consumerClosed");
  expect(await bo.hears("producerStatusChanged")).toEqual({ ...started, status: false });
});

it("keeps the connection of a page that is back before its earlier one was made", async () => {
  await rooms.close();
  rooms = await startRooms();
  // Holds back Ana's first transport until she has lost her connection, come back and made a
  // second one. When the first is finished at last, it must not take the place of the second.
  const gate = Promise.withResolvers<undefined>();
  const openRoom = rooms.media.openRoom.bind(rooms.media);
  const opening = vi.spyOn(rooms.media, "openRoom").mockImplementationOnce((...options) => {
    const router = openRoom(...options);
    const create = router.createTransport.bind(router);
    router.createTransport = async (direction) => {
      // Put back before the wait, so just the first request stops at the gate. Ana's second one
      // and Bo's would otherwise wait too, and the test would never reach the line that opens it.
      router.createTransport = create;
      await gate.promise;
      return create(direction);
    };
    return router;
  });
  // People may meet only after the spy is set, as it changes the router at the moment when the
  // room is opened.
  ({ host, ana, bo } = await rooms.meet());
  // Not awaited, as it can't be answered yet. The `catch` is attached at once, so that the
  // rejection when the connection breaks is handled and can be recognised below.
  const late = ana.send("createWebRtcTransport", { direction: "send" }).catch(() => "lost");
  // An answered question of Bo's gives Ana's request time to reach the gate before her connection
  // is cut.
  await bo.ask("getServerTime");
  await ana.losesConnection();
  expect(await late).toBe("lost");
  await ana.join();
  const { id: transportId } = (await ana.ask("createWebRtcTransport", { direction: "send" })).data as { id: string };
  gate.resolve(undefined);
  await bo.ask("createWebRtcTransport", { direction: "recv" }); // made after the late one
  // Lets callbacks that are still queued after the late transport run before the outcome is looked
  // at.
  await setImmediate();
  // Asks about the second transport by its id, which works only while the server still has it as
  // Ana's.
  await ana.ask("getTransportStats", { transportId });
  opening.mockRestore();
});

// Ana's page doesn't pause its producer here. Her mark alone has to silence what Bo receives.
it("hears nobody who marks themselves as muted", async () => {
  await produce(ana, "audio", ProducerKind.Mic);
  await watch(bo, ana, ProducerKind.Mic);
  await ana.ask("setMutedByHostMode", { peerId: ana.id, mode: true });
  await bo.hears("consumerPaused");
});

it("keeps a muted microphone and a switched-off camera silent, whatever the page sends", async () => {
  const { id: producerId } = await produce(ana, "audio", ProducerKind.Mic);
  const consumer = (await watch(bo, ana, ProducerKind.Mic)).data as { id: string };
  await bo.ask("resumeConsumer", { consumerId: consumer.id });
  bo.forget();
  await host.ask("mutePeer", { peerId: ana.id });
  expect(await bo.hears("consumerPaused")).toEqual({ consumerId: consumer.id });
  expect(await bo.hears("peerMutedByHostModeChanged")).toMatchObject({ peerID: ana.id, mode: true });
  expect(await ana.send("resumeProducer", { producerId })).toMatchObject({ errorCode: "MUTED_BY_HOST" });
  // A second microphone stream is refused as well as resuming the first, or a page could get round
  // being muted by starting anew.
  expect(await produce(ana, "audio", ProducerKind.Mic)).toMatchObject({ errorCode: "MUTED_BY_HOST" });
  await host.ask("allowToUnmutePeer", { peerId: ana.id });
  // Bo's own pause and the sender's are kept apart. Ana's return is told to him although he has
  // paused the consumer himself, so the message speaks of her side and doesn't undo his wish.
  await bo.ask("pauseConsumer", { consumerId: consumer.id });
  expect(await ana.send("resumeProducer", { producerId })).toMatchObject({ success: true });
  expect(await bo.hears("consumerResumed"), "unmuted, though not for Bo").toEqual({ consumerId: consumer.id });

  await host.ask("disableAllVideo");
  // Both the camera and the screen count as video here, while the host, who gave the order, can
  // still send.
  for (const kind of [ProducerKind.Webcam, ProducerKind.ShareScreen])
    expect(await produce(ana, "video", kind)).toMatchObject({ errorCode: "VIDEO_DISABLED_BY_HOST" });
  expect(await produce(host, "video", ProducerKind.Webcam)).toMatchObject({ success: true });
});

it("gives group-only video to the own group alone", async () => {
  await host.ask("enableBreakoutRoom");
  await produce(ana, "video", ProducerKind.Webcam, true);
  expect(await watch(bo, ana, ProducerKind.Webcam)).toMatchObject({ success: true });
  // `myGid` names no real group, and the move still takes effect: it closes Bo's consumer, as he
  // no longer shares Ana's group. Once her video is public, he can watch it from where he is.
  await bo.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "bosgroup" });
  await bo.hears("consumerClosed");
  expect(await watch(bo, ana, ProducerKind.Webcam)).toMatchObject({ errorCode: "NOT_ALLOWED" });
  await ana.ask("peerPublicPrivateVideoModeChanged", { peerId: ana.id, mode: false });
  expect(await watch(bo, ana, ProducerKind.Webcam)).toMatchObject({ success: true });
});

it("ends group-only video before a conference's groups become one", async () => {
  await meetAt({ isConferenceMode: true });
  await ana.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "anagroup" });
  await produce(ana, "video", ProducerKind.Webcam, true);
  await produce(bo, "video", ProducerKind.Webcam);
  // The change of event brings the groups together, where a private picture would suddenly be seen
  // by people outside its group. So it ends and its sender is told, while Bo's public camera gets
  // no such message.
  await host.ask("switchEventManage", EventKind.Normal);
  expect(await ana.hears("privateSharingEnded")).toEqual({ sourceType: ProducerKind.Webcam });
  expect(await watch(bo, ana, ProducerKind.Webcam)).toMatchObject({ success: false });
  expect(await bo.heard("privateSharingEnded"), "his was for everybody").toEqual([]);
});

// The native engine's statistics don't say whether a stream is paused.
const hasPauses = process.env["VIMO_MEDIA"] !== "native";

// Sound flows when two things hold: the viewer's page wants it and the room's rules allow it. The
// test changes one at a time. Bo's page is told of none of the changes made by the rules, so the
// state is read from the consumer's statistics.
it.runIf(hasPauses)("holds voices back from who may not hear them, untold", async () => {
  await meetAt({ isWatchPartyMode: true });
  await ana.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "anagroup" });
  await produce(ana, "audio", ProducerKind.Mic);
  // Bo gets a consumer although he is in another group than Ana. Voices are held back by pausing,
  // not by refusing, so they can start later without another request.
  const { id: consumerId } = (await watch(bo, ana, ProducerKind.Mic)).data as { id: string };
  const isHeard = async () => {
    const { data } = await bo.ask("getConsumerStats", { consumerId });
    return !(data as { paused: boolean }).paused;
  };
  await bo.ask("resumeConsumer", { consumerId });
  expect(await isHeard()).toBe(false);

  await bo.ask("changeGroup", { myGid: "anything", newGid: "anagroup" });
  expect(await isHeard(), "in the same group").toBe(true);
  await bo.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "bosgroup" });
  expect(await isHeard()).toBe(false);

  await host.ask("setListenAllStatus", { status: true });
  expect(await isHeard(), "everyone hears everyone").toBe(true);
  await bo.ask("pauseConsumer", { consumerId });
  expect(await isHeard(), "the page wants silence").toBe(false);
  await host.ask("setListenAllStatus", { status: false });
  // Resuming while the rules forbid hearing changes nothing at once, but the wish is kept: passing
  // the microphone to Ana is then enough to make her heard.
  await bo.ask("resumeConsumer", { consumerId });
  await host.ask("passMicToPeer", { peerId: ana.id });
  expect(await isHeard(), "with the microphone").toBe(true);
  await host.ask("removeMicFromPeer", { peerId: ana.id });
  expect(await isHeard()).toBe(false);

  await host.ask("makeCoHost", { peerId: ana.id });
  await ana.ask("startBrodcastAudio");
  expect(await isHeard(), "a co-host speaks to all groups").toBe(true);
  await host.ask("removeCoHost", { peerId: ana.id, recValue: false });
  expect(await isHeard()).toBe(false);
  // Looks back over the whole test: after all these switches Bo's page has heard of no pause and
  // no closing.
  expect([...(await bo.heard("consumerPaused")), ...(await bo.heard("consumerClosed"))]).toEqual([]);
});

it.runIf(hasPauses)("lets a party's broadcaster be heard once its host has turned it into a film", async () => {
  await meetAt({ isWatchPartyMode: true, linkType: "cricket-studio", broadcasterEmailId: "guest@vimo.test" });
  const broadcaster = rooms.person("director", { token: guestToken });
  await broadcaster.join();
  await produce(broadcaster, "audio", ProducerKind.Mic);
  const { id: consumerId } = (await watch(bo, broadcaster, ProducerKind.Mic)).data as { id: string };
  await bo.ask("resumeConsumer", { consumerId });
  const statistics = async () => (await bo.ask("getConsumerStats", { consumerId })).data;
  expect(await statistics(), "the programme brings the voice").toMatchObject({ paused: true });
  // Changes the saved event while the room runs. Bo asked to resume before, and that wish takes
  // effect now without a new request.
  rooms.save({ linkType: "HLS" });
  expect(await statistics()).toMatchObject({ paused: false });
});

it("gives nothing to who waits in a locked lobby", async () => {
  await produce(host, "audio", ProducerKind.Mic);
  expect(await watch(bo, host, ProducerKind.Mic)).toMatchObject({ success: true });
  await bo.ask("leaveGroup", { id: "anything" });
  // Waiting in the lobby costs Bo nothing while it is open, as the next test shows for those who
  // watch him. Locking it closes what he already receives and refuses what he asks for anew.
  await host.ask("updateLockLobbyStatus", true);
  await bo.hears("consumerClosed");
  expect(await watch(bo, host, ProducerKind.Mic)).toMatchObject({ errorCode: "NOT_ALLOWED" });
});

it("shows who waits in a locked lobby to hosts alone", async () => {
  for (const one of [host, ana]) await one.ask("createWebRtcTransport", { direction: "recv" });
  await bo.ask("leaveGroup", { id: "anything" });
  await produce(bo, "video", ProducerKind.Webcam);
  await produce(bo, "video", ProducerKind.ShareScreen);
  const kinds = [ProducerKind.Webcam, ProducerKind.ShareScreen];
  // Gives one boolean for each of the two kinds, camera first. Every call asks for new consumers,
  // so two successes also mean two closings later.
  const sees = (one: Person) => Promise.all(kinds.map(async (kind) => (await watch(one, bo, kind)).success));
  expect(await sees(ana)).toEqual([true, true]);
  await host.ask("updateLockLobbyStatus", true);
  expect(await ana.heard("consumerClosed")).toHaveLength(2);
  expect([await sees(ana), await sees(host)]).toEqual([
    [false, false],
    [true, true],
  ]);

  // Without this the last count would be 4: two closings from the locking and two from losing the
  // role.
  ana.forget();
  await host.ask("makeCoHost", { peerId: ana.id });
  expect(await sees(ana)).toEqual([true, true]);
  await host.ask("removeCoHost", { peerId: ana.id, recValue: false });
  expect(await ana.heard("consumerClosed")).toHaveLength(2);
});

it("brings another picture once the engine has a place for it, and each voice at once", async () => {
  // The engine has a place for one picture. Voices don't count, so Ana's microphone is let through
  // below while her camera is refused with `FULL`.
  await meetAt({}, 1);
  for (const sender of [host, ana]) await produce(sender, "video", ProducerKind.Webcam);
  await produce(ana, "audio", ProducerKind.Mic);
  const receive = async (sender: Person, kind: ProducerKind) => {
    const { id: consumerId } = (await watch(bo, sender, kind)).data as { id: string };
    await bo.ask("resumeConsumer", { consumerId });
    // An object and not the bare id, as it serves twice: as the body of `pauseConsumer` and
    // `resumeConsumer`, and as the message expected in `consumerClosed`.
    return { consumerId };
  };
  const teacher = await receive(host, ProducerKind.Webcam);
  expect(await watch(bo, ana, ProducerKind.Webcam)).toMatchObject({ errorCode: "FULL" });
  expect(await watch(bo, ana, ProducerKind.Mic)).toMatchObject({ success: true });
  await bo.ask("pauseConsumer", teacher);

  // Pausing the host's picture has freed the one place, so Ana's camera gets it. Resuming the
  // host's then pushes hers out, and her screen in turn pushes out the host's, which gives the
  // order pupil, teacher.
  const pupil = await receive(ana, ProducerKind.Webcam);
  await bo.ask("resumeConsumer", teacher);
  await produce(ana, "video", ProducerKind.ShareScreen);
  await receive(ana, ProducerKind.ShareScreen);
  expect(await bo.heard("consumerClosed"), "a screen comes first, and then the host").toEqual([pupil, teacher]);
});

it("gives whoever comes onto a stage with their camera on the better picture of a slow line", async () => {
  await rooms.close();
  rooms = await startRooms({ isConferenceMode: true });
  const weights: number[] = [];
  const openRoom = rooms.media.openRoom.bind(rooms.media);
  // Wraps three layers, from room to router to transport, to reach each consumer as it is made.
  // This has to be in place before people meet, as the room is opened then.
  vi.spyOn(rooms.media, "openRoom").mockImplementationOnce((...options) => {
    const router = openRoom(...options);
    const create = router.createTransport.bind(router);
    router.createTransport = async (direction) => {
      const transport = await create(direction);
      const consume = transport.consume.bind(transport);
      // Replaces `setWeight` on the real consumer, so weights are noted here and don't reach the
      // engine. The rest of the consumer works as before.
      transport.consume = async (...what) =>
        Object.assign(await consume(...what), { setWeight: (weight: number) => weights.push(weight) });
      return transport;
    };
    return router;
  });
  ({ host, ana, bo } = await rooms.meet());
  await bo.ask("createWebRtcTransport", { direction: "recv" });
  await produce(ana, "video", ProducerKind.Webcam);
  const { id: consumerId } = (await watch(bo, ana, ProducerKind.Webcam)).data as { id: string };
  await bo.ask("resumeConsumer", { consumerId });
  // Looks at the latest weight alone, as it may be set more than once on the way. It goes from 1
  // to 2 when Ana comes onto the stage, without Bo asking again.
  expect(weights.at(-1)).toBe(1);
  await host.ask("addPeerToGroup", { peerId: ana.id, gId: "thestage", isPanelGroup: true });
  expect(weights.at(-1)).toBe(2);
});

it("shows a studio's audience those on its stage in the programme alone", async () => {
  await rooms.close();
  rooms = await startRooms({ isStudioMode: true, actorEmaillist: "guest@vimo.test" });
  ({ host, ana, bo } = await rooms.meet());
  const actor = rooms.person("actor000", { token: guestToken });
  await actor.join();
  for (const viewer of [actor, bo]) await viewer.ask("createWebRtcTransport", { direction: "recv" });
  for (const sender of [actor, ana]) await produce(sender, "video", ProducerKind.Webcam);
  // Bo is refused the actor's camera, but not Ana's, who isn't on the stage. So it is the sender's
  // place that decides, not a ban on cameras.
  expect(await watch(bo, actor, ProducerKind.Webcam)).toMatchObject({ errorCode: "NOT_ALLOWED" });
  for (const viewer of [actor, bo])
    expect(await watch(viewer, ana, ProducerKind.Webcam)).toMatchObject({ success: true });
});

it("shows who only watches a watch party the film alone, and nobody a meeting unseen", async () => {
  await meetAt({ isWatchPartyMode: true });
  await host.ask("switchEventManage", "normal");
  const spy = rooms.person("spy00000");
  await expect(spy.join({ isViewOnly: true })).rejects.toThrow("The watch party is over");

  await host.ask("switchEventManage", "watchparty");
  // Empties the host's messages, so that the empty list of `newPeer` below speaks of this viewer
  // and of nobody before.
  host.forget();
  const viewer = rooms.person("viewer00");
  await viewer.join({ isViewOnly: true });
  await viewer.ask("createWebRtcTransport", { direction: "recv" });
  expect(await host.heard("newPeer")).toEqual([]);
  await produce(host, "audio", ProducerKind.Mic);
  await produce(host, "video", ProducerKind.WatchPartyVideo);
  expect(await watch(viewer, host, ProducerKind.Mic)).toMatchObject({ errorCode: "NOT_ALLOWED" });
  expect(await watch(viewer, host, ProducerKind.WatchPartyVideo)).toMatchObject({ success: true });
  const message = { id: "message1", text: "psst", type: "text", fileContentType: "nothing" };
  await host.ask("sendEveryOneMessage", { message });
  expect(await viewer.heard("newEveryOneChatMessage")).toEqual([]);
  expect(await viewer.send("joinGroup", { id: "anything" })).toMatchObject({ errorCode: "NOT_ALLOWED" });

  // The end of the party puts out a viewer who is already in, just as it kept a new one from
  // joining above.
  await host.ask("switchEventManage", "normal");
  expect(await viewer.hears("removePeer")).toMatchObject({ reason: "PARTY_OVER" });
});

// The kinds are tried in the order of the enumeration, so the expected lists depend on that order
// too. A refusal counts only with `NOT_ALLOWED`; another error fails the test.
it("lets each send what is theirs to send, whatever their page tries", async () => {
  const everyKind = Object.values(ProducerKind);
  const sentBy = async (person: Person) => {
    const kinds: ProducerKind[] = [];
    for (const kind of everyKind) {
      const answer = await produce(person, isSound(kind) ? "audio" : "video", kind);
      if (answer.success) kinds.push(kind);
      else expect(answer).toMatchObject({ errorCode: "NOT_ALLOWED" });
    }
    return kinds;
  };
  const own = [ProducerKind.Mic, ProducerKind.Webcam, ProducerKind.ShareScreen];
  expect(await sentBy(ana)).toEqual(own);
  await host.ask("switchEventManage", "conference");
  await host.ask("makePresenter", { peerId: ana.id });
  expect(await sentBy(ana)).toEqual([...own, ProducerKind.PresentationAudio, ProducerKind.PresentationVideo]);
  await host.ask("makeCoHost", { peerId: bo.id });
  expect(await sentBy(bo)).toEqual([...own, ProducerKind.WatchPartyVideo, ProducerKind.WatchPartyAudio]);
  await host.ask("makeTriviaHost", { peerId: bo.id, triviahostId: host.id });
  // Bo is still a co-host and can send more than this, so just the last two kinds are compared.
  // That works as the trivia kinds come last in the enumeration.
  expect((await sentBy(bo)).slice(-2)).toEqual([ProducerKind.TriviaAudio, ProducerKind.TriviaVideo]);
});

it("ends what is shown from the stage when a host takes its sender off it, or their video", async () => {
  await host.ask("switchEventManage", "conference");
  // Brings Ana onto the stage and has her present. It is called twice, as leaving the stage ends
  // the stream. The second `forget` drops the start's message, so the next status heard is the one
  // of the end.
  const present = async () => {
    await host.ask("addPeerToGroup", { peerId: ana.id, gId: "thestage", isPanelGroup: true });
    bo.forget();
    await produce(ana, "audio", ProducerKind.PresentationAudio);
    expect(await bo.hears("producerStatusChanged")).toMatchObject({ status: true });
    bo.forget();
  };
  await present();
  await host.ask("addPeerToGroup", { peerId: ana.id, gId: "anagroup" });
  expect(await bo.hears("producerStatusChanged")).toMatchObject({ sourceType: "presentationAudio", status: false });
  await present();
  // The stream is sound alone, but disabling Ana's video ends it as well: what is presented goes
  // as a whole.
  await host.ask("disablePeerVideo", { peerId: ana.id });
  expect(await bo.hears("producerStatusChanged")).toMatchObject({ sourceType: "presentationAudio", status: false });
});

it("takes no picture for a voice", async () => {
  // Both calls start while the array is built, before either is awaited. Neither finds a transport
  // in the map, so two are requested, and the map keeps the one answered last.
  for (const answer of [produce(ana, "video", ProducerKind.Mic), produce(ana, "audio", ProducerKind.Webcam)])
    expect(await answer).toMatchObject({ success: false });
  expect(await watch(bo, ana, ProducerKind.Mic)).toMatchObject({ errorCode: "NOT_SENDING" });
});

it("sends nothing of what it refuses", async () => {
  await host.ask("setPrivateVideoFeatureStatus", { status: false });
  expect(await produce(ana, "video", ProducerKind.Webcam, true)).toMatchObject({ errorCode: "PRIVATE_OFF" });
  // A refused private camera must not go out as a public one instead.
  expect(await watch(bo, ana, ProducerKind.Webcam)).toMatchObject({ errorCode: "NOT_SENDING" });
});

it("shows the room one film at a time, also to who comes late or is let in", async () => {
  await host.ask("makeCoHost", { peerId: ana.id });
  await produce(host, "video", ProducerKind.WatchPartyVideo);
  const told = { peerId: host.id, sourceType: "watchPartyVideo", status: true };
  expect(await bo.hears("producerStatusChanged")).toEqual(told);
  expect(await produce(ana, "video", ProducerKind.WatchPartyVideo)).toMatchObject({
    errorCode: "PRESENTATION_RUNNING",
  });
  expect((await rooms.person("late0000").join()).sharedSenders).toEqual({ watchPartyVideo: host.id });

  await host.ask("updateLockLobbyStatus", true);
  const waiting = rooms.person("waits000");
  expect((await waiting.join()).sharedSenders).toBeUndefined();
  // Done twice with different groups, as the running film has to be told at each admission, not
  // just at the first. `forget` makes the second round wait for a new message.
  for (const gId of ["newgroup", "nextroom"]) {
    await host.ask("addPeerToGroup", { peerId: waiting.id, gId });
    expect((await waiting.isLetIn()).sharedSenders).toEqual({ watchPartyVideo: host.id });
    await waiting.ask("leaveGroup", { id: gId }); // back into the lobby
    waiting.forget();
  }
});

it("ends the film that a co-host shows when the role is taken back: then somebody else can show one", async () => {
  await host.ask("makeCoHost", { peerId: ana.id });
  await produce(ana, "video", ProducerKind.WatchPartyVideo);
  await host.ask("removeCoHost", { peerId: ana.id, recValue: false });
  expect(await watch(bo, ana, ProducerKind.WatchPartyVideo)).toMatchObject({ errorCode: "NOT_SENDING" });
  // Were Ana's film still counted as running, this would be refused with `PRESENTATION_RUNNING`,
  // as in the test before.
  expect(await produce(host, "video", ProducerKind.WatchPartyVideo)).toMatchObject({ success: true });
});
