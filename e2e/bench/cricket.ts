/*
 * Measures what the cricket features cost in three separate worlds: a recorded match with a full
 * score card and clips, a live studio stream with a polled card, and the score overlay of the
 * studio's page. The first times single actions across several screens. The other two observe a
 * page for ten seconds and derive a rate, a share of time or the longest pause.
 */
import type { Page } from "@playwright/test";
import { RtpFilm } from "../../backend/streams/rtp-film.ts";
import { Extra } from "../crowd.ts";
import { createMeeting, join, start } from "../meeting.ts";
import { emailOf, inWorld } from "../visitors.ts";
import { workOf } from "../page-work.ts";

const guests = 4;
const seconds = 10;

/**
 * The three run one after the other, so none of them slows down another.
 */
export const measure = async () => [...(await recorded()), ...(await live()), await overlay()];

const party = { isScheduleMode: false, isWatchPartyMode: true };

const recorded = () =>
  inWorld(async ({ backend, host, visitor }) => {
    const match = { ...party, linkType: "cricket", partyLink: `${backend.url}/streams/match/match.m3u8` };
    const meeting = await createMeeting(host, match);
    // Set before the meeting starts, so that each request of the host's page for the card gets the
    // full one.
    await host.route("**/_ScoreCard.m3u8", (route) => route.fulfill({ json: fullCard }));
    await start(host, meeting);
    const all = [host];
    // The host is in the list too, so it ends with five pages: the host and Guest 1 to 4.
    while (all.length <= guests) {
      const guest = await visitor();
      await join(guest, meeting, `Guest ${String(all.length)}`);
      all.push(guest);
    }
    const toggle = host.getByRole("button", { name: "Score Card", exact: true });
    // Opens the card and closes it again. The third click, the one that is timed, then measures
    // only the drawing.
    for (let press = 0; press < 2; press++) await toggle.click(); // it is loaded once
    const drawn = await toggle.evaluate(async (button: HTMLElement) => {
      const began = performance.now();
      button.click();
      // A timer set inside a frame callback runs after that frame has been laid out and painted,
      // so the time includes both.
      await new Promise((next) => requestAnimationFrame(() => setTimeout(next)));
      return performance.now() - began;
    });
    const pressed = Date.now();
    // All pages begin to watch before the click, so that a quick one isn't missed.
    const seen = all.map((page) => firstPictureOfClip(page));
    await host.getByRole("button", { name: "Amara Singh's 1st six" }).click();
    // Both times are milliseconds since 1970 from the same computer's clock, so they can be
    // subtracted.
    const slowest = Math.max(...(await Promise.all(seen))) - pressed;
    return [
      { name: "Score card of 22 players drawn in", value: `${drawn.toFixed(0)} ms` },
      { name: `A clip plays on ${String(all.length)} screens after`, value: `${slowest.toFixed(0)} ms` },
    ];
  });

/**
 * Two teams with eleven batters and eleven bowlers each, 44 entries in all.
 */
const fullCard = Object.fromEntries(
  ["Harbour City", "Northern Lights"].map((team) => [
    team,
    {
      Batsmen: Array.from({ length: 11 }, (_, index) => ({
        playerName: index ? `Batter ${String(index)}` : "Amara Singh",
        totalruns: 40,
        nooffours: 5,
        noofSiXes: 3,
        Wickets: true,
      })),
      Bowlers: Array.from({ length: 11 }, (_, index) => ({
        playerName: `Bowler ${String(index)}`,
        Overs: 4,
        totalruns: 30,
        Wickets: 2,
      })),
    },
  ]),
);

/** When a clip first shows a picture, by the computer's clock. A clip is shorter than the match. */
const firstPictureOfClip = (page: Page) =>
  page.locator("#cricketinbdexerVideo").evaluate(async (video: HTMLVideoElement) => {
    // Looks at each new picture until one belongs to a playing video of less than 100 seconds,
    // which leaves the match out. The frame's time counts from the page's own start, so timeOrigin
    // is added to compare it with other pages.
    for (;;) {
      const shown = await new Promise<VideoFrameCallbackMetadata>((seen) =>
        video.requestVideoFrameCallback((_, frame) => seen(frame)),
      );
      if (video.duration < 100 && !video.paused) return performance.timeOrigin + shown.expectedDisplayTime;
    }
  });

