/*
 * Opens a webinar with 300 simulated guests, has 100 of them ask a question each and then spreads
 * 1000 votes over ten seconds. The order matters: the leader's list must show all questions before
 * the voting starts, because votes need their ids, and the guests' lists are followed before the
 * first vote. Each vote is timed until its own answer. The wait for all screens is counted from
 * the start of the latest vote.
 */
import { setTimeout as wait } from "node:timers/promises";
import { follow } from "../../protocol/room/news.ts";
import type { WebinarQaItem } from "../../protocol/room/questions.ts";
import { Extra } from "../crowd.ts";
import { createMeeting } from "../meeting.ts";
import { feelPulse } from "../pulse.ts";
import { inWorld } from "../visitors.ts";

const guests = 300;
const asked = 100;
const votes = 1000;
const span = 10_000;

/** How long voters in a webinar's audience wait for their own vote, and all screens for the last one. */
export const measure = () =>
  inWorld(async ({ backend: { url }, host }) => {
    const webinar = await createMeeting(host, { isWebinarMode: true, enableQuestionandAnswer: true });
    const leader = await Extra.join(url, webinar, 999, await host.evaluate(() => localStorage.getItem("jwt")));
    await leader.ask("questionandAnsweredSettings", {
      hostSettingsPanel: {
        displayAnswredQuestion: false,
        displayAllQuestion: true,
        displayComments: false,
        displayupVotes: true,
        displayQuestionAnonymous: false,
      },
    });
    const audience: Extra[] = [];
    // Guests join 25 at a time, so 12 rounds fill the audience. The growing length keeps their
    // numbers unique, from 0 to 299, and clear of the leader's 999.
    while (audience.length < guests) {
      const next = Array.from({ length: 25 }, (_, index) => Extra.join(url, webinar, audience.length + index));
      audience.push(...(await Promise.all(next)));
    }
    const guest = (index: number) => audience[index % guests] as Extra;
    // The leader listens before the first question is sent, so the count to 100 starts from the
    // beginning.
    const listed = new Promise<WebinarQaItem[]>((all) =>
      hearList(leader, (list) => {
        if (list.length === asked) all(list);
      }),
    );
    for (let index = 0; index < asked; index++) {
      const question = { questionText: `Question ${String(index)}?`, isprivately: false, isAnonymous: false };
      await guest(index).ask("submitQuestionAttendees", { questionAndAnswer: { question }, qaAction: "askQuestion" });
    }
    const questions = await listed;

    const longestPause = feelPulse(url);
    const countOf = (list: WebinarQaItem[]) => list.reduce((sum, { upVote }) => sum + upVote, 0);
    const onAllScreens = Promise.all(
      audience.map(
        (one) =>
          new Promise<void>((seen) =>
            hearList(one, (list) => {
              if (countOf(list) >= votes) seen();
            }),
          ),
      ),
    );
    const answered: number[] = [];
    let lastVote = 0;
    await Promise.all(
      Array.from({ length: votes }, async (_, vote) => {
        await wait((vote * span) / votes);
        // The added quotient moves a returning guest on by one question. Guest 0 casts votes 0,
        // 300, 600 and 900, which go to questions 0, 1, 2 and 3. Without it all four would hit
        // question 0, as 300 is a multiple of 100.
        const { id: questionId } = questions[(vote + Math.floor(vote / guests)) % asked] as WebinarQaItem;
        const began = (lastVote = performance.now());
        await guest(vote).ask("upVoteQuestion", { peerId: guest(vote).id, questionId });
        answered.push(performance.now() - began);
      }),
    );
    await onAllScreens;
    const shown = performance.now() - lastVote;
    answered.sort((one, other) => one - other);
    const name = `${String(guests)} guests, ${String(asked)} questions, ${String(votes)} votes in ${String(span / 1000)} s`;
    return [
      { name: `${name}: answered, 99 %`, value: `${(answered[Math.floor(votes * 0.99)] ?? NaN).toFixed(0)} ms` },
      { name: `${name}: the last on every screen after`, value: `${shown.toFixed(0)} ms` },
      { name: `${name}: longest pause of the back end`, value: `${(await longestPause()).toFixed(0)} ms` },
    ];
  });

/**
 * Each call keeps a list of its own, starting empty, and folds every piece of news into it before
 * handing it on.
 */
function hearList(one: Extra, heard: (list: WebinarQaItem[]) => void) {
  let list: WebinarQaItem[] = [];
  one.hear("questionsChanged", (news) => heard((list = follow(list, news))));
}
