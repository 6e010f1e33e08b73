/*
 * One test leads ScreenAwake through a refused request, a granted lock, a lock that the browser
 * releases and the final release. The browser's wake lock is mocked, so the number of requests
 * shows when the service asks again.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { ScreenAwake } from "./screen-awake.ts";

it("holds the screen awake while that is wanted, also where a browser waits for a touch or has let go", async () => {
  const locks = [0, 1].map(() => Object.assign(new EventTarget(), { release: vi.fn() }) as unknown as WakeLockSentinel);
  const [first, second] = locks as [WakeLockSentinel, WakeLockSentinel];
  const request = vi.spyOn(navigator.wakeLock, "request").mockResolvedValue(second).mockResolvedValueOnce(first);
  // After the reset the answers come in this order: a refusal, the first lock, the second lock.
  request.mockReset().mockRejectedValueOnce(new DOMException("", "NotAllowedError"));
  request.mockResolvedValueOnce(first).mockResolvedValueOnce(second);
  const awake = TestBed.inject(ScreenAwake);
  await awake.hold();
  expect(request, "nobody waits yet").not.toHaveBeenCalled();
  awake.look(true);
  // The request made by "look" may still be open, and "hold" does nothing meanwhile. Polling
  // repeats the touch until the refusal has arrived and a second request goes out.
  await expect.poll(() => awake.hold().then(() => request.mock.calls.length)).toBe(2);
  first.dispatchEvent(new Event("release"));
  await awake.hold();
  awake.look(false);
  expect(request).toHaveBeenCalledTimes(3);
  expect(second.release).toHaveBeenCalledTimes(1);
});
