/*
 * Checks on the rendered library that a click which closes an open name doesn't also play the card
 * under it. A bridge with a single recording is put on window before the component is created, and
 * a press is then imitated by its separate events. The first press may only end the renaming; the
 * second has to play.
 */
import { TestBed } from "@angular/core/testing";
import { afterEach, expect, it } from "vitest";
import type { DesktopBridge, PublicRecording } from "../../../protocol/bridge.ts";
import { RecordingsService } from "../recordings-service.ts";
import { LocalRecordingsLibraryComponent } from "./local-recordings.ts";

afterEach(() => (window.vimo = undefined));

it("plays nothing when a press beside an open name closes that", async () => {
  const times = { startedAt: 1, endedAt: 2 };
  const recording = { id: "tea", title: "Tea", status: "ready", fileExists: true, thumbnailUrl: "data:,", ...times };
  window.vimo = {
    listRecordings: () => Promise.resolve([recording as PublicRecording]),
    renameRecording: () => Promise.resolve(recording as PublicRecording),
  } as unknown as DesktopBridge;
  const fixture = TestBed.createComponent(LocalRecordingsLibraryComponent);
  const element = fixture.nativeElement as HTMLElement;
  const { componentInstance: library } = fixture;
  const draw = async () => {
    fixture.detectChanges();
    await fixture.whenStable();
    fixture.detectChanges();
  };
  await draw();
  const card = () => element.querySelector<HTMLElement>("li button");
  const press = async () => {
    // The order matters: the host notes on pointerdown that a name is open, and the blur then
    // closes it. With the blur first, the click would look like an ordinary one.
    card()?.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    element.querySelector("input[aria-label='Recording name']")?.dispatchEvent(new FocusEvent("blur"));
    await draw();
    card()?.click();
  };
  // Draws again on each try, until the list has loaded and its card exists.
  await expect.poll(async () => (await draw(), card())).not.toBeNull();
  library.startRename(recording as PublicRecording);
  await draw();
  await press();
  expect([library.renamingId, TestBed.inject(RecordingsService).playing()]).toEqual([null, null]);
  await press();
  expect(TestBed.inject(RecordingsService).playing()).toMatchObject({ id: "tea" });
});
