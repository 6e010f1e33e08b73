import type { Page } from "@playwright/test";
import type { AnswerLetter } from "../../protocol/trivia-question.ts";
import { crowd, Extra, partInto } from "../crowd.ts";
import { addQuestion, take, triviaEvent } from "../game.ts";
import { control, createMeeting, enterDeviceCheck, start } from "../meeting.ts";
import { inWorld } from "../visitors.ts";

const players = 300;
const groups = 60;
/** In the group of the pages, while everybody answers. */
const choices = 10;

const pause = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds));
const now = () => performance.timeOrigin + performance.now();

/** What a page of the game says, and when. */
interface Seen {
  at: number;
  clock: string;
  chosen: string;
}

export const measure = () =>
  inWorld(async ({ backend, host, visitor }) => {
    const meeting = await createMeeting(host, triviaEvent);
    await addQuestion(host, meeting, "First?");
    await start(host, meeting);
    const pages = [await visitor(), await visitor()] as const;
    for (const [place, page] of pages.entries()) {
      await enterDeviceCheck(page, meeting, `Page ${String(place)}`);
      await page.getByRole("button", { name: "Join event", exact: true }).click();
      await control(page, "Microphone").waitFor();
    }
    const others = await crowd(backend.url, meeting, players);
    await partInto(groups, host, others);
    const teammate = others[0] as Extra;
    await host.getByRole("button", { name: "Create Your Own Trivia" }).click();
    await take(host, "Continue");
    await take(host, "Start Trivia");
    await host.getByRole("button", { name: "Reveal Options" }).and(host.locator(":enabled")).waitFor();
    const watched = [host, ...pages];
    for (const page of watched) await watch(page);
    await take(host, "Reveal Options");
    await pages[0].getByRole("button", { name: "Right" }).waitFor();

    const sent: { letter: AnswerLetter; at: number }[] = [];
    const choosing = (async () => {
      for (let turn = 0; turn < choices; turn++) {
        const letter = turn % 2 ? "B" : "A";
        sent.push({ letter, at: now() });
        await answer(teammate, letter);
        await pause(1000 / choices);
      }
    })();
    const elsewhere = others.filter((_, place) => place % groups);
    const waits = await Promise.all(
      elsewhere.map(async (player, place) => {
        await pause((place * 1000) / elsewhere.length);
        return answer(player, "A");
      }),
    );
    await choosing;
    await pause(3000);
    const seen = await Promise.all(
      watched.map((page) => page.evaluate(() => (window as never as { seen: Seen[] }).seen)),
    );
    const shown = sent.map(({ letter, at }) => {
      const { at: drawn = Infinity } = seen[1]?.find((each) => each.at >= at && each.chosen === letter) ?? {};
      return drawn - at;
    });
    const clocks = [...new Set(seen.flat().map(({ clock }) => clock))].filter(Boolean);
    const apart = clocks.flatMap((clock) => {
      const times = seen.map((page) => page.find((each) => each.clock === clock)?.at ?? 0);
      return times.includes(0) ? [] : Math.max(...times) - Math.min(...times);
    });

    const reloaded = now();
    await host.reload();
    await host.getByRole("button", { name: /^start event$/i }).click();
    await host.getByRole("heading", { name: "First?" }).waitFor();
    const back = now() - reloaded;

    waits.sort((one, other) => one - other);
    const name = `Trivia, ${String(players)} players answer in a second`;
    const value = (milliseconds = NaN) => `${milliseconds.toFixed(0)} ms`;
    return [
      { name: `${name}: acknowledged, 95 %`, value: value(waits[Math.floor(waits.length * 0.95)]) },
      {
        name: `${name}: a choice on the group's screens, longest of ${String(choices)}`,
        value: value(Math.max(...shown)),
      },
      { name: `Trivia: countdowns of three pages apart, most`, value: value(Math.max(...apart)) },
      { name: `Trivia: the host is back at the question after a reload`, value: value(back) },
    ];
  });

/** Notes each change of the clock and of the group's choice as it is drawn. */
const watch = (page: Page) =>
  page.evaluate(() => {
    const seen: Seen[] = [];
    const look = () => {
      const clock = document.querySelector("time-strip b")?.textContent ?? "";
      const chosen = document.querySelector("[answerOption].chosen .letter")?.textContent ?? "";
      const last = seen.at(-1);
      if (last?.clock === clock && last.chosen === chosen) return;
      seen.push({ at: performance.timeOrigin + performance.now(), clock, chosen });
    };
    new MutationObserver(look).observe(document.body, {
      subtree: true,
      childList: true,
      characterData: true,
      attributes: true,
      attributeFilter: ["class"],
    });
    Object.assign(window, { seen });
  });

/** Resolves with how long the player waited for the room. */
async function answer(player: Extra, answerValue: AnswerLetter) {
  const asked = performance.now();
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
  return performance.now() - asked;
}
