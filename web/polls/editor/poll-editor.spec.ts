/*
 * Checks the poll editor at three levels: the rules for adding and removing options, the tidying
 * of texts, and the dialog in a real browser. The first two are tables of inputs and expected
 * results. The last holds a save open by hand, so that it can type and click while the dialog is
 * busy, then refuses the save and carries on editing.
 */
import { NgZone } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { MatDialog } from "@angular/material/dialog";
import { expect, it } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { PollLetter, PollQuestionBank } from "../../../protocol/poll-record.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { keepFocus } from "../../core/look/keep-focus.ts";
import { isRemovable, nextOption } from "./option-rows.ts";
import { PollFormDialog, type PollFormData } from "./poll-form-dialog.ts";
import { tidy } from "./poll-texts.ts";

// In "ABCDEG" the gap at F matters: E can go because nothing follows it directly, G can't because
// F isn't shown, and nothing can come because the first free letter, F, lies before G. A and B
// can't go in any row.
it.each([
  ["AB", "", "C"],
  ["ABCDE", "E", "F"],
  ["ABCDEG", "E", null],
  ["ABCDEFGHIJKLMNOPQRST", "T", null],
])("with the options %s, %j can go and %j can come", (shown, removable, next) => {
  const letters = new Set([...shown] as PollLetter[]);
  expect([...letters].filter((letter) => isRemovable(letter, letters)).join("")).toBe(removable);
  expect(nextOption(letters)).toBe(next);
});

it.each([
  ["  when   do we launch? ", "When do we launch?"],
  ["élan", "Élan"],
  ["2 weeks", "2 weeks"],
  ["   ", ""],
])("keeps %j as %j", (typed, kept) => {
  expect(tidy(typed)).toBe(kept);
});

// The steps build on each other: the text typed before the save has to be there still when typing
// resumes after the refusal.
it("stands still while it is being saved, and goes on where its user was when that is refused", async () => {
  keepFocus();
  const sent: PollQuestionBank[] = [];
  // Replaced by the promise's resolver once save is called, so the test decides when and how the
  // save ends.
  let answer = (_isSaved: boolean) => {};
  const save = (poll: PollQuestionBank) => {
    sent.push(poll);
    return new Promise<boolean>((resolve) => (answer = resolve));
  };
  const poll = { questionText: "Lunch?", optionA: "Yes", optionB: "No" } as PollQuestionBank;
  const data: PollFormData = { poll, pollType: "Public", isWebinar: false, save };
  const open = () => openDialog(TestBed.inject(MatDialog), PollFormDialog, { data });
  const dialog = TestBed.inject(NgZone).run(open);
  const second = () => dialog.componentInstance.form.controls.optionB.value;
  // The button is looked up while the dialog is inert too, which takes it out of the accessibility
  // tree, so hidden elements have to be included.
  const cancel = page.getByRole("button", { name: "Cancel", includeHidden: true });

  await userEvent.click(page.getByLabelText("Option B"));
  await userEvent.keyboard("pe[Enter][Enter]");
  await userEvent.keyboard("!");
  // Without force the click would wait for the button to become reachable, which an inert dialog
  // prevents.
  await userEvent.click(cancel, { force: true });
  // "No" plus "pe" gives "Nope". The second Enter sent nothing, the "!" was not typed, and state 0
  // means that the dialog is still open.
  expect([second(), sent.length, dialog.getState()]).toEqual(["Nope", 1, 0]);

  answer(false);
  await expect.poll(() => document.activeElement?.id).toBe("optionB");
  await userEvent.keyboard("!");
  expect(second()).toBe("Nope!");
  await userEvent.click(cancel);
  await expect.poll(() => document.querySelector("mat-dialog-container")).toBeNull();
});
