/*
 * Starts rooms through the fixture and checks how people's requests are answered: who may do what,
 * who gets in at the door, and what works while waiting in a locked lobby. The first group shares
 * one room, so the roles and mutes that one test leaves behind are there for the next, and the
 * order of its tests matters. The later tests each start a room of their own and close it. Error
 * codes carry much of the checking, since they tell a refusal from a malformed payload or an
 * unknown request.
 */
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { consumers } from "../../protocol/room/consumers.ts";
import { producers } from "../../protocol/room/producers.ts";
import { roomRequests } from "../../protocol/room/room.ts";
import { tournament } from "../../protocol/room/tournament.ts";
import { hosts as mayHost, outsideToo } from "./member.ts";
import { guestToken, hostToken, startRooms, type Person } from "./room-fixture.ts";

type Role = "host" | "coHost" | "triviaHost" | "guest";
type Rooms = Awaited<ReturnType<typeof startRooms>>;

/**
 * The target is a fifth person who joins but plays none of the four roles, so requests aimed at it
 * don't change the rights of those who ask.
 */
const peer = { peerId: "target00" };
const media = { transportId: "any", kind: "video", appData: { sourceType: "webcam" } };
const codec = { mimeType: "video/VP8", payloadType: 96, clockRate: 90000 };
const hosts: Role[] = ["host", "coHost", "triviaHost"];

// Requests that need a right, and who may send them.
const reserved: [request: string, payload: unknown, allowed: Role[]][] = [
  ["getAttendeeList", undefined, hosts],
  ["muteAllPeers", undefined, hosts],
  ["allowToUnmuteAll", undefined, hosts],
  ["disableAllVideo", undefined, hosts],
  ["allowToEnableAllVideo", undefined, hosts],
  ["mutePeer", peer, hosts],
  ["allowToUnmutePeer", peer, hosts],
  ["disablePeerVideo", peer, hosts],
  ["allowToEnablePeerVideo", peer, hosts],
  ["banPeerFromChat", peer, hosts],
  ["unbanPeerFromChat", peer, hosts],
  ["passMicToPeer", peer, hosts],
  ["removeMicFromPeer", peer, hosts],
  ["makeCoHost", peer, hosts],
  ["removeCoHost", { ...peer, recValue: false }, hosts],
  ["removeTriviaHost", peer, ["host"]],
  ["makePresenter", peer, ["host"]],
  ["removePresenter", peer, ["host"]],
  ["setListenAllStatus", { status: true }, hosts],
  ["setHostOnlyListenAllStatus", { status: true }, hosts],
  ["startBrodcastAudio", undefined, hosts],
  ["stopBroadcastAudio", undefined, hosts],
  ["setOnAir", { peerIds: [] }, []],
  ["enableBreakoutRoom", undefined, hosts],
  ["updateLockUnlockGroupFeatureStatus", true, hosts],
  ["setPrivateVideoFeatureStatus", { status: true }, hosts],
  ["setPrivateScreenShareFeatureStatus", { status: true }, hosts],
  ["addPeerToGroup", { ...peer, gId: "group000" }, hosts],
  ["addPeersToGroup", { gId: null, peerIds: [] }, hosts],
  ["setGroupAnonymousStatus", { id: "group000", status: false }, hosts],
  ["updateLockLobbyStatus", false, hosts],
  ["recordHostAccess", { toggleButton: false, value: false }, hosts],
  ["recordAllow", { id: "target00", value: "remove" }, hosts],
  ["enableRecording", undefined, hosts],
  ["lowerAllHands", undefined, hosts],
  ["lowerAllWaveHands", undefined, hosts],
  ["lowerAllUpVotes", undefined, hosts],
  ["lowerAllDownVotes", undefined, hosts],
  ["clearAllReactions", undefined, hosts],
  ["watchPartyPlayingMode", { playingMode: "Play" }, hosts],
  ["watchPartyLinkCurrentTimeDuration", { watchPartyLinkCurrentTimeDuration: 5 }, hosts],
  ["allowLiveHighlightStatus", { status: true }, hosts],
  ["allowScorecardStatus", { status: true }, hosts],
  ["startRTC2HLS", undefined, []],
  ["switchEventManage", "conference", hosts],
];

