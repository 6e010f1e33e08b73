/*
 * Checks the lists of songs through real requests and notifications, between a host and ana in
 * rooms from `startRooms`. Each test starts its own rooms, lets the two meet, and compares what
 * one asks with what the other hears or gets on joining. Together they cover lists that outlast
 * restarts and reloads, lists that pass to a new page, and what is refused.
 */
import { afterEach, expect, it } from "vitest";
import type { Song } from "../../protocol/room/songs.ts";
import { startRooms } from "./room-fixture.ts";

/**
 * Each test has to set this first, as `afterEach` closes whatever it holds.
 */
let rooms: Awaited<ReturnType<typeof startRooms>>;
afterEach(() => rooms.close());

const copy = (id: number, video: string): Song & { type: "YT" } => ({
  id,
  name: `Song ${video}`,
  type: "YT",
  src: `https://meet.example.com/event/getYTVideoById/${video}`,
  file: `https://youtu.be/${video}`,
});
/**
 * The same song as the room hands it out: `src` has lost its scheme and host, and keeps only the
 * path.
 */
const kept = (id: number, video: string) => ({ ...copy(id, video), src: `/event/getYTVideoById/${video}` });

it("keeps everybody's songs, which hosts see, add and take away", async () => {
  rooms = await startRooms();
  const { host, ana } = await rooms.meet();
  const film = { id: 2, name: "rain.mp4", type: "LOCAL" as const, src: "blob:x", file: "C:/rain.mp4" };
  await ana.ask("updateKaraokeLink", { updateKaraokeLink: [copy(1, "aaa"), film] });
  // Of a file on ana's own device the others get the name, but neither the blob nor the path.
  const own = { id: 2, name: "rain.mp4", type: "LOCAL", src: "", file: null };
  expect(await host.hears("KaraokeChangeForPeerCase")).toEqual({ peerId: ana.id, link: [kept(1, "aaa"), own] });

  // Ana's list has the ids 1 and 2, so the host's 2 is taken and becomes 2 + 1 = 3.
  await host.ask("saveTempListForPeer", { peerId: ana.id, karaokeVideoURL: copy(2, "bbb") });
  const { karaokeVideoURL } = await ana.hears("saveTempListForPeerCase");
  expect(karaokeVideoURL, "2 is taken").toEqual(kept(3, "bbb"));
  await host.ask("deleteTempListForPeer", { peerId: ana.id, id: 1 });
  expect(await ana.hears("deleteTempListForPeerCase")).toEqual({ id: 1 });

  await rooms.restart();
  await Promise.all([ana.reconnects(), host.reconnects()]);
  expect((await ana.join()).playlistVideos).toEqual([own, kept(3, "bbb")]);
  await host.join();
  ana.socket.disconnect(); // as at a reload
  await host.hears("peerClosed");
  ana.socket.connect();
  expect((await ana.join()).playlistVideos).toEqual([own, kept(3, "bbb")]);
  expect((await host.ask("getKaraokeVideoLinkForPeer", { peerId: ana.id })).data).toHaveLength(2);

  await ana.losesConnection();
  // `send` gives the refusal as an answer to look at, where `ask` would reject.
  const shown = await host.send("openVideoShareForPeer", { peerId: ana.id, videoShareStatus: true });
  expect(shown, "nobody opens her list").toMatchObject({ errorCode: "AWAY" });
});

it("brings somebody's songs to the page on which they come back, and not to one that they open beside", async () => {
  rooms = await startRooms();
  const { host, ana } = await rooms.meet();
  await ana.ask("updateKaraokeLink", { updateKaraokeLink: [copy(1, "aaa")] });
  const again = rooms.person("again000", { secret: ana.place.secret });
  // Ana's first page is still here, so its list stays with it.
  expect((await again.join()).playlistVideos).toEqual([]);
  ana.socket.disconnect();
  // Joining before the room has noticed the closed page would still give an empty list.
  await host.hears("peerClosed");
  expect((await again.join()).playlistVideos).toEqual([kept(1, "aaa")]);
  await host.ask("saveTempListForPeer", { peerId: again.id, karaokeVideoURL: copy(2, "bbb") });
  await again.ask("updateKaraokeLink", { updateKaraokeLink: [copy(2, "bbb")] });
  // The second page now has a list of its own, which counts instead of the first page's: song 1
  // doesn't come back.
  expect((await again.join()).playlistVideos).toEqual([kept(2, "bbb")]);
});

it("plays nothing but the platform's copies, and lets nobody fill others' lists", async () => {
  rooms = await startRooms();
  const { host, ana } = await rooms.meet();
  const elsewhere = { ...copy(1, "aaa"), src: "https://elsewhere.example.com/film.mp4" };
  await expect(ana.ask("updateKaraokeLink", { updateKaraokeLink: [elsewhere] })).rejects.toThrow();
  await expect(ana.ask("saveTempListForPeer", { peerId: host.id, karaokeVideoURL: copy(1, "a") })).rejects.toThrow();
  await expect(ana.ask("getKaraokeVideoLinkForPeer", { peerId: host.id })).rejects.toThrow();

  // Five songs with the ids 1 to 5 fill the list, so the refusal of the sixth is due to the number
  // and not to its id.
  const list = ["a", "b", "c", "d", "e"].map((video, index) => copy(index + 1, video));
  await ana.ask("updateKaraokeLink", { updateKaraokeLink: list });
  await expect(host.ask("saveTempListForPeer", { peerId: ana.id, karaokeVideoURL: copy(6, "f") })).rejects.toThrow(
    "5 videos",
  );
});
