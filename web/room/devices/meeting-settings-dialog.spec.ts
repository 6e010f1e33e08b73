/*
 * Checks that the settings dialog neither opens devices nor shows their tabs when the user's
 * webinar flags hide microphone and camera.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { roomWith } from "../room-fixture.ts";
import { SettingsDialogComponent } from "./meeting-settings-dialog.ts";

it("leaves the camera of a webinar's audience alone, and offers what they have: the sound", async () => {
  const { room, me } = roomWith();
  // The same device stands in all three lists, so a missing camera tab comes from the flags and
  // not from an empty list.
  const devices = new Map([["one", { deviceId: "one", label: "Built-in" } as MediaDeviceInfo]]);
  Object.assign(room, { Event_mode: EventKind.Webinar, _mics: devices, _speakers: devices, _webcams: devices });
  me.isWebinarMicHide = me.isWebinarVideoHide = true;
  const opened = vi.spyOn(navigator.mediaDevices, "getUserMedia").mockRejectedValue(new DOMException("", "AbortError"));
  const dialog = TestBed.createComponent(SettingsDialogComponent);
  await dialog.whenStable();
  // With both flags set the dialog's list of wanted kinds is empty, so nothing may reach
  // getUserMedia.
  expect(opened).not.toHaveBeenCalled();
  const element = dialog.nativeElement as HTMLElement;
  expect([...element.querySelectorAll("[role=tab]")].map((tab) => tab.textContent.trim())).toEqual([
    "Audio",
    "General",
  ]);
  expect(element.textContent).toContain("Test Speaker");
  expect(element.textContent).not.toContain("Microphone");
});
