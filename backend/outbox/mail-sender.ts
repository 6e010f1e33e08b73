import { open } from "node:fs/promises";
import { setTimeout } from "node:timers/promises";
import { createTransport, type SendMailOptions, type Transporter } from "nodemailer";
import { shownText } from "../../protocol/markup.ts";
import { kindOf, startLength } from "../files/file-kinds.ts";
import { again } from "../listeners.ts";
import { isThisMachine } from "../public-address.ts";
import type { Settings } from "../settings.ts";
import { filled, type Values } from "./filled.ts";
import type { Outbox, WaitingMail } from "./outbox.ts";

const [second, minute, hour] = [1000, 60_000, 3_600_000];
/** Pauses between tries, as some servers refuse the first one on purpose. After two days a mail is given up. */
const pauses = [10 * second, minute, 5 * minute, 15 * minute, hour, 4 * hour, 12 * hour, 24 * hour];
const connections = 4;
/** Pause before a server that is away is asked again. */
const awayPause = minute;
/** Errors of the line to the server or of the sign-in there, for which the mail isn't the reason. */
const lineFailures = new Set(["ECONNECTION", "ESOCKET", "EDNS", "ETIMEDOUT", "EPROTOCOL", "ETLS", "EAUTH"]);
/** How long a server may hang: codes for people who wait are good for ten minutes. */
const patience = { connectionTimeout: 30 * second, socketTimeout: 2 * minute };
const notePause = 5 * second;
/** Bytes of pictures that a mail brings along. Those beyond stand in it as links. */
const mostPictures = 3_000_000;

export interface MailServer {
  /** Such as smtp://user:password@mail.example.org:587 */
  url: string;
  /** The address that all mails come from. */
  from: string;
  /** Where links into the page lead. */
  publicUrl: string;
}

/** The mail server, or undefined if none is set up and mails stay here. */
export function mailServerOf({ VIMO_SMTP, VIMO_MAIL_FROM, VIMO_PUBLIC_URL }: Settings): MailServer | undefined {
  if (!VIMO_SMTP || !VIMO_MAIL_FROM || !VIMO_PUBLIC_URL) return undefined;
  return { url: VIMO_SMTP, from: VIMO_MAIL_FROM, publicUrl: VIMO_PUBLIC_URL };
}

/** Takes the mails of the outbox to a mail server, and tries again while it refuses them. */
export class MailSender {
  readonly #outbox: Outbox;
  readonly #server: MailServer;
  readonly #pictureAt: (address: string) => string | null;
  readonly #transport: Transporter;
  readonly #stop: () => void;
  readonly #underway = new Set<number>();
  /** While the server doesn't take our mails at all, they keep their turns. */
  #isAway = false;
  #isClosed = false;

