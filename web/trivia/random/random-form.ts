/*
 * Shows a RandomChoice as rows of chips and writes the clicks back to it. Number and duration take
 * one value, so a click replaces the whole list; categories and sub-categories go through the
 * choice's methods, which limit them and set the messages shown under the rows. The row of
 * sub-categories appears once a chosen category is found among the loaded ones. If loading failed,
 * its message comes with a button that starts the load again.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { ChipRow } from "./chip-row.ts";
import { durationeachquestion, noofQuestionList, type RandomChoice } from "./random-choice.ts";

/** Chooses how many questions are drawn, of which kind, and how long each may be answered. */
@Component({
  selector: "random-form",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ChipRow, MatButton, MatIcon],
  template: `
    <chip-row
      heading="Number of Questions"
      [values]="noofQuestionList"
      [chosen]="choice.chips.selectedNoOfQuestionAboutChips"
      (choose)="choice.chips.selectedNoOfQuestionAboutChips = [$event]"
    />
    <chip-row
      heading="Duration of Each Question"
      [values]="durationeachquestion"
      [chosen]="choice.chips.selectedDurationOfQuestionAboutChips"
      (choose)="choice.chips.selectedDurationOfQuestionAboutChips = [$event]"
    />
    <chip-row
      heading="Categories (Select upto any 2 Categories)"
      [values]="categoryNames"
      [chosen]="choice.chips.selectedCategoryOfQuestionAboutChips"
      (choose)="choice.selectCategoryOfQuestionChips($event)"
    >
      @if (choice.questionCategoryErrorMessage; as problem) {
        <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ problem }}</p>
      }
    </chip-row>
    @if (choice.categories.length) {
      <chip-row
        heading="Sub Categories (optional, up to 2)"
        [values]="choice.toppingListSubCategory"
        [chosen]="choice.chips.selectedSubCategoryOfQuestionAboutChips"
        (choose)="choice.selectSubCategoryOfQuestionChips($event)"
      >
        @for (category of choice.categoriesWithoutParts; track category.triviaCategoryId) {
          <p class="muted">There is no sub category for {{ category.triviaCategoryName }}</p>
        }
        @if (choice.questionSubCategoryErrorMessage; as problem) {
          <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ problem }}</p>
        }
      </chip-row>
    }
    @if (choice.loadError; as problem) {
      <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ problem }}</p>
      <button matButton="tonal" type="button" (click)="choice.load()">Try again</button>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vimo-space-5);
      justify-items: start;
    }
  `,
})
export class RandomForm {
  /**
   * Held as a field because the template can reach members of the class, but not imported
   * constants.
   */
  readonly noofQuestionList = noofQuestionList;
  readonly durationeachquestion = durationeachquestion;
  /**
   * The form changes this object in place and has no output, so whoever passes it in reads the
   * result from the same object. It isn't set yet while the constructor runs.
   */
  @Input({ required: true }) choice!: RandomChoice;

  get categoryNames() {
    // Already in order, as the choice sorts its list on loading. Empty until then.
    return this.choice.toppingList.map(({ triviaCategoryName }) => triviaCategoryName);
  }
}
