import { randomBytes } from "node:crypto";
import type { IncomingHttpHeaders, IncomingMessage } from "node:http";
import { WebSocket } from "ws";

/**
 * Pauses before each look. What the first look finds isn't printed, as a proxy may start later than we do. The last pause
 * comes again until nothing is wrong, as a new platform may get its proxy on another day.
 */
const usualPauses = [2000, 10_000, 60_000];
const patience = 5000;
const header = "x-vimo-look";

/** Calls the platform at its public address, as people do, and prints what is wrong on the way, each fault once. */
export class OwnLook {
  readonly #url: string;
  readonly #isOwnPage: (request: Pick<IncomingMessage, "headers">) => boolean;
  /** Where the back end listens: a proxy has to lead here. */
  #inside = "";
  readonly #word = randomBytes(18).toString("base64url");
  readonly #told = new Set<string>();
  #timer: NodeJS.Timeout | undefined;
  #isClosed = false;
  #arrived: IncomingHttpHeaders | undefined;

  /** `isOwnPage` refuses requests that use another name. */
  constructor(url: string, isOwnPage: (request: Pick<IncomingMessage, "headers">) => boolean) {
    this.#url = url;
    this.#isOwnPage = isOwnPage;
  }

  begin(port: number, pauses = usualPauses) {
    this.#inside = `http://127.0.0.1:${String(port)}`;
    this.#lookAfter(pauses, false);
  }

  /** Notes the headers of each request, before any is refused. */
  hear({ headers }: Pick<IncomingMessage, "headers">) {
    if (headers[header] === this.#word) this.#arrived = headers;
  }

  close() {
    this.#isClosed = true;
    clearTimeout(this.#timer);
  }

  #lookAfter([pause = 0, ...later]: number[], isTold: boolean) {
    const look = async () => {
      const fault = await this.#fault();
      if (this.#isClosed) return;
      if (fault && isTold && !this.#told.has(fault)) console.warn(fault);
      if (fault && isTold) this.#told.add(fault);
      if (later.length || fault) this.#lookAfter(later.length ? later : [pause], true);
    };
    this.#timer = setTimeout(() => void look(), pause).unref();
  }

  async #fault() {
    this.#arrived = undefined;
    const signal = AbortSignal.timeout(patience);
    let status: number;
    try {
      const answer = await fetch(`${this.#url}/user/pageSettings`, { headers: { [header]: this.#word }, signal });
      ({ status } = answer);
      await answer.body?.cancel();
    } catch (error) {
      const { cause, message } = error as Error;
      const reason = cause instanceof Error ? cause.message : message;
      return `From this machine nobody answers at ${this.#url} (${reason}), which has to lead to ${this.#inside}. People elsewhere may get through all the same`;
    }
    const headers = this.#arrived as IncomingHttpHeaders | undefined; // set while we waited
    if (!headers)
      return `${this.#url} leads to another program, which answers with ${String(status)}. It has to lead to ${this.#inside}`;
    if (!this.#isOwnPage({ headers }))
      return `Nobody gets in: your proxy has to pass Host on as it comes, and says ${headers.host ?? "nothing"}`;
    if (this.#url.startsWith("https:") && !headers["x-forwarded-for"])
      return "Your proxy has to say in X-Forwarded-For whom it speaks for, or people keep each other out";
    if (!(await this.#takesSockets())) return "Nobody gets into an event: your proxy has to pass web sockets on";
    return undefined;
  }

  #takesSockets() {
    const address = `${this.#url.replace(/^http/, "ws")}/socket.io/?EIO=4&transport=websocket`;
    return new Promise<boolean>((answer) => {
      const socket = new WebSocket(address, { handshakeTimeout: patience });
      socket.on("open", () => {
        answer(true);
        socket.close();
      });
      socket.on("error", () => answer(false));
    });
  }
}
