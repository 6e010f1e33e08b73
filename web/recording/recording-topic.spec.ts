/*
 * Plays a room's notifications and snapshots to the recording code and looks at two outcomes:
 * which questions a host has open, and how often a recording is told to end. The questions are
 * read from the group notifications of the toasts, the endings are counted from
 * `recordAccessRemovedSubject`.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { RecordAccessRole } from "../../protocol/enumerations.ts";
import { RoomError } from "../core/rest/remote.ts";
import { ToastService } from "../core/toasts/toast-service.ts";
import { idOf, peer, roomWith } from "../room/room-fixture.ts";
import { RoomTopics } from "../room/client/room-topics.ts";
import { ScreenRecorder } from "./screen-recorder.ts";

it("asks a host who waits for the right to record, whichever of them has reloaded, until they have it", () => {
  const { tell } = roomWith();
  const asks = (name: string) => peer(name, { recordingRole: RecordAccessRole.Request });
  const joinAs = (isHost: boolean) => TestBed.inject(RoomTopics).applySnapshot({ isHost, peers: [asks("Ana")] });
  const questions = () =>
    TestBed.inject(ToastService).groupNotifications.flatMap(({ isRecordingRequest, text }) =>
      isRecordingRequest ? text : [],
    );
  joinAs(false);
  expect(questions()).toEqual([]);
  joinAs(true);
  // Ana's request is raised a second time under the same notification id, so the list must still
  // hold it once.
  joinAs(true); // still open after a lost connection
  expect(questions()).toEqual(["Ana asks to record the event."]);
  tell("newPeer", asks("Bo"));
  expect(questions()).toEqual(["Ana asks to record the event.", "Bo asks to record the event."]);
  tell("peerCoHostStatusChanged", { peerId: idOf("Ana"), status: true, recRole: RecordAccessRole.Access });
  expect(questions()).toEqual(["Bo asks to record the event."]);
  // Permission for everyone settles Bo's question too, as a peer who doesn't lead gets a role
  // other than Request.
  tell("recordHostAccess", { value: true });
  expect(questions()).toEqual([]);

  joinAs(true);
  TestBed.inject(RoomTopics).applySnapshot({ isHost: true, peers: [peer("Ana")] }); // answered meanwhile
  expect(questions()).toEqual([]);
});

it("records nobody untold: what began without a line is announced, and ends where the room says no", async () => {
  const { room, me, socket, tell } = roomWith();
  const recorder = TestBed.inject(ScreenRecorder);
  let ended = 0;
  room.recordAccessRemovedSubject.subscribe(() => ended++);
  me.recordingRole = RecordAccessRole.Access;
  room.entered.next();
  expect(socket.asked).toEqual([]);
  recorder.recording = true;
  room.entered.next();
  await expect.poll(() => socket.asked).toContainEqual(["enableRecording"]);
  expect(ended).toBe(0);
  // A refusal counts like a lost right: no reply comes back although the stay goes on, so the
  // subject emits.
  socket.answers.enableRecording = new RoomError("Not you", "NOT_ALLOWED");
  await room.enableRecording();
  expect(ended).toBe(1);

  me.recordingRole = RecordAccessRole.Initial;
  // Only one of the two ends the recording, as the count goes from 1 to 2: a presenter may record
  // with the role Initial, and loses that with the status.
  for (const status of [true, false]) tell("setPresentertStatus", { status });
  expect(ended).toBe(2);
});
