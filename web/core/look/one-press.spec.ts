/*
 * Checks that `OnePress` holds back clicks just after its bound value has changed, and lets them
 * through later. Only `performance` is faked, so no time passes on that clock until the test
 * advances it.
 */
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
  answers: string | number = "";
  pressed = 0;
}

it("takes no press that was meant for what stood there a moment ago", () => {
  vi.useFakeTimers({ toFake: ["performance"] });
  const fixture = TestBed.createComponent(Answers);
  const { componentInstance: answers, nativeElement } = fixture;
  const button = (nativeElement as HTMLElement).querySelector("button");
  const become = (next: string | number) => {
    answers.answers = next;
    fixture.detectChanges();
  };
  // Dispatching runs the handlers at once, so a higher `pressed` means that the click has reached
  // the button.
  const counts = (detail: number) => {
    const { pressed } = answers;
    button?.dispatchEvent(new MouseEvent("click", { detail }));
    return answers.pressed > pressed;
  };
  // The `detail` of a click is its count in a row; a press by key has 0.
  const [key, pointer, secondOfDoubleClick] = [0, 1, 2];
  fixture.detectChanges();
  become("Mute, Kick out");
  expect([counts(pointer), counts(secondOfDoubleClick)], "nothing stood there").toEqual([true, false]);
  become("Kick out");
  expect([counts(pointer), counts(key)], "something else stood there").toEqual([false, false]);
  vi.advanceTimersByTime(700);
  expect([counts(pointer), counts(key)]).toEqual([true, true]);
  // Between numbers a key still counts at once, unlike after the change of text above, while the
  // pointer has to wait.
  become(1);
  become(0);
  expect([counts(pointer), counts(key)], "the button with the focus has moved").toEqual([false, true]);
  button?.dispatchEvent(new FocusEvent("focusin", { bubbles: true }));
  expect(counts(key), "it has got the focus by that").toBe(false);
  vi.useRealTimers();
});
