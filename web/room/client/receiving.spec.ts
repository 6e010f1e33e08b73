/*
 * Checks which media of other people are brought in, at which size, and what happens when the room
 * refuses, stays silent or changes something midway. receivingRoom wraps the fixture's socket and
 * puts a transport in place that hands back plain objects, so a typical test sets peers, groups or
 * wishes, lets Receiving look, and compares what flows. Looking only starts the asking; the
 * answers come later, hence the polling. Consumers are named c1, c2 and so on in the order of the
 * answers, and many expectations rest on that order.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { EventKind, ProducerKind } from "../../../protocol/enumerations.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { group, idOf, peer, refusal, roomWith } from "../room-fixture.ts";
import { MediaConnection } from "./media-connection.ts";
import { everyone, PictureWishes } from "./picture-wishes.ts";
import { Receiving } from "./receiving.ts";
import { RoomTopics } from "./room-topics.ts";
import { ShownWidths } from "./shown-widths.ts";

/** A room that sends whatever it is asked for. */
function receivingRoom() {
  const made = roomWith("Ana", "Bo");
  const { room, socket } = made;
  TestBed.inject(MediaConnection).device = { loaded: true } as never;
  room._recvTransport = {
    consume: async (offer: object) => {
      const consumer = { ...offer, track: {}, paused: false, closed: false };
      // The methods change the same object that is returned, so the tests and incoming see paused
      // and closed as they are at that moment.
      return Object.assign(consumer, {
        close: () => (consumer.closed = true),
        pause: () => (consumer.paused = true),
        resume: () => (consumer.paused = false),
      });
    },
  } as never;
  let count = 0;
  // Bound before the method is replaced: the replacement calls the old one, which keeps its this.
  const answer = socket.requestWhole.bind(socket);
  socket.requestWhole = async (name, ...payload) => {
    // The fixture goes first, so the request is noted in asked and a refusal set in answers still
    // rejects. A rejected request uses up no number.
    const reply = await answer(name, ...payload);
    if (name !== "connectConsumer") return reply;
    const { peerId, connectionType } = payload[0] as { peerId: string; connectionType: string };
    const kind = connectionType === ProducerKind.Mic ? "audio" : "video";
    const appData = { peerId, sourceType: connectionType };
    return { data: { id: `c${String(++count)}`, kind, appData, sizes: 3 } } as never;
  };
  const askedFor = (name: string) => socket.asked.filter(([asked]) => asked === name).map(([, payload]) => payload);
  /** What is received after the page was redrawn a few times. */
  const incoming = () => {
    // One redraw, then the consumers that aren't paused, each as name and kind, such as Ana mic.
    // What this redraw asks for appears in a later call.
    TestBed.inject(Receiving).look();
    const flowing = [...room._consumers.values()].filter(({ paused }) => !paused);
    return flowing.map(
      ({ appData: { peerId, sourceType } }) => `${room.peerOf(peerId)?.displayName ?? ""} ${sourceType}`,
    );
  };
  return { ...made, askedFor, incoming };
}
type Made = ReturnType<typeof receivingRoom>;
interface ConsumerLayers {
  consumerId: string;
  spatialLayer: number;
}

/** Ana is in another group and sends everything. I see her tile. */
function apart({ room }: Made) {
  const ana = peer("Ana", { isProducingAudio: true, isProducingVideo: true, isSharingScreen: true });
  room.PS_peers = [ana];
  room.GS_Groups = [group("one", ["me"]), group("two", ["Ana"])];
  room.updateGroupsDetails();
  TestBed.inject(PictureWishes).wish(ana.id, { camera: 1 });
  return ana;
}
/**
 * Only the groups change. Ana keeps her flags and my wish stays, so whatever is new afterwards
 * comes from sharing a group.
 */
const walk = ({ room }: Made) => {
  room.GS_Groups = [group("two", ["me", "Ana"])];
  room.updateGroupsDetails();
};
const everything = ["Ana mic", "Ana webcam", "Ana shareScreen"];

