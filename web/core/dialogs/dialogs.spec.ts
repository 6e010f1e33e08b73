import { TestBed } from "@angular/core/testing";
import { MatDialog } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";
import { afterEach, expect, it, vi } from "vitest";
import { ConfirmDialog } from "./confirm.ts";
import { DeleteConfirmationDialog } from "./delete-confirmation-dialog.ts";
import { ImageCropDialogComponent, type ImageCropResult } from "./image-crop-dialog.ts";

const buttons = () => [...document.querySelectorAll<HTMLButtonElement>("mat-dialog-actions button")];
const labels = () => buttons().map((button) => button.innerText);
const press = (label: string) =>
  buttons()
    .find((button) => button.innerText === label)
    ?.click();

afterEach(async () => {
  vi.useRealTimers();
  TestBed.inject(MatDialog).closeAll();
  await expect.poll(() => document.querySelector("mat-dialog-container")).toBeNull();
});

it.each([
  ["event", "No, Keep It", "no"],
  ["event", "Yes, Delete It", "yes"],
  ["chat", "Ok, Got it", "yes"],
] as const)("the question %s answered with “%s” closes with %s", async (name, answer, result) => {
  const dialog = TestBed.inject(MatDialog).open(DeleteConfirmationDialog, { data: { name } });
  const closed = firstValueFrom(dialog.afterClosed());
  await expect.poll(labels).toContain(answer);
  press(answer);
  expect(await closed).toBe(result);
});

it("shows a group's name as text, and stays until it is answered", async () => {
  const descriptionMessage = "<img src=x> is locked.";
  const data = { headerMessage: "Locked", descriptionMessage, yesOptionMessage: "Request", noOptionMessage: "Cancel" };
  const dialog = TestBed.inject(MatDialog).open(ConfirmDialog, { data });
  await expect.poll(labels).toEqual(["Cancel", "Request"]);
  expect(document.querySelector("mat-dialog-content")?.textContent).toBe(descriptionMessage);
  expect(dialog.disableClose).toBe(true);
});

it("closes by itself when it counts down", async () => {
  vi.useFakeTimers();
  const descriptionMessage = "Every group will be unlocked in 10 Seconds.";
  const data = { headerMessage: "Groups", descriptionMessage, okayOptionMessage: "Okay (10)" };
  const dialog = TestBed.inject(MatDialog).open(ConfirmDialog, { data });
  const closed = firstValueFrom(dialog.afterClosed());
  await vi.advanceTimersByTimeAsync(1000);
  expect(dialog.componentInstance.answers).toEqual([{ text: "Okay (9)", result: "Okay" }]);
  await vi.advanceTimersByTimeAsync(9500);
  expect(await closed).toBe("Okay");
});

it("cuts a round picture", async () => {
  const canvas = new OffscreenCanvas(300, 200);
  canvas.getContext("2d")?.fillRect(0, 0, 300, 200);
  const file = new File([await canvas.convertToBlob()], "me.png", { type: "image/png" });
  const data = { image: { target: { files: [file] } } };
  const dialog = TestBed.inject(MatDialog).open<ImageCropDialogComponent, object, ImageCropResult>(
    ImageCropDialogComponent,
    { data },
  );
  const closed = firstValueFrom(dialog.afterClosed());
  const isReady = () => !!dialog.componentInstance.cropped() && buttons().every((button) => !button.disabled);
  await expect.poll(isReady).toBe(true);
  press("Save Image");
  const picture = new Image();
  picture.src = `data:image/png;base64,${(await closed)?.croppedImage ?? ""}`;
  await picture.decode();
  const drawn = new OffscreenCanvas(picture.width, picture.height).getContext("2d");
  drawn?.drawImage(picture, 0, 0);
  const opacityAt = (x: number, y: number) => drawn?.getImageData(x, y, 1, 1).data[3];
  expect(picture.width).toBe(picture.height);
  expect([opacityAt(1, 1), opacityAt(picture.width / 2, picture.height / 2)]).toEqual([0, 255]);
});
