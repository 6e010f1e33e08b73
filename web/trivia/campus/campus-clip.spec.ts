/*
 * Checks that the play button outlasts the same question coming again, and goes when another
 * question comes.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { CampusClip } from "./campus-clip.ts";

it("can still be played when the room has told of its question once more", () => {
  const fixture = TestBed.createComponent(CampusClip);
  const show = (questionId: string) => {
    const texts = { questionText: "What is this?", optionA: "A", optionB: "B", optionC: "", optionD: "" };
    // A new object each time, so `ngOnChanges` runs even when the id is the same.
    fixture.componentRef.setInput("question", { questionId, ...texts, time: 1000, clip: {} });
    fixture.detectChanges();
    return (fixture.nativeElement as HTMLElement).querySelector("button") !== null;
  };
  expect(show("one")).toBe(false);
  // Called directly, in place of the `loaded` event of the video's component.
  fixture.componentInstance.offer(document.createElement("video"));
  expect([show("one"), show("two")]).toEqual([true, false]);
});