const live = () =>
  inWorld(async ({ backend, host, visitor }) => {
    const protectedStudio = { linkType: "cricket-studio", isMakeitPrivate: true };
    const meeting = await createMeeting(host, {
      ...party,
      ...protectedStudio,
      broadcasterEmailId: emailOf("Studio Nord"),
    });
    await start(host, meeting);
    const studio = await visitor();
    // The address must be the one that the meeting names as its broadcaster, since the token of
    // this account lets the stream in.
    const account = { fullName: "Studio Nord", email: emailOf("Studio Nord"), password: "correct horse battery" };
    const signedUp = await fetch(`${backend.url}/user/signup`, { method: "POST", body: JSON.stringify(account) });
    const { token } = (await signedUp.json()) as { token: string };
    await studio.close();
    const broadcaster = await Extra.join(backend.url, meeting, 0, token);
    // A test picture and a tone, 30 pictures a second with a key frame at least every 60, so a new
    // viewer waits two seconds at most for one.
    const film = new RtpFilm("testsrc2=s=1280x720:r=30 [pictures]; sine [sound]", "-b:v", "2M", "-g", "60");
    await broadcaster.broadcast(film);
    await film.play();
    try {
      await host.locator("#studioVideo").waitFor({ timeout: 60_000 });
      await broadcaster.ask("shareClubIdMatchIdToPeer", { clubId: "1", matchId: "1" });
      await host.waitForTimeout(3000); // the page has settled
      // Taken while the stream plays and the card is still closed. The second reading has both, so
      // the difference is the card's share: 0.32 after 0.30 gives 2.0 %.
      const without = await loadOf(host);
      const rate = await host.locator("#studioVideo").evaluate(async (video: HTMLVideoElement, duration) => {
        const before = video.getVideoPlaybackQuality().totalVideoFrames;
        await new Promise((next) => setTimeout(next, duration * 1000));
        return (video.getVideoPlaybackQuality().totalVideoFrames - before) / duration;
      }, seconds);
      await host.getByRole("button", { name: "Score Card", exact: true }).click();
      await host.locator("cricket-score-card").waitFor();
      const polled = (await loadOf(host)) - without;
      return [
        { name: "A studio's picture with its viewer's address, 1280x720", value: `${rate.toFixed(0)} fps` },
        { name: "A live score card costs of a core", value: `${(polled * 100).toFixed(1)} %` },
      ];
    } finally {
      film.end();
    }
  });

/** The share of the time in which the page's own thread works. */
async function loadOf(page: Page) {
  // Two readings ten seconds apart: 500 ms of work between them gives 0.05.
  const work = await workOf(page);
  const before = await work();
  await page.waitForTimeout(seconds * 1000);
  return ((await work()) - before) / (seconds * 1000);
}

/** How long the studio's page stands still while the score over its picture is drawn. */
const overlay = () =>
  inWorld(async ({ host }) => {
    const longest = await host.evaluate(async (duration) => {
      // A frame of the same origin runs on the thread of the page around it, so its work holds up
      // the messages below. It has its full size but lies outside the window on the left.
      const frame = document.createElement("iframe");
      frame.style.cssText = "position: fixed; left: -3840px; width: 1920px; height: 1080px";
      frame.src = "/assets/stumpline/index.html?matchId=1&clubId=1&width=1920&height=1080";
      document.body.append(frame);
      await new Promise((next) => setTimeout(next, duration * 1000)); // the page loads, the panel comes in
      // Each message sends the next one, so the longest gap between two is the longest time for
      // which the thread was busy. Timers would be less exact, as browsers stretch nested ones to
      // at least 4 ms.
      const { port1, port2 } = new MessageChannel();
      let longest = 0;
      let before = performance.now();
      port1.onmessage = () => {
        longest = Math.max(longest, performance.now() - before);
        before = performance.now();
        port2.postMessage(0);
      };
      port2.postMessage(0);
      await new Promise((next) => setTimeout(next, duration * 1000));
      // Ends the exchange, which would otherwise go on without end.
      port1.close();
      // An empty frame held nothing up, so the result is NaN and not a flattering number.
      if (!frame.contentDocument?.body.childElementCount) return NaN;
      return longest;
    }, seconds);
    return { name: "A live score over a stream holds the page up for at most", value: `${longest.toFixed(0)} ms` };
  });
