import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { LocalPeer } from "./local-peer.ts";
import { RoomSocket } from "./room-socket.ts";

export type RoomStatus = "new" | "connecting" | "connected" | "reconnecting" | "closed";

/** Who and where I am. */
@Service()
export class Session {
  readonly #socket = inject(RoomSocket);
  readonly dialog = inject(MatDialog);

  status: RoomStatus = "new";
  ME_me: LocalPeer | null = null;
  ME_event: EventRecord | null = null;
  _eventId: number | null = null;
  _roomId: string | null = null;
  _peerId = "";
  ME_passcode: string | null = null;
  ME_accessCode: string | null = null;
  ME_inviteLink = "";
  ME_isNewEvent = false;
  isViewOnlyMode = false;
  Event_mode: EventKind = EventKind.Normal;

  initialMicStatus = false;
  initialWebcamStatus = false;

  /** The device check is to be shown. */
  isWelcomeScreenVisible = false;
  isEventNotLiveVisible = false;
  isWelcomePopupVisible = false;
  _joinOrStartEventInProgress = false;
  isLiveJoinRunning = false;

  serverTime: number | null = null;
  /** Milliseconds spent in the room. */
  joinTime = 0;
  /** Why the room closed, in words for its user. */
  closeMessage: string | null = null;
  postWebinarFeedback: { eventId: number; name: string; accessCode: string } | null = null;

  isAndroidWebView = false;
  isIOSWebView = false;

  get socket() {
    return this.#socket.socket;
  }

  handleError(error: unknown) {
    console.error("[room]", error);
  }
}
