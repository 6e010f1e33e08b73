/*
 * Tests the parts of the header against a room whose server is played by the fixture. A test sets
 * the server's replies in advance, sends it events with tell, and then reads the drawn page or the
 * list of requests that went out. Most reading goes through one helper that redraws first, so what
 * is checked is what a person would see after the event. Where an answer takes a while, the tests
 * poll instead of waiting for a fixed time.
 */
import type { Type } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { group, idOf, roomWith } from "../room-fixture.ts";
import { NotificationsList } from "./notifications-list.ts";
import { groupSwitches, mediaSwitches } from "./room-switches.ts";
import { SwitchList } from "./switch-list.ts";
import { TitleSlot } from "./title-slot.ts";
import { TopBar } from "./top-bar.ts";

/**
 * Creates a component without a parent. The inputs are put straight on the instance, which must
 * happen before the first redraw, as the template reads them then.
 */
function show<T>(component: Type<T>, inputs: Partial<T> = {}) {
  const fixture = TestBed.createComponent(component);
  Object.assign(fixture.componentInstance as object, inputs);
  // Redraws, then gives the element. An element kept from an earlier call shows a later change
  // only after another call.
  const page = () => {
    fixture.detectChanges();
    return fixture.nativeElement as HTMLElement;
  };
  // Finds a button by its exact text without the spaces around it. It redraws first, so a button
  // that has been disabled meanwhile ignores the click. Without a match nothing happens and no
  // error tells of it.
  const press = (text: string) => {
    const button = [...page().querySelectorAll("button")].find((one) => one.textContent.trim() === text);
    button?.click();
  };
  return { page, press };
}

/**
 * The "<" in the message must come out as a character and not be taken for the start of a tag.
 */
const question = { notificationID: "n1", message: "Ana <3 asks to join your group.", srcPeerId: idOf("Ana") };

it("offers a request in place of the event's name, and sends one answer", async () => {
  const { room, socket, tell } = roomWith("Ana");
  room.ME_event = { eventName: "Planning" } as EventRecord;
  room.GS_Groups = [group("Mine", ["me"])];
  room.updateGroupsDetails();
  socket.answers.getNotificationStatus = true;
  socket.answers.acceptGroupJoinRequest = [group("Mine", ["me", "Ana"])];
  const slot = show(TitleSlot);
  expect(slot.page().textContent).toContain("Planning");

  tell("newrequestToJoinGroup", { ...question, srcPeerName: "Ana <3", destGroupId: idOf("Mine") });
  expect(slot.page().textContent).toContain("Ana <3 asks to join your group.");
  slot.press("Accept");
  slot.press("Accept");
  await expect.poll(() => slot.page().textContent).toContain("Planning");
  // Two presses, one request: the first sets the flag that locks the buttons before it waits for
  // the room.
  expect(socket.asked.filter(([name]) => name === "acceptGroupJoinRequest")).toHaveLength(1);
});

it("answers nobody whose question has just taken another one's place", () => {
  const { room, socket, tell } = roomWith("Ana", "Bo");
  room.GS_Groups = [group("Mine", ["me"])];
  room.updateGroupsDetails();
  const { page } = show(TitleSlot);
  // Both requests arrive before anything is drawn. Ana's is shown, and Bo's takes its place once
  // hers is removed.
  for (const name of ["Ana", "Bo"])
    tell("newrequestToJoinGroup", {
      notificationID: name,
      message: `${name} asks`,
      srcPeerId: idOf(name),
      srcPeerName: name,
      destGroupId: idOf("Mine"),
    });
  expect(page().textContent).toContain("Ana asks");
  tell("removeGroupNotification", { notificationID: "Ana" });
  expect(page().textContent).toContain("Bo asks");
  // Sent as an event with a click count of 1, as a pointer gives it, while click() would give 0.
  // It comes directly after the redraw that put Bo's question under the pointer, so it was meant
  // for Ana's.
  page()
    .querySelector("request-answers button")
    ?.dispatchEvent(new MouseEvent("click", { detail: 1, bubbles: true }));
  expect(socket.asked.filter(([name]) => name === "acceptGroupJoinRequest")).toEqual([]);
});

