/*
 * Sends a form whose work stays pending until the test refuses it, and follows the focus
 * meanwhile. While the form is busy it is inert and holds no focus. After the refusal the password
 * field gets it back.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { FormsModule } from "@angular/forms";
import { MatInput } from "@angular/material/input";
import { provideRouter } from "@angular/router";
import { expect, it } from "vitest";
import { ShortForm } from "./short-form.ts";

@Component({
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, MatInput, ShortForm],
  template: `
    <short-form heading="Sign in" button="Sign in" [work]="work">
      <input matInput type="password" name="password" [(ngModel)]="password" />
    </short-form>
  `,
})
class Page {
  password = "wrong";
  /**
   * Does nothing until the form is sent; then `work` puts the rejection of its own promise here.
   */
  refuse: () => void = () => undefined;
  work = () => new Promise<void>((_, reject) => (this.refuse = () => reject(new Error("refused"))));
}

it("stands still while it is sent, and has a refused password typed anew", async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  const page = TestBed.createComponent(Page);
  const element = page.nativeElement as HTMLElement;
  // Elements take focus only inside the document, and `createComponent` alone doesn't guarantee a
  // place that the test can rely on.
  document.body.append(element);
  await page.whenStable();
  const form = element.querySelector("form");
  form?.requestSubmit();
  await page.whenStable();
  expect(form?.inert).toBe(true);
  await expect.poll(() => document.activeElement).toBe(document.body);

  page.componentInstance.refuse();
  await expect.poll(() => form?.inert).toBe(false);
  // No field is invalid, since "wrong" breaks no validator, so the form falls back to its last
  // password field. The focus comes after the next render, hence the poll.
  await expect.poll(() => document.activeElement).toBe(element.querySelector("input"));
});
