/*
 * Holds the wording of the trivia's confirmations and short messages, apart from the code that
 * shows them. A key of triviaQuestions is the status handed to TriviaDialogComponent, which picks
 * the entry and, for a test, its ofTest text. "satisfies" checks each entry but keeps the exact
 * keys, so a misspelt status fails to compile, and renaming a key means changing its callers too.
 * The meaning of "no" depends on the entry: mostly it leaves things as they are, but in the
 * question about saving before leaving it discards the questions.
 */
import type { QuestionTexts } from "../../core/dialogs/question.ts";

/**
 * Not the TriviaQuestion of the protocol, which is a question of the game itself; this one is the
 * text of a dialog. Entries differ in which optional texts they have, so TriviaDialogComponent
 * reads them through this type: a missing ofTest or title is then simply undefined and gets its
 * fallback there.
 */
export interface TriviaQuestion extends QuestionTexts {
  /** The same question for a test. */
  ofTest?: string;
}

/** Questions before something of a game is given up. */
export const triviaQuestions = {
  "Stop Trivia": {
    question: "Are you sure, you want to stop the Trivia? The game ends for everyone, without results.",
    ofTest: "Are you sure, you want to stop the Trivia? The game ends for everyone. The answers are saved as a file.",
    no: "No, go on",
    yes: "Yes, stop it",
  },
  "Finish Trivia": {
    question:
      "Are you sure, you want to finish the Trivia? You go back to your questions, and can't download the results any more. Players keep theirs until they leave them.",
    ofTest:
      "Are you sure, you want to finish the Trivia? You go back to your questions. The answers are saved as a file.",
    no: "No",
    yes: "Yes, finish it",
  },
  "Host Exit Trivia": {
    question: "Are you sure, you want to Exit Trivia? The game ends, and you can't download its results any more.",
    ofTest: "Are you sure, you want to Exit Trivia? The game ends. The answers are saved as a file.",
    no: "No, don't exit",
    yes: "Yes, exit trivia",
  },
  "Stop Playing Trivia": {
    question: "Are you sure, you want to stop playing? Your group goes on without you.",
    no: "No",
    yes: "Yes, stop playing",
  },
  "Participant Exit Trivia": {
    question: "Close the results? You stay in the event.",
    no: "No, stay here",
    yes: "Yes, exit trivia",
  },
  Delete: {
    question: "Are you sure, you want to delete this question?",
    no: "No, don't delete it",
    yes: "Yes, delete it",
  },
  "Delete All": {
    question: "Are you sure, you want to delete all your questions?",
    no: "No, don't delete it",
    yes: "Yes, delete all",
  },
  "Import Excel": {
    title: "Confirm?",
    question:
      "Are you sure, you want to go back to the main menu? Going back to the main menu will discard your import excel changes.",
    no: "No, don't discard",
    yes: "Yes, discard",
  },
  "Discard Changes": {
    title: "Confirm?",
    question:
      "Are you sure, you want to go back to the main menu? Going back to the main menu will discard your changes.",
    no: "No, don't discard",
    yes: "Yes, discard",
  },
  "Play Vimoria Question": {
    title: "Confirm?",
    question: "Will you like to save your changes or discard your changes before leaving?",
    no: "Discard the questions",
    yes: "Save",
    isHarmless: true,
  },
  "Cancel Trivia": {
    question: "Are you sure, you want to cancel the Trivia?",
    no: "No",
    yes: "Yes, cancel it",
  },
} satisfies Record<string, TriviaQuestion>;

/** Messages that need no answer. */
export const triviaMessages = {
  Submitted: "Your question has been saved.",
  Updated: "Your question has been updated.",
  Deleted: "Your question has been deleted.",
  "Questions Deleted": "Your questions have been deleted.",
  "Option C": "Option C is blank",
  "Option D": "Option D is blank",
  null: "Selected file is blank.",
  max: "A file can have 50 questions at most.",
  Imported: "Your questions have been uploaded.",
  Fewer: "There are no more questions for this choice.",
  Join: "Please wait until someone joins the meeting.",
  Admit: "Admit somebody first.",
};
