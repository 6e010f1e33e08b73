import { expect, it } from "vitest";
import { parse } from "valibot";
import { standIn } from "../../e2e/stand-in.ts";
import { liveOverlayData, matchChartData } from "../../protocol/live-scores.ts";
import { sampleMatch } from "../streams/sample-match.ts";
import { testBackend } from "../testing.ts";
import { overlayOf } from "./sample-scores.ts";

const { url, call, restart, signUp } = testBackend();

it("tells of the sample match in any panel that is asked for, and of no other", async () => {
  const match = "clubId=1&matchId=1";
  expect(parse(liveOverlayData, await call(`/scores/overlay?${match}`))).toMatchObject({ view: 1 });
  const { values } = parse(liveOverlayData, await call(`/scores/overlay?${match}&view=8`));
  expect(values).toMatchObject({ t1Total: 87, t2Total: 88, result: "Northern Lights won by 6 wickets" });
  expect(parse(matchChartData, await call(`/scores/charts?${match}&view=22`))).toMatchObject({ team2TotalWickets: 4 });
  expect((await fetch(`${url()}/scores/picture?path=Amara%20Singh`)).headers.get("content-type")).toBe("image/svg+xml");
  for (const other of ["overlay?clubId=1&matchId=2", "overlay", "picture?path=/etc/passwd"])
    expect(await call(`/scores/${other}`)).toMatchObject({ status: 404 });
});

it("counts ball by ball", () => {
  // The first side made 87, so 88 wins: with 9 runs made, 79 are missing. Overs of "0.5" are five
  // balls, which leaves 31 of 36.
  const { values } = overlayOf(sampleMatch.slice(0, 41), 1);
  const chase = { t2Total: 9, tWickets: 1, overs: "0.5", showMsgForScoreNeeded: "Need 79 runs in 31 balls" };
  expect(values).toMatchObject({ ...chase, batsman1Name: "Theo Lindqvist", lastOutString: "b Farid Khan" });
});

it("asks the scoring service itself: its keys reach no page, nor do strangers and other addresses reach it", async () => {
  const service = await standIn({
    "GET /liveScoreOverlayData.do": { view: 1, values: {} },
    "GET /sport/app/scorecard/getChartsDataSets": { responseState: true, data: { overs: 20 } },
    "GET /logo.png": () => new Response("picture", { headers: { "content-type": "image/png" } }),
    "GET /page": () => new Response("<script>", { headers: { "content-type": "text/html" } }),
  });
  await restart({ VIMO_SCORES: service.url, VIMO_SCORES_KEYS: "consumer1, apikey123" });
  const match = "clubId=3&matchId=123abc";
  expect(await call(`/scores/overlay?${match}`)).toMatchObject({ status: 401 });
  const token = await signUp("ana@example.com");
  expect(await call(`/scores/overlay?${match}`, undefined, token)).toMatchObject({ view: 1 });
  await call(`/scores/overlay?${match}`, undefined, token); // several studios follow one match
  expect(await call(`/scores/charts?${match}`, undefined, token)).toMatchObject({ overs: 20 });
  // Three calls by somebody with an account make two entries: one overlay without a key, then the
  // charts with it. The call that got 401 left none.
  expect(service.asked.map(({ query, headers }) => [query["matchId"], headers["apikey"]])).toEqual([
    ["123", undefined],
    ["123", "apikey123"],
  ]);
  // The first is a picture on the site. The second is on the site too but is HTML, and the last
  // two resolve to another origin. They are fetched without a token, as pictures need no account.
  const pictures = ["/logo.png", "/page", "https://example.com/logo.png", "//example.com/x.png"];
  const answers = pictures.map((path) => fetch(`${url()}/scores/picture?path=${encodeURIComponent(path)}`));
  expect((await Promise.all(answers)).map(({ status }) => status)).toEqual([200, 404, 404, 404]);
});
