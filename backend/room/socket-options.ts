import type { IncomingMessage } from "node:http";
import type { ServerOptions } from "socket.io";
import { Encoder } from "socket.io-parser";
import { type ServerOptions as WebSocketOptions, WebSocketServer } from "ws";
import { callerAddress } from "../attempts.ts";
import { mostLetters, RequestDecoder } from "./request-decoder.ts";

/** From one network: a hall of 3,000 with a page or two each, of which some come back before their old lines are given up. */
const mostConnections = 8000;

/** Reads one message of each connection at a time, whatever else has come through it. */
class FairWebSockets extends WebSocketServer {
  constructor(options: WebSocketOptions) {
    super({ ...options, allowSynchronousEvents: false });
  }
}

/** How the sockets of rooms, and of the polls outside them, are served. */
export function socketOptions(isOwnPage: (request: IncomingMessage) => boolean = () => true): Partial<ServerOptions> {
  const open = new Map<string, number>();
  return {
    parser: { Encoder, Decoder: RequestDecoder },
    maxHttpBufferSize: 3 * mostLetters, // in bytes: a letter may have three
    transports: ["websocket"], // the other way keeps whoever greets, and nothing counts those
    wsEngine: FairWebSockets,
    connectTimeout: 10_000,
    allowRequest: (request, answer) => {
      const address = callerAddress(request);
      const before = open.get(address) ?? 0;
      if (!isOwnPage(request) || before >= mostConnections) {
        answer("Not from here", false);
        return;
      }
      open.set(address, before + 1);
      request.socket.once("close", () => {
        const left = (open.get(address) ?? 1) - 1;
        if (left) open.set(address, left);
        else open.delete(address);
      });
      answer(null, true);
    },
  };
}
