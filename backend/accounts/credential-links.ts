import type { Sender } from "../../protocol/rest/call.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Attempts } from "../brakes/attempts.ts";
import type { Outbox } from "../outbox/outbox.ts";
import type { TextMessages } from "../outbox/text-messages.ts";
import { Refusal } from "../refusal.ts";
import type { Accounts, Credential } from "./accounts.ts";
import { type CredentialCodes, goodFor } from "./credential-codes.ts";

const day = 24 * 60 * 60_000;
const mails = { person: 20, network: 5000, all: 50_000, within: day };
const texts = { person: 20, network: 300, all: 5000, within: day };
/** Codes to one address or number. Strangers may ask for them, too: that uses up only what their network may. */
const toOne = { person: 10, network: 50, within: day };

/** Links an address or a number to the account of whoever gets the code that is sent there. */
export class CredentialLinks {
  readonly #accounts: Accounts;
  readonly #codes: CredentialCodes;
  readonly #outbox: Outbox;
  readonly #texts: TextMessages | null;
  readonly #attempts: Attempts;

  constructor(
    accounts: Accounts,
    codes: CredentialCodes,
    outbox: Outbox,
    texts: TextMessages | null,
    attempts: Attempts,
  ) {
    this.#accounts = accounts;
    this.#attempts = attempts;
    this.#codes = codes;
    this.#outbox = outbox;
    this.#texts = texts;
  }

  /** Sends a code and returns where to find it: in a text message, in a mail, or with the mails that stay here. */
  async sendCode(user: UserRecord, credential: Credential, sender: Sender) {
    const isForPhone = "mobileNumber" in credential;
    if (isForPhone ? user.isMobileVerify : user.isEmailVerify) throw new Refusal("This is verified already", 409);
    // A text message costs money, and without a service for them its mail goes to the user's address.
    if (isForPhone && !user.isEmailVerify) throw new Refusal("Verify your email address first", 403);
    const aim = nameOf(credential);
    this.#codes.expectPause(user.id, this.#wayTo); // whoever doesn't wait uses up nothing of their neighbours'
    this.#attempts.expectFrom(sender, isForPhone ? "text messages" : "codes by email", isForPhone ? texts : mails);
    this.#attempts.expectFrom(sender, `codes to ${aim}`, toOne);
    const code = this.#codes.create(user.id, aim);
    const words = `${code} is your code for Vimo. It is valid for ten minutes.`;
    if (isForPhone && this.#texts) {
      await this.#texts.send(aim, words).catch((error: unknown) => {
        this.#codes.forget(user.id); // the next try needn't wait
        throw error;
      });
      return this.#wayTo(aim);
    }
    // Without a way to send text messages codes go by mail: nobody is told that a phone has rung.
    this.#outbox.send(isForPhone ? user.email : aim, {
      from: "Vimo",
      isOurOwn: true,
      subject: isForPhone ? `Text message to ${aim}` : "Your code for Vimo",
      html: `<p>${words}</p><p>If you didn't ask for it, ignore this email.</p>`,
      awaitedBy: this.#attempts.payerOf(sender),
      goodUntil: Date.now() + goodFor,
    });
    return this.#wayTo(aim);
  }

  #wayTo = (credential: string) => {
    if (!credential.includes("@") && this.#texts) return "text";
    return this.#outbox.isEmptied ? "mail" : "outbox";
  };

  link(user: UserRecord, credential: Credential, code: string) {
    this.#codes.expect(user.id, nameOf(credential), code);
    return this.#accounts.link(user.id, credential);
  }
}

const nameOf = (credential: Credential) => ("email" in credential ? credential.email : credential.mobileNumber);
