/*
 * Checks what MediaActions tells people when it refuses to unmute them or shows their screen
 * small. Each test builds a room with roomWith, replaces the room's device calls and the toast
 * with spies, then calls the real MediaActions and looks at what the toast received.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { group, roomWith } from "../room-fixture.ts";
import { MediaActions } from "./media-actions.ts";

it("tells whom the host has muted why they stay muted", async () => {
  const { room, me } = roomWith();
  const unmuteMic = vi.spyOn(room, "unmuteMic").mockResolvedValue();
  const toast = vi.spyOn(TestBed.inject(ToastService), "toast").mockReturnValue();
  const actions = TestBed.inject(MediaActions);
  me.isMutedByHost = true;
  await actions.unmuteMe();
  expect(toast).toHaveBeenCalledWith("You can't unmute until the host permits you.");
  me.isMutedByHost = false;
  await actions.unmuteMe();
  // One call after two attempts proves that the muted attempt never reached the room.
  expect(unmuteMic).toHaveBeenCalledTimes(1);
});

const apart = [group("one", ["me"]), group("two", ["Ana"])];
const filmParty = { Event_mode: EventKind.WatchParty, ME_event: { isWatchPartyMode: 1, linkType: "BROADCASTER" } };
const small = "Others see your screen in a small window";

it.each<[who: string, state: object, isHost: boolean, said: string[]]>([
  ["to a room without groups", {}, false, []],
  ["beside other groups", { GS_Groups: apart }, true, ["People in other groups see your screen in a small window."]],
  ["where the host is to show a film", filmParty, true, [`${small}. To show a film, press Show your screen.`]],
  ["where a film is awaited", filmParty, false, [`${small}.`]],
  ["during trivia", { Event_mode: EventKind.Trivia }, true, [`${small} during trivia`]],
])("tells who shares a screen %s how others see it", async (_who, state, isHost, said) => {
  const { room, me } = roomWith("Ana");
  Object.assign(room, state);
  me.isHost = isHost;
  room.updateGroupsDetails();
  const toast = vi.spyOn(TestBed.inject(ToastService), "toast").mockReturnValue();
  vi.spyOn(room, "enableShare").mockImplementation(() => {
    [room.ME_secondVideoTrack = null] = document.createElement("canvas").captureStream().getVideoTracks();
    return Promise.resolve();
  });
  await TestBed.inject(MediaActions).enableShare();
  // Comparing the whole list also catches surplus toasts: the first case expects [], so even one
  // message fails it.
  expect(toast.mock.calls.map(([text]) => text)).toEqual(said);
});
