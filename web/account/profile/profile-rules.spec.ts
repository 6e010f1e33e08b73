/*
 * Checks by tables of examples which names pass, how typed phone numbers are normalized, and what
 * a refused code tells the user.
 */
import { HttpErrorResponse } from "@angular/common/http";
import { FormControl } from "@angular/forms";
import { expect, it } from "vitest";
import { chooseZone } from "../../core/dates/zone.ts";
import { isName } from "./name-rule.ts";
import { parseOtpError } from "./otp-error.ts";
import { phoneNumber } from "../../core/phone-numbers.ts";

// A validator returns null for a right value. "ज़ोया" needs marks to be allowed beside letters,
// and "--" fails for want of a letter.
it.each([
  ["José", true],
  ["O’Brien", true],
  ["'t Hart", true],
  ["R. Kumar", true],
  ["ज़ोया", true],
  ["Ana 3", false],
  ["<b>", false],
  ["--", false],
  ["Stored 2", true], // it wasn't changed
])("the name %s is right: %s", (name, isRight) => {
  expect(isName(() => "Stored 2")(new FormControl(name)) === null).toBe(isRight);
});

// The region matters only for national numbers: with "+46" or "0046" the country is already given.
// An empty string means no valid number.
it.each([
  ["070 174 06 05", "SE", "+46701740605"],
  ["+46 70 174 06 05", "IN", "+46701740605"],
  ["0046701740605", "SE", "+46701740605"],
  ["070 174 06 05", "US", ""],
  ["call me", "SE", ""],
] as const)("%s typed in %s is the number %s", (typed, region, number) => {
  expect(phoneNumber(typed, { region })).toBe(number);
});

it.each([
  [{ code: "OTP_COOLDOWN", waitSeconds: 125 }, "Please wait 2:05 before the next code."],
  [{ code: "OTP_COOLDOWN", waitSeconds: 45 }, "Please wait 45s before the next code."],
  [{ code: "OTP_BLOCKED", blockedUntil: Date.UTC(2026, 4, 14, 9, 30) }, "Too many wrong attempts. Try again at 09:30."],
  ["This code isn't right. Check it and try again", "This code isn't right. Check it and try again"],
  [undefined, "Vimo can't be reached. Check your connection and try again"],
])("a refusal %o says: %s", (error, text) => {
  // The blocked time is 09:30 in UTC, so the expected text depends on this zone.
  chooseZone("UTC");
  const failure = new HttpErrorResponse({ error: { success: false, error } });
  expect(parseOtpError(failure, { timeFormat: "24 hour" })).toBe(text);
});