  /** `pictureAt` finds the file behind an address of the platform, as pictures are sent along. */
  constructor(outbox: Outbox, server: MailServer, pictureAt: (address: string) => string | null = () => null) {
    this.#outbox = outbox;
    this.#server = server;
    this.#pictureAt = pictureAt;
    const { hostname, password } = new URL(server.url);
    const isHere = isThisMachine(hostname);
    this.#transport = createTransport({
      url: server.url,
      // Somebody on the way could hide that the server can encrypt, and read the password.
      requireTLS: !isHere && password !== "",
      tls: { rejectUnauthorized: !isHere }, // systems make a certificate for it that nobody else knows
      pool: true,
      maxConnections: connections,
      ...patience,
    });
    // Tells of a wrong password now, not with the first code that somebody waits for.
    this.#transport.verify().catch((error: Error) => {
      if (!this.#isClosed) console.warn("No emails are sent, as the mail server doesn't accept us:", error.message);
    });
    outbox.onWaiting = () => this.#sendMore();
    this.#stop = again("Sending mails", 5 * second, () => {
      this.#sendMore();
      outbox.dropLate();
    });
  }

  /** Ends it. Mails on their way count as not sent: one that does arrive will arrive again. */
  close() {
    this.#isClosed = true;
    this.#stop();
    this.#transport.close();
  }

  /** Sends one mail on each connection: more would stand before a code that somebody waits for. */
  #sendMore() {
    while (!this.#isClosed && !this.#isAway && this.#underway.size < connections) {
      const mail = this.#outbox.next(this.#underway);
      if (!mail) return;
      this.#underway.add(mail.id);
      void this.#send(mail).finally(() => {
        this.#underway.delete(mail.id);
        this.#sendMore();
      });
    }
  }

  async #send(mail: WaitingMail) {
    const failure = await this.#messageOf(mail)
      .then((message) => this.#transport.sendMail(message))
      .then(
        () => null,
        (error: Error) => error,
      );
    if (this.#isClosed || (failure && (await this.#isServerAway(failure)))) return;
    const pause = failure && !isForGood(failure) ? pauses[mail.tries] : undefined;
    const fate = pause ? "has to wait" : "is given up";
    if (failure) console.error(`Email ${String(mail.id)} to ${mail.recipient} ${fate}:`, failure.message);
    await this.#note(() => {
      if (pause) this.#outbox.postpone(mail.id, pause);
      else this.#outbox.remove(mail.id);
    });
  }

  /** Whether the server takes nobody's mails. If it has only hung up on this one, it takes our sign-in again. */
  async #isServerAway(failure: Error & { code?: string }) {
    if (!lineFailures.has(failure.code ?? "") || (!this.#isAway && (await this.#signsIn()))) return false;
    if (!this.#isAway) void this.#waitForServer(failure);
    return true;
  }

  async #waitForServer({ message }: Error) {
    this.#isAway = true;
    console.error("Emails wait, as the mail server doesn't accept us:", message);
    do await setTimeout(awayPause, null, { ref: false });
    while (!this.#isClosed && !(await this.#signsIn()));
    this.#isAway = false;
    this.#sendMore();
  }

  #signsIn = () =>
    this.#transport.verify().then(
      () => true,
      () => false,
    );

  /** Notes that a mail has left. It waits for a full disk, as the mail would otherwise leave again at once. */
  async #note(note: () => void) {
    while (!this.#isClosed)
      try {
        note();
        return;
      } catch (error) {
        console.error("Emails have to wait, as nothing can be written:", error);
        await setTimeout(notePause, null, { ref: false });
      }
  }

  async #messageOf({ id, sentAt, recipient, letter, values }: WaitingMail): Promise<SendMailOptions> {
    const { from, publicUrl } = this.#server;
    const told = Object.fromEntries(
      Object.entries(values).map(([name, value]) => [name, value.startsWith("/") ? publicUrl + value : value]),
    );
    const { html, pictures } = await this.#withPictures(
      filled(letter.html, told, "markup").replaceAll('href="/', `href="${publicUrl}/`),
    );
    return {
      from: { name: letter.isOurOwn ? platform : `${letter.from} via ${platform}`, address: from },
      to: { name: "", address: recipient },
      ...(letter.replyTo && { replyTo: { name: letter.from, address: letter.replyTo } }),
      subject: filled(letter.subject, told),
      html: letter.text === undefined ? framed(html) : html,
      text: letter.text === undefined ? textOf(html) : filled(letter.text, told),
      attachments: [...pictures, ...attachmentsOf(letter.attachments, told)],
      // The same at each try, so that mail programs show a mail once even if it arrives twice.
      messageId: `<${String(id)}.${String(sentAt)}@${new URL(publicUrl).hostname}>`,
    };
  }

  /** Attaches the platform's own pictures, as many programs load none from elsewhere. */
  async #withPictures(html: string) {
    const places = new Map<string, string>();
    const pictures: { cid: string; path: string; contentType: string }[] = [];
    let room = mostPictures;
    for (const [, address = ""] of html.matchAll(pictureAddress)) {
      if (places.has(address)) continue;
      const path = this.#pictureAt(address);
      const file = path === null ? null : await fileAt(path);
      if (path === null || !file || file.size > room) {
        places.set(address, this.#server.publicUrl + address);
        continue;
      }
      room -= file.size;
      const cid = `picture${String(pictures.length)}@${new URL(this.#server.publicUrl).hostname}`;
      pictures.push({ cid, path, contentType: file.type });
      places.set(address, `cid:${cid}`);
    }
    return {
      html: html.replace(pictureAddress, (_, address: string) => ` src="${places.get(address) ?? ""}"`),
      pictures,
    };
  }
}

const pictureAddress = / src="(\/[^"]*)"/g;

/** A stored file with its kind, which its name doesn't tell, or null if it is gone. */
async function fileAt(path: string) {
  try {
    await using file = await open(path);
    const { buffer } = await file.read({ buffer: Buffer.alloc(startLength) });
    return { size: (await file.stat()).size, type: kindOf(buffer)?.type ?? "application/octet-stream" };
  } catch {
    return null;
  }
}

/** The name under which it writes itself. */
const platform = "Vimo";

const attachmentsOf = (attachments: WaitingMail["letter"]["attachments"] = [], values: Values) =>
  attachments.map(({ name, type, content }) => ({
    filename: name,
    contentType: type,
    content: filled(content, values),
  }));

/** Whether nobody has this address. Any other refusal may end when the platform's settings are mended. */
const isForGood = (error: unknown) => {
  const { rejected, response = "" } = error as { rejected?: string[]; response?: string };
  return !!rejected?.length && nobodyThere.test(response);
};
/** Refusals for an address that doesn't exist. The codes 5.1.7 and 5.1.8 are about the sender's own. */
const nobodyThere = /^5\d\d[ -]5\.1\.([0-46]|10)\b/;

/** Gives paragraphs the look of a webinar's mails. Letters with a text of their own have one already. */
const framed = (paragraphs: string) =>
  `<div style="max-width: 552px; margin: 0 auto; padding: 12px; color: #333333; font-family: Arial, sans-serif; font-size: 16px; line-height: 1.5">${paragraphs}</div>`;

/** A mail's text without markup, for programs that show none. */
const textOf = (html: string) =>
  shownText(
    html
      .replace(/<a\b[^>]*? href="([^"]*)"[^>]*>(.*?)<\/a>/g, "$2: $1")
      .replace(/<br>/g, "\n")
      .replace(/<\/p>/g, "\n\n")
      .replace(/<[^<>]*>/g, ""),
  ).trim();