describe("what each role may ask of the room", () => {
  let rooms: Rooms;
  const people = {} as Record<Role, Person>;

  beforeAll(async () => {
    rooms = await startRooms({ isWatchPartyMode: true }); // it has all switches
    // The loop below joins people in the order set here, host first. Somebody who registers before
    // the host is there gets NOT_LIVE, as the door tests show.
    people.host = rooms.person("host0000", { token: hostToken });
    people.coHost = rooms.person("cohost00");
    people.triviaHost = rooms.person("trivia00");
    people.guest = rooms.person("guest000");
    for (const person of [...Object.values(people), rooms.person("target00")]) await person.join();
    // The host can give the trivia away because an arriving host takes that role when nobody holds
    // it. Handing it over makes the receiver a co-host as well, which is why triviaHost passes
    // wherever `hosts` is listed.
    await people.host.ask("makeCoHost", { peerId: people.coHost.id });
    await people.host.ask("makeTriviaHost", { peerId: people.triviaHost.id, triviahostId: people.host.id });
  });
  afterAll(() => rooms.close());

  it.each(reserved)("%s", async (request, payload, allowed) => {
    for (const role of Object.keys(people) as Role[]) {
      // The allowed roles send the same request in turn, so it has to succeed even when its work
      // is done already. With makeCoHost, the host's request changes target00, and the next two
      // find a co-host and change nothing. An empty list of roles means that even the host is
      // refused.
      const answer = await people[role].send(request, payload);
      expect({ role, ...answer }).toMatchObject(
        allowed.includes(role) ? { role, success: true } : { role, success: false, errorCode: "NOT_ALLOWED" },
      );
    }
  });

  it("lets only the trivia host pass that role on", async () => {
    const pass = { peerId: "target00", triviahostId: "trivia00" };
    expect(await people.host.send("makeTriviaHost", pass)).toMatchObject({ errorCode: "NOT_ALLOWED" });
    await people.triviaHost.ask("makeTriviaHost", pass);
    expect(await people.host.hears("peerTriviaHostStatusChanged")).toMatchObject({ status: true });
    // Passing the trivia to another person also takes away the co-host role that came with it, so
    // a request open to hosts is refused now.
    expect(await people.triviaHost.send("muteAllPeers"), "what came with it").toMatchObject({
      errorCode: "NOT_ALLOWED",
    });
    // This gives the role to the host, who asks, and not back to people.triviaHost. That person
    // has lost their rights by now, so the table of rights has to run before this test.
    await people.host.ask("removeTriviaHost", { peerId: "target00" });
  });

  it("keeps the event with its host", async () => {
    // Co-hosts do have the right to these requests, as the table shows for mutePeer with another
    // target. Here they are refused because the target is the host.
    for (const request of ["kickOutPeer", "mutePeer", "disablePeerVideo", "banPeerFromChat"])
      expect(await people.coHost.send(request, { peerId: people.host.id })).toMatchObject({ errorCode: "NOT_ALLOWED" });
    expect(await people.guest.send("endMeeting")).toMatchObject({ errorCode: "NOT_ALLOWED" });
  });

  it("tells co-hosts who was there, and nobody's email address", async () => {
    const listFor = async (person: Person) => JSON.stringify((await person.ask("getAttendeeList")).data);
    // The whole answer becomes text, so an address in any field would show. The host's list comes
    // first: if it held no address, its absence from the co-host's list would prove nothing.
    expect(await listFor(people.host)).toContain("hanna@vimo.test");
    const seen = await listFor(people.coHost);
    expect(seen).toContain("Person host0000");
    expect(seen).not.toContain("@");
  });

  it("lets nobody lift what the host took", async () => {
    await people.host.ask("mutePeer", { peerId: "guest000" });
    const unmute = { peerId: "guest000", mode: false };
    expect(await people.guest.send("setMutedByHostMode", unmute)).toMatchObject({ errorCode: "NOT_ALLOWED" });
  });

  // The host sends these, so a missing right isn't what fails. `constructor` is a name that plain
  // objects inherit, so a careless lookup by name would find something. The last two rows are well
  // formed but name a producer and a transport that don't exist, which has codes of its own.
  it.each([
    ["no such request", undefined, "UNKNOWN"],
    ["constructor", undefined, "UNKNOWN"],
    ["changeGroupName", { id: "group000" }, "MALFORMED"],
    ["joinGroup", { id: "../etc" }, "MALFORMED"],
    ["voiceActivity", "loud", "MALFORMED"],
    ["connectConsumer", null, "MALFORMED"],
    ["produce", { ...media, rtpParameters: { codecs: [codec], encodings: [null] } }, "MALFORMED"],
    ["produce", { ...media, rtpParameters: { codecs: [codec], headerExtensions: "none" } }, "MALFORMED"],
    ["closeProducer", { producerId: "somebody's" }, "PRODUCER_GONE"],
    [
      "connectWebRtcTransport",
      { transportId: "somebody's", dtlsParameters: { fingerprints: [{ algorithm: "sha-256", value: "00" }] } },
      "TRANSPORT_GONE",
    ],
  ])("answers %s with an error", async (request, payload, errorCode) => {
    expect(await people.host.send(request, payload)).toMatchObject({ success: false, errorCode });
  });

  it("says who speaks, whatever the page claims", async () => {
    // Lifts the mute that the test before left on the guest.
    await people.host.ask("allowToUnmutePeer", { peerId: "guest000" });
    people.host.forget();
    // The guest claims to be cohost00, yet the volume 7 has to arrive under guest000. As toEqual
    // refuses extra keys, nothing may be reported for cohost00.
    await people.guest.ask("voiceActivity", { peerID: "cohost00", audioVolume: 7 });
    expect(await people.host.hears("newVoiceActivities")).toEqual({ guest000: 7 });
  });
});