// Each case names a starting state, what flows then, one change, and what flows after it. The
// changes go through state or notifications, never through connectConsumer, so the looking itself
// has to notice them.
it.each<{ what: string; begin: (made: Made) => void; before: string[]; change: (made: Made) => void; after: string[] }>(
  [
    {
      what: "a screen, of whoever comes into my group",
      begin: apart,
      before: ["Ana mic", "Ana webcam"],
      change: walk,
      after: everything,
    },
    {
      what: "what is for the own group, as soon as that is mine",
      // Private to her group: from outside only her voice comes through, although the wish for her
      // camera stands.
      begin: (made) =>
        Object.assign(apart(made), { isProducingPrivateVideo: true, isProducingPrivateShareScreen: true }),
      before: ["Ana mic"],
      change: walk,
      after: everything,
    },
    {
      what: "a camera that isn't for the own group alone any more",
      begin: (made) => Object.assign(apart(made), { isProducingPrivateVideo: true }),
      before: ["Ana mic"],
      change: ({ tell }) => tell("peerPublicPrivateVideoModeChanged", { peerId: idOf("Ana"), mode: false }),
      after: ["Ana mic", "Ana webcam"],
    },
    {
      what: "a camera that a studio's programme doesn't show any more",
      begin: (made) => {
        apart(made);
        made.room.GS_Groups = [group("one", ["me"]), group("two", ["Ana"], { isPanelGroup: true })];
        made.room.updateGroupsDetails();
        made.room.Event_mode = EventKind.Studio;
      },
      before: ["Ana mic"],
      change: ({ room }) => (room.Event_mode = EventKind.Normal),
      after: ["Ana mic", "Ana webcam"],
    },
    {
      what: "a camera that went off and on in one message",
      begin: apart,
      before: ["Ana mic", "Ana webcam"],
      // No redraw falls between the three messages. Ana's flag ends as it began, so only the
      // closed consumer shows that her camera must be asked for again.
      change: ({ room, tell }) => {
        const status = { peerId: idOf("Ana"), sourceType: ProducerKind.Webcam };
        tell("consumerClosed", { consumerId: room.PS_peersVideoConsumers[idOf("Ana")]?.id ?? "" });
        tell("producerStatusChanged", { ...status, status: false });
        tell("producerStatusChanged", { ...status, status: true });
      },
      after: ["Ana mic", "Ana webcam"],
    },
    {
      what: "nobody's voice whom I hear beside me, nor pictures that I have switched off",
      begin: (made) => (apart(made), walk(made)),
      before: everything,
      change: ({ room, tell }) => {
        tell("echoCancellationStateChanged", { peerID: idOf("Ana") });
        room.disablePeerVideoLocally(idOf("Ana"));
      },
      after: [],
    },
    {
      what: "both all the same for a stream that this page sends",
      // goesOut marks the pictures as part of a stream from this page. With it, muting Ana and
      // switching off her pictures take nothing away.
      begin: (made) => {
        apart(made);
        TestBed.inject(PictureWishes).wish(idOf("Ana"), { camera: 2, goesOut: true });
      },
      before: ["Ana mic", "Ana webcam"],
      change: ({ room, tell }) => {
        tell("echoCancellationStateChanged", { peerID: idOf("Ana") });
        room.disablePeerVideoLocally(idOf("Ana"));
      },
      after: ["Ana mic", "Ana webcam"],
    },
  ],
)("brings in $what", async ({ begin, before, change, after }) => {
  const made = receivingRoom();
  begin(made);
  await expect.poll(made.incoming).toEqual(before);
  change(made);
  // Both sides are sorted, since the order in which streams arrive after a change isn't part of
  // the case.
  await expect.poll(() => made.incoming().sort()).toEqual(after.toSorted());
});

it("asks again after a while what the room has refused, and never at each redraw", async () => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockReturnValue();
  const { room, socket, askedFor, incoming } = receivingRoom();
  room.PS_peers = [peer("Ana", { isProducingAudio: true })];
  // Spreads the time over ten redraws and returns how often was asked since the start, not in this
  // stretch alone.
  const times = async (milliseconds: number) => {
    for (let redraw = 0; redraw < 10; redraw++) {
      incoming();
      await vi.advanceTimersByTimeAsync(milliseconds / 10);
    }
    return askedFor("connectConsumer").length;
  };
  socket.answers.connectConsumer = refusal;
  // Asked at once, again between 0.9 and 1.8 seconds, not up to 10.8, and a third time before
  // 12.8: the wait grows after the second refusal.
  expect([await times(900), await times(900), await times(9000), await times(2000)]).toEqual([1, 2, 2, 3]);
  delete socket.answers.connectConsumer;
  await times(10_000);
  expect(incoming()).toEqual(["Ana mic"]);
  vi.useRealTimers();
});

