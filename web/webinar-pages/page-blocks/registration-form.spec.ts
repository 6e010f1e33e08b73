/*
 * Types telephone numbers into a rendered registration form, presses its button and compares what
 * reaches the visit's submit with what is expected, or looks for the remark if nothing may be
 * sent.
 */
import { TestBed } from "@angular/core/testing";
import { beforeEach, expect, it } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { RegistrationAnswers } from "../../../protocol/rest/registration-calls.ts";
import { PageVisit } from "./page-visit.ts";
import { RegistrationForm } from "./registration-form.ts";

let sent: RegistrationAnswers[] = [];

beforeEach(() => {
  sent = [];
  // A plain PageVisit isn't live, which makes the form inert, so nothing could be typed or
  // pressed.
  const visit = Object.assign(new PageVisit(), {
    isLive: true,
    submit: (answers: RegistrationAnswers) => sent.push(answers),
  });
  TestBed.configureTestingModule({ providers: [{ provide: PageVisit, useValue: visit }] });
  const form = TestBed.createComponent(RegistrationForm);
  form.componentRef.setInput("block", { data: { fields: [{ type: "tel", label: "Phone" }] } });
  form.detectChanges();
});

// The expected +1 comes from countryOfUser, so these cases hold where it finds a country with that
// code. "12 34" fails with four digits, as seven are the least.
it.each([
  ["+49 176 12345678", "+49 176 12345678"], // as phones copy it
  ["(0176) 1234-5678", "+1 (0176) 1234-5678"],
  ["٠١٧٦١٢٣٤٥٦٧", "+1 01761234567"],
  ["ask me later", undefined],
  ["12 34", undefined],
])("the telephone number %s is sent as %s", async (typed, number) => {
  const field = page.getByRole("textbox", { name: "Phone" });
  await userEvent.fill(field, typed);
  await userEvent.click(page.getByRole("button", { name: "Register Now" }));
  if (number) await expect.poll(() => sent).toEqual([{ phone: number }]);
  else {
    await expect.element(page.getByText("Use digits only, such as 555 0123")).toBeVisible();
    expect(sent).toEqual([]);
  }
});
