import type { IncomingMessage } from "node:http";
import type { Readable } from "node:stream";
import type { HttpBindings } from "@hono/node-server";
import busboy from "busboy";
import type { Context } from "hono";
import * as v from "valibot";
import { whileItComes } from "../brakes/while-it-comes.ts";
import { Refusal } from "../refusal.ts";

/**
 * Answers a form whose texts come before its file. `take` gets them checked, and the file as a stream, or null if there
 * is none. What it refuses is never read, and what it keeps goes to the disk as it comes.
 */
export async function takeFile<Texts extends v.ObjectEntries>(
  context: Context,
  texts: Texts,
  take: (texts: v.InferOutput<v.ObjectSchema<Texts, undefined>>, file: Readable | null) => object | Promise<object>,
) {
  const { incoming } = context.env as HttpBindings;
  const parser = parserOf(incoming);
  const read = new Promise<object>((answered, refused) => {
    const sent = new Map<string, string>();
    let hasFile = false;
    const answer = async (file: Readable | null) => {
      const checked = v.safeParse(v.object(texts), Object.fromEntries(sent));
      if (!checked.success) throw new Refusal(checked.issues[0].message);
      return take(checked.output, file);
    };
    /** Drops what still comes, so that the page hears the answer. */
    const stop = (error: unknown) => {
      refused(error as Error);
      incoming.unpipe(parser).resume();
      parser.destroy();
    };
    parser.on("field", (name, value) => sent.set(name, value));
    parser.once("file", (_name, file) => {
      hasFile = true;
      file.on("error", () => {}); // also when nobody reads it
      answer(file).then(answered, stop);
    });
    parser.once("finish", () => {
      if (!hasFile) answer(null).then(answered, refused);
    });
    parser.on("error", () => refused(new Refusal("The file did not arrive completely. Try again")));
    incoming.once("close", () => {
      if (!incoming.complete) parser.destroy();
    });
    incoming.pipe(parser);
  });
  return context.json({ success: true, ...(await whileItComes(incoming, () => read)) });
}

function parserOf({ headers }: IncomingMessage) {
  try {
    if (headers["content-type"]?.startsWith("multipart/form-data"))
      return busboy({ headers, limits: { files: 1, fields: 30, fieldSize: 10_000 } });
  } catch {} // its header is damaged
  throw new Refusal("Send a form");
}

export const megabyte = 1024 * 1024;
export const tooLarge = (most: number) => new Refusal(`Use a file of at most ${String(most / megabyte)} MB`, 413);
