import { hash, randomBytes } from "node:crypto";
import type { WebSocket } from "ws";
import type { LiveStreams } from "../media/live-streams.ts";
import type { StreamViewers } from "../media/stream-viewers.ts";
import type { NameOfToken } from "../media/whip.ts";
import type { SocketKind } from "../upgrades.ts";
import type { StreamKeys } from "./stream-keys.ts";

interface ShownGame {
  player: number;
  watching: Set<WebSocket>;
}

/** The inner name of a player's stream. No address leads to it: others watch it under the names that rooms give it. */
const streamOf = (userId: number) => `game ${String(userId)}`;

/**
 * The games that players stream, each with their own key. Others watch them under names that a room gives out while it
 * shows them: these say nothing about the player, and open nothing before or after.
 */
export class GameStreams implements SocketKind {
  readonly longestMessage: number;
  readonly #keys: StreamKeys;
  readonly #streams: LiveStreams;
  readonly #viewers: StreamViewers;
  readonly #isElsewhere: boolean;
  readonly #shown = new Map<string, ShownGame>();

  /** `isElsewhere` says whether another server takes the games. It shows each under the SHA-256 hash of its key. */
  constructor(keys: StreamKeys, streams: LiveStreams, viewers: StreamViewers, isElsewhere = false) {
    this.#keys = keys;
    this.#streams = streams;
    this.#viewers = viewers;
    this.#isElsewhere = isElsewhere;
    this.longestMessage = viewers.longestMessage;
  }

  readonly nameOfToken: NameOfToken = (key) => {
    const player = this.#keys.ownerOf(key);
    return player === null ? null : streamOf(player);
  };

  keyOf = (userId: number) => this.#keys.keyOf(userId);

  /** Gives a player a new key. What is streamed with the old one ends. */
  changeKey(userId: number) {
    const key = this.#keys.draw(userId);
    this.#streams.named(streamOf(userId))?.close();
    return key;
  }

  /** Lets a player's game be watched under this name, until `hide`. */
  show(player: number, name = this.#newName(player)) {
    this.#shown.set(name, { player, watching: new Set() });
    return name;
  }

  hide(name: string) {
    for (const socket of this.#shown.get(name)?.watching ?? []) socket.close();
    this.#shown.delete(name);
  }

  admit(name: string) {
    const game = this.#shown.get(name);
    if (!game) return null;
    const watch = this.#viewers.watch(streamOf(game.player));
    return (socket: WebSocket, network: string) => {
      game.watching.add(socket);
      socket.once("close", () => game.watching.delete(socket));
      watch(socket, network);
    };
  }

  #newName(player: number) {
    return this.#isElsewhere ? hash("sha256", this.keyOf(player), "base64url") : randomBytes(16).toString("base64url");
  }
}
