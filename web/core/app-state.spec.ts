/*
 * Checks that the page takes over the device's time zone when it becomes visible again, until the
 * user's own preference is held.
 */
import { TestBed } from "@angular/core/testing";
import { afterEach, expect, it, vi } from "vitest";
import { AppState } from "./app-state.ts";
import { chooseZone, zoneOfDevice } from "./dates/zone.ts";

afterEach(() => {
  vi.restoreAllMocks();
  // Comes after the mocks are restored, so that later tests start from the device's real zone.
  chooseZone(zoneOfDevice());
});

it("follows a laptop into another time zone, unless its user has chosen one", () => {
  const state = TestBed.inject(AppState);
  const travelTo = (timeZone: string) => {
    const options = { ...new Intl.DateTimeFormat().resolvedOptions(), timeZone };
    vi.spyOn(Intl.DateTimeFormat.prototype, "resolvedOptions").mockReturnValue(options);
    document.dispatchEvent(new Event("visibilitychange"));
    return state.UserPreference.timeZone;
  };
  expect(travelTo("Asia/Tokyo")).toBe("Asia/Tokyo");
  // This marks the preference as loaded, after which `visibilitychange` no longer replaces it.
  state.setUserPreference({ timeZone: "Europe/Rome" });
  expect(travelTo("America/Lima")).toBe("Europe/Rome");
});
