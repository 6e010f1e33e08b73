import type { IncomingMessage } from "node:http";

const patience = 30_000;

/** Reads a body. If nothing more of it comes for half a minute, its connection ends; a slow one may take its time. */
export async function whileItComes<T>({ socket }: IncomingMessage, read: () => Promise<T>) {
  socket.setTimeout(patience);
  try {
    return await read();
  } finally {
    socket.setTimeout(0);
  }
}
