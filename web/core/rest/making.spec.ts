/*
 * Leads one `Making` through three rounds: a lost answer that ends in a change, a lasting refusal,
 * and a thing that was deleted meanwhile. They share one object, so each round also shows that the
 * one before left nothing behind.
 */
import { HttpErrorResponse } from "@angular/common/http";
import { expect, it, vi } from "vitest";
import { Making } from "./making.ts";
import { RoomError } from "./remote.ts";

const late = new RoomError("No answer", "NO_ANSWER");

it("changes what a try without an answer has made, until that is answered", async () => {
  const make = vi.fn((text: string) => Promise.resolve({ text, id: 1 }));
  const change = vi.fn(({ id }: { id: number }, text: string) => Promise.resolve({ text, id }));
  const making = new Making(make, change);
  make.mockRejectedValueOnce(late);
  await expect(making.store("Tee?")).rejects.toBe(late);
  change.mockRejectedValueOnce(late);
  await expect(making.store("Tea?")).rejects.toBe(late);
  expect(await making.store("Tea?")).toEqual({ text: "Tea?", id: 1 });
  // The second try repeats the first text, and the third makes nothing, as `Making` already holds
  // what was made.
  expect(make.mock.calls).toEqual([["Tee?"], ["Tee?"]]);

  // Without a code the error isn't passing, so "Cake?" is made and not changed.
  make.mockRejectedValueOnce(new RoomError("Too long"));
  await expect(making.store("Cake and…")).rejects.toThrow("Too long");
  await making.store("Cake?");
  expect(make).toHaveBeenLastCalledWith("Cake?");
  expect(change).toHaveBeenCalledTimes(2);

  make.mockRejectedValueOnce(late);
  await expect(making.store("Pie?")).rejects.toBe(late);
  const gone = new HttpErrorResponse({ status: 404 });
  change.mockRejectedValueOnce(gone);
  await expect(making.store("Pie!")).rejects.toBe(gone); // the first try's thing was deleted
  // The 404 cleared both fields, so this makes a new thing.
  await making.store("Pie!");
  expect(make).toHaveBeenLastCalledWith("Pie!");
});
