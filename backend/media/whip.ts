import { createHash } from "node:crypto";
import type { HttpBindings } from "@hono/node-server";
import type { Context, Hono } from "hono";
import { whipPath } from "../../protocol/stream-viewing.ts";
import { type Attempts, callerAddress } from "../attempts.ts";
import { Refusal } from "../refusal.ts";
import { smallBody } from "../rest.ts";
import type { LiveStreams } from "./live-streams.ts";

/** Who has lost the line tries again every few seconds. */
const tries = { most: 30, within: 60_000 };

/** The name under which a token's stream is watched, or null for who may not send. */
export type NameOfToken = (token: string) => string | null;

/** A presenter's page makes these up. Who has the link to watch can't stream in the presenter's place. */
export const ownToken: NameOfToken = (token) =>
  /^live-[a-z0-9]{6,40}$/.test(token) ? `live-${createHash("sha256").update(token).digest("hex").slice(0, 12)}` : null;

interface WhipParts {
  liveStreams: LiveStreams;
  attempts: Attempts;
  /** Players stream by keys. */
  games: { nameOfToken: NameOfToken };
}

/** Takes streams over WHIP, from pages and from streaming programs. */
export function serveWhip(app: Hono, { liveStreams, attempts, games }: WhipParts) {
  app.post(whipPath, smallBody, async (context) => {
    attempts.expect(`streams from ${callerAddress((context.env as HttpBindings).incoming)}`, tries);
    const offer = await context.req.text();
    const token = tokenOf(context);
    const name = ownToken(token) ?? games.nameOfToken(token); // now: while an offer came slowly, its key may have been changed
    if (!name) throw new Refusal("This stream key is not known here", 401);
    const { stream, answer } = await liveStreams.take(name, offer);
    context.header("Location", `${whipPath}/${stream.id}`);
    context.header("Link", `</${name}>; rel="alternate"`); // where it is watched
    context.header("Access-Control-Expose-Headers", "Location, Link"); // for the desktop app's page
    return context.body(answer, 201, { "Content-Type": "application/sdp" });
  });
  app.delete(`${whipPath}/:id`, (context) => {
    liveStreams.end(context.req.param("id"));
    return context.body(null, 200);
  });
}

const tokenOf = (context: Context) => (context.req.header("authorization") ?? "").replace(/^bearer /i, "");
