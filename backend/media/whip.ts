import type { Context, Hono } from "hono";
import { whipPath } from "../../protocol/stream-viewing.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { Refusal } from "../refusal.ts";
import { senderOf, smallBody } from "../rest.ts";
import type { LiveStreams } from "./live-streams.ts";

/** Attempts to send. A page that has lost the line tries again every few seconds. */
const tries = { network: 30, within: 60_000 };

/** The name under which a token's stream is watched, or null if it may not send. */
export type NameOfToken = (token: string) => string | null;

interface WhipParts {
  liveStreams: LiveStreams;
  attempts: Attempts;
  webinarStreams: { nameOfToken: NameOfToken };
  games: { nameOfToken: NameOfToken };
}

/** Takes streams over WHIP, from pages and from streaming programs. */
export function serveWhip(app: Hono, { liveStreams, attempts, webinarStreams, games }: WhipParts) {
  const nameFor = (context: Context) => {
    const token = (context.req.header("authorization") ?? "").replace(/^bearer /i, "");
    const name = webinarStreams.nameOfToken(token) ?? games.nameOfToken(token);
    if (!name) throw new Refusal("This stream key is not known here", 401);
    return name;
  };
  app.post(whipPath, smallBody, async (context) => {
    const offer = await context.req.text();
    const name = nameFor(context);
    attempts.expectFrom(senderOf(context, null), `streams of ${name}`, tries); // a program with a wrong key holds up no neighbour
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
