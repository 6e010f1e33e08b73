import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { PollService } from "./poll-service.ts";
import { ResultsCache } from "./results-cache.ts";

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