it("keeps an invitation until its answer has arrived, and no longer", async () => {
  const { room, socket, tell } = roomWith("Ana");
  tell("newJoinGroupInvitation", { ...question, srcPeerName: "Ana", destGroupId: idOf("Hers") });
  const answer = async (code: string) => {
    // The reply is an error both times, and only its code differs.
    socket.answers.acceptJoinGroupInvitation = new RoomError("No", code);
    const [item] = room.activity.groupNotifications;
    if (item) await expect(room.acceptGroupJoinRequest(item)).rejects.toThrow("No");
    return room.activity.groupNotifications.length;
  };
  // The elements are worked out in order, and the second depends on the first. After NO_ANSWER the
  // invitation is still there, so 1 is left and can be answered again; ANSWERED_ALREADY then
  // removes it and leaves 0.
  expect([await answer("NO_ANSWER"), await answer("ANSWERED_ALREADY")]).toEqual([1, 0]);
});

it("lists what happened, newest first, until another host has answered", async () => {
  const { room, me, tell } = roomWith("Ana", "Bo");
  me.isHost = true;
  const list = show(NotificationsList);
  expect(list.page().textContent).toContain("Stay tuned!");
  for (const name of ["Ana", "Bo"]) tell("newRecordAccessRequest", { peerId: idOf(name) });
  const rows = () => [...list.page().querySelectorAll("li p")].map((row) => row.textContent);
  expect(rows()).toEqual(["Bo asks to record the event.", "Ana asks to record the event."]);
  // Takes away Bo's row, so the one "Allow Access" button left is Ana's.
  tell("recordAccessRequestCancelled", { peerId: idOf("Bo"), recRole: "initial" });
  list.press("Allow Access");
  await expect.poll(rows).toEqual([]);
  expect(room.peerOf(idOf("Ana"))?.recordingRole).toBe("access");
});

it("closes a panel with the button that opened it", async () => {
  const { room } = roomWith("Ana");
  room.ME_event = { eventName: "Planning" } as EventRecord;
  const { page } = show(TopBar);
  document.body.append(page());
  const bell = page().querySelector<HTMLElement>("[aria-label=Notifications]");
  // The same button is pressed twice: the first press opens the panel and the second closes it.
  for (const isOpen of [true, false]) {
    bell?.click();
    page();
    await expect.poll(() => document.querySelector(".popup") !== null).toBe(isOpen);
  }
});

it("moves a switch when the room has changed, not when it is pressed", async () => {
  const { room, tell } = roomWith("Ana");
  // The promise never settles, so the room's answer stays out for the whole test.
  const lockLobby = vi.spyOn(room, "lockLobby").mockReturnValue(new Promise(() => {}));
  // Takes the first switch of each list, the lobby and the muting of all.
  const list = show(SwitchList, { switches: [...groupSwitches(room).slice(0, 1), ...mediaSwitches(room).slice(0, 1)] });
  const chosen = () =>
    [...list.page().querySelectorAll(".mat-button-toggle-checked")].map((option) => option.textContent.trim());
  expect(chosen()).toEqual(["Unlock", "No"]);
  for (const answer of ["Lock", "Unlock", "Unlock"]) list.press(answer); // three presses before the room answers
  // The lobby starts unlocked. "Lock" differs from that and sends true, "Unlock" differs from the
  // pending true and sends false, and the second "Unlock" equals the pending false and sends
  // nothing.
  expect(lockLobby.mock.calls).toEqual([[true], [false]]);
  list.press("Yes");
  // The lobby's mark hasn't moved, as its request is still open, while muting was answered and
  // shows "Yes".
  await expect.poll(chosen).toEqual(["Unlock", "Yes"]);
  tell("allowToUnmuteAll"); // another host did this
  expect(chosen()).toEqual(["Unlock", "No"]);
});
