import { Extra } from "../crowd.ts";
import { filmsApart, firstPictureBeyond, jump } from "../film-clock.ts";
import { createMeeting, enterDeviceCheck, join, start } from "../meeting.ts";
import { inWorld } from "../visitors.ts";

const players = 6;
const minutes = 2;
const pages = 500;

export const measure = async () => [...(await together()), await told()];

/** How far apart real players are, and how soon one sees what happens. */
const together = () =>
  inWorld(async ({ backend, host, visitor }) => {
    const film = { isScheduleMode: false, isWatchPartyMode: true, linkType: "HLS" };
    const meeting = await createMeeting(host, { ...film, partyLink: `${backend.url}/streams/film/film.m3u8` });
    await start(host, meeting);
    const all = [host];
    while (all.length < players) {
      const guest = await visitor();
      await join(guest, meeting, `Guest ${String(all.length)}`);
      all.push(guest);
    }
    await host.getByRole("button", { name: "Play for everyone" }).click();
    await Promise.all(all.map((page) => firstPictureBeyond(page, 3)));

    const apart: number[] = [];
    const speeds: number[] = [];
    for (
      const began = performance.now();
      performance.now() - began < minutes * 60_000;
      await host.waitForTimeout(500)
    ) {
      const now = await filmsApart(all);
      apart.push(now.apart);
      if (performance.now() - began > 60_000) speeds.push(...now.speeds);
    }
    apart.sort((one, other) => one - other);
    const untouched = speeds.filter((speed) => speed === 1).length / speeds.length;

    const pressed = Date.now();
    const [seen] = await Promise.all([Promise.all(all.map((page) => firstPictureBeyond(page, 150))), jump(host, 150)]);

    await jump(host, 10);
    const late = await visitor();
    await enterDeviceCheck(late, meeting, "Late");
    const clicked = Date.now();
    await late.getByRole("button", { name: "Join event" }).click();
    const first = (await firstPictureBeyond(late, 10)) - clicked;

    const who = `${String(players)} players of one film`;
    return [
      { name: `${who}: apart, 95 %`, value: `${(apart[Math.floor(apart.length * 0.95)] ?? NaN).toFixed(0)} ms` },
      { name: `${who}: at their own speed after a minute`, value: `${(untouched * 100).toFixed(0)} %` },
      { name: `${who}: a jump is on every screen after`, value: `${(Math.max(...seen) - pressed).toFixed(0)} ms` },
      { name: "A late guest sees the film after", value: `${first.toFixed(0)} ms` },
    ];
  });

const told = () =>
  inWorld(async ({ backend: { url }, host }) => {
    const meeting = await createMeeting(host, { isScheduleMode: false, isWatchPartyMode: true, linkType: "HLS" });
    const leader = await Extra.join(url, meeting, 999, await host.evaluate(() => localStorage.getItem("jwt")));
    const guests: Extra[] = [];
    while (guests.length < pages) {
      const next = Array.from({ length: 25 }, (_, index) => Extra.join(url, meeting, guests.length + index));
      guests.push(...(await Promise.all(next)));
    }
    const heard = guests.map(
      (guest) => new Promise<void>((done) => guest.hear("watchPartyLinkCurrentTimeDurationCase", () => done())),
    );
    const asked = performance.now();
    await leader.ask("watchPartyLinkCurrentTimeDuration", { watchPartyLinkCurrentTimeDuration: 60 });
    await Promise.all(heard);
    return {
      name: `${String(pages)} pages know of a jump after`,
      value: `${(performance.now() - asked).toFixed(0)} ms`,
    };
  });
