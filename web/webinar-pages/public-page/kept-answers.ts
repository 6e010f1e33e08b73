type Answers = Record<string, string | number | string[] | null>;

/**
 * Keeps what is typed into a public form in this tab until it has arrived, as phones drop pages and payments are given
 * up. Empty answers stay out, so that an account can fill them later.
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
