/*
 * Checks how kept poll results share the limited storage of a browser and when they are found
 * again. The first test fills it with made-up votes whose key is as long as the size wanted, and
 * looks at which events are left. The second looks votes up by changed polls.
 */
import { TestBed } from "@angular/core/testing";
import { beforeEach, expect, it, vi } from "vitest";
import { PollService } from "./poll-service.ts";
import { ResultsCache } from "./results-cache.ts";

beforeEach(() => localStorage.clear());

it("makes room for new results by those of the oldest events", () => {
  const [polls, cache] = [TestBed.inject(PollService), TestBed.inject(ResultsCache)];
  localStorage.setItem("vimo-poll-results-Of a former version", "x".repeat(900_000));
  const votes = (letters: number) => ({ ["x".repeat(letters)]: "A" }) as const;
  const poll = { pollId: 7, questionText: "Tea?", optionA: "Yes", optionB: "No" };
  const keep = (event: string, letters: number) => {
    polls.pollEventId = event;
    cache.keep(poll, votes(letters));
    // The list of events has a key without this prefix, so its split gives no second part and it
    // drops out. Sorting hides the order of age.
    const events = Object.keys(localStorage).flatMap((key) => key.split("vimo-poll-results-")[1] ?? []);
    return events.sort();
  };
  expect(keep("First", 900_000)).toEqual(["First", "Of a former version"]);
  expect(keep("Second", 900_000)).toEqual(["First", "Second"]);
  // Keeping the first event again makes it the newest, so the third then displaces the second:
  // three times 900,000 letters exceed two million, twice don't.
  expect(keep("First", 900_000)).toEqual(["First", "Second"]);
  expect(keep("Third", 900_000), "the first had news").toEqual(["First", "Third"]);
  expect(keep("Fourth", 1_900_000)).toEqual(["Fourth"]);
  vi.spyOn(console, "error").mockImplementation(() => {});
  expect(keep("Endless", 9_000_000), "it stays until the page is closed").toEqual([]);
  expect(cache.resultsOf(poll)).toEqual(votes(9_000_000));
});

it("keeps votes for the words that were voted on", () => {
  const poll = { pollId: 7, questionText: "Tea?", optionA: "Yes", optionB: "No" };
  const [polls, cache] = [TestBed.inject(PollService), TestBed.inject(ResultsCache)];
  polls.pollEventId = "Tea";
  polls.startSinglePoll([{ ...poll, optionC: "" }]);
  polls._pollData.pollDetailResults = { "1+Ana": "A" };
  cache.cacheActivePollResults();
  expect(cache.resultsOf(poll)).toEqual({ "1+Ana": "A" });
  expect(cache.resultsOf({ ...poll, questionText: "Coffee?" })).toEqual({});
  expect(cache.resultsOf({ ...poll, optionB: "Never" })).toEqual({});
});
