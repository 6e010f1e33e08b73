import type { Accounts } from "../accounts/accounts.ts";
import { again, contained } from "../listeners.ts";

const hour = 60 * 60_000;

interface Holder {
  /** Sends what may leave by now, and keeps the rest. */
  sendHeld(): Promise<void>;
}

/** Mails that wait until their host's address is proved, and then for a day on which there is room for them. */
export class HeldMails {
  readonly #holders: readonly Holder[];
  #sending = Promise.resolve();
  readonly stop: () => void;

  constructor(accounts: Pick<Accounts, "proved">, holders: readonly Holder[]) {
    this.#holders = holders;
    accounts.proved.add(() => this.#send());
    this.stop = again("Sending mails that were held", hour, () => this.#send());
  }

  /** Sends in one run after the other, or somebody would get a mail twice. */
  #send() {
    return (this.#sending = this.#sending.then(async () => {
      for (const holder of this.#holders) await contained("Sending mails that were held", () => holder.sendHeld());
    }));
  }
}
