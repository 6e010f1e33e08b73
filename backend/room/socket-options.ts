import type { IncomingMessage } from "node:http";
import type { ServerOptions } from "socket.io";
import { type ServerOptions as WebSocketOptions, WebSocketServer } from "ws";
import type { Shares } from "../brakes/shares.ts";
import { expectReader, mayOpen } from "../upgrades.ts";
import { AnswerEncoder } from "./answer-encoder.ts";
import { mostLetters, RequestDecoder } from "./request-decoder.ts";

/** Reads one message of each connection at a time, however much has come, and ends connections that don't read. */
class FairWebSockets extends WebSocketServer {
  constructor(options: WebSocketOptions) {
    super({ ...options, allowSynchronousEvents: false });
  }

  override handleUpgrade(...[request, stream, head, take]: Parameters<WebSocketServer["handleUpgrade"]>) {
    super.handleUpgrade(request, stream, head, (socket, ...rest) => {
      expectReader(socket, request.socket);
      take(socket, ...rest);
    });
  }
}

/** How the sockets of rooms, and of the polls outside them, are served. */
export function socketOptions(
  sockets: Shares,
  isOwnPage: (request: IncomingMessage) => boolean = () => true,
): Partial<ServerOptions> {
  return {
    parser: { Encoder: AnswerEncoder, Decoder: RequestDecoder },
    maxHttpBufferSize: 3 * mostLetters, // bytes: a letter may have three
    transports: ["websocket"], // polling would keep every connection that says hello, without anything that counts them
    wsEngine: FairWebSockets,
    connectTimeout: 10_000,
    allowRequest: (request, answer) => {
      if (isOwnPage(request) && mayOpen(sockets, request)) answer(null, true);
      else answer("Not from here", false);
    },
  };
}
