import { inject, Service } from "@angular/core";
import { EventKind } from "../../protocol/enumerations.ts";
import { roomModeOf } from "../../protocol/event-kinds.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../protocol/room/room.ts";
import { gamePath } from "../../protocol/stream-viewing.ts";
import { insist } from "../core/insist.ts";
import { addLoss } from "../core/losses.ts";
import { PageSettingsRemote } from "../core/rest/page-settings-remote.ts";
import { codeOf, reasonOf } from "../core/rest/remote.ts";
import { ToastKind } from "../core/toasts/toast-service.ts";
import { Peers } from "../room/client/peers.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { RoomSession } from "../room/client/session.ts";
import { Stay } from "../room/client/stay.ts";
import type { Topic } from "../room/client/topic.ts";
import { TournamentTopic } from "./tournament/tournament-topic.ts";

interface KeptGame {
  isGameStreaming: boolean;
}

/** Milliseconds for which people read that they were let in. What they can do now comes then. */
const entryNotice = 5000;

/** The games that people stream to the room, each with their own streaming program. */
@Service()
export class GamingTopic implements Topic<KeptGame> {
  readonly #socket = inject(RoomSocket);
  readonly #session = inject(RoomSession);
  readonly #peers = inject(Peers);
  readonly #tournament = inject(TournamentTopic);
  readonly #pageSettings = inject(PageSettingsRemote);
  readonly #stay = inject(Stay);

  /** The key for my streaming program, which nobody else gets. Empty without an account. */
  Game_myStreamKey = "";
  Game_isMeStreaming = false;
  /** The names under which others' games play, by peer id, in the order in which they began. */
  Game_streamersInfo = new Map<string, string>();
  /** Where games are watched: this, followed by a game's name. Empty until it is known. */
  Game_ServerBaseUrl = "";
  /** Whether I don't want to see any games. */
  Game_isStopIncomingGamingStream = false;
  /** The name under which my own game plays. */
  myStreamName = "";
  /** Whether I was streaming before the connection was lost, or the page reloaded. */
  #wasStreaming = false;

  constructor() {
    this.#session.modeChanged.subscribe(() => void this.#goOn());
    this.#session.woke.subscribe(() => (this.#wasStreaming = false));
    const lost = "Your game will disappear for everyone.";
    addLoss({ text: () => (this.Game_isMeStreaming ? lost : null), asks: ["leave"] });
  }

  readonly notifications = {
    addGameStream: ({ peerId, streamKey }) => {
      if (this.#peers.peerOf(peerId)) this.Game_streamersInfo.set(peerId, streamKey);
    },
    removeGameStream: ({ peerId }) => void this.Game_streamersInfo.delete(peerId),
    peerClosed: ({ peerId }) => void this.Game_streamersInfo.delete(peerId),
  } satisfies NotificationHandlers;

  applySnapshot({ gameStreamersInfo = {}, wasLetIn }: RoomSnapshot) {
    this.Game_streamersInfo.clear();
    for (const [peerId, streamKey] of Object.entries(gameStreamersInfo)) {
      if (peerId === this.#session._peerId) this.#show(streamKey);
      else if (this.#peers.peerOf(peerId)) this.Game_streamersInfo.set(peerId, streamKey);
    }
    const event = this.#session.ME_event;
    if (event && roomModeOf(event) === EventKind.Gaming) void this.#prepare(); // it may run as another kind just now
    if (wasLetIn) this.#stay.after(entryNotice, () => this.#greet());
  }

  /** Tells whoever was welcomed in the lobby how to show their game. */
  #greet() {
    this.#session.isWelcomePopupVisible = this.mayPlay && !this.#session.isMobileWebBrowser();
  }

  clear() {
    this.#wasStreaming ||= this.Game_isMeStreaming;
    this.Game_clearStreamingDetails();
  }

  forget() {
    this.#wasStreaming = this.Game_isStopIncomingGamingStream = false;
  }

  keep() {
    return { isGameStreaming: this.Game_isMeStreaming || this.#wasStreaming };
  }

  restore({ isGameStreaming = false }: Partial<KeptGame>) {
    this.#wasStreaming = isGameStreaming;
  }

  get isGameEvent() {
    return this.#session.Event_mode === EventKind.Gaming;
  }

  /** Whether I may play. In a tournament, people who watch a team may not. */
  get mayPlay() {
    const { isTournamentScreenVisible } = this.#tournament;
    if (!this.isGameEvent || isTournamentScreenVisible) return false;
    return !this.#session.isGamingTournamentEvent || this.#session.ME_me?.isTeamHost === true;
  }

  /** Whether games have the large place. */
  get hasGames() {
    return this.isGameEvent && !this.Game_isStopIncomingGamingStream && this.gamesOn > 0;
  }

  /** The number of running games, with mine. */
  get gamesOn() {
    return this.Game_ServerBaseUrl ? this.Game_streamersInfo.size + Number(this.Game_isMeStreaming) : 0;
  }

  /** Shows my game to the room. My streaming program may begin to send at any time. */
  async startGameStreaming() {
    const start = () => this.#socket.request("startGameStreaming", { streamKey: this.Game_myStreamKey });
    try {
      const name = await start().catch(async (error: unknown) => {
        if (codeOf(error) !== "WRONG_KEY") throw error;
        await this.#fetchKey(); // it was changed in another window
        return start();
      });
      this.#show(name);
    } catch (error) {
      this.#session.activity.toast(reasonOf(error, "Your game could not be shown"), ToastKind.Danger, 5000);
    }
  }

  async stopGameStreaming() {
    await this.#socket.request("stopGameStreaming");
    this.Game_isMeStreaming = false;
  }

  async generateGameStreamKey() {
    if (this.Game_myStreamKey || !this.#session.appState.CurrentUser) return;
    await this.#fetchKey();
  }

  async #fetchKey() {
    this.Game_myStreamKey = (await this.#socket.requestUntilAnswered("getGameStreamKey"))?.data ?? "";
  }

  /** Gives me another key, for when somebody has seen mine. */
  async changeGameStreamKey() {
    this.Game_myStreamKey = await this.#socket.request("changeGameStreamKey");
  }

  toggleIncomingGameStreams() {
    this.Game_isStopIncomingGamingStream = !this.Game_isStopIncomingGamingStream;
  }

  Game_clearStreamingDetails() {
    this.Game_isMeStreaming = false;
    this.Game_streamersInfo.clear();
  }

  #show(name: string) {
    this.myStreamName = name;
    this.Game_isMeStreaming = true;
  }

  async #prepare() {
    const { gameStreams } = await insist(() => this.#pageSettings.getPageSettings(), this.#stay.signal);
    const platform = new URL(this.#session.appState.RestUrl || "/", location.href).href.replace(/^http/, "ws");
    this.Game_ServerBaseUrl = gameStreams ?? new URL(gamePath, platform).href;
    await this.generateGameStreamKey();
    await this.#goOn();
  }

  /** Shows my game again after a reload or a lost connection: in a break, as soon as the games go on. */
  async #goOn() {
    if (!this.#wasStreaming || !this.isGameEvent) return;
    this.#wasStreaming = false;
    if (!this.Game_isMeStreaming) await this.startGameStreaming();
  }
}
