/*
 * Tests the toast service by what it leaves behind: text on the page, calls to the desktop bridge
 * and entries of its history. The page changes some time after a call, so a test either polls for
 * the text or moves fake timers by hand. Tests that change something global, such as the timers or
 * the bridge on `window`, put it back themselves.
 */
import { TestBed } from "@angular/core/testing";
import { MatSnackBar } from "@angular/material/snack-bar";
import { expect, it, vi } from "vitest";
import type { DesktopBridge, SystemNotification } from "../../../protocol/bridge.ts";
import { ToastKind, ToastService } from "./toast-service.ts";

it("shows a name in a toast as it was typed", async () => {
  const name = "<img src=x onerror=alert(1)>";
  // Markup and name arrive in one string. The `<b>` must be gone from the text that is read, while
  // the name's own `<img>` must still be there as characters.
  TestBed.inject(ToastService).toast(`<b>${name}</b> joined`, ToastKind.Success);
  await expect.poll(() => document.querySelector<HTMLElement>(".toast .text")?.innerText).toBe(`${name} joined`);
});

it("says all that happens at the same moment", async () => {
  const toasts = TestBed.inject(ToastService);
  const said = () => document.querySelector(".cdk-live-announcer-element")?.textContent;
  // Nothing is awaited between these two calls, so both sentences have to share one text, a line
  // each. The third comes after that text was seen and stands alone.
  toasts.say("Ana shares a screen.");
  toasts.say("Bo has raised a hand.");
  await expect.poll(said).toBe("Ana shares a screen.\nBo has raised a hand.");
  toasts.say("Microphone on");
  await expect.poll(said).toBe("Microphone on");
});

it("ends the toast of a message that is read", async () => {
  const toasts = TestBed.inject(ToastService);
  toasts.pushToHistory("Bo: Hello", "green", "chat_private", null, "bo");
  toasts.toast("Bo: Hello");
  // Without waiting for the toast to open, the last expectation could pass before there was
  // anything to end.
  await expect.poll(() => document.querySelector(".toast")).not.toBeNull();
  toasts.removeChatNotifications("chat_private", "bo");
  await expect.poll(() => document.querySelector(".toast")).toBeNull();
});

it("lets a warning be read before another toast takes its place", async () => {
  vi.useFakeTimers();
  const toasts = TestBed.inject(ToastService);
  // Moves the clock first and reads afterwards, so three calls with 3000 look at 3, 6 and 9
  // seconds.
  const shown = async (after: number) => {
    await vi.advanceTimersByTimeAsync(after);
    return document.querySelector<HTMLElement>(".toast .text")?.innerText;
  };
  toasts.toast("Bo joined");
  toasts.toast("Your stream has ended", ToastKind.Warning, 15_000);
  toasts.toast("Your recording has ended", ToastKind.Warning, 15_000);
  toasts.toast("Cy joined");
  // Both warnings ask for 15 seconds, yet each gives way within 3 to what waits behind it. "Bo
  // joined" has already lost its place at the first look.
  expect([await shown(3000), await shown(3000), await shown(3000)]).toEqual([
    "Your stream has ended",
    "Your recording has ended",
    "Cy joined",
  ]);
  vi.useRealTimers();
});

it("shows the last of all that a hall writes at once, and no toast for each", async () => {
  vi.useFakeTimers();
  const opened = vi.spyOn(TestBed.inject(MatSnackBar), "openFromComponent");
  const toasts = TestBed.inject(ToastService);
  for (let person = 1; person <= 300; person++) toasts.toast(`Person ${String(person)}: Hello`);
  await vi.advanceTimersByTimeAsync(1000);
  expect(document.querySelector<HTMLElement>(".toast .text")?.innerText).toBe("Person 300: Hello");
  // 300 calls in one go may open only two toasts, and the second look at the page must find the
  // newest text.
  expect(opened).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});

it("lets the system tell what can't wait, however much is written in the chat", () => {
  // `push` returns the new length, so the bridge below notes the text and answers true at once.
  const told: string[] = [];
  window.vimo = {
    showNotification: ({ body }: SystemNotification) => Promise.resolve(told.push(body) > 0),
  } as Partial<DesktopBridge> as DesktopBridge;
  const toasts = TestBed.inject(ToastService);
  // Of two messages in the same moment only Ana's reaches the system. The interruption comes just
  // as soon after and must still get through.
  for (const name of ["Ana", "Bo"]) toasts.notifySystem("New message", `${name} : Hello`);
  toasts.tellAtOnce("Your live stream is interrupted");
  // Taken away before the expectation, so that a failure doesn't leave the bridge to later tests.
  window.vimo = undefined;
  expect(told).toEqual(["Ana : Hello", "Your live stream is interrupted"]);
});

it("counts only what nobody has looked at", () => {
  const toasts = TestBed.inject(ToastService);
  toasts.pushToHistory("old", "green", "chat_private", null, "bo");
  toasts.markAsSeen();
  toasts.pushToHistory("asks to join");
  // Nothing in the history is from "cy", so both entries stay.
  toasts.removeChatNotifications("chat_private", "cy");
  expect(toasts.groupNotifications).toHaveLength(2);
  toasts.removeChatNotifications("chat_private", "bo");
  expect(toasts.groupNotifications).toHaveLength(1);
  // The removed entry had been seen already, so the count still stands for "asks to join" alone.
  expect(toasts.nPendingNotifications).toBe(1);
  for (let count = 0; count < 300; count++) toasts.pushToHistory("hi", "green", "chat_private", null, "bo");
  toasts.removeChatNotifications("chat_private", "bo");
  expect(toasts.nPendingNotifications, "what has left the history can't be looked at").toBe(0);
});
