import type { IncomingMessage, Server, ServerResponse } from "node:http";
import type { Socket } from "node:net";
import { callerNetwork } from "./brakes/attempts.ts";
import { Shares } from "./brakes/shares.ts";

/** How many files and connections this process may have open. */
export function mostOpen() {
  Object.assign(process.report, { excludeNetwork: true }); // it would ask for names
  const { userLimits } = process.report.getReport() as { userLimits?: { open_files?: { soft?: number | string } } };
  return Number(userLimits?.open_files?.soft) || Infinity; // "unlimited", and Windows has none
}

/** Most lines that are looked at to find one to end, as everybody waits meanwhile when a hall comes at once. */
const mostTried = 20;

/**
 * Shares plain connections among networks. Many can be held by doing nothing: sending no request or half of one, or not
 * reading the answer. So nobody is refused, but a network that has its part loses its line that did nothing longest.
 */
export function shareLines(server: Server, most: number) {
  const shares = new Shares(most);
  const linesOf = new Map<string, Set<Socket>>();
  const payers = new WeakMap<Socket, string>();
  const answers = new WeakMap<Socket, ServerResponse>();
  const isWaiting = (line: Socket) => {
    const answer = answers.get(line);
    return !!answer?.req.complete && !answer.headersSent;
  };

  const release = (line: Socket) => {
    const payer = payers.get(line);
    if (payer === undefined) return;
    payers.delete(line);
    shares.change(payer, -1);
    const lines = linesOf.get(payer);
    lines?.delete(line);
    if (!lines?.size) linesOf.delete(payer);
  };
  const keep = (line: Socket, payer: string, lines: Set<Socket>) => {
    linesOf.set(payer, lines.add(line));
    payers.set(line, payer);
    shares.change(payer, 1);
  };
  const hold = (line: Socket, payer: string) => {
    release(line);
    const lines = linesOf.get(payer) ?? new Set();
    for (const one of lines.values().take(mostTried)) {
      if (shares.fits(payer, 1)) break;
      release(one);
      // Lines that wait for an answer go last: a few slow answers would hide all lines that do nothing.
      if (isWaiting(one)) keep(one, payer, lines);
      else one.destroy();
    }
    keep(line, payer, lines);
  };

  server.on("connection", (line: Socket) => {
    hold(line, callerNetwork({ socket: line, headers: {} }));
    line.once("close", () => release(line));
  });
  // Behind a proxy only a request tells whose line it is.
  server.on("request", (request: IncomingMessage, answer: ServerResponse) => {
    answers.set(request.socket, answer);
    hold(request.socket, callerNetwork(request));
  });
  server.on("upgrade", ({ socket }: IncomingMessage) => release(socket)); // counted as a socket
}
