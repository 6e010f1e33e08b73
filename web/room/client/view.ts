import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { GroupLayout, type EventKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { LocalPeer } from "./local-peer.ts";
import { SidePanel } from "./side-panel.ts";
import type { Topic } from "./topic.ts";

/** What is open on this page, as it is in a new room. */
class ViewFields {
  resetViewEnable = false;
  myGroupViewEnable = false;

  /** Whether the list of attendees is open in the panel with the lobby. */
  ME_toggleAttendeesList = false;
  /** Whether I have closed the lobby, so that it doesn't open by itself any more. */
  isLobbyShut = false;
  /** Whether the header offers to let somebody in whom the lobby's panel hasn't shown. */
  isKnocking = false;

  ME_fullScreenPeer: PeerRecord | LocalPeer | null = null;

  whiteBoardOpen = false;
  _smallView = false;
}

@Service()
export class View extends ViewFields implements Topic {
  readonly #panel = inject(SidePanel);
  layout: GroupLayout = GroupLayout.Square;

  readonly GS_resetViewClickObserver = new Subject<void>();
  readonly GS_myGroupClickObserver = new Subject<void>();
  /** Emits when it has changed who hears whom, so that captions decide again about my microphone. */
  readonly hearersChanged = new Subject<void>();

  /** The form that one page asks another to open. */
  typeOfEventDialog: EventKind | null = null;

  forget() {
    Object.assign(this, new ViewFields());
    this.#panel.shown = null;
  }

  /** Whether the side panel shows the people: those in the lobby and, if asked for, those in the event. */
  get ME_expandLobby() {
    return this.#panel.shown === "people";
  }

  set ME_expandLobby(on) {
    this.isLobbyShut = !on;
    if (on) this.isKnocking = false;
    if (on) this.#panel.show("people");
    else this.#panel.close("people");
  }

  toggleResetViewEnable() {
    this.resetViewEnable = !this.resetViewEnable;
    if (this.resetViewEnable) this.myGroupViewEnable = false;
  }

  toggleMyGroupViewEnable() {
    this.myGroupViewEnable = !this.myGroupViewEnable;
    if (this.myGroupViewEnable) this.resetViewEnable = false;
  }

  /** Tells that somebody waits. The lobby opens if it is in nobody's way; otherwise a line in the header says it. */
  knock(isDirecting: boolean) {
    if (this.ME_expandLobby) return;
    if (isDirecting || this.isLobbyShut || !this.#panel.isFree || this.#panel.covers) this.isKnocking = true;
    else this.ME_toggleLobby();
  }

  /** Closes the lobby when nobody waits any more. */
  foldLobby() {
    this.isKnocking = false;
    if (!this.ME_expandLobby || this.ME_toggleAttendeesList) return;
    this.ME_toggleLobby();
    this.isLobbyShut = false;
  }

  /** Opens or closes the panel. If the list of attendees is open, only that is closed. */
  ME_toggleLobby() {
    if (this.ME_expandLobby) {
      this.ME_expandLobby = this.ME_toggleAttendeesList;
      this.ME_toggleAttendeesList = false;
    } else this.ME_expandLobby = true;
    if (this.ME_expandLobby) this.#makeRoomForPanel();
  }

  ME_toggleAttendees() {
    if (!this.ME_expandLobby) this.ME_expandLobby = this.ME_toggleAttendeesList = true;
    else if (this.ME_toggleAttendeesList) this.ME_expandLobby = false;
    else this.ME_toggleAttendeesList = true;
    if (this.ME_expandLobby) this.#makeRoomForPanel();
  }

  #makeRoomForPanel() {
    if (!this.whiteBoardOpen) this._smallView = true;
  }
}
