import { createTransport, type Transporter } from "nodemailer";
import { type Settings, WrongSetting } from "../settings.ts";
import type { Outbox, WaitingMail } from "./outbox.ts";

const [second, minute, hour] = [1000, 60_000, 3_600_000];
/** Some servers refuse a sender's first try on purpose. What can't leave within two days is given up. */
const pauses = [10 * second, minute, 5 * minute, 15 * minute, hour, 4 * hour, 12 * hour, 24 * hour];

export interface MailServer {
  /** Such as smtp://user:password@mail.example.org:587 */
  url: string;
  /** The address that all mails come from. */
  from: string;
  /** Where links into the page lead. */
  publicUrl: string;
}

/** Undefined when none is set up: then mails stay here. */
export function mailServerOf({ VIMO_SMTP, VIMO_MAIL_FROM, VIMO_PUBLIC_URL }: Settings): MailServer | undefined {
  if (!VIMO_SMTP) return undefined;
  if (!VIMO_MAIL_FROM || !VIMO_PUBLIC_URL)
    throw new WrongSetting("The setting VIMO_SMTP needs VIMO_MAIL_FROM and VIMO_PUBLIC_URL beside it");
  return { url: VIMO_SMTP, from: VIMO_MAIL_FROM, publicUrl: new URL(VIMO_PUBLIC_URL).origin };
}

/** Takes the mails of the outbox to a mail server, and tries again while it refuses them. */
export class MailSender {
  readonly #outbox: Outbox;
  readonly #server: MailServer;
  readonly #transport: Transporter;
  readonly #timer = setInterval(() => void this.#sendAll(), 5 * second).unref();
  #isSending = false;
  #isClosed = false;

  constructor(outbox: Outbox, server: MailServer) {
    this.#outbox = outbox;
    this.#server = server;
    this.#transport = createTransport({ url: server.url, pool: true, maxConnections: 4 });
    outbox.onWaiting = () => void this.#sendAll();
    void this.#sendAll();
  }

  /** What is on its way now counts as not sent: should it arrive, it arrives again. */
  close() {
    this.#isClosed = true;
    clearInterval(this.#timer);
    this.#transport.close();
  }

  async #sendAll() {
    if (this.#isSending) return;
    this.#isSending = true;
    for (let mails; !this.#isClosed && (mails = this.#outbox.waiting()).length;)
      await Promise.all(mails.map((mail) => this.#send(mail)));
    this.#isSending = false;
  }

  async #send(mail: WaitingMail) {
    const failure = await this.#transport.sendMail(this.#messageOf(mail)).then(
      () => null,
      (error: Error) => error,
    );
    if (this.#isClosed) return;
    const pause = failure && !isForGood(failure) ? pauses[mail.tries] : undefined;
    if (pause) this.#outbox.postpone(mail.id, pause);
    else this.#outbox.remove(mail.id);
    if (failure) console.error(`Mail ${String(mail.id)} ${pause ? "has to wait" : "is given up"}:`, failure.message);
  }

  #messageOf({ id, sentAt, recipient, replyTo, from: name, subject, html }: WaitingMail) {
    const { from, publicUrl } = this.#server;
    const page = html.replaceAll('href="/', `href="${publicUrl}/`);
    return {
      from: { name, address: from },
      to: { name: "", address: recipient },
      ...(replyTo && { replyTo: { name, address: replyTo } }),
      subject,
      html: page,
      text: textOf(page),
      // The same at each try: should one arrive twice, mail programs show it once.
      messageId: `<${String(id)}.${String(sentAt)}@${new URL(publicUrl).hostname}>`,
    };
  }
}

/** There is nobody with this address. */
const isForGood = (error: unknown) => {
  const { rejected, responseCode = 0 } = error as { rejected?: string[]; responseCode?: number };
  return !!rejected?.length && responseCode >= 500;
};

/** For programs that show no markup. */
const textOf = (html: string) =>
  html
    .replace(/<a href="([^"]*)">(.*?)<\/a>/g, "$2: $1")
    .replace(/<br>/g, "\n")
    .replace(/<\/p>/g, "\n\n")
    .replace(/<[^>]*>/g, "")
    .replace(/&#(\d+);/g, (_, code: string) => String.fromCharCode(Number(code)))
    .trim();
