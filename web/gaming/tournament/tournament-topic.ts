import { inject, Service } from "@angular/core";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import type { TournamentTeamEntry } from "../../../protocol/room/tournament.ts";
import { isLost, RoomError } from "../../core/rest/remote.ts";
import { ToastKind } from "../../core/toasts/toast-service.ts";
import { LocalPeer } from "../../room/client/local-peer.ts";
import { RoomSocket } from "../../room/client/room-socket.ts";
import { RoomSession } from "../../room/client/session.ts";
import type { Topic } from "../../room/client/topic.ts";

interface KeptTeam {
  tournamentTeamId: string | null;
}

/** A tournament has no room of its own: people see its teams, and enter the room of one. */
@Service()
export class TournamentTopic implements Topic<KeptTeam> {
  readonly #socket = inject(RoomSocket);
  readonly #session = inject(RoomSession);

  Tournament_teams: TournamentTeamEntry[] = [];
  /** Whether the teams are shown, as I am in none. */
  isTournamentScreenVisible = false;
  /** The team whose room I am in, or about to enter. */
  _tournamentTeamId: string | null = null;

  readonly notifications = {
    updateTeamsInfo: ({ teamsInfo }) => {
      this.Tournament_teams = teamsInfo;
    },
    tournamentEnded: ({ message }) => {
      this.#leaveTeam();
      this.#session.sentAway.next({ message });
    },
  } satisfies NotificationHandlers;

  applySnapshot() {
    this.isTournamentScreenVisible = false;
  }

  clear() {
    this.isTournamentScreenVisible = false;
  }

  keep() {
    return { tournamentTeamId: this._tournamentTeamId };
  }

  restore({ tournamentTeamId = null }: Partial<KeptTeam>) {
    this._tournamentTeamId = tournamentTeamId;
  }

  /** Whether I can end the whole tournament. Inside a team's room, ending means only that room. */
  get leadsTournament() {
    const me = this.#session.appState.CurrentUser;
    return this.isTournamentScreenVisible && me !== null && this.#session.ME_TournamentEvent?.userId === me.id;
  }

  async loadTournamentHomeScreen() {
    this.#leaveTeam();
    this.Tournament_teams = (await this.#socket.requestUntilAnswered("getTeamsInfo"))?.data ?? [];
    this.isTournamentScreenVisible = true;
  }

  /** Ends what I was in the team's room, such as a host. */
  #leaveTeam() {
    const { ME_me: me, _peerId } = this.#session;
    this._tournamentTeamId = null;
    this.#session.ME_event = this.#session.ME_TournamentEvent;
    this.#session.ME_me = new LocalPeer(_peerId, me?.displayName ?? "");
    this.#session.isWelcomePopupVisible = false;
  }

  /** Enters the team's room. False when there is none, or it can't be entered now. */
  async takePlaceInTeam() {
    const teamId = this._tournamentTeamId;
    if (!teamId) return false;
    try {
      const { appState, status } = this.#session;
      const isBack = status === "reconnecting";
      await this.#socket.request("joinTeamInTournament", { teamId, token: appState.JWT || null, isBack });
      return true;
    } catch (error) {
      if (!(error instanceof RoomError) || isLost(error)) throw error;
      const isIdle = error.errorCode === "NOT_LIVE";
      const idle = "No Players are streaming in this team. <br /> Please wait for Players to start.";
      this.#session.activity.toast(isIdle ? idle : error.message, ToastKind.Info, 5000);
      return false;
    }
  }
}
