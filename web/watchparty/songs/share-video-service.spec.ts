/*
 * Checks how my list is merged with the room's when the room hasn't confirmed my latest changes.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { copiesPath, type Song } from "../../../protocol/room/songs.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { RoomTopics } from "../../room/client/room-topics.ts";
import { roomWith } from "../../room/room-fixture.ts";

const song = (id: number, name: string): Song => ({ id, name, type: "YT", src: copiesPath + name, file: name });

it("keeps what I changed while the line was lost, and what a host added and took away meanwhile", async () => {
  const { room, socket } = roomWith();
  const topics = TestBed.inject(RoomTopics);
  topics.applySnapshot({ playlistVideos: [song(1, "Alba"), song(2, "Bella"), song(3, "Ciao")] });
  socket.answers.updateKaraokeLink = new RoomError("The connection was lost.", "LOST");
  await room.addToPlaylist(song(0, "Mine"));
  room.deleteItemFromList(1);
  room.closeAndClear();
  topics.applySnapshot({ playlistVideos: [song(1, "Alba"), song(3, "Ciao"), song(4, "Host")] });
  expect(room.playlistVideos.map(({ id, name }) => [id, name])).toEqual([
    [3, "Ciao"],
    [4, "Mine"],
    [5, "Host"],
  ]);
});
