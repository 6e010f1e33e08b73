import type { Hono } from "hono";
import * as v from "valibot";
import { scorePaths } from "../../protocol/live-scores.ts";
import { shortText } from "../../protocol/texts.ts";
import type { Accounts } from "../accounts/accounts.ts";
import { atMost } from "../brakes/at-most.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { Refusal } from "../refusal.ts";
import { callerOf, senderOf } from "../rest.ts";
import { ScoreService } from "./score-service.ts";
import type { ScoreSource } from "./score-source.ts";

const id = v.optional(shortText(40));
const matchQuery = v.object({ clubId: id, matchId: id, fixtureId: id, view: id });
const picturePath = v.object({ path: shortText(1000) });

/** How often scores may be asked for: a studio does every few seconds. */
const mostAsked = { person: 200, network: 3000, all: 20_000, within: 60_000 };
const mostPictures = { network: 3000, all: 20_000, within: 60_000 };
/** Pictures are read whole before they are passed on, so only a few at a time. */
const inTurn = atMost(8);

interface ScoreParts {
  scores: ScoreSource;
  accounts: Accounts;
  attempts: Attempts;
}

/** Serves scores for the studio's overlay page. Those of an outside service are for people with an account. */
export function serveScores(app: Hono, { scores, accounts, attempts }: ScoreParts) {
  for (const [path, ask] of [
    [scorePaths.overlay, scores.overlay.bind(scores)],
    [scorePaths.charts, scores.charts.bind(scores)],
  ] as const)
    app.get(path, async (context) => {
      if (scores instanceof ScoreService)
        attempts.expectFrom(senderOf(context, await callerOf(context, accounts)), "scores", mostAsked);
      const query = v.safeParse(matchQuery, context.req.query());
      if (!query.success) throw new Refusal("There is no such match", 404);
      return context.json(await ask(query.output), 200, { "Cache-Control": "no-store" });
    });
  app.get(scorePaths.picture, async (context) => {
    const query = v.safeParse(picturePath, context.req.query());
    if (!query.success) throw new Refusal("There is no such picture", 404);
    const sender = senderOf(context, null);
    attempts.expectFrom(sender, "pictures of scores", mostPictures);
    const { path } = query.output;
    const { type, bytes } = await inTurn(sender.network, () => scores.picture(path));
    return context.body(bytes, 200, {
      "Content-Type": type,
      "Cache-Control": "max-age=3600",
      "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'", // a drawing may hold scripts
      "X-Content-Type-Options": "nosniff",
    });
  });
}
