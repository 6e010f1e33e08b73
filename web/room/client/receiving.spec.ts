import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { idOf, peer, refusal, roomWith } from "../room-fixture.ts";
import { MediaConnection } from "./media-connection.ts";
import { RoomTopics } from "./room-topics.ts";

/** A room whose receiving connection makes a consumer of whatever it is offered. */
function receivingRoom() {
  const made = roomWith("Ana", "Bo");
  const { room, socket } = made;
  TestBed.inject(MediaConnection).device = { loaded: true } as never;
  room._recvTransport = {
    consume: async (offer: object) => {
      const consumer = { ...offer, track: {}, paused: false, closed: false };
      return Object.assign(consumer, {
        close: () => (consumer.closed = true),
        pause: () => (consumer.paused = true),
        resume: () => (consumer.paused = false),
      });
    },
  } as never;
  let count = 0;
  const answer = socket.requestWhole.bind(socket);
  socket.requestWhole = async (name, ...payload) => {
    const reply = await answer(name, ...payload);
    if (name !== "connectConsumer") return reply;
    const { peerId, connectionType } = payload[0] as { peerId: string; connectionType: string };
    const kind = connectionType === ProducerKind.Mic ? "audio" : "video";
    return { data: { id: `c${String(++count)}`, kind, appData: { peerId, sourceType: connectionType } } } as never;
  };
  const askedFor = (name: string) => socket.asked.filter(([asked]) => asked === name).map(([, payload]) => payload);
  return { ...made, askedFor };
}

it("asks once for each kind of a person's media, however many tiles want it", async () => {
  const { room, askedFor } = receivingRoom();
  const ana = idOf("Ana");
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
  for (let queue = 0; queue < 5; queue++) await room.connectConsumer(idOf("Bo"), "webcam");
  expect(room.PS_peersVideoTracks[idOf("Bo")]).toBeDefined();
  expect(room.PS_peersVideoLoader[idOf("Ana")]).toBe(false);
});

it("asks again for what the whole room watches when the answer is lost", async () => {
  const { room, socket, tell, askedFor } = receivingRoom();
  vi.spyOn(console, "warn").mockReturnValue();
  socket.answers.connectConsumer = new RoomError("The event did not answer.", "NO_ANSWER");
  tell("producerStatusChanged", { peerId: idOf("Ana"), sourceType: "studioVideo", status: true });
  await expect.poll(() => askedFor("connectConsumer")).toHaveLength(1);
  delete socket.answers.connectConsumer;
  await expect.poll(() => Object.keys(room.sharedTracks)).toEqual(["studioVideo"]);
});

it("leaves the video of a person paused whom the viewer has switched off, also after their reload", async () => {
  const { room, askedFor, tell } = receivingRoom();
  await room.disablePeerVideoLocally(idOf("Ana"), true);
  tell("peerClosed", { peerId: idOf("Ana") });
  tell("newPeer", peer("Ana"));
  await room.connectConsumer(idOf("Ana"), "webcam");
  expect(askedFor("resumeConsumer")).toEqual([]);
});

it("asks for a size only when it changes, for camera and screen together", async () => {
  const { room, askedFor } = receivingRoom();
  const ana = idOf("Ana");
  await room.connectConsumer(ana, "webcam");
  await room.setLayerOfPeer(ana, 1, 1);
  await room.setLayerOfPeer(ana, 1, 1);
  expect(askedFor("setConsumerPreferredLayers")).toEqual([{ consumerId: "c1", spatialLayer: 1, temporalLayer: 1 }]);
  await Promise.all([room.setLayerOfPeer(ana, 0, 0), room.setLayerOfPeer(ana, 1, 1)]);
  expect(askedFor("setConsumerPreferredLayers").at(-1), "the last wish holds").toMatchObject({ spatialLayer: 1 });

  await room.connectConsumer(ana, "shareScreen");
  room.ME_forceTopLayers = true;
  await room.setLayerOfPeer(ana, 0, 0);
  const top = { spatialLayer: 2, temporalLayer: 2 };
  expect(askedFor("setConsumersPreferredLayers")).toEqual([
    {
      consumersLayerData: [
        { consumerId: "c2", ...top },
        { consumerId: "c1", ...top },
      ],
    },
  ]);
});

