import { HttpErrorResponse } from "@angular/common/http";
import { describe, expect, it } from "vitest";
import { codeOf, reasonOf, refusalOf } from "./remote.ts";

describe("reasonOf", () => {
  it.each([
    [
      "a refusal",
      new HttpErrorResponse({ status: 403, error: { success: false, error: "Wrong password" } }),
      "Wrong password",
    ],
    ["an error of the page's own", new Error("Taken"), "Taken"],
    ["no connection", new HttpErrorResponse({ status: 0 }), "Try again"],
    ["a proxy's page", new HttpErrorResponse({ status: 502, error: "<html>" }), "Try again"],
  ])("of %s", (_, error, reason) => {
    expect(reasonOf(error, "Try again")).toBe(reason);
  });
});

it("tells the code of a refusal, and what belongs to it", () => {
  const error = { message: "Please wait", code: "OTP_COOLDOWN", waitSeconds: 40 };
  const failure = new HttpErrorResponse({ status: 429, error: { success: false, error } });
  expect(codeOf(failure)).toBe("OTP_COOLDOWN");
  expect(refusalOf(failure)).toEqual(error);
  expect(reasonOf(failure, "Try again")).toBe("Please wait");
  expect(codeOf(new HttpErrorResponse({ status: 403, error: { error: "Wrong password" } }))).toBeUndefined();
});
