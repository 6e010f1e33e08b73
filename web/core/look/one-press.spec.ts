import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { OnePress } from "./one-press.ts";

@Component({
  selector: "some-answers",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [OnePress],
  template: `<div [onePress]="answers">
    <button (click)="pressed = pressed + 1">{{ answers }}</button>
  </div>`,
})
class Answers {
  answers = "";
  pressed = 0;
}

it("takes no press that was meant for what stood there a moment ago", async () => {
  vi.useFakeTimers({ toFake: ["performance"] });
  const fixture = TestBed.createComponent(Answers);
  const { componentInstance: answers, nativeElement } = fixture;
  const press = (detail = 1) =>
    (nativeElement as HTMLElement).querySelector("button")?.dispatchEvent(new MouseEvent("click", { detail }));
  fixture.detectChanges();
  answers.answers = "Mute, Kick out";
  fixture.detectChanges();
  press();
  press(2);
  expect(answers.pressed, "a double click").toBe(1);
  answers.answers = "Kick out";
  fixture.detectChanges();
  press();
  expect(answers.pressed).toBe(1);
  press(0);
  expect(answers.pressed, "a key presses what has the focus").toBe(2);
  (nativeElement as HTMLElement).querySelector("button")?.dispatchEvent(new FocusEvent("focusin", { bubbles: true }));
  press(0);
  expect(answers.pressed, "but not what has got it by the change").toBe(2);
  vi.advanceTimersByTime(700);
  press();
  expect(answers.pressed).toBe(3);
  vi.useRealTimers();
});