it("keeps what is shown to the whole room by its kind, also when the next one begins before the last has ended", async () => {
  const { room, tell } = receivingRoom();
  await room.connectConsumer(idOf("Ana"), "presentationVideo");
  await room.connectConsumer(idOf("Bo"), "presentationVideo");
  await room.connectConsumer(idOf("Bo"), "studioVideo");
  const shown = room.sharedTracks.presentationVideo;
  tell("consumerClosed", { consumerId: "c1" });
  expect(shown).toBeDefined();
  expect([room.sharedTracks.presentationVideo, room.ME_presentationVideoTrack]).toEqual([shown, shown]);
  tell("consumerClosed", { consumerId: "c2" });
  expect([Object.keys(room.sharedTracks), room.ME_presentationVideoTrack]).toEqual([["studioVideo"], null]);
});

it("receives by itself what is shown to the whole room", async () => {
  const { room, tell } = receivingRoom();
  TestBed.inject(RoomTopics).applySnapshot({ sharedSenders: { watchPartyVideo: idOf("Ana") } });
  tell("producerStatusChanged", { peerId: idOf("Ana"), sourceType: "watchPartyAudio", status: true });
  await expect.poll(() => Object.keys(room.sharedTracks)).toEqual(["watchPartyVideo", "watchPartyAudio"]);
});

it.each([
  {
    of: "picture, seen again after a short look away",
    kind: "webcam",
    change: async ({ room }: ReturnType<typeof receivingRoom>, on: boolean) =>
      on ? room.enablePeerVideoLocally(idOf("Ana")) : room.disablePeerVideoLocally(idOf("Ana")),
  },
  {
    of: "voice, after a double click in the echo detection",
    kind: "mic",
    change: async ({ tell }: ReturnType<typeof receivingRoom>) =>
      tell("echoCancellationStateChanged", { peerID: idOf("Ana") }),
  },
] as const)("the last wish holds for somebody's $of", async ({ kind, change }) => {
  const made = receivingRoom();
  const { room, socket } = made;
  await room.connectConsumer(idOf("Ana"), kind);
  await Promise.all([change(made, false), change(made, true)]);
  const requests = () => socket.asked.map(([name]) => name);
  await expect.poll(requests).toEqual(["connectConsumer", "resumeConsumer", "pauseConsumer", "resumeConsumer"]);
  await expect.poll(() => room._consumers.get("c1")?.paused).toBe(false);
  expect(room.PS_peersVideoDisabledLocallyStatus[idOf("Ana")]).not.toBe(true);
});

it("keeps who sits beside me silent, also after either of us was away", async () => {
  const { room, askedFor, tell } = receivingRoom();
  const [ana, bo] = [idOf("Ana"), idOf("Bo")];
  const topics = TestBed.inject(RoomTopics);
  topics.applySnapshot({ peers: [peer("Ana"), peer("Bo")], neighbours: [ana] });
  await Promise.all([room.connectConsumer(ana, "mic"), room.connectConsumer(bo, "mic")]);
  expect(askedFor("resumeConsumer"), "Bo alone").toEqual([{ consumerId: "c2" }]);

  tell("peerClosed", { peerId: ana });
  expect(room.numberOfPeersInEchoCancellationList).toBe(0);
  tell("newPeer", peer("Ana"));
  expect(room.numberOfPeersInEchoCancellationList).toBe(1);
  await room.connectConsumer(ana, "mic");
  expect(room._consumers.get("c3")?.paused).toBe(true);
  expect(room.PS_peersAudioStatus[ana], "she speaks, for all others").toBe(true);

  tell("echoCancellationStateChanged", { peerID: ana });
  await expect.poll(() => room._consumers.get("c3")?.paused).toBe(false);
});

it("shows who was silent when their voice was offered as they are by now", async () => {
  const { room, tell } = receivingRoom();
  const connected = room.connectConsumer(idOf("Ana"), "mic");
  tell("consumerPaused", { consumerId: "c1" });
  await connected;
  expect(room.PS_peersAudioStatus[idOf("Ana")]).toBe(false);
});

it("receives a camera that was turned off and on again while it began to be received", async () => {
  const { room, tell } = receivingRoom();
  const connected = room.connectConsumer(idOf("Ana"), "webcam");
  tell("consumerClosed", { consumerId: "c1" });
  await connected;
  expect(room.PS_peersVideoConsumers[idOf("Ana")]?.id).toBe("c2");
});
