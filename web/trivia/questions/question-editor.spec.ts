/*
 * Checks when the editor stores a question, refuses it or keeps it as a draft. The form, media
 * slots and panel state are the real ones, while the remote's list and save methods are replaced
 * by fakes. Each test fills the form, saves or leaves it, and compares what reached the fake store
 * with what the form then holds.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import type { NewQuestion, TriviaQuestion } from "../../../protocol/trivia-question.ts";
import { roomWith } from "../../room/room-fixture.ts";
import { QuestionBankRemote } from "../question-bank-remote.ts";
import { TriviaPanelState } from "../panel/panel-state.ts";
import { MediaSlots } from "./media-slots.ts";
import { QuestionEditor } from "./question-editor.ts";

const question = (questionId: string): TriviaQuestion => ({
  questionId,
  eventId: "100",
  triviaType: "normal",
  questionText: `${questionId}?`,
  optionA: "Yes",
  optionB: "No",
  optionC: "",
  optionD: "",
  correctOption: "A",
  time: 30_000,
});

/** An editor whose event has these questions. */
function editorOf(...questionBank: TriviaQuestion[]) {
  const { me } = roomWith();
  // Without this, getAllQuestion returns before it asks for the list.
  me.isTriviaHost = true;
  const stored: NewQuestion[] = [];
  // Serves for new and changed questions alike. It echoes what it got, as the editor takes the
  // reply for the stored question.
  const store = async (written: NewQuestion) => {
    stored.push(written);
    return Promise.resolve({ questionBank: written });
  };
  Object.assign(TestBed.inject(QuestionBankRemote), {
    getquestionbytriviatype: () => Promise.resolve({ questionBank }),
    submitnewquestion: store,
    editquestion: store,
  });
  return { editor: TestBed.inject(QuestionEditor), stored };
}

function write(editor: QuestionEditor, questionText: string) {
  editor.QuestionForm.controls.questionText.setValue(questionText);
  editor.QuestionForm.markAsDirty();
  // Setting the value emits while the form may still be pristine, and then no draft is kept. This
  // second emission finds it dirty, so the draft is stored.
  editor.QuestionForm.updateValueAndValidity();
}

it("saves an option that has a picture once it has words", async () => {
  const { editor, stored } = editorOf();
  editor.QuestionForm.patchValue({ questionText: "Which bird?", optionA: "This", optionB: "That", correctOption: "A" });
  const { slots } = TestBed.inject(MediaSlots);
  slots.optionC.address = "blob:heron";
  // The validators of C and D read the slots, but a changed slot doesn't run them; this call does.
  editor.mediaChanged();
  await editor.saveNewQuestion();
  expect(stored).toEqual([]);
  expect(editor.QuestionForm.controls.optionC.errors).toEqual({ pictureAlone: true });
  slots.optionC.address = "";
  editor.mediaChanged();
  expect(editor.QuestionForm.valid).toBe(true);
  slots.optionC.address = "blob:heron";
  // Changing the text runs the validator of C by itself, so mediaChanged isn't needed again.
  editor.QuestionForm.patchValue({ optionC: "A heron" });
  await editor.saveNewQuestion();
  expect(stored).toMatchObject([{ optionC: "A heron" }]);
});

it("brings back what was being written when other questions are done", async () => {
  const [first, second] = [question("First"), question("Second")];
  const { editor, stored } = editorOf(first, second);
  const text = () => editor.QuestionForm.value.questionText;
  write(editor, "half a new one");
  editor.editQuestion(first);
  expect(text()).toBe("First?");
  write(editor, "first, half changed");
  // The drafts are now the new question and First, in that order. Second has none yet, so it opens
  // as it is stored.
  editor.editQuestion(second);
  write(editor, "second, changed");
  await editor.updateQuestion();
  expect(stored).toMatchObject([{ questionId: "Second", questionText: "Second, changed" }]);
  // Saving drops the draft of Second and opens the last one left, which is First. The reset below
  // drops that too, and the new question comes back.
  expect([editor.updated?.questionId, text()]).toEqual(["First", "first, half changed"]);
  editor.questionformreset();
  expect([editor.updated, text()]).toEqual([null, "half a new one"]);
  // The new question has no options yet, so going back neither saves nor clears it.
  await editor.backtoMainMenu();
  expect(text()).toBe("half a new one");
});

it("saves a complete question when its writer goes back, and keeps any other as it was left", async () => {
  const { editor, stored } = editorOf();
  write(editor, "Which?");
  await editor.backtoMainMenu();
  // Incomplete questions aren't even tried, which is why submitted stays false and no field is
  // marked.
  expect([stored, editor.QuestionForm.value.questionText, editor.submitted]).toEqual([[], "Which?", false]);
  editor.QuestionForm.patchValue({ optionA: "This", optionB: "That", correctOption: "B" });
  const { questionText: picture } = TestBed.inject(MediaSlots).slots;
  const panel = TestBed.inject(TriviaPanelState);
  panel.TS_showpanel = "questionpanel";
  // A slot's problem doesn't make the question incomplete. Going back therefore tries to save, is
  // refused, and leaves the panel open.
  picture.problem = "This picture is too large";
  await editor.backtoMainMenu();
  expect([stored, panel.TS_showpanel], "its writer reads why").toEqual([[], "questionpanel"]);
  picture.problem = "";
  await editor.backtoMainMenu();
  expect(stored).toMatchObject([{ questionText: "Which?", correctOption: "B" }]);
  expect(editor.QuestionForm.value.questionText).toBe("");
});
