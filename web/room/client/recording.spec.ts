/*
 * Checks that a request to record reaches a host's notifications once, and a page that isn't a
 * host's not at all. The same snapshot, with Ana asking, is applied first without the host role
 * and then twice with it; Bo comes later by a `newPeer` notification.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { RecordAccessRole } from "../../../protocol/enumerations.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { peer, roomWith } from "../room-fixture.ts";
import { RoomTopics } from "./room-topics.ts";

it("asks a host again who waits for the right to record, whichever of them has reloaded", () => {
  const { tell } = roomWith();
  const asks = (name: string) => peer(name, { recordingRole: RecordAccessRole.Request });
  const joinAs = (isHost: boolean) => TestBed.inject(RoomTopics).applySnapshot({ isHost, peers: [asks("Ana")] });
  // Picks out the recording requests, so that other notifications can't upset the expected lists.
  const questions = () =>
    TestBed.inject(ToastService).groupNotifications.flatMap(({ isRecordingRequest, text }) =>
      isRecordingRequest ? text : [],
    );
  joinAs(false);
  expect(questions()).toEqual([]);
  joinAs(true);
  joinAs(true); // after a lost line it is still there
  expect(questions()).toEqual(["Ana asks to record the event."]);
  tell("newPeer", asks("Bo"));
  expect(questions()).toEqual(["Ana asks to record the event.", "Bo asks to record the event."]);
});
