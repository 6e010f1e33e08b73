/*
 * Opens real dialogs in a browser and checks how they are answered, closed and focused. Most tests
 * open one, wait until its buttons are drawn, press one by its label and then look at the result
 * or at the focused element. All of them share one document, and the helpers search the whole of
 * it, so each test has to leave no dialog behind. Small components stand in for pages and forms
 * with fields to type in.
 */
import { ChangeDetectionStrategy, Component, inject, Injector } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { MatDialog, MatDialogState } from "@angular/material/dialog";
import { MatMenuModule } from "@angular/material/menu";
import { firstValueFrom } from "rxjs";
import { afterEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { Losses } from "../losses.ts";
import { openConfirm } from "./asks.ts";
import { closeTopmost } from "./close-topmost.ts";
import { DeleteConfirmationDialog } from "./delete-confirmation-dialog.ts";
import { ImageCropDialogComponent, type ImageCropResult } from "./image-crop-dialog.ts";
import { openDialog, openQuestion } from "./open-dialog.ts";
import { holdSecondPress } from "../look/second-press.ts";

const buttons = () => [...document.querySelectorAll<HTMLButtonElement>("mat-dialog-actions button")];
const labels = () => buttons().map((button) => button.innerText);
/**
 * Does nothing when no button has exactly this label, so tests first wait for the label to show.
 */
const press = (label: string) =>
  buttons()
    .find((button) => button.innerText === label)
    ?.click();

// The real clock comes back first, since the polling below waits by it. The containers have to be
// gone before the next test, or `buttons` would find old answers too.
afterEach(async () => {
  vi.useRealTimers();
  TestBed.inject(MatDialog).closeAll();
  await expect.poll(() => document.querySelector("mat-dialog-container")).toBeNull();
});

// The last row is a notice with a single button, which also counts as "yes".
it.each([
  ["event", "No, Keep It", "no"],
  ["event", "Yes, Delete It", "yes"],
  ["chat", "Ok, Got it", "yes"],
] as const)("the question %s answered with “%s” closes with %s", async (name, answer, result) => {
  const dialog = openQuestion(TestBed.inject(MatDialog), DeleteConfirmationDialog, { name });
  const closed = firstValueFrom(dialog.afterClosed());
  await expect.poll(labels).toContain(answer);
  press(answer);
  expect(await closed).toBe(result);
});

it("shows a group's name as text, and stays until it is answered", async () => {
  const descriptionMessage = "<img src=x> is locked.";
  const data = { headerMessage: "Locked", descriptionMessage, yesOptionMessage: "Request", noOptionMessage: "Cancel" };
  const dialog = openConfirm(TestBed.inject(MatDialog), data);
  await expect.poll(labels).toEqual(["Cancel", "Request"]);
  // Had the text been taken as markup, the image tag would be an element and missing from
  // `textContent`.
  expect(document.querySelector("mat-dialog-content")?.textContent).toBe(descriptionMessage);
  expect(dialog.disableClose).toBe(true);
});

it("closes by itself when it counts down", async () => {
  // Has to come before the dialog opens, because its constructor starts the interval.
  vi.useFakeTimers();
  const data = { headerMessage: "Every group will be unlocked", okayOptionMessage: "Okay", countsDown: true };
  const dialog = openConfirm(TestBed.inject(MatDialog), data);
  const closed = firstValueFrom(dialog.afterClosed());
  // The count is there at once, before the first tick.
  expect(dialog.componentInstance.answers).toEqual([{ text: "Okay (10)", result: "okay" }]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(dialog.componentInstance.answers).toEqual([{ text: "Okay (9)", result: "okay" }]);
  // Together with the first second this makes 10.5 seconds. The tenth tick, at 10 seconds, brings
  // the count to 0 and closes the dialog.
  await vi.advanceTimersByTimeAsync(9500);
  expect(await closed).toBe("okay");
});

it("cuts a round picture", async () => {
  const canvas = new OffscreenCanvas(300, 200);
  // Filled to the edges, so that any transparent pixel in the result comes from the cut and not
  // from the source.
  canvas.getContext("2d")?.fillRect(0, 0, 300, 200);
  const file = new File([await canvas.convertToBlob()], "me.png", { type: "image/png" });
  const data = { image: { target: { files: [file] } } };
  const dialog = openDialog<ImageCropDialogComponent, object, ImageCropResult>(
    TestBed.inject(MatDialog),
    ImageCropDialogComponent,
    { data },
  );
  const closed = firstValueFrom(dialog.afterClosed());
  // The picture loads and is cropped after the dialog opens; a press before that would find no
  // result to save.
  const isReady = () => !!dialog.componentInstance.cropped() && buttons().every((button) => !button.disabled);
  await expect.poll(isReady).toBe(true);
  press("Save Image");
  const picture = new Image();
  picture.src = `data:image/png;base64,${(await closed)?.croppedImage ?? ""}`;
  await picture.decode();
  const drawn = new OffscreenCanvas(picture.width, picture.height).getContext("2d");
  drawn?.drawImage(picture, 0, 0);
  // The fourth byte of a pixel is its opacity, from 0 to 255.
  const opacityAt = (x: number, y: number) => drawn?.getImageData(x, y, 1, 1).data[3];
  expect(picture.width).toBe(picture.height);
  // A circle in a square leaves the corner clear and the middle solid.
  expect([opacityAt(1, 1), opacityAt(picture.width / 2, picture.height / 2)]).toEqual([0, 255]);
});

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `<input aria-label="Current" /><input aria-label="New" />`,
})
class Form {}

