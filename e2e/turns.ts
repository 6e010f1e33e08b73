import { once } from "node:events";
import { connect, createServer, type Socket } from "node:net";
import { cpus, tmpdir } from "node:os";
import { join } from "node:path";
import { test as base } from "@playwright/test";
import { FilmMaker, filmPieces } from "../backend/streams/film-maker.ts";

/** Processors that a scenario keeps busy, most of the time. */
const needed = 1.5;

/** The tag of a scenario that measures something. It gets all processors, and no other one runs beside it. */
const alone = "@alone";

/** Runs before all scenarios. Each then waits until no other runs, or the machine has room for one more. */
export default async function giveTurns() {
  await new FilmMaker("").samplePiece(filmPieces - 1); // on a new machine they would wait for it, and for each other
  const waiting = new Map<Socket, boolean>(); // whether alone
  const running = new Set<Socket>();
  let idle = cpus().length;
  let isAlone = false;
  const letIn = () => {
    for (const [next, wantsAll] of waiting) {
      if (running.size && (isAlone || wantsAll || !(idle >= needed))) return;
      isAlone = wantsAll;
      idle -= needed;
      waiting.delete(next);
      running.add(next);
      next.write("Go");
    }
  };
  const server = createServer((scenario) => {
    scenario.once("data", (wish) => {
      waiting.set(scenario, wish.toString() === alone);
      letIn();
    });
    scenario.on("error", () => {}); // its process was ended
    scenario.on("close", () => {
      waiting.delete(scenario);
      running.delete(scenario);
      letIn();
    });
  });
  const place = process.platform === "win32" ? String.raw`\\.\pipe\vimo-turns-` : join(tmpdir(), "vimo-turns-"); // a port is out of reach for scenarios in a network of their own
  await once(server.listen((process.env["VIMO_TURNS"] = `${place}${String(process.pid)}`)), "listening");

  let before = processorTimes();
  const clock = setInterval(() => {
    const now = processorTimes();
    idle = (cpus().length * (now.idle - before.idle)) / (now.all - before.all);
    before = now;
    letIn();
  }, 1000); // what the last ones let in cost is seen by then
  return () => {
    clearInterval(clock);
    server.close();
  };
}

function processorTimes() {
  const times = cpus().map(({ times }) => times);
  const all = times.flatMap((each) => Object.values(each)).reduce((sum, time) => sum + time, 0);
  return { idle: times.reduce((sum, { idle }) => sum + idle, 0), all };
}

/** The test that every scenario builds on. Its own time begins with its turn. */
export const test = base.extend<{ turn: undefined }>({
  turn: [
    async ({ browserName: _ }, use, { tags }) => {
      const turn = connect(process.env["VIMO_TURNS"] ?? "");
      turn.write(tags.includes(alone) ? alone : "beside others");
      await once(turn, "data");
      await use(undefined);
      turn.destroy();
    },
    { auto: true, timeout: 0 },
  ],
});
