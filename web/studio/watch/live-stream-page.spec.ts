/*
 * Plays a painted canvas in the page's player while the browser seems to refuse sound before a
 * click. The film is expected to run muted at first, and to go on with sound and controls after
 * one press on the picture.
 */
import { TestBed } from "@angular/core/testing";
import { afterEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { LiveStreamPage } from "./live-stream-page.ts";

afterEach(() => vi.unstubAllGlobals());

it("plays on, with its sound, after the first press on the picture", async () => {
  // Keeps the page's receiver from reaching a server. No message arrives, so the test sets the
  // stream and `isOnAir` itself.
  vi.stubGlobal("WebSocket", function (this: WebSocket) {
    this.close = () => {};
  });
  const fixture = TestBed.createComponent(LiveStreamPage);
  fixture.componentRef.setInput("stream", "s1");
  document.body.append(fixture.nativeElement as HTMLElement);
  fixture.autoDetectChanges();
  const { componentInstance: page } = fixture;
  const { nativeElement: video } = page.player();
  const canvas = document.createElement("canvas");
  // A captured canvas gives new frames only when it is painted, so it is painted again and again.
  const painting = setInterval(() => canvas.getContext("2d")?.fillRect(0, 0, 300, 150), 50);
  video.srcObject = canvas.captureStream();
  // Only the first call is refused, as browsers do before a click. Later ones reach the real
  // `play`.
  vi.spyOn(video, "play").mockRejectedValueOnce(new DOMException("No click yet", "NotAllowedError"));
  page.isOnAir = true;
  await page.gate.playOn(video);
  fixture.detectChanges();
  expect([video.muted, video.paused]).toEqual([true, false]);
  await userEvent.click(video, { position: { x: 30, y: 30 } });
  expect([video.muted, video.paused, video.controls]).toEqual([false, false, true]);
  clearInterval(painting);
});
