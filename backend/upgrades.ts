import type { IncomingMessage, Server } from "node:http";
import { type WebSocket, WebSocketServer } from "ws";
import { callerNetwork } from "./brakes/attempts.ts";
import type { Shares } from "./brakes/shares.ts";
import { tellOfTrouble } from "./troubles.ts";

/** Counts a socket for its network while it is open. False when the network has too many. */
export function mayOpen(sockets: Shares, request: IncomingMessage) {
  const network = callerNetwork(request);
  if (!sockets.fits(network, 1)) {
    tellOfTrouble("found no room: this machine carries no more connections, or none more of one network", network);
    return false;
  }
  request.socket.once("close", sockets.take(network, 1));
  return true;
}

/** Milliseconds that an answer to a ping may take. */
const patience = 15_000;

/** Ends a socket whose page is there but doesn't read: everything it is told would fill our memory. */
export function expectReader(socket: WebSocket, line: IncomingMessage["socket"]) {
  let readAt = performance.now();
  const hasRead = () => (readAt = performance.now());
  line.on("drain", hasRead);
  const look = () => {
    if (!socket.bufferedAmount) hasRead();
    else if (performance.now() - readAt > patience) socket.terminate();
  };
  socket.on("message", look).on("pong", look);
}

/** Plain web sockets of one kind. */
export interface SocketKind {
  /** In bytes. A longer message closes its socket. */
  readonly longestMessage: number;
  /** Reads who comes from the rest of the address. Returns what takes the socket; null for people who may not. */
  admit(rest: string): ((socket: WebSocket, network: string) => void) | null;
}

/**
 * Serves plain web sockets on the port of the rooms', by how their path begins: `{ "/speech/": kind }`. Returns what
 * ends them all.
 */
export function serveSockets(
  server: Server,
  kinds: Readonly<Record<string, SocketKind>>,
  sockets: Shares,
  isOwnPage: (request: IncomingMessage) => boolean = () => true,
) {
  const doors = Object.entries(kinds).map(([path, kind]) => {
    const door = new WebSocketServer({ noServer: true, maxPayload: kind.longestMessage });
    return { path, kind, door };
  });
  server.on("upgrade", (request, stream, head) => {
    const { url = "" } = request;
    if (url.startsWith("/socket.io/")) return; // the rooms' own
    const found = doors.find(({ path }) => url.startsWith(path));
    const take =
      found && isOwnPage(request) && mayOpen(sockets, request) && found.kind.admit(url.slice(found.path.length));
    if (take)
      return found.door.handleUpgrade(request, stream, head, (socket) => {
        expectReader(socket, request.socket);
        take(socket, callerNetwork(request));
      });
    stream.on("error", () => {});
    // Closes its end at once: Node would wait for the other one, even when the back end closes.
    stream.end("HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n", () => stream.destroy());
  });
  return () => {
    for (const { door } of doors) for (const socket of door.clients) socket.terminate();
  };
}
