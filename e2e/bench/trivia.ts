/*
 * Measures how a trivia game keeps its screens together: how soon a crowd's answers are
 * acknowledged and a teammate's choice appears, and how far apart several pages count down. Pages
 * record what they draw with a time, and the test compares these records afterwards, so no polling
 * blurs the figures. This needs one clock for the test and all pages, and the recording must begin
 * before the change that is to be seen.
 */
import type { Page } from "@playwright/test";
import type { AnswerLetter, TriviaQuestion } from "../../protocol/trivia-question.ts";
import { crowd, Extra, spread } from "../crowd.ts";
import { addQuestion, take, triviaEvent } from "../game.ts";
import { control, createMeeting, enterDeviceCheck, type Meeting, start } from "../meeting.ts";
import { inWorld } from "../visitors.ts";

/**
 * Over 60 groups this makes five players in each.
 */
const players = 300;
const groups = 60;
/** People of one group, while everybody answers. */
const choices = 4;

const pause = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds));
/**
 * performance.now starts at zero for each page and for the test itself; adding its origin makes
 * their times comparable.
 */
const now = () => performance.timeOrigin + performance.now();
/**
 * A missing measurement is written as "NaN ms" instead of raising an error.
 */
const value = (milliseconds = NaN) => `${milliseconds.toFixed(0)} ms`;

export const measure = async () => [...(await manyAnswer()), ...(await oneClock())];

/** Hundreds answer at once, of whom one has a page. */
const manyAnswer = () =>
  inWorld(async ({ backend: { url }, host, visitor }) => {
    const meeting = await createMeeting(host, triviaEvent);
    const leader = await Extra.join(url, meeting, 999, await host.evaluate(() => localStorage.getItem("jwt")));
    const page = await visitor();
    await enter(page, meeting, "Ana");
    const others = await crowd(url, meeting, players);
    await leader.ask("enableBreakoutRoom");
    await spread(groups, others);
    await leader.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "hostgrup" });
    await play(leader, meeting);
    await page.getByRole("heading", { name: "First?" }).waitFor();
    // Set up before the options are revealed, so the record is running when the first choice is
    // drawn.
    await watch(page);
    await leader.ask("revealOptions", { revealOptionsStatus: true });
    await page.getByRole("button", { name: "Right" }).waitFor();

    const [teammate] = others;
    const sent: { letter: AnswerLetter; at: number }[] = [];
    // Runs alongside the crowd's answers and is awaited after them, so these choices have to get
    // through while the room is busy.
    const choosing = (async () => {
      for (let turn = 0; turn < choices; turn++) {
        // The letters alternate A, B, A, B, so each turn changes what the group's screen shows.
        const letter = turn % 2 ? "B" : "A";
        // Noted before sending, so the time on the way to the room is included.
        sent.push({ letter, at: now() });
        await answer(teammate as Extra, letter);
        await pause(1000 / choices);
      }
    })();
    // Leaves out the players at 0, 60, 120, 180 and 240, the first of whom is the teammate above.
    // The other 295 answer, so no fixed A gets mixed with the teammate's changing letters.
    const elsewhere = others.filter((_, index) => index % groups);
    const waits = await Promise.all(
      elsewhere.map(async (player, index) => {
        // Player 59 of these 295 waits 200 ms; together they fill one second.
        await pause((index * 1000) / elsewhere.length);
        return answer(player, "A");
      }),
    );
    await choosing;
    // Leaves time for the last choice to be drawn before the record is read.
    await pause(2000);
    const seen = await seenOn(page);
    // Takes the first record with the right letter at or after the sending: sent at 1000 and drawn
    // at 1040 gives 40. A choice that never appeared counts as Infinity and so shows up as the
    // longest.
    const shown = sent.map(({ letter, at }) => {
      const drawn = seen.find((each) => each.at >= at && each.chosen === letter);
      return (drawn?.at ?? Infinity) - at;
    });
    waits.sort((one, other) => one - other);
    const name = `Trivia, ${String(players)} players answer in a second`;
    return [
      { name: `${name}: acknowledged, 95 %`, value: value(waits[Math.floor(waits.length * 0.95)]) },
      { name: `${name}: a choice on a teammate's screen, longest`, value: value(Math.max(...shown)) },
    ];
  });

