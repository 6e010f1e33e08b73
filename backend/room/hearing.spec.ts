/*
 * Checks `hears` and `isMeantFor` as plain functions, without a room. Each case lays a few
 * differences over a common person and a common meeting, so a row shows only what decides its
 * result. Many rows come in pairs that differ in one point, such as the kind of event, and so pin
 * down which condition matters.
 */
import { expect, it } from "vitest";
import { EventKind } from "../../protocol/enumerations.ts";
import { hears, isMeantFor, type Hearer, type RoomSound, type Voice } from "../../protocol/room/hearing.ts";

/**
 * Listener and speaker both start from this, with the same id and group. A row that changes
 * neither therefore has them together in "groupone", and `micPeerId: "ana00000"` names the
 * speaker.
 */
const person = {
  id: "ana00000",
  iGroupId: "groupone",
  isHost: false,
  isCoHost: false,
  isTriviaHost: false,
  isBroadcastMode: false,
  isCricketStudioBroadcaster: false,
};
/**
 * Everything that could carry sound beyond a group is off here, so a row must switch on what it
 * tests.
 */
const meeting: RoomSound = {
  mode: EventKind.Normal,
  isStudioParty: false,
  lockLobby: false,
  isBreakoutRoomEnabled: false,
  stageId: null,
  micPeerId: null,
  isListenAll: false,
  isHostOnlyListenAll: false,
  onAir: [],
};
const elsewhere = { iGroupId: "grouptwo" };
const outside = { iGroupId: null };
const listenAll = { isListenAll: true };
const hostsListen = { isHostOnlyListenAll: true };
const studioParty = { mode: EventKind.WatchParty, isStudioParty: true };
const conference = { mode: EventKind.Conference };
const trivia = { mode: EventKind.Trivia };
/**
 * Both flags are needed: a row below keeps `isBroadcastMode` but drops `isCoHost`, and expects
 * false.
 */
const announces = { ...elsewhere, isCoHost: true, isBroadcastMode: true };
/**
 * The stage is "grouptwo", so whoever has `elsewhere` is an actor and whoever hasn't is in the
 * audience.
 */
const studio = { mode: EventKind.Studio, stageId: "grouptwo" };

// The columns are name, expected result, listener, speaker and sound. The title prints the first
// two.
it.each<[string, boolean, listener: Partial<Hearer>, speaker: Partial<Voice>, sound: Partial<RoomSound>]>([
  ["my own group", true, {}, {}, {}],
  ["another group", false, {}, elsewhere, {}],
  ["the stage", true, {}, elsewhere, { stageId: "grouptwo" }],
  ["the audience, from the stage", false, {}, elsewhere, { stageId: "groupone" }],
  ["a webinar's audience, from its stage", true, {}, elsewhere, { stageId: "groupone", mode: EventKind.Webinar }],
  ["a conference's audience, beside me", false, {}, {}, { ...conference, stageId: "grouptwo" }],
  ["those with me on its stage", true, {}, {}, { ...conference, stageId: "groupone" }],
  ["my group in a conference with groups", true, {}, {}, { ...conference, isBreakoutRoomEnabled: true }],
  ["who holds the microphone", true, {}, elsewhere, { ...conference, micPeerId: "ana00000" }],
  ["who held it, in a meeting", false, {}, elsewhere, { micPeerId: "ana00000" }],
  ["a host who speaks to all groups", true, {}, announces, {}],
  ["a host who did, in a conference", false, {}, announces, conference],
  ["a guest who was a co-host", false, {}, { ...elsewhere, isBroadcastMode: true }, {}],
  ["a studio's actors, whom the programme brings", false, {}, elsewhere, studio],
  ["a studio's actors, on the stage with them", true, elsewhere, elsewhere, studio],
  ["a studio's audience, beside me", true, {}, {}, studio],
  ["who broadcasts a match", false, {}, { isCricketStudioBroadcaster: true }, studioParty],
  ["who does, in the break", true, {}, { isCricketStudioBroadcaster: true }, { isStudioParty: true }],
  ["who did, when a film is shown now", true, {}, { isCricketStudioBroadcaster: true }, { mode: EventKind.WatchParty }],
  ["everyone", true, {}, elsewhere, { ...listenAll, ...trivia }],
  ["everyone, in a meeting, which has no such switch", false, {}, elsewhere, listenAll],
  ["everyone, as a co-host", true, { isCoHost: true }, elsewhere, { ...hostsListen, ...trivia }],
  ["everyone, as a co-host of a meeting", false, { isCoHost: true }, elsewhere, hostsListen],
  ["everyone, as a guest among listening hosts", false, {}, elsewhere, { ...hostsListen, ...trivia }],
  ["who waits outside", false, { isHost: true }, outside, { ...hostsListen, ...trivia }],
  ["the room, while I wait outside", false, outside, { isHost: true, isBroadcastMode: true }, { lockLobby: true }],
])("hears %s: %s", (_case, expected, listener, speaker, sound) => {
  expect(hears({ ...person, ...listener }, { ...person, ...speaker }, { ...meeting, ...sound })).toBe(expected);
});

it("keeps from a studio's audience what is said off the air", () => {
  const actor = { ...person, ...elsewhere };
  // The listener is in "groupone" and the actor on the stage in "grouptwo". Only `onAir` differs
  // between the two calls: empty gives false, the actor's id gives true.
  const isRead = (onAir: string[]) => isMeantFor(person, actor, { ...meeting, ...studio, onAir });
  expect([isRead([]), isRead([actor.id])]).toEqual([false, true]);
});
