/*
 * Tests whole meetings in which the back end and the browser sit in separate networks, so media
 * has to cross a line that the tests can narrow or block. `bringTogether` builds the common start,
 * and `meet` is the check repeated after each disturbance. The steps of the long test build on
 * each other: the blocks add up until `openMedia` lifts them together.
 */
import { expect } from "@playwright/test";
import { isNativeHere } from "../../backend/media/start-media.ts";
import { lookAt } from "../look.ts";
import { createMeeting, join, perceive, seesAndHears, start, withCamera } from "../meeting.ts";
import { test as base } from "../turns.ts";
import { newVisitor, password } from "../visitors.ts";
import { canMakeNetworks, TwoMachines } from "./two-machines.ts";

const test = base.extend<{ machines: TwoMachines }>({
  machines: async ({ browserName: _ }, use, info) => {
    const machines = new TwoMachines();
    await use(machines);
    // Looks at the pages while the browser is still open, and removes the machines even if that
    // fails.
    await lookAt(machines.contexts, info).finally(() => machines.remove());
  },
});
test.skip(!canMakeNetworks, "Needs the right to make networks");

/** Brings Hanna and Ben into an event on the other machine, until they see and hear each other. */
async function bringTogether(machines: TwoMachines, engine: "native" | "small") {
  const backend = await machines.startBackend(engine);
  const browser = await machines.openBrowser();
  const open = async () => {
    const page = await newVisitor(browser, backend);
    await page.goto("/login");
    return page;
  };
  const [hanna, ben] = [await open(), await open()];
  // Signs up from within the page, so that the token lands in the storage of the back end's
  // origin. Ben joins without an account.
  await hanna.evaluate(
    async (account) => {
      const answer = await fetch("/user/signup", { method: "POST", body: JSON.stringify(account) });
      localStorage.setItem("jwt", ((await answer.json()) as { token: string }).token);
    },
    { fullName: "Hanna Berg", email: "hanna@example.com", password },
  );
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting, withCamera);
  await join(ben, meeting, "Ben", withCamera);
  const meet = () => Promise.all([seesAndHears(hanna, "Ben"), seesAndHears(ben, "Hanna")]);
  await meet();
  return { backend, open, hanna, ben, meeting, meet };
}

test("two people meet on a back end on another machine, also without the native engine, and in a VPN", async ({
  machines,
}) => {
  machines.joinVpn();
  await bringTogether(machines, "small");
});

test("two people meet on a back end on another machine, also on a narrow line and without UDP", async ({
  machines,
}) => {
  test.skip(!isNativeHere, "Needs the native media engine");
  const { backend, open, hanna, ben, meeting, meet } = await bringTogether(machines, "native");

  const picture = async () => (await perceive(ben))["Hanna"] ?? { frames: 0, width: 0 };
  const [sentBefore, started] = [machines.sent, performance.now()];
  const { width } = await picture();
  // Bytes times 8 over milliseconds gives kbit/s, the unit `narrow` takes: 100,000 bytes in 2,000
  // ms are 400, so the line would be cut to 200.
  const needed = ((machines.sent - sentBefore) * 8) / (performance.now() - started);
  machines.narrow(needed / 2);
  await expect.poll(async () => (await picture()).width).toBeLessThan(width);
  await meet(); // smaller pictures, not standing ones
  machines.widen();

  // Kills only the child processes of the back end, which itself runs on and keeps the meeting.
  backend.killMedia(); // its processes start again
  await meet();

  machines.blockUdp();
  // Cy comes in Ben's place because a new page has to connect with UDP already blocked, while
  // Hanna's connection has to find another way.
  await ben.close();
  const cy = await open();
  await join(cy, meeting, "Cy", withCamera);
  await Promise.all([seesAndHears(hanna, "Cy"), seesAndHears(cy, "Hanna")]);

  // UDP stays blocked, and now the media's TCP ports are too. The pages' own port still works, so
  // Di can load the page, join and be told.
  machines.blockMedia();
  await cy.close();
  const di = await open();
  await join(di, meeting, "Di", withCamera);
  const notice = di.getByText("Sound and pictures don't get through");
  await expect(notice).toBeVisible();
  const lines = () => backend.log.filter((line) => line.includes("got no sound or picture through"));
  await expect.poll(lines).toEqual([expect.stringContaining("1 person of 1 network")]);
  // Di's page isn't loaded again: it has to recover by itself.
  machines.openMedia();
  await expect(notice).toBeHidden();
  await Promise.all([seesAndHears(hanna, "Di"), seesAndHears(di, "Hanna")]);
});
