import { afterEach, expect, it } from "vitest";
import { positionAt } from "../../protocol/playback.ts";
import { startRooms } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
afterEach(() => rooms.close());

const party = (linkType: string) => startRooms({ isWatchPartyMode: 1, linkType });

it("runs the film by the clock for whoever comes, also after a restart", async () => {
  rooms = await party("HLS");
  const { host, ana } = await rooms.meet();
  await host.ask("watchPartyPlayingMode", { playingMode: "Play" });
  await host.ask("watchPartyLinkCurrentTimeDuration", { watchPartyLinkCurrentTimeDuration: 90 });
  const { playback } = await ana.hears("watchPartyLinkCurrentTimeDurationCase");
  expect(playback).toMatchObject({ position: 90, isPlaying: true });

  const late = await rooms.person("late0000").join();
  expect(late).toMatchObject({ watchPartyData: { playback }, karaokeEventData: null, triviaEventData: null });
  await rooms.restart();
  await host.reconnects();
  expect((await host.join()).watchPartyData).toEqual({ playback });

  const pause = async () => (await host.ask("watchPartyPlayingMode", { playingMode: "Pause" })).data;
  expect(await pause(), "pressed by two at once").toEqual(await pause());
});

it("gives whoever comes late the singer that the host has chosen, from the start", async () => {
  rooms = await party("karaoke");
  const { host, ana } = await rooms.meet();
  const labels = {
    watchpartyLinkStatus: "player",
    currentTeamPlayingplayerNameStatus: "Mia Chen",
    karaokeIndexCurrentValue: "Mia Chen",
    karaokeIndexMobileCurrentValue: "Mia Chen",
  };
  const watchPartyLink = "https://streams.example.com/night/_Mia Chen.m3u8";
  await host.ask("karaokeIndexWatchPartyLinkCurrentTimeDuration", { watchPartyLinkCurrentTimeDuration: 50 });
  await host.ask("karaokeIndexWatchPartyLink", { ...labels, watchPartyLink });
  const { playback, ...told } = await ana.hears("karaokeIndexWatchPartyLinkCase");
  expect(told).toEqual({ ...labels, watchPartyLink });
  expect(playback && positionAt(playback, Date.now())).toBe(0);
  const { karaokeEventData } = await rooms.person("late0000").join();
  expect(karaokeEventData).toEqual({ ...labels, watchPartyKaraokeIndexLink: watchPartyLink, playback });
});
