/*
 * Plays the moment when somebody is let into a room and checks the text of the system
 * notification. Each row gives the room's answer to the join request, whether the microphone is
 * wanted, and the texts expected. The wish and the answer are set before the notification is
 * played, as the text is derived from both.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { RoomSnapshot } from "../../../protocol/room/room.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { group, roomWith } from "../room-fixture.ts";
import { Microphone } from "./microphone.ts";

const stage = group("Stage", [], { isPanelGroup: true });

it.each<[string, RoomSnapshot, isOn: boolean, told: string[]]>([
  ["who waited", { wasLetIn: true }, true, ["You are in, and your microphone is on"]],
  ["who waited, muted", { wasLetIn: true }, false, ["You are in. Unmute to be heard"]],
  [
    "the audience of a conference, which nobody hears",
    { wasLetIn: true, eventMode: EventKind.Conference, groups: [stage, group("Audience", ["me"])] },
    true,
    ["You are in"],
  ],
  ["nobody whose role has changed", { wasLetIn: false }, true, []],
])("tells %s that they are in", async (_who, snapshot, isOn, told) => {
  const { tell, socket } = roomWith();
  const notify = vi.spyOn(TestBed.inject(ToastService), "notifySystem");
  TestBed.inject(Microphone).ownMicrophone.isWanted = isOn;
  // The row's snapshot is spread last, so the conference row replaces the default group with its
  // own.
  socket.answers.joinRoom = { groups: [group("One", ["me"])], ...snapshot };
  tell("letIn");
  await expect.poll(() => socket.asked.some(([name]) => name === "joinRoom")).toBe(true);
  // Lets the steps after the request finish; the row that expects no text has nothing to poll for.
  await new Promise((done) => setTimeout(done));
  expect(notify.mock.calls.map(([, text]) => text)).toEqual(told);
});