it("asks once for each kind of a person's media, however many tiles want it", async () => {
  const { room, askedFor } = receivingRoom();
  const ana = idOf("Ana");
  // Two calls at the same moment and a third after them lead to one request for the webcam; the
  // mic makes the second.
  await Promise.all([room.connectConsumer(ana, "webcam"), room.connectConsumer(ana, "webcam")]);
  await room.connectConsumer(ana, "webcam");
  await room.connectConsumer(ana, "mic");
  expect(askedFor("connectConsumer")).toHaveLength(2);
  expect([room.PS_peersVideoTracks[ana], room.PS_peersAudioTracks[ana]]).toEqual([{}, {}]);
  expect(room.PS_peersVideoLoader[ana]).toBe(false);
});

it("goes on after a refusal, which the tile learns", async () => {
  const { room, socket } = receivingRoom();
  socket.answers.connectConsumer = refusal;
  const refused = Array.from({ length: 6 }, () => room.connectConsumer(idOf("Ana"), "webcam"));
  await expect(refused[0]).rejects.toMatchObject({ error: "Not now" });
  delete socket.answers.connectConsumer;
  // A refusal must leave nothing occupied: the calls for Bo run one after the other and have to
  // succeed after the six for Ana.
  for (let queue = 0; queue < 5; queue++) await room.connectConsumer(idOf("Bo"), "webcam");
  expect(room.PS_peersVideoTracks[idOf("Bo")]).toBeDefined();
  expect(room.PS_peersVideoLoader[idOf("Ana")]).toBe(false);
});

it("asks again for what the whole room watches when the answer is lost", async () => {
  const { socket, tell, askedFor, incoming } = receivingRoom();
  vi.spyOn(console, "warn").mockReturnValue();
  socket.answers.connectConsumer = new RoomError("The event did not answer.", "NO_ANSWER");
  tell("producerStatusChanged", { peerId: idOf("Ana"), sourceType: "studioVideo", status: true });
  incoming();
  await expect.poll(() => askedFor("connectConsumer")).toHaveLength(1);
  delete socket.answers.connectConsumer;
  // Each poll redraws, and nothing else here asks again, so the looking alone makes good the lost
  // answer.
  await expect.poll(incoming).toEqual(["Ana studioVideo"]);
});

it("asks for the size that suits whoever shows a picture widest, and only when that changes", async () => {
  const made = receivingRoom();
  const { room, incoming, askedFor } = made;
  const ana = apart(made);
  walk(made);
  await expect.poll(incoming).toEqual(everything);
  // By the order of the answers the voice is c1, the camera c2 and the screen c3.
  const screen = room.PS_peersSScreenTracks[ana.id] as MediaStreamTrack;
  const widths = TestBed.inject(ShownWidths);
  // Redraws, then reads the latest request alone. It holds just the consumers whose layer changed,
  // which is why one entry is expected each time.
  const asked = () => {
    incoming();
    const layers = askedFor("setConsumersPreferredLayers").at(-1) as { consumersLayerData: ConsumerLayers[] };
    return layers.consumersLayerData.map(({ consumerId, spatialLayer }) => `${consumerId} ${String(spatialLayer)}`);
  };
  widths.show({}, screen, 200);
  expect(asked()).toEqual(["c3 0"]);
  // A second place shows the same screen at 700. The wider one decides, so the layer rises from 0
  // to 1 although the 200 still stands.
  widths.show({}, screen, 700);
  expect(asked()).toEqual(["c3 1"]);
  TestBed.inject(PictureWishes).wish(ana.id, { camera: 3 });
  expect(asked()).toEqual(["c2 2"]);
  const count = askedFor("setConsumersPreferredLayers").length;
  // The array is filled from left to right: asked redraws first, then the requests are counted,
  // and there may be no new one.
  expect([asked().length, askedFor("setConsumersPreferredLayers").length]).toEqual([1, count]);
  room.ME_forceTopLayers = true;
  expect(asked()).toEqual(["c3 2"]);
});

