import { TestBed } from "@angular/core/testing";
import { beforeEach, expect, it } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { peer } from "../room-fixture.ts";
import { RoomClient } from "../room-client.ts";
import { cameraState, microphoneState } from "./peer-indicators.ts";

const ana = peer("Ana");
const speaking = peer("Ana", { isProducingAudio: true, isProducingVideo: true });
let room: RoomClient;
beforeEach(() => (room = TestBed.inject(RoomClient)));

it("a microphone: its level, on its way, muted by whom", () => {
  expect(microphoneState(room, speaking)).toBe("level");
  room.PS_peersAudioLoader[ana.id] = true;
  expect(microphoneState(room, speaking)).toBe("loading");
  expect(microphoneState(room, ana)).toBe("muted");
  room.Event_isMutedAll = true;
  expect(microphoneState(room, ana)).toBe("mutedByHost");
});

it("a camera: shown, off here, disabled by the host", () => {
  expect(cameraState(room, speaking, true)).toBe("shown");
  expect(cameraState(room, speaking, false)).toBe("off");
  room.PS_peersVideoDisabledLocallyStatus[ana.id] = true;
  expect(cameraState(room, speaking, true)).toBe("offHere");
  room.Event_isVideoDisabledAll = true;
  expect(cameraState(room, speaking, true)).toBeNull();
  expect(cameraState(room, ana, true)).toBe("disabledByHost");
});

it("a webinar tells of plain attendees only while its participants panel is open", () => {
  room.Event_mode = EventKind.Webinar;
  expect([microphoneState(room, speaking), cameraState(room, speaking, true)]).toEqual([null, null]);
  expect([microphoneState(room, speaking, true), cameraState(room, speaking, true, true)]).toEqual(["level", "shown"]);
  expect(microphoneState(room, peer("Ana", { isWebinarPresenter: true }))).toBe("muted");
  room.PS_peersAudioLoader[ana.id] = true;
  expect(microphoneState(room, speaking)).toBe("loading");
});
