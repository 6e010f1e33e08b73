/*
 * Keeps the chips a host has picked for a random game and the categories they are picked from.
 * Creating a RandomChoice starts loading at once; categories come first, then the sub-categories
 * of those chosen, which are fetched again whenever a new category is picked. Chips hold names,
 * and the getters look these up in the loaded lists, so they give little or nothing until loading
 * is done. Errors end up in loadError, while refused picks have messages of their own.
 */
import type { TriviaCategory, TriviaSubCategory } from "../../../protocol/rest/random-trivia-calls.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import type { QuestionBankRemote } from "../question-bank-remote.ts";
import type { RandomChips } from "../panel/panel-state.ts";

export const noofQuestionList = [3, 5, 10, 15, 20, 25];
export const durationeachquestion = ["5 Sec", "10 Sec", "15 Sec", "20 Sec", "30 Sec", "60 Sec"];
const usualChips: RandomChips = {
  selectedNoOfQuestionAboutChips: [3],
  selectedDurationOfQuestionAboutChips: ["30 Sec"],
  selectedCategoryOfQuestionAboutChips: [],
  selectedSubCategoryOfQuestionAboutChips: [],
};
/**
 * The limit for categories and for sub-categories alike. Both refusal messages below name the
 * number too.
 */
const mostChosen = 2;

/** What a host chooses for a random game, and the options. */
export class RandomChoice {
  readonly #remote: QuestionBankRemote;
  readonly chips: RandomChips;
  /** By name. */
  toppingList: readonly TriviaCategory[] = [];
  toppingListAllSubCategory: readonly TriviaSubCategory[] = [];
  /** The sub-categories of the chosen categories, once they have loaded. */
  readonly #subCategories = new Map<TriviaCategory, readonly TriviaSubCategory[]>();
  loadError = "";
  questionCategoryErrorMessage = "";
  questionSubCategoryErrorMessage = "";

  constructor(remote: QuestionBankRemote, chips = usualChips) {
    this.#remote = remote;
    // A copy, because the select methods and the form write to the chips. Without it they would
    // change usualChips for the next choice, or the chips of a set that was already drawn.
    this.chips = structuredClone(chips);
    void this.load();
  }

  async load() {
    await this.#try(async () => {
      // If either request fails, both lists stay as they were and loadError is set.
      const [{ triviacategory }, { triviasubcategory }] = await Promise.all([
        this.#remote.getTriviaCategory(),
        this.#remote.getallTriviaSubCategory(),
      ]);
      this.toppingList = triviacategory.toSorted((one, other) =>
        one.triviaCategoryName.localeCompare(other.triviaCategoryName),
      );
      this.toppingListAllSubCategory = triviasubcategory;
      // Chips taken over from an earlier set may already name categories. Their sub-categories can
      // load only now, since `categories` finds names in toppingList.
      await this.#loadSubCategories();
    });
  }

  get categories() {
    const names = this.chips.selectedCategoryOfQuestionAboutChips;
    // A name that isn't in the loaded list is skipped.
    return names.flatMap(
      (name) => this.toppingList.find(({ triviaCategoryName }) => triviaCategoryName === name) ?? [],
    );
  }

  /** By name. */
  get toppingListSubCategory() {
    const offered = this.categories.flatMap((category) => this.#subCategories.get(category) ?? []);
    return offered.map(({ subCategoryName }) => subCategoryName).sort((one, other) => one.localeCompare(other));
  }

  get categoriesWithoutParts() {
    // A category whose sub-categories are still loading, or failed to load, has no entry and isn't
    // counted here.
    return this.categories.filter((category) => this.#subCategories.get(category)?.length === 0);
  }

  /** The choice as ids for the platform. */
  get ids() {
    const names = this.chips.selectedSubCategoryOfQuestionAboutChips;
    // A sub-category's id is its place in the full list, counted from 1: the third one gives 3,
    // and a name that isn't found gives 0. The list must therefore stay in the order in which it
    // arrived.
    const places = names.map(
      (name) => this.toppingListAllSubCategory.findIndex(({ subCategoryName }) => subCategoryName === name) + 1,
    );
    return {
      categoryId: this.categories.map(({ triviaCategoryId }) => triviaCategoryId),
      subCategoryID: places.length ? places : [0],
    };
  }

  selectCategoryOfQuestionChips(name: string) {
    const { chips } = this;
    const chosen = toggled(chips.selectedCategoryOfQuestionAboutChips, name);
    this.questionCategoryErrorMessage = chosen ? "" : "You should allow to select only 2 Categories.";
    this.questionSubCategoryErrorMessage = "";
    if (!chosen) return;
    chips.selectedCategoryOfQuestionAboutChips = chosen;
    // Read after the new categories are set, so that it no longer offers sub-categories of a
    // category just taken out. Those are then dropped from the choice.
    const offered = this.toppingListSubCategory;
    chips.selectedSubCategoryOfQuestionAboutChips = chips.selectedSubCategoryOfQuestionAboutChips.filter((each) =>
      offered.includes(each),
    );
    void this.#try(() => this.#loadSubCategories());
  }

  selectSubCategoryOfQuestionChips(name: string) {
    const chosen = toggled(this.chips.selectedSubCategoryOfQuestionAboutChips, name);
    this.questionSubCategoryErrorMessage = chosen ? "" : "You should allow to select only 2 SubCategories.";
    if (chosen) this.chips.selectedSubCategoryOfQuestionAboutChips = chosen;
  }

  async #loadSubCategories() {
    for (const category of this.categories) {
      // Sub-categories that have arrived are not asked for again. After a failure, the next try
      // goes on with those still missing.
      if (this.#subCategories.has(category)) continue;
      const { subCategory } = await this.#remote.getTriviaSubCategory(category.triviaCategoryId);
      this.#subCategories.set(category, subCategory);
    }
  }

  async #try(load: () => Promise<void>) {
    this.loadError = "";
    // The error is caught here, so callers may start a load without waiting for it.
    await load().catch((error: unknown) => {
      this.loadError = reasonOf(error, "The categories could not be loaded. Check your connection and try again.");
    });
  }
}

/** The choice with or without this name; null if there is no room for one more. */
function toggled(chosen: readonly string[], name: string) {
  // With two names chosen, a third gives null, while clicking one of the two leaves the other.
  if (chosen.includes(name)) return chosen.filter((each) => each !== name);
  return chosen.length < mostChosen ? [...chosen, name] : null;
}
