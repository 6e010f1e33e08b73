import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { LongList } from "../../core/long-list.ts";
import { HoldsFocus } from "../../core/look/holds-focus.ts";
import { Named } from "../../core/look/named.ts";
import { OnePress } from "../../core/look/one-press.ts";
import { AttendeeList } from "../attendees/attendee-list.ts";
import { SidePanel } from "../client/side-panel.ts";
import { getLobbyCount } from "../control-bar/bar-items.ts";
import { GroupMoves, lobbyPlace } from "../groups/group-moves.ts";
import { areInGroups } from "../groups/room-places.ts";
import { RoomClient } from "../room-client.ts";
import { PeerActions } from "../tiles/peer-actions.ts";
import { type Person, PersonTile } from "../tiles/person-tile.ts";
import { admit } from "./admission.ts";

/** The side panel with the people: those in the lobby and, if asked for, those in the event. */
@Component({
  selector: "lobby",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AttendeeList,
    HoldsFocus,
    LongList,
    MatButton,
    MatIcon,
    MatIconButton,
    MatTooltip,
    Named,
    OnePress,
    PersonTile,
  ],
  templateUrl: "./lobby.html",
  styleUrl: "./lobby.css",
  host: { "[class.covers]": "panel.covers" },
})
export class Lobby {
  readonly roomClient = inject(RoomClient);
  readonly actions = inject(PeerActions);
  readonly panel = inject(SidePanel);
  readonly moves = inject(GroupMoves);
  readonly lobbyPlace = lobbyPlace;
  readonly getLobbyCount = getLobbyCount;
  /** The number of waiting people in a row, so that they fill the panel. */
  readonly columns = () => (this.isLarge ? 1 : 2);

  /** Whether this is a webinar, in which nobody waits outside. */
  get isWebinar() {
    return this.roomClient.Event_mode === EventKind.Webinar;
  }

  /** Whether I can let people in, as the lobby is locked. */
  get admits() {
    return this.roomClient.isHostOrCoHost && this.roomClient.ME_lockLobby;
  }

  /** The people in the lobby, perhaps with me. */
  get waitingPeople(): Person[] {
    const { ME_me, GS_myGroupId, GS_nonGroupedPeers } = this.roomClient;
    const waiting = ME_me !== null && GS_myGroupId === null ? [null, ...GS_nonGroupedPeers] : GS_nonGroupedPeers;
    if (waiting.length !== this.#waiting.length || waiting.some((person, index) => person !== this.#waiting[index])) {
      const stay = new Set(waiting);
      const gone = this.#waiting.filter((person) => !stay.has(person) && !this.#admitted.delete(person?.id ?? ""));
      const slid = gone[0] === undefined ? [] : this.#waiting.slice(this.#waiting.indexOf(gone[0]));
      for (const person of slid) if (person) this.#slides.set(person, performance.now());
      this.#waiting = waiting;
    }
    return this.#waiting;
  }
  #waiting: Person[] = [];
  /** The ids of people whom I have let in, and who are still in the list. */
  readonly #admitted = new Set<string>();
  /** When people last slid under the pointer, as somebody before them has gone from the list. */
  readonly #slides = new WeakMap<PeerRecord, number>();
  readonly slideOf = (person: PeerRecord) => this.#slides.get(person) ?? "none";

  /** Whether one person has the whole panel. Beside the attendees a large picture would push "Admit" out of sight. */
  get isLarge() {
    return this.waitingPeople.length === 1 && !this.roomClient.ME_toggleAttendeesList;
  }

  get tileWidth() {
    return this.isLarge ? 328 : 160;
  }

  get tileHeight() {
    return (this.tileWidth * 9) / 16;
  }

  /** Whether a press brings me here, like dropping my own tile. */
  get canComeHere() {
    const { GS_myGroupId, GS_isMeInPanelGroup } = this.roomClient;
    return GS_myGroupId !== null && !GS_isMeInPanelGroup && areInGroups(this.roomClient);
  }

  welcomePeer(peer: PeerRecord) {
    this.#admit([peer]);
  }

  admitAll() {
    this.#admit(this.roomClient.GS_nonGroupedPeers);
  }

  #admit(people: readonly PeerRecord[]) {
    for (const { id } of people) this.#admitted.add(id);
    admit(this.roomClient, people);
  }

  closeExpandedLobby() {
    this.roomClient.ME_expandLobby = false;
  }
}