describe("the door", () => {
  it.each<[string, object, object, string | undefined]>([
    ["an open event", {}, {}, undefined],
    ["a missing passcode", { enablePassword: 1, eventPass: "1234" }, {}, "WRONG_PASSCODE"],
    ["the right passcode", { enablePassword: 1, eventPass: "1234" }, { passcode: "1234" }, undefined],
    ["a paid event without a code", { isPaid: true }, {}, "ACCESS_CODE_REQUIRED"],
    ["a paid event with a wrong code", { isPaid: true }, { accessCode: "bad code" }, "ACCESS_CODE_REQUIRED"],
    ["a paid event with a code", { isPaid: true }, { accessCode: "good code" }, undefined],
    ["an event for others", { isOnlyInvitedAttendees: true, inviteEmaillist: "x@vimo.test" }, {}, "NOT_INVITED"],
    [
      "an event for its actors",
      { isOnlyInvitedAttendees: true, isStudioMode: 1, actorEmaillist: "Guest@vimo.test" },
      { token: guestToken },
      undefined,
    ],
    [
      "an event for me",
      { isOnlyInvitedAttendees: true, inviteEmaillist: "x@vimo.test, Paid@vimo.test" },
      { accessCode: "good code" },
      undefined,
    ],
  ])("%s", async (_case, event, options, errorCode) => {
    const rooms = await startRooms(event);
    try {
      const guest = rooms.person("guest000", options);
      // Somebody who will be let in is first told NOT_LIVE, as the host isn't there yet. The same
      // guest registers again below, so the early refusal mustn't spoil the later try.
      if (!errorCode) expect(await guest.register()).toMatchObject({ errorCode: "NOT_LIVE" });
      await rooms.person("host0000", { token: hostToken }).join();
      expect(await guest.register()).toMatchObject(errorCode ? { success: false, errorCode } : { success: true });
    } finally {
      await rooms.close();
    }
  });

  it("refuses a wrong passcode before anything is said", async () => {
    const rooms = await startRooms({ enablePassword: 1, eventPass: "1234" });
    const guest = rooms.person("guest000", { passcode: "4321" });
    // No request is sent here: the refusal has to come with the socket's connection itself.
    const error = await new Promise<Error>((refused) => guest.socket.once("connect_error", refused));
    expect(error.message).toBe("Wrong passcode");
    await rooms.close();
  });
});

