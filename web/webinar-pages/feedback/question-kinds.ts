/*
 * Describes the kinds of feedback questions and builds and checks questions of them. A new
 * question takes its wording from the table of kinds and its extra fields from its type, with
 * fresh ids. The check goes over a form's questions and reports by question id, so that a message
 * can be matched to its question.
 */
import {
  answerLimits,
  characterLimitOf,
  type FeedbackFormConfig,
  type FeedbackQuestion,
  isTextType,
  newOptionId,
  newQuestionId,
  type QuestionType,
  starLimits,
} from "../../../protocol/webinar/feedback-form.ts";

/**
 * How a kind is presented, apart from the fields that a question of it stores.
 */
interface Kind {
  label: string;
  icon: string;
  description: string;
  /** What a new question asks. */
  asks: string;
}

/** Kinds of questions, in the order in which they are offered. */
export const questionKinds: Record<QuestionType, Kind> = {
  text: {
    label: "Short Text",
    icon: "short_text",
    description: "Single-line free-text answer",
    asks: "Your question",
  },
  textarea: {
    label: "Long Text",
    icon: "notes",
    description: "Multi-line free-text answer",
    asks: "Tell us more",
  },
  radio: {
    label: "Multiple Choice",
    icon: "radio_button_checked",
    description: "Attendee selects exactly one option",
    asks: "Choose one option",
  },
  checkbox: {
    label: "Checkboxes",
    icon: "check_box",
    description: "Attendee may select multiple options",
    asks: "Select all that apply",
  },
  dropdown: {
    label: "Dropdown",
    icon: "arrow_drop_down_circle",
    description: "Attendee picks one option from a list",
    asks: "Select an option",
  },
  star_rating: { label: "Stars", icon: "star", description: "A rating with stars", asks: "How was it?" },
  nps: {
    label: "0 to 10",
    icon: "linear_scale",
    description: "How likely people are to recommend you",
    asks: "How likely are you to recommend this?",
  },
};

/**
 * The cast admits that a type may be absent from the table. Such a type is shown under its own
 * name instead of failing.
 */
export const kindOf = (type: string): Kind =>
  (questionKinds as Partial<Record<string, Kind>>)[type] ?? {
    label: type,
    icon: "help",
    description: "",
    asks: "New question",
  };

/**
 * Decides both whether a new question starts with options and whether the check below asks for
 * them, so the two stay in step.
 */
export const hasOptions = (type: string) => ["radio", "checkbox", "dropdown"].includes(type);
export const getQuestionCharacterLimit = ({ characterLimit, type }: FeedbackQuestion) =>
  characterLimitOf(characterLimit, type);

/** The fields that only this kind has, as they start. */
export function fieldsOfKind(type: string): Partial<FeedbackQuestion> {
  // The type check also narrows `type`, which makes it a valid key of `answerLimits`.
  if (isTextType(type)) return { placeholder: "", characterLimit: answerLimits[type].usual };
  // Ids are made on each call, so two new questions never share their options' ids.
  if (hasOptions(type)) return { options: ["Option 1", "Option 2"].map((label) => ({ id: newOptionId(), label })) };
  if (type === "star_rating") return { maxRating: starLimits.usual };
  return type === "nps" ? { minLabel: "Not likely", maxLabel: "Extremely likely" } : {};
}

/**
 * Accepts an unknown type too: it gets the label "New question" and no extra fields.
 */
export const buildDefaultQuestion = (type: string): FeedbackQuestion => ({
  id: newQuestionId(),
  type,
  label: kindOf(type).asks,
  required: false,
  locked: false,
  ...fieldsOfKind(type),
});

/** What keeps a form from working, by question. */
export function validateSchema({ questions }: Pick<FeedbackFormConfig, "questions">) {
  // Gives the first problem found, so a question has one message at most. Missing options count as
  // none and fail, while a missing star count takes the usual one and is checked like any other.
  const problemOf = ({ label, type, options = [], maxRating: stars = starLimits.usual }: FeedbackQuestion) => {
    if (!label.trim()) return "Question label cannot be empty.";
    if (hasOptions(type) && options.length < 2) return "Please add at least 2 options.";
    // Two options of which one holds only spaces pass the count above and stop here.
    if (hasOptions(type) && options.some((option) => !option.label.trim())) return "Write a text for each option.";
    if (type === "star_rating" && (stars < starLimits.least || stars > starLimits.most))
      return "Star count must be between 3 and 10.";
    return null;
  };
  // Questions without a problem drop out, so an empty list means that the form can be used.
  return questions.flatMap((question) => {
    const message = problemOf(question);
    return message === null ? [] : { questionId: question.id, message };
  });
}
