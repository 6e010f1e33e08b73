import type { IncomingMessage } from "node:http";

const patience = 30_000;

/** A body of which nothing comes any more ends with its connection. One that comes slowly may take its time. */
export async function whileItComes<T>({ socket }: IncomingMessage, read: () => Promise<T>) {
  socket.setTimeout(patience);
  try {
    return await read();
  } finally {
    socket.setTimeout(0);
  }
}
