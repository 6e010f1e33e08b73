/*
 * Checks that a key press which belongs to an input method never reaches a field, while the next
 * ordinary one does.
 */
import { expect, it } from "vitest";
import { leaveKeysToInputMethod } from "./input-method.ts";

it("keeps the Enter that confirms a word from fields, and gives them the next one", () => {
  leaveKeysToInputMethod();
  const field = document.body.appendChild(document.createElement("input"));
  const heard: string[] = [];
  for (const kind of ["keydown", "keyup"] as const) field.addEventListener(kind, () => heard.push(kind));
  const press = (keyCode: number) => {
    const enter = { key: "Enter", code: "Enter", bubbles: true };
    field.dispatchEvent(new KeyboardEvent("keydown", { ...enter, keyCode }));
    // The keyup has the ordinary code 13 even after a keydown with 229, so it can only be
    // recognised by the keydown before it.
    field.dispatchEvent(new KeyboardEvent("keyup", { ...enter, keyCode: 13 }));
  };
  press(229);
  expect(heard).toEqual([]);
  press(13);
  expect(heard).toEqual(["keydown", "keyup"]);
  field.remove();
});
