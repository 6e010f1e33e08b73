import { Encoder } from "socket.io-parser";
import { mostLetters, RequestDecoder } from "./request-decoder.ts";

/** How the sockets of rooms, and of the polls outside them, are served. */
export const socketOptions = {
  parser: { Encoder, Decoder: RequestDecoder },
  maxHttpBufferSize: 3 * mostLetters, // in bytes: a letter may have three
};
