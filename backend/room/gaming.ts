/*
 * Keeps which members show a game and the name under which each is watched, while `GameStreams`
 * holds the keys and opens or hides the names. A start passes its checks, gets a name, is noted in
 * `#names` and then told to the others. A stop runs the same way back, whether it was asked for or
 * the member left. Newcomers learn of running games from the snapshot, which also brings the names
 * back in `restore`.
 */
import { EventKind, isOn } from "../../protocol/enumerations.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import { type gaming, mostGames } from "../../protocol/room/gaming.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { Listeners } from "../listeners.ts";
import type { GameStreams } from "../game-streams/game-streams.ts";
import { inside, type Member, others, outsideToo } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

const accountOf = ({ identity }: Member) =>
  identity.userId ?? refuse("Sign in to stream your game: the key is your account's.", "SIGNED_OUT");

/** Who streams a game to the room, and under which name it is watched. */
export class Gaming implements Topic {
  readonly #room: Room;
  readonly #games: GameStreams;
  /**
   * Names by member id, so a member shows one game at a time.
   */
  readonly #names = new Map<string, string>();
  readonly changed = new Listeners();

  constructor(room: Room, games: GameStreams) {
    this.#room = room;
    this.#games = games;
    room.left.add((member) => this.#stop(member));
    // Here the names are only hidden: the room is closing, so nobody is told.
    room.closed.add(() => {
      for (const name of this.#names.values()) games.hide(name);
    });
  }

  /** Pages of a tournament's other teams watch without playing. */
  readonly rights = {
    getGameStreamKey: outsideToo,
    changeGameStreamKey: inside,
    startGameStreaming: ({ record }) => !isOn(this.#room.event.isTournamentMode) || record.isTeamHost,
    stopGameStreaming: outsideToo,
  } satisfies Rights<typeof gaming.requests>;

  /**
   * These concern the account's key and leave `#names` as it is.
   */
  readonly changesNothing = ["getGameStreamKey", "changeGameStreamKey"] satisfies (keyof typeof gaming.requests)[];

  readonly requests = {
    getGameStreamKey: (me) => this.#games.keyOf(accountOf(me)),
    changeGameStreamKey: (me) => this.#games.changeKey(accountOf(me)),
    startGameStreaming: (me, { streamKey }) => {
      const player = accountOf(me);
      if (this.#room.mode !== EventKind.Gaming) refuse("Games are streamed in game events.", "NOT_AVAILABLE");
      if (streamKey !== this.#games.keyOf(player)) refuse("This is not your stream key any more.", "WRONG_KEY");
      // Starting twice gives the same name and tells nobody again. This comes before the limit, so
      // that a player in a full room still gets their own name back.
      const shown = this.#names.get(me.id);
      if (shown) return shown;
      if (this.#names.size >= mostGames) refuse(`At most ${String(mostGames)} games run at once.`, "TOO_MANY");
      const name = this.#games.show(player);
      this.#names.set(me.id, name);
      this.#room.tellThose(others(me), "addGameStream", { peerId: me.id, streamKey: name });
      this.changed.call();
      return name;
    },
    stopGameStreaming: (me) => this.#stop(me),
  } satisfies Handlers<typeof gaming.requests, Member>;

  /** Whether somebody streams. */
  get isPlayed() {
    return this.#names.size > 0;
  }

  snapshot(): RoomSnapshot {
    return { gameStreamersInfo: Object.fromEntries(this.#names) };
  }

  /**
   * Needs the members to be back already, since a name is shown again for its player's account.
   * Entries without a member or an account are dropped.
   */
  restore({ gameStreamersInfo = {} }: RoomSnapshot) {
    for (const [peerId, name] of Object.entries(gameStreamersInfo)) {
      const player = this.#room.members.get(peerId)?.identity.userId;
      if (player) this.#names.set(peerId, this.#games.show(player, name));
    }
  }

  #stop({ id }: Member) {
    const name = this.#names.get(id);
    // Also runs for everybody who leaves, most of whom may have streamed nothing; they cause no
    // message.
    if (!name) return;
    // Removed before `changed` is called, so that listeners find `isPlayed` false after the last
    // game.
    this.#names.delete(id);
    this.#games.hide(name);
    this.#room.tellAll("removeGameStream", { peerId: id });
    this.changed.call();
  }
}
