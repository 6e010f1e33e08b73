/*
 * Checks when a press on "Admit" counts after the list of waiting people has changed. It renders
 * the real `Lobby`, moves the clock by hand and counts the requests that reach the socket.
 */
import { TestBed } from "@angular/core/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { group, idOf, roomWith } from "../room-fixture.ts";
import { Lobby } from "./lobby.ts";

// `Lobby` notes the time of a slide with `performance.now()`, so only that clock is faked.
beforeEach(() => void vi.useFakeTimers({ toFake: ["performance"] }));
afterEach(() => void vi.useRealTimers());

it("lets nobody in who has just slid under the pointer, unless I have let in the one before", () => {
  const { room, me, socket, tell } = roomWith("Ana", "Bo", "Cy", "Di");
  me.isHost = room.ME_lockLobby = true;
  room.GS_Groups = [group("One", ["me"])];
  room.updateGroupsDetails();
  socket.answers.addPeersToGroup = room.GS_Groups;
  const fixture = TestBed.createComponent(Lobby);
  fixture.detectChanges();
  const pressFirst = () => {
    const [admit] = (fixture.nativeElement as HTMLElement).querySelectorAll<HTMLElement>("[aria-label^=Admit]");
    // A pointer's click has a `detail` of 1 or more, while one from the keyboard has 0.
    admit?.dispatchEvent(new MouseEvent("click", { detail: 1, bubbles: true }));
    return socket.asked.filter(([name]) => name === "addPeersToGroup").length;
  };
  // Ana was first, so Bo, Cy and Di all slide, and Bo's button is now where hers was.
  tell("peerClosed", { peerId: idOf("Ana") });
  fixture.detectChanges();
  expect(pressFirst(), "meant for Ana").toBe(0);
  vi.advanceTimersByTime(700);
  // Di was last, so nobody slides and Bo can be admitted at once.
  tell("peerClosed", { peerId: idOf("Di") });
  fixture.detectChanges();
  expect(pressFirst(), "it stands where it was, whoever comes and goes behind it").toBe(1);

  room.GS_Groups = [group("One", ["me", "Bo"])];
  room.updateGroupsDetails();
  fixture.detectChanges();
  expect(pressFirst(), "I go on with Cy").toBe(2);
});
