import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { GroupLayout, type EventKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { LocalPeer } from "./local-peer.ts";
import { SidePanel } from "./side-panel.ts";
import type { Topic } from "./topic.ts";

/** What is open on this page: it starts anew with every room. */
class ViewFields {
  resetViewEnable = false;
  myGroupViewEnable = false;

  /** The lobby has its attendee section open. */
  ME_toggleAttendeesList = false;
  /** I have closed the lobby: it doesn't open by itself any more. */
  isLobbyShut = false;
  /** Someone waits whom the lobby's panel hasn't shown: the header offers to admit them. */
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
  /** Who hears whom has changed: captions decide anew whether they listen to my microphone. */
  readonly hearersChanged = new Subject<void>();

  /** What one page of the app hands to another. */
  typeOfEventDialog: EventKind | null = null;

  forget() {
    Object.assign(this, new ViewFields());
    this.#panel.shown = null;
  }

  /** The side panel shows the people: who waits in the lobby and, when asked for, who is in the event. */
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

  /** Someone waits. The lobby opens where it takes nothing from me; else one line tells, as for who makes a programme. */
  knock(isDirecting: boolean) {
    if (this.ME_expandLobby) return;
    if (isDirecting || this.isLobbyShut || !this.#panel.isFree || this.#panel.covers) this.isKnocking = true;
    else this.ME_toggleLobby();
  }

  /** Nobody waits any more. */
  foldLobby() {
    this.isKnocking = false;
    if (!this.ME_expandLobby || this.ME_toggleAttendeesList) return;
    this.ME_toggleLobby();
    this.isLobbyShut = false;
  }

  /** Closes an open panel, but only its attendee section while that shows. */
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