it("knows every request of the protocol", async () => {
  const rooms = await startRooms();
  const host = rooms.person("host0000", { token: hostToken });
  await host.register();
  const names = Object.keys(roomRequests);
  // The requests go out together and without payloads, so errors other than UNKNOWN are fine.
  // Promise.all keeps the order of the names, which lets the filter find each answer by its index.
  const answers = await Promise.all(names.map((name) => host.send(name)));
  await rooms.close();
  expect(names.filter((_, index) => answers[index]?.errorCode === "UNKNOWN")).toEqual([]);
});

it("hears from who waits in a locked lobby what is meant for them alone", async () => {
  const rooms = await startRooms({ lockLobby: true });
  const { ana } = await rooms.meet();
  const names = Object.keys(roomRequests);
  const answers = await Promise.all(names.map((name) => ana.send(name)));
  const atTheDoor = ["REGISTER_PEER", "getRoomStatus", ...Object.keys(tournament.requests)];
  // Any answer but WAITING counts as heard. A request that comes back MALFORMED for want of a
  // payload has got past the lobby, too.
  const heard = names.filter((name, index) => answers[index]?.errorCode !== "WAITING" && !atTheDoor.includes(name));
  const ofMedia = Object.keys({ ...producers.requests, ...consumers.requests });
  // The order is compared as well, so a new request that is open to those who wait belongs where
  // roomRequests has it.
  expect(heard.filter((name) => !ofMedia.includes(name))).toEqual([
    "joinRoom",
    "getServerTime",
    "voiceActivity",
    "getAllGroups",
    "cancelJoinRequest",
    "getNotificationStatus",
    "cancelJoinGroupInvitation",
    "acceptJoinGroupInvitation",
    "declineJoinGroupInvitation",
    "disableRecording",
    "cancleRecordAccessRequest",
    "setMutedByHostMode",
    "setVideoDisabledByHostMode",
    "downHand",
    "sendPrivateMessage",
    "getEarlierMessages",
    "disableCC",
    "getCCCounts",
    "ccSessionState",
    "updateKaraokeLink",
    "getGameStreamKey",
    "stopGameStreaming",
  ]);
  expect(() => rooms.runningEvents().personOf(ana.place)).toThrow("Please wait");
  // The same place is refused or accepted by the right that is passed along: outsideToo also
  // accepts somebody who still waits.
  expect(rooms.runningEvents().personOf(ana.place, outsideToo).person.id).toBe(ana.id);
  await rooms.close();
});

it("tells the platform who is in the room, and what they may do there", async () => {
  const rooms = await startRooms();
  const { host, ana, bo } = await rooms.meet();
  const signedIn = rooms.person("cy000000", { token: guestToken });
  await signedIn.join();
  const runningEvents = rooms.runningEvents();
  // A function, so that each call asks anew: the second user's answer turns from false to true
  // once the signed-in guest is made a co-host.
  const hosting = () => [1, 2].map((userId) => runningEvents.isAllowed("100", userId, mayHost));
  expect(hosting()).toEqual([true, false]);
  await host.ask("makeCoHost", { peerId: signedIn.id });
  expect(hosting()).toEqual([true, true]);

  expect(runningEvents.personOf(ana.place).person.name).toBe("Person ana00000");
  for (const place of [
    { ...ana.place, peerId: bo.id },
    { ...ana.place, eventId: "200" },
  ])
    expect(() => runningEvents.personOf(place)).toThrow("Join the event first");
  await host.ask("kickOutPeer", { peerId: ana.id });
  expect(() => runningEvents.personOf(ana.place)).toThrow("Join the event first");
  await rooms.close();
});
