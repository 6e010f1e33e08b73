import { HttpErrorResponse } from "@angular/common/http";
import { describe, expect, it } from "vitest";
import { reasonOf } from "./remote.ts";

describe("reasonOf", () => {
  it.each([
    [
      "a refusal",
      new HttpErrorResponse({ status: 403, error: { success: false, error: "Wrong password" } }),
      "Wrong password",
    ],
    ["a refusal told as success", new Error("Taken"), "Taken"],
    ["no connection", new HttpErrorResponse({ status: 0 }), "Try again"],
    ["a proxy's page", new HttpErrorResponse({ status: 502, error: "<html>" }), "Try again"],
  ])("of %s", (_, error, reason) => {
    expect(reasonOf(error, "Try again")).toBe(reason);
  });
});