/** Three pages count down together, and the host's is loaded anew. */
const oneClock = () =>
  inWorld(async ({ host, visitor }) => {
    const meeting = await createMeeting(host, triviaEvent);
    await addQuestion(host, meeting, "First?");
    await start(host, meeting);
    const pages = [host, await visitor(), await visitor()];
    // Index 0 is the host, who is in the meeting already.
    for (const [index, page] of pages.entries()) if (index) await enter(page, meeting, `Player ${String(index)}`);
    await host.getByRole("button", { name: "Create Your Own Trivia" }).click();
    await take(host, "Continue");
    await take(host, "Start Trivia");
    // Waits until the button can be pressed, so that the recording starts on pages that are ready.
    await host.getByRole("button", { name: "Reveal Options" }).and(host.locator(":enabled")).waitFor();
    for (const page of pages) await watch(page);
    await take(host, "Reveal Options");
    await pause(8000);
    const seen = await Promise.all(pages.map(seenOn));
    // Each clock text once; the empty text from before the countdown is dropped.
    const clocks = [...new Set(seen.flat().map(({ clock }) => clock))].filter(Boolean);
    // Compares when each page first showed the same text: 100, 130 and 110 are 30 apart. A text
    // that some page never showed is left out, as there is nothing to compare.
    const apart = clocks.flatMap((clock) => {
      const times = seen.flatMap((page) => page.find((each) => each.clock === clock)?.at ?? []);
      return times.length === pages.length ? Math.max(...times) - Math.min(...times) : [];
    });

    // Sorted so that the median lies in the middle and the largest gap at the end.
    apart.sort((one, other) => one - other);
    const median = apart[Math.floor(apart.length / 2)];

    // The records are lost with the reload, so this step comes last. Its time includes the press
    // that starts the event again.
    const reloaded = now();
    await host.reload();
    await host.getByRole("button", { name: /^start event$/i }).click();
    await host.getByRole("heading", { name: "First?" }).waitFor();
    return [
      { name: "Trivia: how far apart three pages count a second, median", value: value(median) },
      { name: "Trivia: how far apart three pages count a second, most", value: value(apart.at(-1)) },
      { name: "Trivia: a reload of the host, until the question is back", value: value(now() - reloaded) },
    ];
  });

async function enter(page: Page, meeting: Meeting, name: string) {
  await enterDeviceCheck(page, meeting, name);
  await page.getByRole("button", { name: "Join event", exact: true }).click();
  // These controls show that the page has got past the device check and into the room.
  await control(page, "Microphone").waitFor();
}

async function play(leader: Extra, { eventNumber: eventId }: Meeting) {
  const question: TriviaQuestion = {
    questionId: "first",
    eventId,
    triviaType: "normal",
    questionText: "First?",
    optionA: "Right",
    optionB: "Wrong",
    correctOption: "A",
    time: 30_000,
  };
  // The game has to be started before a question is sent. The options stay hidden until the caller
  // reveals them.
  await leader.ask("startTrivia", { triviaStatus: true, participantstatus: true });
  await leader.ask("startQuestion", { starttriviaquestionbank: [question] });
}

/** What a page of the game shows, and when. */
interface Seen {
  /**
   * Milliseconds on the clock shared with the test.
   */
  at: number;
  clock: string;
  chosen: string;
}

/** Notes each change of the clock and of the group's choice as it is drawn. */
const watch = (page: Page) =>
  page.evaluate(() => {
    const seen: Seen[] = [];
    const look = () => {
      // Empty as long as no clock is shown; the same goes for the choice below.
      const clock = document.querySelector("time-strip b")?.textContent ?? "";
      const chosen = document.querySelector("[answerOption].chosen .letter")?.textContent ?? "";
      const last = seen.at(-1);
      // The observer reports changes anywhere in the body, and most have nothing to do with these
      // two texts.
      if (last?.clock === clock && last.chosen === chosen) return;
      // Repeats the sum from now, because this code runs in the page and can't reach the module.
      seen.push({ at: performance.timeOrigin + performance.now(), clock, chosen });
    };
    // Naming the class attribute also turns on attribute watching, which is needed because a
    // choice may change nothing but a class.
    const changes = { subtree: true, childList: true, characterData: true, attributeFilter: ["class"] };
    new MutationObserver(look).observe(document.body, changes);
    // Left on the window, where a later call finds the same list, still growing.
    Object.assign(window, { seen });
  });

const seenOn = (page: Page) => page.evaluate(() => (window as never as { seen: Seen[] }).seen);

/** Resolves with how long the player waited for the room. */
async function answer(player: Extra, answerValue: AnswerLetter) {
  // Each call measures one round trip: ask resolves when the room has replied, so the caller's
  // pause beforehand isn't included.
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
