/*
 * Shows a tournament's teams and keeps the list fresh while the component lives. A timer loads the
 * teams, restores the selected one by id, and then approves those that are ready while places
 * remain. Approvals and deletions, by hand or by itself, write their outcome into the same list
 * and selection, so the view needn't wait for the next load.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { exhaustMap, timer } from "rxjs";
import type { EventRecord } from "../../../../protocol/event-record.ts";
import { mostTeams, type TournamentTeam } from "../../../../protocol/rest/tournament-calls.ts";
import { CopyService } from "../../../core/copy-service.ts";
import { DeleteConfirmationDialog } from "../../../core/dialogs/delete-confirmation-dialog.ts";
import { saysYes } from "../../../core/dialogs/says-yes.ts";
import { AppEnvironment } from "../../../core/environment.ts";
import { getAppBaseUrl } from "../../../core/navigation/landing.ts";
import { reasonOf, unreachable } from "../../../core/rest/remote.ts";
import { TournamentRemote } from "../../../core/rest/tournament-remote.ts";
import { ToastKind, ToastService } from "../../../core/toasts/toast-service.ts";
import { InvitationNotes } from "../invitation-notes.ts";

/** Milliseconds between loads of the list, as teams sign up meanwhile. */
const lookEvery = 5000;

/** The teams of a tournament. If all players of a team have accounts, it is approved by itself. */
@Component({
  selector: "tournament-teams",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [InvitationNotes, MatButton, MatIcon],
  templateUrl: "./tournament-teams.html",
  styleUrl: "./tournament-teams.css",
})
export class TournamentTeams {
  readonly #remote = inject(TournamentRemote);
  readonly #dialog = inject(MatDialog);
  readonly #copying = inject(CopyService);
  readonly #toast = inject(ToastService);

  /**
   * Read with each load, and not yet set when the constructor runs.
   */
  @Input({ required: true }) tournament!: EventRecord;
  /** Null until they came. */
  registeredTeamsInfo: TournamentTeam[] | null = null;
  selectedTeamForPreview: TournamentTeam | null = null;
  isApproving = false;

  /**
   * The first tick comes after construction, when the input can be read. `exhaustMap` skips ticks
   * while a load is running, so slow answers don't pile up. Tick 0 counts as the first load and
   * shows its failure; later ones stay quiet. Both ways catch errors, as one that got through
   * would end the timer's stream.
   */
  constructor() {
    timer(0, lookEvery)
      .pipe(
        exhaustMap((look) => this.loadTeams(look > 0)),
        takeUntilDestroyed(),
      )
      .subscribe();
  }

  /** `isAgain`: loaded by itself, so a failure isn't shown. */
  async loadTeams(isAgain = false) {
    const load = async () => {
      const teams = await this.#remote.teamsOf(this.tournament.eventNumber ?? "");
      this.registeredTeamsInfo = teams;
      const { teamId } = this.selectedTeamForPreview ?? {};
      // The new list holds new objects, so the selection is found again by id. It becomes null if
      // the team is gone or none was selected.
      this.selectedTeamForPreview = teams.find((team) => team.teamId === teamId) ?? null;
      await this.autoApproveTeams();
    };
    await (isAgain ? load().catch(() => {}) : this.#tried(load));
  }

  /** Approves teams as long as there are places. */
  async autoApproveTeams() {
    const isReady = ({ isFinalized, playerDetails }: TournamentTeam) =>
      !isFinalized && playerDetails.every(({ isVerifiedUser }) => isVerifiedUser);
    const teams = this.registeredTeamsInfo ?? [];
    // The tournament's own limit counts, but never beyond `mostTeams`. With 8 places, 6 approved
    // teams and 3 ready ones, `free` is 2: the first two in the list are approved and the third
    // waits.
    const places = Math.min(Number(this.tournament.maxnumofteams ?? mostTeams), mostTeams);
    // Not below zero, since a negative end would make `slice` count from the back and still return
    // teams.
    const free = Math.max(0, places - teams.filter(({ isFinalized }) => isFinalized).length);
    const waiting = teams.filter(isReady).slice(0, free);
    // The calls run side by side. If one fails, this rejects, but the others go on and still
    // update the list.
    await Promise.all(waiting.map(({ teamId }) => this.#approve(teamId)));
  }

  /**
   * `#tried` catches failures of the call, so the flag is reset after those, too.
   */
  async approveTeam(teamId: string) {
    this.isApproving = true;
    await this.#tried(async () => {
      // The answer can be a team that is still not final, which is no error but needs a word to
      // the host.
      const { isFinalized } = await this.#approve(teamId);
      if (!isFinalized)
        this.#toast.toast("Every player needs an account with a verified address first", ToastKind.Warning, 5000);
    });
    this.isApproving = false;
  }

  teamSelectionChange(team: TournamentTeam) {
    this.selectedTeamForPreview = team;
  }

  async deleteTeam({ teamId, isFinalized }: TournamentTeam) {
    const name = isFinalized ? "approvedTeam" : "team";
    if (!(await saysYes(this.#dialog, DeleteConfirmationDialog, { name }))) return;
    await this.#tried(async () => {
      // The list changes only after the call succeeds, so a failed deletion leaves the team in
      // view.
      await this.#remote.delete(teamId);
      this.registeredTeamsInfo = (this.registeredTeamsInfo ?? []).filter((team) => team.teamId !== teamId);
      // Moves on to the first remaining team, or to none if the list is now empty.
      this.selectedTeamForPreview = this.registeredTeamsInfo[0] ?? null;
    });
  }

  copyRSVPLink() {
    const link = `${getAppBaseUrl()}/RSVP/gaming/${AppEnvironment.formKey}/${this.tournament.eventNumber ?? ""}`;
    return this.#copying.copy(link, "Link copied successfully");
  }

  /** Finds the team by its id, as the list may have changed meanwhile. */
  async #approve(teamId: string) {
    const approved = await this.#remote.approve(teamId);
    // Other approvals may finish in between, so the answer replaces one team in the list as it is
    // after the await.
    const put = (team: TournamentTeam) => (team.teamId === teamId ? approved : team);
    this.registeredTeamsInfo = (this.registeredTeamsInfo ?? []).map(put);
    // Without a selection it stays null: approving doesn't select a team.
    this.selectedTeamForPreview &&= put(this.selectedTeamForPreview);
    return approved;
  }

  /**
   * Turns a failure into a toast and doesn't pass it on, so callers can't tell from it whether the
   * work succeeded.
   */
  async #tried(work: () => Promise<void>) {
    try {
      await work();
    } catch (error) {
      this.#toast.toast(reasonOf(error, unreachable), ToastKind.Danger, 5000);
    }
  }
}
