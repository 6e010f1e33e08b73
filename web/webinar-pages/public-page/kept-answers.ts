type Answers = Record<string, string | number | string[] | null>;

/**
 * What is typed into a public form, in this tab until it has arrived: a phone drops the page while its owner looks
 * something up, and whoever gives up a payment finds the form as it was. Without what is empty: an account may know it later.
 */
export const keepAnswers = (form: string, answers: Answers) =>
  sessionStorage.setItem(
    form,
    JSON.stringify(answers, (_, answer: unknown) => (answer === "" ? undefined : answer)),
  );

export const keptAnswers = <Kept extends Answers>(form: string) =>
  JSON.parse(sessionStorage.getItem(form) ?? "{}") as Kept;

export const forgetAnswers = (form: string) => sessionStorage.removeItem(form);

export const registrationOf = (eventNumber: string) => `registration ${eventNumber}`;
