import { reasonOf } from "../core/rest/remote.ts";

/** Sending a form: busy while the platform answers, then the words of its refusal, if any. */
export class FormAttempt {
  busy = false;
  refusal = "";

  async send(work: () => Promise<unknown>) {
    this.busy = true;
    this.refusal = "";
    try {
      await work();
    } catch (error) {
      this.refusal = reasonOf(error, "Vimo can't be reached. Check your connection and try again");
    } finally {
      this.busy = false;
    }
  }
}
