/*
 * Measures how much script time the host's page spends per second while a crowd causes 50 changes
 * a second for five seconds. The four cases run one after another, each in a world of its own, so
 * they do not compete. They vary the size of the crowd, the kind of change and the division into
 * groups.
 */
import { crowd, partInto } from "../crowd.ts";
import { createMeeting, start, withCamera } from "../meeting.ts";
import { inWorld } from "../visitors.ts";
import { workOf } from "../page-work.ts";

const changesPerSecond = 50;
const seconds = 5;

export const measure = async () => [
  await workAmong(60, "voices"),
  await workAmong(150, "voices"),
  await workAmong(150, "voices", 30),
  await workAmong(150, "raised hands"),
];

/** How busy a page is while many people speak, or raise and lower their hands. */
const workAmong = (people: number, changes: "voices" | "raised hands", groups = 1) =>
  inWorld(async ({ backend, host }) => {
    const meeting = await createMeeting(host);
    await start(host, meeting, withCamera);
    const others = await crowd(backend.url, meeting, people - 1);
    if (groups > 1) await partInto(groups, host, others);
    await host.waitForTimeout(3000); // all tiles have settled

    const scriptTime = await workOf(host, "ScriptDuration");
    const before = await scriptTime();
    const started = performance.now();
    for (let change = 0; change < changesPerSecond * seconds; change++) {
      const extra = others[change % others.length];
      // Counts the rounds through the crowd. With 59 others, change 59 is the first person's
      // second turn, with volume 3 instead of 2. Hands go up in even rounds and down in odd ones.
      const turn = Math.floor(change / others.length);
      if (changes === "voices") void extra?.ask("voiceActivity", { peerID: extra.id, audioVolume: 2 + (turn % 8) });
      else void extra?.ask(turn % 2 ? "downHand" : "raiseHand");
      // Each deadline is reckoned from the start rather than from the previous change, so small
      // delays do not add up and slow the pace.
      const next = started + ((change + 1) * 1000) / changesPerSecond;
      await new Promise((done) => setTimeout(done, Math.max(0, next - performance.now())));
    }
    const spent = ((await scriptTime()) - before) / ((performance.now() - started) / 1000);
    const who = `${String(people)} people${groups > 1 ? ` in ${String(groups)} groups` : ""}`;
    const name = `Script time a second, ${who}, ${String(changesPerSecond)} ${changes} a second`;
    return { name, value: `${spent.toFixed(0)} ms` };
  });
