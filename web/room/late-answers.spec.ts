/*
 * Checks that a late answer doesn't replace a newer one when two questions are asked in a row and
 * the first is answered last. `askTwice` queues promises of its own on a spied method, starts both
 * questions, and hands back a function that settles them in reverse. Each test then looks at what
 * is left: the results, the events, or what was sent to the socket.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { GroupLayout } from "../../protocol/enumerations.ts";
import { GifPanel } from "../chat/gif-panel.ts";
import { GifSearch } from "../chat/gif-search.ts";
import { EventRemote } from "../core/rest/event-remote.ts";
import { CricketHighlights } from "../cricket/cricket-highlights.ts";
import { DayEvents } from "../events/dashboard/day-events.ts";
import { KaraokeHighlights } from "../watchparty/highlights/karaoke-highlights.ts";
import { KaraokeIndexRemote } from "../watchparty/highlights/karaoke-index-remote.ts";
import { roomWith } from "./room-fixture.ts";

/**
 * Typed with `never`, so that the same kind of promise fits each spied method, whatever that one
 * answers with.
 */
type Answer = ReturnType<typeof Promise.withResolvers<never>>;

/** Asks twice, and answers the first question last. */
async function askTwice(spy: { mockReturnValueOnce: (answer: Promise<never>) => unknown }, ask: (() => unknown)[]) {
  // The promises are queued before anything is asked, so that the first call takes the first one
  // and the second call the second.
  const answers: Answer[] = ask.map(() => Promise.withResolvers<never>());
  for (const { promise } of answers) spy.mockReturnValueOnce(promise);
  // Both questions are under way before either has an answer.
  const asked = ask.map((one) => one());
  return async (...given: unknown[]) => {
    // The answers are given in the order of asking but arrive in reverse: with "cat" and "dog",
    // "dog" comes first and "cat" is late.
    for (const index of [1, 0]) {
      answers[index]?.resolve(given[index] as never);
      // Lets a question finish its work with the answer, so that the expectations don't run too
      // early.
      await asked[index];
    }
  };
}

it("shows the GIFs that were searched last", async () => {
  const panel = TestBed.createComponent(GifPanel).componentInstance;
  const search = vi.spyOn(TestBed.inject(GifSearch), "search");
  const searchFor = (term: string) => () => {
    // Set when the search is asked, not when the list is made, or both searches would be for
    // "dogs".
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

it.each([
  {
    of: "a recorded night",
    play: (singer: string) => TestBed.inject(KaraokeHighlights).playKaraokeSingleData(singer, "player"),
  },
  {
    of: "a match",
    play: (player: string) => TestBed.inject(CricketHighlights).playClip({ kind: "playerSix", player }),
  },
])("shows everybody the clip of $of that was chosen last", async ({ play }) => {
  const { room, me, socket } = roomWith();
  me.isHost = true;
  room.ME_event = { layout: GroupLayout.Square, partyLink: "https://films.example.com/night/index.m3u8" };
  socket.answers.karaokeIndexWatchPartyLink = socket.answers.cricketIndexWatchPartyLink = {};
  const isThere = vi.spyOn(TestBed.inject(KaraokeIndexRemote), "isThere");
  // Both get `true`, so the answer itself is no reason to drop the first clip; only its lateness
  // is.
  const answer = await askTwice(isThere as never, [() => play("Ana"), () => play("Bo")]);
  await answer(true, true);
  // One request in all, and it is for Bo. If Ana's clip were sent too, the list would have a
  // second entry.
  expect(socket.asked.map(([, choice]) => JSON.stringify(choice).includes("Bo"))).toEqual([true]);
});
