/*
 * Keeps a list of videos for each page of a person and lets hosts look into it and change it.
 * Reading goes through `#listOf`, which can fall back on an earlier page's list; writing goes
 * through `#change`, which stores the whole list and then tells the hosts. When a host adds or
 * deletes a song, its owner is told as well. The two requests that open something store nothing
 * and are only passed on.
 */
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { mostSongs, type Song, songList, songs } from "../../protocol/room/songs.ts";
import { KeptMap } from "./kept-map.ts";
import { hosts, type Member, outsideToo } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

/** Everybody's list of videos to play to the room. Hosts see all lists, add to them and delete from them. */
export class Songs implements Topic {
  readonly #room: Room;
  readonly #lists: KeptMap<typeof songList>;

  constructor(room: Room, { roomStore }: RoomPlatform) {
    this.#room = room;
    this.#lists = new KeptMap(room, roomStore, "songs", songList);
    // A list outlives its page until the room forgets that member, since a later page may begin
    // with it.
    room.forgotten.add(({ id }) => {
      if (this.#lists.items.has(id)) this.#lists.delete(id);
    });
  }

  readonly isToldOutside = true;

  readonly changesNothing = [
    "updateKaraokeLink",
    "getKaraokeVideoLinkForPeer",
    "saveTempListForPeer",
    "deleteTempListForPeer",
    "openVideoLinkForPeer",
    "openVideoShareForPeer",
  ] satisfies (keyof typeof songs.requests)[];

  /** People who wait may already get their songs ready. */
  readonly rights = {
    updateKaraokeLink: outsideToo,
    getKaraokeVideoLinkForPeer: hosts,
    saveTempListForPeer: hosts,
    deleteTempListForPeer: hosts,
    openVideoLinkForPeer: hosts,
    openVideoShareForPeer: hosts,
  } satisfies Rights<typeof songs.requests>;

  readonly requests = {
    updateKaraokeLink: (me, { updateKaraokeLink }) => {
      this.#change(me, updateKaraokeLink);
    },
    getKaraokeVideoLinkForPeer: (_me, { peerId }) => this.#listOf(this.#room.person(peerId)),
    saveTempListForPeer: (_me, { peerId, karaokeVideoURL }) => {
      const person = this.#room.person(peerId);
      const list = this.#listOf(person);
      if (list.length >= mostSongs) refuse(`${person.name} has ${String(mostSongs)} videos already.`, "FULL");
      // The host's page may know an older list.
      const isTaken = list.some(({ id }) => id === karaokeVideoURL.id);
      // The highest id plus one is free: with 1 and 2 in the list, another 2 becomes 3. The list
      // can't be empty here, as one of its songs has the id.
      const id = isTaken ? Math.max(...list.map((song) => song.id)) + 1 : karaokeVideoURL.id;
      const song = { ...karaokeVideoURL, id };
      // A new array, because `list` may still be that of an earlier page, which stays as it is.
      this.#change(person, [...list, song]);
      this.#room.tell(person, "saveTempListForPeerCase", { karaokeVideoURL: song });
    },
    deleteTempListForPeer: (_me, { peerId, id }) => {
      const person = this.#room.person(peerId);
      this.#change(
        person,
        this.#listOf(person).filter((song) => song.id !== id),
      );
      // The owner hears this even if no song had the id; the list is then stored unchanged.
      this.#room.tell(person, "deleteTempListForPeerCase", { id });
    },
    openVideoLinkForPeer: (_me, { peerId, videolinkStatus }) =>
      this.#room.tell(this.#room.listener(peerId), "openVideoLinkForPeerCase", { videolinkStatus }),
    openVideoShareForPeer: (_me, { peerId, videoShareStatus }) =>
      this.#room.tell(this.#room.listener(peerId), "openVideoShareForPeerCase", { videoShareStatus }),
  } satisfies Handlers<typeof songs.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    return me ? { playlistVideos: this.#listOf(me) } : {};
  }

  restore() {
    this.#lists.restore();
  }

  /** Somebody's list. A new page begins with that of the last page that they have left. */
  #listOf(me: Member): Song[] {
    const { items } = this.#lists;
    const isLeft = ({ id, life }: Member) => items.has(id) && life !== "here";
    // An own list counts even when it is empty, so songs that somebody has deleted don't return
    // from an earlier page.
    return items.get(me.id) ?? items.get(this.#room.allPagesOf(me).findLast(isLeft)?.id ?? "") ?? [];
  }

  #change({ id: peerId }: Member, link: Song[]) {
    this.#lists.set(peerId, link);
    this.#room.tellThose(hosts, "KaraokeChangeForPeerCase", { peerId, link });
  }
}
