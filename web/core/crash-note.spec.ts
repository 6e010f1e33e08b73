/*
 * Checks that a note still set when its page ends is told by the next `CrashNote` of that name,
 * and that a cleared one is not.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import type { DesktopBridge } from "../../protocol/bridge.ts";
import { CrashNote } from "./crash-note.ts";
import { ToastService } from "./toasts/toast-service.ts";

it("tells on the next page what has ended with this one, also after a reload", () => {
  // An empty bridge is enough, as its presence alone is looked at.
  window.vimo = {} as DesktopBridge;
  const told = vi.spyOn(TestBed.inject(ToastService), "tellAtOnce").mockReturnValue();
  const load = () => TestBed.runInInjectionContext(() => new CrashNote("records", "It has ended"));
  const first = load();
  first.isRunning = true;
  dispatchEvent(new Event("pagehide"));
  load();
  expect(told.mock.calls).toEqual([["It has ended"]]);
  first.isRunning = true;
  first.isRunning = false;
  // Still one call in all, since the note was cleared before this load.
  load();
  expect(told).toHaveBeenCalledOnce();
  window.vimo = undefined;
});
