import type { AddressInfo } from "node:net";
import { SMTPServer } from "smtp-server";

/**
 * A mail server for one test, on a free port. It notes what it takes, and refuses while `refusal` says why. One that
 * encrypts has a certificate that nobody else knows.
 */
export async function mailbox(encrypts = false) {
  const mails: { to: string[]; text: string }[] = [];
  const passwords: unknown[] = [];
  const state = {
    refusal: null as { code: number; message: string } | null,
    refused: 0,
    /** Whether it lets nobody sign in. */
    isShut: false,
    mails,
    passwords,
  };
  const refuse = ({ code, message }: { code: number; message: string }) =>
    Object.assign(new Error(message), { responseCode: code });
  const server = new SMTPServer({
    authOptional: true,
    disabledCommands: encrypts ? [] : ["STARTTLS"],
    allowInsecureAuth: true,
    onAuth: ({ password }, _session, answer) => {
      passwords.push(password);
      if (state.isShut) answer(refuse({ code: 535, message: "Your password has expired" }));
      else answer(null, { user: "vimo" });
    },
    onRcptTo: (_address, _session, answer) => {
      if (state.refusal) state.refused++;
      answer(state.refusal && refuse(state.refusal));
    },
    onData: (stream, session, answer) => {
      const parts: Buffer[] = [];
      stream.on("data", (part: Buffer) => parts.push(part));
      stream.on("end", () => {
        mails.push({ to: session.envelope.rcptTo.map(({ address }) => address), text: String(Buffer.concat(parts)) });
        answer();
      });
    },
  });
  server.on("error", () => {}); // a back end was ended while it sent
  const listening = await new Promise<ReturnType<SMTPServer["listen"]>>((ready) => {
    const starting = server.listen(0, "127.0.0.1", () => ready(starting));
  });
  listening.unref(); // ends with the tests
  return Object.assign(state, { url: `smtp://127.0.0.1:${String((listening.address() as AddressInfo).port)}` });
}