/**
 * A menu within a menu: the item that opens the dialog goes away with its menu, so it can't take
 * the focus back afterwards.
 */
@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatMenuModule],
  template: `
    <textarea aria-label="Message"></textarea>
    <button [matMenuTriggerFor]="menu">More</button>
    <mat-menu #menu="matMenu">
      <button mat-menu-item [matMenuTriggerFor]="inner">Account</button>
    </mat-menu>
    <mat-menu #inner="matMenu"><button mat-menu-item (click)="open()">Password</button></mat-menu>
  `,
})
class Page {
  readonly #dialog = inject(MatDialog);
  open = () => openDialog(this.#dialog, Form);
}

/**
 * A field is known by its label, anything else by its text.
 */
const focused = () => document.activeElement?.ariaLabel ?? document.activeElement?.textContent.trim();

it("opened by itself, it takes no answer from whoever is typing, and then gives the field back", async () => {
  const page = TestBed.createComponent(Page);
  document.body.append(page.nativeElement);
  (page.nativeElement as HTMLElement).querySelector("textarea")?.focus();
  const question = openConfirm(TestBed.inject(MatDialog), {
    headerMessage: "Your group has ended",
    descriptionMessage: "Your video will be visible to everyone.",
    noOptionMessage: "Disable Video",
  });
  await expect.poll(labels).toEqual(["Disable Video"]);
  // Space and Enter would press a button that had the focus. The dialog must hold the focus
  // without giving it to its answer.
  await userEvent.keyboard("a [Enter]");
  const asked = document.querySelector("[role=alertdialog]");
  expect(asked?.contains(document.activeElement)).toBe(true);
  expect(asked?.ariaDescribedByElements?.map((text) => text.textContent)).toEqual([
    "Your video will be visible to everyone.",
  ]);
  // 0 is `MatDialogState.OPEN`: the keys above have closed nothing.
  expect(question.getState()).toBe(0);
  press("Disable Video");
  await expect.poll(focused).toBe("Message");
});

it("leaves the focus where its user moved it, and gives it back to the button whose menu opened it", async () => {
  const page = TestBed.createComponent(Page);
  document.body.append(page.nativeElement);
  // The triggers get their menus through bindings, which are set only by change detection.
  page.autoDetectChanges();
  (page.nativeElement as HTMLElement).querySelector("button")?.focus();
  await userEvent.keyboard("[Enter]");
  await expect.poll(focused).toBe("Account");
  await expect
    .poll(async () => {
      await userEvent.keyboard("[ArrowRight]"); // a menu that is still opening may miss it
      return focused();
    })
    .toBe("Password");
  // Subscribed before the key is pressed, as the event isn't repeated for those who come late.
  const opened = firstValueFrom(TestBed.inject(MatDialog).afterOpened);
  await userEvent.keyboard("[Enter]");
  const dialog = await opened;
  document.querySelector<HTMLElement>("[aria-label=New]")?.focus(); // before the dialog has come to rest
  await firstValueFrom(dialog.afterOpened());
  // One more frame, so that a focus set late by the dialog would be caught here.
  await new Promise(requestAnimationFrame);
  expect(focused()).toBe("New");
  await userEvent.keyboard("[Escape]");
  await expect.poll(focused).toBe("More");
});

it("gives the focus to a person's tile when the tile's button hides without it", async () => {
  const page = TestBed.createComponent(Page).nativeElement as HTMLElement;
  document.body.append(page);
  // Makes the element focusable, as it has to be to receive the focus in place of its button.
  page.tabIndex = 0;
  page.ariaLabel = "Bo";
  const button = page.querySelector("button") as HTMLElement;
  button.focus();
  openConfirm(TestBed.inject(MatDialog), { headerMessage: "Kick out?", noOptionMessage: "No" });
  await expect.poll(focused).toBe("No");
  // A hidden element can't take the focus, so the dialog has to find another place for it on
  // closing.
  button.style.visibility = "hidden";
  press("No");
  await expect.poll(focused).toBe("Bo");
});

it.each(["beside it", "under its answer"])(
  "a double click %s opens a question, and neither closes nor answers it",
  async (place) => {
    holdSecondPress();
    const dialog = TestBed.inject(MatDialog);
    const ask = () => openQuestion(dialog, DeleteConfirmationDialog, { name: "event" });
    // Opened only to measure where the last button, "Yes, Delete It", will stand the next time.
    const first = ask();
    await expect.poll(labels).toContain("Yes, Delete It");
    const answer = buttons().at(-1)?.getBoundingClientRect();
    first.close();
    await expect.poll(buttons).toEqual([]);

    const button = document.body.appendChild(document.createElement("button"));
    // Beside it, the button sits in the corner at 0, 0, where the second click would fall outside
    // the question. Otherwise it lies where the answer will appear, and the second click would
    // fall on that.
    const { left = 0, top = 0 } = (place === "beside it" ? undefined : answer) ?? {};
    button.style = `position: fixed; left: ${String(left)}px; top: ${String(top)}px; width: 100px; height: 30px`;
    button.onclick = ask;
    await userEvent.dblClick(button);
    button.remove();
    await expect.poll(labels).toContain("Yes, Delete It");
    // Either a close or an answer from the second click would have taken the dialog out of this
    // state.
    expect(dialog.openDialogs[0]?.getState()).toBe(MatDialogState.OPEN);
  },
);

it("a double click leaves open what its button opens and closes", async () => {
  holdSecondPress();
  const button = document.body.appendChild(document.createElement("button"));
  button.ariaExpanded = "false";
  // Each click that gets through flips the value, so two of them would end at "false" again.
  button.onclick = () => (button.ariaExpanded = String(button.ariaExpanded === "false"));
  await userEvent.dblClick(button);
  expect(button.ariaExpanded).toBe("true");
  // A later single click still counts, so the button isn't blocked for good.
  await userEvent.click(button);
  expect(button.ariaExpanded).toBe("false");
  button.remove();
});

@Component({ changeDetection: ChangeDetectionStrategy.Eager, template: `<input type="search" /><textarea></textarea>` })
class Letter {}

it("gives typed text up only when its user says so", async () => {
  const [dialog, losses] = [TestBed.inject(MatDialog), TestBed.inject(Losses)];
  const letter = openDialog(dialog, Letter);
  const wayBack = () => closeTopmost(TestBed.inject(Injector));
  const [search, text] = document.querySelectorAll<HTMLElement>("mat-dialog-container :is(input, textarea)");
  await userEvent.fill(search as HTMLElement, "Ana");
  // A search term isn't worth a question: the dialog may still close freely, and leaving the page
  // loses nothing.
  expect([letter.disableClose, losses.textOf("leave")]).toEqual([false, null]);
  await userEvent.fill(text as HTMLElement, "Dear team");
  expect(losses.textOf("leave")).toContain("lost");
  // Escape must not close the letter now. If it did, the next call would find no open dialog and
  // return false.
  await userEvent.keyboard("[Escape]");
  expect(wayBack()).toBe(true);
  await expect.poll(labels).toEqual(["Keep editing", "Discard"]);
  // The question itself is now on top, so this closes it without an answer. That isn't a "yes",
  // and the letter stays open with its text.
  wayBack();
  await expect.poll(labels).toEqual([]);
  expect(letter.getState()).toBe(MatDialogState.OPEN);
  wayBack();
  await expect.poll(labels).toEqual(["Keep editing", "Discard"]);
  press("Discard");
  await expect.poll(() => letter.getState()).toBe(MatDialogState.CLOSED);
  // With the letter closed there is nothing left to go back from, and nothing to lose.
  expect([wayBack(), losses.textOf("leave")]).toEqual([false, null]);
});
