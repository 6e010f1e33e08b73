/*
 * Measures a trivia round with a crowd that has no pages and one watcher who has. The crowd is
 * sorted into groups first, then a question is opened, and only when the watcher sees the options
 * do the answers go out. The watcher's own choices are timed after the crowd is done, so the two
 * figures don't disturb each other.
 */
import type { AnswerLetter } from "../../protocol/trivia-question.ts";
import { crowd, type Extra } from "../crowd.ts";
import { addQuestion, take, triviaEvent } from "../game.ts";
import { createMeeting, join, start, switchGroupsOn } from "../meeting.ts";
import { inWorld } from "../visitors.ts";

const players = 300;
const groupSize = 5;

/** All players answer within one second: how long they wait for the room, and a teammate's page for their choice. */
export const measure = () =>
  inWorld(async ({ backend, host, visitor }) => {
    const meeting = await createMeeting(host, triviaEvent);
    await addQuestion(host, meeting, "First?");
    await start(host, meeting);
    await switchGroupsOn(host);
    const others = await crowd(backend.url, meeting, players);
    // Strictly in order, because the first of each five creates the group that the other four move
    // to: player 5 creates group001, player 7 joins it.
    for (const [place, player] of others.entries()) {
      const newGid = `group${String(Math.floor(place / groupSize)).padStart(3, "0")}`;
      const move = { myGid: "anything", newGid };
      await (place % groupSize ? player.ask("changeGroup", move) : player.ask("leaveAndCreateGroup", move));
    }
    const watcher = await visitor(); // stands alone with the last one who moves over
    await join(watcher, meeting, "Ana", false);
    await host.getByRole("button", { name: "Create Your Own Trivia" }).click();
    await take(host, "Continue");
    await take(host, "Start Trivia");
    await take(host, "Reveal Options");
    await watcher.getByRole("button", { name: "Right" }).waitFor();

    // Spreads the answers evenly over a second: player 150 of 300 sends after 500 ms.
    const waits = await Promise.all(others.map((player, place) => answerAfter(player, (place * 1000) / players)));
    // Without the comparison, sort would order the numbers as text.
    waits.sort((a, b) => a - b);
    // For 0.95 and 300 waits this takes index 284, the 285th shortest.
    const at = (part: number) => `${(waits[Math.floor(part * (waits.length - 1))] ?? NaN).toFixed(1)} ms`;
    const shown = await watcher.evaluate(async () => {
      const options = [...document.querySelectorAll<HTMLButtonElement>("button[answerOption]")];
      const times: number[] = [];
      // Goes through the options twice, so that each press picks another one than the press before
      // and aria-pressed has to change.
      for (const option of [...options, ...options]) {
        const clicked = performance.now();
        option.click();
        while (option.ariaPressed !== "true") await new Promise((next) => setTimeout(next, 2));
        times.push(performance.now() - clicked);
      }
      return Math.max(...times);
    });
    return [
      { name: `Trivia, ${String(players)} answers in a second: acknowledged, 95 %`, value: at(0.95) },
      { name: "Trivia: a choice on the group's screens, longest of 4", value: `${shown.toFixed(0)} ms` },
    ];
  });

async function answerAfter(player: Extra, delay: number) {
  await new Promise((done) => setTimeout(done, delay));
  // Taken after the delay, so only the wait for the reply counts.
  const sent = performance.now();
  const answerValue: AnswerLetter = "A";
  await player.ask("QuestionAnswerProducersByPeerIdGroupIdCase", {
    peerId: player.id,
    peerName: "",
    groupId: null,
    answerValue,
    questionId: 0,
    questionTime: "",
    questionTotalTime: 0,
    answeredAt: Date.now(),
  });
  return performance.now() - sent;
}
