/*
 * Leads a signed-out user from a form with unsaved input to the sign-in page, with the guard in
 * between. The real dialog opens, and each case clicks one of its buttons: the first answer keeps
 * the form open, the second lets the navigation through.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { MatDialog } from "@angular/material/dialog";
import { provideRouter, Router } from "@angular/router";
import { RouterTestingHarness } from "@angular/router/testing";
import { expect, it } from "vitest";
import { askBeforeReload } from "../losses.ts";
import { leavePage } from "./way-back.ts";

@Component({ template: "", changeDetection: ChangeDetectionStrategy.Eager })
class Form {
  constructor() {
    // Stands for typed input: the guard finds something to lose although no field exists.
    askBeforeReload(() => true);
  }
}

it.each([
  ["Keep editing", "/form"],
  ["Sign in here", "/login"],
])("asks whoever was signed out before they lose what they have typed: %s", async (answer, url) => {
  const form = { path: "form", component: Form, canDeactivate: [leavePage] };
  TestBed.configureTestingModule({ providers: [provideRouter([form, { path: "login", children: [] }])] });
  await RouterTestingHarness.create("/form");
  const router = TestBed.inject(Router);
  // Not awaited yet, because the guard holds the navigation until the dialog is answered, and
  // waiting here would never end. Without `wasSignedOut` in the state, the guard wouldn't ask this
  // question.
  const leaving = router.navigateByUrl("/login", { state: { wasSignedOut: true } });
  await expect.poll(() => TestBed.inject(MatDialog).openDialogs.length).toBe(1);
  const buttons = [...document.querySelectorAll<HTMLElement>("mat-dialog-container button")];
  buttons.find(({ textContent }) => textContent.includes(answer))?.click();
  await leaving;
  expect(router.url).toBe(url);
});
