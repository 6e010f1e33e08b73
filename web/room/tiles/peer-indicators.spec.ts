/*
 * Checks which sign a tile shows for a microphone and a camera, by passing made-up peers and a
 * room client with a few fields set. Within a test, the flags set on the room stay set, so the
 * order of the expectations counts.
 */
import { TestBed } from "@angular/core/testing";
import { beforeEach, expect, it } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { peer } from "../room-fixture.ts";
import { RoomClient } from "../room-client.ts";
import { cameraState, microphoneState } from "./peer-indicators.ts";

const ana = peer("Ana");
/**
 * It has to share its id with ana: the tests set flags under ana.id and expect them to act on this
 * record.
 */
const speaking = peer("Ana", { isProducingAudio: true, isProducingVideo: true });
let room: RoomClient;
beforeEach(() => (room = TestBed.inject(RoomClient)));

it("a microphone: its level, on its way, muted by whom", () => {
  expect(microphoneState(room, speaking, false)).toBe("level");
  room.PS_peersAudioLoader[ana.id] = true;
  expect(microphoneState(room, speaking, false)).toBe("loading");
  // The loading flag is still set, but somebody who sends no sound has nothing to wait for.
  expect(microphoneState(room, ana, false)).toBe("muted");
  expect(microphoneState(room, peer("Ana", { isMutedByHost: true }), false)).toBe("mutedByHost");
});

it("a camera: shown, off here, disabled by the host", () => {
  expect(cameraState(room, speaking, false)).toBe("shown");
  expect(cameraState(room, ana, false)).toBe("off");
  room.PS_peersVideoDisabledLocallyStatus[ana.id] = true;
  expect(cameraState(room, speaking, false)).toBe("offHere");
  const disabled = { isVideoDisabledByHost: true };
  // Three things meet here: the camera is sent, switched off on this page and disabled by the
  // host. No sign is expected then, rather than one of the two reasons.
  expect(cameraState(room, { ...speaking, ...disabled }, false)).toBeNull();
  expect(cameraState(room, { ...ana, ...disabled }, false)).toBe("disabledByHost");
});

it("a webinar tells of plain attendees only while its participants panel is open", () => {
  room.Event_mode = EventKind.Webinar;
  expect([microphoneState(room, speaking, false), cameraState(room, speaking, false)]).toEqual([null, null]);
  expect([microphoneState(room, speaking, true), cameraState(room, speaking, true)]).toEqual(["level", "shown"]);
  expect(microphoneState(room, peer("Ana", { isWebinarPresenter: true }), false)).toBe("muted");
  // Loading is looked at before the webinar's rule, so it shows even for an attendee whose other
  // signs are hidden.
  room.PS_peersAudioLoader[ana.id] = true;
  expect(microphoneState(room, speaking, false)).toBe("loading");
});