it("asks again for a size that was refused", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  const made = receivingRoom();
  const ana = apart(made);
  await expect.poll(made.incoming).toContain("Ana webcam");
  vi.useFakeTimers();
  made.socket.answers.setConsumersPreferredLayers = refusal;
  TestBed.inject(PictureWishes).wish(ana.id, { camera: 3 });
  const timesAsked = async (milliseconds: number) => {
    await vi.advanceTimersByTimeAsync(milliseconds);
    made.incoming();
    return made.askedFor("setConsumersPreferredLayers").length;
  };
  // Counts all requests up to the refused one. Five seconds later there is still no other, and
  // after eleven there is exactly one more.
  const first = await timesAsked(0);
  expect([await timesAsked(5000), await timesAsked(6000)]).toEqual([first, first + 1]);
  vi.useRealTimers();
});

it("receives small pictures that move half as often, but never for a stream that goes out from here", async () => {
  const made = receivingRoom();
  const ana = apart(made);
  await expect.poll(made.incoming).toContain("Ana webcam");
  const asked = () => (made.incoming(), made.askedFor("setConsumersPreferredLayers").at(-1));
  expect(asked()).toEqual({ consumersLayerData: [{ consumerId: "c2", spatialLayer: 0, temporalLayer: 1 }] });
  // This wish stands beside the first. Both ask for camera 1, so the size stays and only
  // temporalLayer disappears from the request.
  TestBed.inject(PictureWishes).wish(ana.id, { camera: 1, goesOut: true });
  expect(asked()).toEqual({ consumersLayerData: [{ consumerId: "c2", spatialLayer: 0 }] });
});

it("receives no pictures ten seconds after the last look at the page, but for those that go out from it", async () => {
  vi.useFakeTimers();
  const made = receivingRoom();
  const { incoming, tell } = made;
  // hidden is a getter, so it is replaced as one. The replacement fires nothing, and
  // visibilitychange has to be sent by hand.
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  apart(made);
  walk(made);
  tell("producerStatusChanged", { peerId: idOf("Ana"), sourceType: "watchPartyVideo", status: true });
  const after = async (milliseconds: number) => {
    for (let redraw = 0; redraw < 4; redraw++) {
      incoming();
      await vi.advanceTimersByTimeAsync(milliseconds / 4);
    }
    return incoming();
  };
  document.dispatchEvent(new Event("visibilitychange"));
  expect(await after(9000)).toEqual([...everything, "Ana watchPartyVideo"]);
  expect(await after(2000)).toEqual(["Ana mic"]);
  // The wish names everyone but no camera, so the screen and the film return while Ana's camera
  // stays away. Calling what wish returned takes it back.
  const endShown = TestBed.inject(PictureWishes).wish(everyone, { goesOut: true });
  expect(await after(100)).toEqual(["Ana mic", "Ana shareScreen", "Ana watchPartyVideo"]);
  endShown();
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event("visibilitychange"));
  expect(await after(100)).toEqual([...everything, "Ana watchPartyVideo"]);
  hidden.mockRestore();
  vi.useRealTimers();
});

it("keeps what is shown to the whole room by its kind, also when the next one begins before the last has ended", async () => {
  const { room, tell } = receivingRoom();
  await room.connectConsumer(idOf("Ana"), "presentationVideo");
  await room.connectConsumer(idOf("Bo"), "presentationVideo");
  await room.connectConsumer(idOf("Bo"), "studioVideo");
  const shown = room.sharedTracks.presentationVideo;
  // c1 is Ana's, and Bo's c2 has taken its place by now. Closing the older one may not clear the
  // newer.
  tell("consumerClosed", { consumerId: "c1" });
  expect(shown).toBeDefined();
  expect([room.sharedTracks.presentationVideo, room.ME_presentationVideoTrack]).toEqual([shown, shown]);
  tell("consumerClosed", { consumerId: "c2" });
  expect([Object.keys(room.sharedTracks), room.ME_presentationVideoTrack]).toEqual([["studioVideo"], null]);
});

