/*
 * Loads a tournament by its number and sends in a team with its players. The outcome of loading is
 * kept in tournament, or in problem and isFull if it fails. The list of players starts with one
 * blank row and grows or shrinks in place, with hasPlace telling whether another fits. Sending
 * passes on the team's name and the rows as they are, and sets isSent once that has succeeded.
 */
import { ChangeDetectionStrategy, Component, inject, input, type OnInit } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { RouterLink } from "@angular/router";
import { mostPlayers } from "../../../protocol/rest/tournament-calls.ts";
import { AppState } from "../../core/app-state.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { chosenZone } from "../../core/dates/zone.ts";
import { insist } from "../../core/insist.ts";
import { AddressRule } from "../../core/look/address-rule.ts";
import { Named } from "../../core/look/named.ts";
import { ShortForm } from "../../core/pages/short-form.ts";
import { codeOf, reasonOf } from "../../core/rest/remote.ts";
import { TournamentRemote } from "../../core/rest/tournament-remote.ts";
import { untilDestroyed } from "../../core/until-destroyed.ts";
import { zoneLabel } from "../create/event-times.ts";

/**
 * Makes a fresh object for each row. With a shared one, typing in one row would change the others.
 */
const newPlayer = () => ({ name: "", email: "" });

/** The page on which a team signs up for a tournament. */
@Component({
  selector: "tournament-sign-up-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AddressRule,
    FormsModule,
    MatButton,
    MatFormField,
    MatIcon,
    MatIconButton,
    MatInput,
    MatLabel,
    Named,
    RouterLink,
    ShortForm,
  ],
  templateUrl: "./tournament-sign-up-page.html",
  styleUrls: ["../../core/pages/notice-page.css", "./tournament-sign-up-page.css"],
})
export class TournamentSignUpPage implements OnInit {
  readonly #remote = inject(TournamentRemote);
  readonly #destroyed = untilDestroyed();
  /**
   * Made once for the page and not for each attempt, so a second try after a failure carries the
   * same id as the first.
   */
  readonly #signUpId = crypto.randomUUID();
  readonly appState = inject(AppState);
  readonly eventNumber = input.required<string>();
  tournament: Awaited<ReturnType<TournamentRemote["tournament"]>> | null = null;
  /** Why nobody can sign up, or empty. */
  problem = "";
  isFull = false;
  teamName = "";
  players = [newPlayer()];
  isSent = false;

  async ngOnInit() {
    try {
      // Takes a function, not a promise, so that the request starts when insist calls it.
      this.tournament = await insist(() => this.#remote.tournament(this.eventNumber()), this.#destroyed);
    } catch (error) {
      this.problem = reasonOf(error, "This tournament can't be opened. Try again in a moment");
      // A full tournament sets problem as well, so this flag only tells that case from the others.
      this.isFull = codeOf(error) === "FULL";
    }
  }

  /** The start by the reader's clock, as the host may have another. */
  startText(start: number) {
    // The label is asked for the time of the start and not for now, as a zone's clocks may change
    // in between.
    return `${formatInstant(start, "EEEE, MMMM d, h:mm a")} ${zoneLabel(chosenZone(), start)}`;
  }

  get hasPlace() {
    // With a limit of 5, four rows leave room and five don't. Until the tournament has loaded, the
    // protocol's general limit counts.
    return this.players.length < (this.tournament?.mostPlayers ?? mostPlayers);
  }

  addPlayer() {
    this.players.push(newPlayer());
  }

  removePlayer(index: number) {
    // Changes the same array, and later rows move up by one: removing index 1 of three keeps the
    // first and third with their text.
    this.players.splice(index, 1);
  }

  signUp = async () => {
    const { teamName, players: playerDetails } = this;
    const signUpId = this.#signUpId;
    await this.#remote.signUp({ tournamentId: this.eventNumber(), teamName, playerDetails, signUpId });
    this.isSent = true;
  };
}
