/*
 * Fetches match data and pictures from a scoring site for the score routes. Overlay and chart
 * queries have their ids cut down to numbers and then share one cache of promises, so equal
 * queries within two seconds cost a single fetch. Charts are asked of the API address with the
 * keys as headers, overlays of the site without them. Pictures go past that cache: they have to
 * lie on the site's own origin and are read into memory up to a limit. What fails leaves as a
 * Refusal, with 404 or 502.
 */
import { Refusal } from "../refusal.ts";
import type { Settings } from "../settings.ts";
import { OutsideFiles } from "../files/outside-files.ts";
import type { MatchQuery, ScoreSource } from "./score-source.ts";

/**
 * Milliseconds for the whole exchange, as the signal also cuts off the reading of the body.
 */
const patience = 10_000;
/** Milliseconds for which an answer serves everybody, as several studios may follow one match. */
const lasting = 2000;
const mostBytes = 5_000_000;

/** The number that an id begins with. */
const numberOf = (id = "") => Number.parseInt(id, 10) || 0;

/** The scoring service that is set up. It knows the platform, and no page knows its keys. */
export class ScoreService implements ScoreSource {
  readonly #site: URL;
  readonly #api: URL;
  readonly #keys: Record<string, string>;
  readonly #pictures: OutsideFiles;
  /**
   * Keyed by the whole address with its query. The promise is kept, not its result, so whoever
   * asks while a fetch is under way waits for the same one. A failure is shared in the same way
   * until the entry runs out.
   */
  readonly #answers = new Map<string, { until: number; answer: Promise<unknown> }>();

  constructor(site: string, { VIMO_SCORES_API: api, VIMO_SCORES_KEYS: keys }: Settings) {
    const [consumerKey = "", ApiKey = ""] = keys;
    this.#site = new URL(site);
    this.#api = new URL(api ?? site);
    this.#keys = { consumerKey, ApiKey };
    this.#pictures = new OutsideFiles([this.#site.host]);
  }

  overlay({ clubId = "", matchId, fixtureId }: MatchQuery) {
    const [match, fixture] = [numberOf(matchId), numberOf(fixtureId)];
    // An id of "123abc" counts as 123, and one without leading digits as 0. When neither id is
    // usable, it ends here before anything is sent. A usable match id wins over a fixture id.
    if (match <= 0 && fixture <= 0) throw new Refusal("There is no such match", 404);
    const which = match > 0 ? { matchId: String(match) } : { fixtureId: String(fixture) };
    return this.#ask(this.#site, "/liveScoreOverlayData.do", { clubId, ...which });
  }

  async charts({ clubId = "", matchId }: MatchQuery) {
    const query = { clubId, matchId: String(numberOf(matchId)) };
    const path = "/sport/app/scorecard/getChartsDataSets";
    const answer = (await this.#ask(this.#api, path, query, this.#keys)) as { responseState?: unknown; data?: unknown };
    if (answer.responseState !== true) throw new Refusal("There are no charts of this match", 404);
    return answer.data;
  }

  async picture(path: string) {
    const address = new URL(path, this.#site);
    // Compared after resolving, as a path may name a host of its own: "/logo.png" stays on the
    // site, while "//example.com/x.png" replaces the host and is refused.
    if (address.origin !== this.#site.origin) throw new Refusal("There is no such picture", 404);
    const answer = await this.#pictures.open(address.href);
    const type = answer.headers["content-type"] ?? "";
    const parts: Buffer[] = [];
    let size = 0;
    for await (const part of answer as AsyncIterable<Buffer>) {
      size += part.length;
      if (size > mostBytes || !type.startsWith("image/")) break;
      parts.push(part);
    }
    // Asked again after the loop: a break alone would pass on a picture that is cut short, and an
    // empty body never enters the loop.
    if (size > mostBytes || !type.startsWith("image/")) throw new Refusal("There is no such picture", 404);
    return { type, bytes: new Uint8Array(Buffer.concat(parts)) };
  }

  #ask(base: URL, path: string, query: Record<string, string>, headers: Record<string, string> = {}) {
    const url = new URL(path, base);
    url.search = new URLSearchParams(query).toString();
    const known = this.#answers.get(url.href);
    const now = Date.now();
    if (known && known.until > now) return known.answer;
    // Entries that ran out are swept only when a new fetch begins, which keeps the map from
    // growing with every match ever asked for.
    for (const [address, { until }] of this.#answers) if (until <= now) this.#answers.delete(address);
    const answer = fetchJson(url, { "Content-Type": "application/json", ...headers });
    this.#answers.set(url.href, { until: now + lasting, answer });
    return answer;
  }
}

async function fetchJson(url: URL, headers: Record<string, string>): Promise<unknown> {
  try {
    const answer = await fetch(url, { headers, signal: AbortSignal.timeout(patience) });
    if (answer.ok) return await answer.json();
  } catch (error) {
    console.warn("scores: no answer from the scoring service:", String(error));
  }
  // Reached after a bad status as well as after a timeout, a broken line or an answer that is no
  // JSON, so callers meet one kind of failure.
  throw new Refusal("The scoring service doesn't answer", 502);
}
