/*
 * Turns a peer's flags and the room's state into one sign each for microphone and camera, or null
 * for no sign. Both are plain functions that change nothing, and the order of their checks decides
 * which sign wins when several would fit.
 */
import { EventKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { RoomClient } from "../room-client.ts";

export type MicrophoneState = "level" | "loading" | "mutedByHost" | "muted";
export type CameraState = "shown" | "disabledByHost" | "offHere" | "off";

/**
 * Just the fields that are read here, so a caller need not have a whole client.
 */
type RoomState = Pick<RoomClient, "Event_mode" | "PS_peersAudioLoader" | "PS_peersVideoDisabledLocallyStatus">;

/** Whether somebody's signs are shown. In a webinar, those of its audience only while the list of attendees is open. */
const isTold = (room: RoomState, peer: PeerRecord, attendeesShown: boolean) =>
  room.Event_mode !== EventKind.Webinar || peer.isHost || peer.isWebinarPresenter || attendeesShown;

export function microphoneState(room: RoomState, peer: PeerRecord, attendeesShown: boolean): MicrophoneState | null {
  // Has to stand before the hiding below: sound that is being connected is told of even where null
  // would follow.
  if (peer.isProducingAudio && room.PS_peersAudioLoader[peer.id]) return "loading";
  const isHidden = room.Event_mode === EventKind.Webinar && peer.isWebinarMicHide;
  if (isHidden || !isTold(room, peer, attendeesShown)) return null;
  if (peer.isProducingAudio) return "level";
  return peer.isMutedByHost ? "mutedByHost" : "muted";
}

export function cameraState(room: RoomState, peer: PeerRecord, attendeesShown: boolean): CameraState | null {
  if (!isTold(room, peer, attendeesShown)) return null;
  const isSent = peer.isProducingVideo || peer.isSharingScreen;
  const isOffHere = room.PS_peersVideoDisabledLocallyStatus[peer.id];
  if (isSent && !isOffHere) return "shown";
  // Stands after "shown", so this flag hides the reasons for a missing picture, not the sign of a
  // visible one.
  if (room.Event_mode === EventKind.Webinar && peer.isWebinarVideoHide) return null;
  if (isSent) return peer.isVideoDisabledByHost ? null : "offHere";
  return peer.isVideoDisabledByHost ? "disabledByHost" : "off";
}
