import type { Hono } from "hono";
import * as v from "valibot";
import { scorePaths } from "../../protocol/live-scores.ts";
import { shortText } from "../../protocol/texts.ts";
import type { Accounts } from "../accounts/accounts.ts";
import { Refusal } from "../refusal.ts";
import { callerOf } from "../rest.ts";
import { ScoreService } from "./score-service.ts";
import type { ScoreSource } from "./score-source.ts";

const id = v.optional(shortText(40));
const matchQuery = v.object({ clubId: id, matchId: id, fixtureId: id, view: id });
const picturePath = v.object({ path: shortText(1000) });

interface ScoreParts {
  scores: ScoreSource;
  accounts: Accounts;
}

/** How matches stand, for the overlay page of the studio. What an outside service tells is for people with an account. */
export function serveScores(app: Hono, { scores, accounts }: ScoreParts) {
  for (const [path, ask] of [
    [scorePaths.overlay, scores.overlay.bind(scores)],
    [scorePaths.charts, scores.charts.bind(scores)],
  ] as const)
    app.get(path, async (context) => {
      if (scores instanceof ScoreService) await callerOf(context, accounts);
      const query = v.safeParse(matchQuery, context.req.query());
      if (!query.success) throw new Refusal("There is no such match", 404);
      return context.json(await ask(query.output), 200, { "Cache-Control": "no-store" });
    });
  app.get(scorePaths.picture, async (context) => {
    const query = v.safeParse(picturePath, context.req.query());
    if (!query.success) throw new Refusal("There is no such picture", 404);
    const { type, bytes } = await scores.picture(query.output.path);
    return context.body(bytes, 200, {
      "Content-Type": type,
      "Cache-Control": "max-age=3600",
      "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'", // a drawing may hold scripts
      "X-Content-Type-Options": "nosniff",
    });
  });
}
