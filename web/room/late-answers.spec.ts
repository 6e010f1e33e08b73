import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { GifPanel } from "../chat/gif-panel.ts";
import { GifSearch } from "../chat/gif-search.ts";
import { EventRemote } from "../core/rest/event-remote.ts";
import { DayEvents } from "../events/dashboard/day-events.ts";

type Answer = ReturnType<typeof Promise.withResolvers<never>>;

/** Two questions, of which the first one is answered last. */
async function askTwice(spy: { mockReturnValueOnce: (answer: Promise<never>) => unknown }, ask: (() => unknown)[]) {
  const answers: Answer[] = ask.map(() => Promise.withResolvers<never>());
  for (const { promise } of answers) spy.mockReturnValueOnce(promise);
  const asked = ask.map((one) => one());
  return async (...given: unknown[]) => {
    for (const place of [1, 0]) {
      answers[place]?.resolve(given[place] as never);
      await asked[place];
    }
  };
}

it("shows the GIFs that were searched last", async () => {
  const panel = TestBed.createComponent(GifPanel).componentInstance;
  const search = vi.spyOn(TestBed.inject(GifSearch), "search");
  const searchFor = (term: string) => () => {
    panel.term = term;
    return panel.search();
  };
  const answer = await askTwice(search as never, [searchFor("cats"), searchFor("dogs")]);
  await answer(["cat"], ["dog"]);
  expect(panel.results).toEqual(["dog"]);
});

it("shows the events of the day that was chosen last", async () => {
  const remote = TestBed.inject(EventRemote);
  vi.spyOn(remote, "getCalendarDots").mockResolvedValue({});
  const days = new DayEvents(remote);
  const pick = (day: number) => () => days.pick(new Date(2027, 0, day));
  const answer = await askTwice(vi.spyOn(remote, "getCustomCalendarEvents") as never, [pick(1), pick(2)]);
  await answer(["first"], ["second"]);
  expect(days.events).toEqual(["second"]);
});