it("receives what is shown to the whole room, but for a programme in whose place I watch something of my own", async () => {
  const { room, tell, incoming } = receivingRoom();
  // The programme is known from the snapshot alone, while the film's sound is announced by a
  // message. Both ways must lead to receiving.
  TestBed.inject(RoomTopics).applySnapshot({ peers: [peer("Ana")], sharedSenders: { studioVideo: idOf("Ana") } });
  tell("producerStatusChanged", { peerId: idOf("Ana"), sourceType: "watchPartyAudio", status: true });
  await expect.poll(incoming).toEqual(["Ana studioVideo", "Ana watchPartyAudio"]);
  room._pauseCricketLiveStudioConsumer();
  await expect.poll(incoming).toEqual(["Ana watchPartyAudio"]);
  room._resumeCricketLiveStudioConsumer();
  await expect.poll(incoming).toEqual(["Ana studioVideo", "Ana watchPartyAudio"]);
});

it("asks for the film alone where I only watch", async () => {
  const made = receivingRoom();
  apart(made);
  made.room.isViewOnlyMode = true;
  made.tell("producerStatusChanged", { peerId: idOf("Ana"), sourceType: ProducerKind.WatchPartyVideo, status: true });
  await expect.poll(made.incoming).toEqual(["Ana watchPartyVideo"]);
});

it("keeps who sits beside me silent, also after either of us was away", async () => {
  const { room, incoming, tell } = receivingRoom();
  const ana = idOf("Ana");
  const speaks = { isProducingAudio: true };
  TestBed.inject(RoomTopics).applySnapshot({ peers: [peer("Ana", speaks), peer("Bo", speaks)], neighbours: [ana] });
  await expect.poll(incoming).toEqual(["Bo mic"]);
  // Ana leaves the count but isn't forgotten: when she comes back, she is silent again without
  // another message.
  tell("peerClosed", { peerId: ana });
  expect(room.numberOfPeersInEchoCancellationList).toBe(0);
  tell("newPeer", peer("Ana", speaks));
  expect(room.numberOfPeersInEchoCancellationList).toBe(1);
  expect(incoming()).toEqual(["Bo mic"]);
  // The message carries no state and turns the present one round: here it ends the silence, in the
  // table above it begins it.
  tell("echoCancellationStateChanged", { peerID: ana });
  await expect.poll(incoming).toEqual(["Bo mic", "Ana mic"]);
});

it("shows who was silent when their voice was offered as they are by now", async () => {
  const { room, tell } = receivingRoom();
  const connected = room.connectConsumer(idOf("Ana"), "mic");
  // c1 is paused before the connecting has finished, so the message must not be lost although
  // nothing has been handed to the caller yet.
  tell("consumerPaused", { consumerId: "c1" });
  await connected;
  expect(room.PS_peersAudioStatus[idOf("Ana")]).toBe(false);
});

it("receives a camera that was turned off and on again while it began to be received", async () => {
  const { room, tell } = receivingRoom();
  const connected = room.connectConsumer(idOf("Ana"), "webcam");
  // The consumer is closed while it is still being connected. The same call must then ask once
  // more, which the id c2 shows.
  tell("consumerClosed", { consumerId: "c1" });
  await connected;
  expect(room.PS_peersVideoConsumers[idOf("Ana")]?.id).toBe("c2");
});

it("receives as one stream what moves in step, and keeps the voice of who is muted", async () => {
  const { room, incoming } = receivingRoom();
  const ana = idOf("Ana");
  room.PS_peers = [peer("Ana", { isProducingAudio: true })];
  for (const kind of ["mic", "webcam", "shareScreen", "watchPartyVideo", "watchPartyAudio"] as const)
    await room.connectConsumer(ana, kind);
  const streams = [...room._consumers.values()].map((consumer) => (consumer as never as { streamId: string }).streamId);
  // What shares a stream id is played in step: voice with camera, film with its sound. The screen
  // stands alone.
  expect(streams).toEqual([ana, ana, `${ana}-shareScreen`, `${ana}-watchParty`, `${ana}-watchParty`]);
  room.PS_peers = [peer("Ana")];
  incoming();
  // By her flags Ana sends nothing now. One redraw removes the camera and leaves the voice in
  // place.
  expect([room.PS_peersAudioTracks[ana], room.PS_peersVideoTracks[ana]]).toEqual([{}, undefined]);
});
