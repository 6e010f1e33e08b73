/*
 * Plays the end of a conference for a room of three and checks that someone from the audience with
 * an open microphone, and nobody else, is told once that others hear them.
 */
import { expect, it, vi } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { group, roomWith } from "../room-fixture.ts";

it.each([
  ["who left the microphone on", true, false, 1],
  ["nobody whose microphone is off", false, false, 0],
  ["nobody who was heard from the stage", true, true, 0],
])("tells %s in a conference's audience that others hear them when it ends", (_, isOn, isOnStage, notices) => {
  const { room, tell } = roomWith("Ana", "Bo");
  const told = vi.spyOn(ToastService.prototype, "tellAbsent").mockReturnValue();
  const place = (...groups: typeof room.GS_Groups) => {
    room.GS_Groups = groups;
    room.updateGroupsDetails();
  };
  room.ownMicrophone.isWanted = isOn;
  room.Event_mode = EventKind.Conference;
  const [stage, seats] = isOnStage ? [["Ana", "me"], ["Bo"]] : [["Ana"], ["Bo", "me"]];
  // Each person in the audience gets a group of their own, while the third case puts me into the
  // stage's group with Ana.
  place(group("Stage", stage, { isPanelGroup: true }), ...seats.map((name) => group(`Seat of ${name}`, [name])));
  tell("switchEventManageChanged", { eventType: EventKind.Normal });
  place(group("All", ["Ana", "Bo", "me"]));
  expect(told).toHaveBeenCalledTimes(notices);
  // Presses the notice's button if one came, so the microphone ends up off only in the first case.
  told.mock.lastCall?.[1]?.();
  expect(room.ownMicrophone.isWanted).toBe(isOn && !notices);
});
