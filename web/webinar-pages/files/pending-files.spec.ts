/*
 * Checks how PendingFiles swaps temporary addresses in a text for lasting ones, with uploads that
 * succeed, are refused or never arrive.
 */
import { HttpErrorResponse } from "@angular/common/http";
import { expect, it, vi } from "vitest";
import { PendingFiles } from "./pending-files.ts";

const picture = (name: string) => new File(["x"], name, { type: "image/png" });

it("stores each file once, and the one before where it is refused", async () => {
  const files = new PendingFiles();
  const first = files.hold(picture("first.png"), "/webinar/media/old");
  // Chains the files: second falls back to first, and first to the old address.
  const second = files.hold(picture("second.png"), first);
  const upload = vi.fn(async (file: File) => {
    if (file.name !== "second.png") return `/webinar/media/${file.name}`;
    throw new HttpErrorResponse({ status: 413, error: { error: "Use a file of at most 10 MB" } });
  });
  // The second replaced the first, which undo may bring back.
  const refused = [{ name: "second.png", reason: "Use a file of at most 10 MB" }];
  // Only the second file is uploaded, as the text doesn't name the first. Its refusal leads back
  // through the first, not stored yet, to the old address.
  expect(await files.stored(`{"src":"${second}"}`, upload)).toEqual({ text: '{"src":"/webinar/media/old"}', refused });
  expect(await files.stored(`{"src":"${first}"}`, upload)).toEqual({
    text: '{"src":"/webinar/media/first.png"}',
    refused: [],
  });
  // Uploads nothing, as the first file already has its lasting address; the two calls are one per
  // file.
  await files.stored(first, upload);
  expect(upload).toHaveBeenCalledTimes(2);
});

it("stops at a lost connection: nothing else would arrive", async () => {
  const files = new PendingFiles();
  const address = files.hold(picture("a.png"));
  // Status 0 means that no response came, so the error is thrown on instead of listed as a
  // refusal.
  await expect(files.stored(address, () => Promise.reject(new HttpErrorResponse({ status: 0 })))).rejects.toThrow();
});
