/*
 * Decides which entries the menu of one attendee has outside webinars. A fixed table pairs each
 * entry with a test of the attendee and the room, and `attendeeMenuLines` keeps those whose test
 * passes, in the table's order. The tests run again at each call, so opposite entries, such as
 * muting and allowing to unmute, change places as the flags change.
 */
import { EventKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { leads } from "../../../protocol/room/rules.ts";
import type { RoomClient } from "../room-client.ts";
import { canHostTrivia, type MenuLine } from "../tiles/peer-menu-lines.ts";

/**
 * `shows` may give undefined, as optional flags and a missing record of me do; the filter takes
 * that as no.
 */
interface AttendeeLine extends Omit<MenuLine, "shows"> {
  shows: (peer: PeerRecord, room: RoomClient) => boolean | undefined;
}

/** Whether people come onto the stage from this list. In a watch party they only do from the tiles. */
const isConference = ({ Event_mode }: RoomClient) => Event_mode === EventKind.Conference;
/**
 * Compared by id, so another record object of the same person matches too.
 */
const isOnStage = ({ id }: PeerRecord, room: RoomClient) => room.GS_panelGroupPeers.some((peer) => peer.id === id);

const lines: AttendeeLine[] = [
  {
    label: "Mute Attendee",
    icon: "mic_off",
    // Once the host has muted somebody, only the next entry applies, even if audio is still being
    // produced.
    shows: (peer) => peer.isProducingAudio && !peer.isMutedByHost,
    run: "mutePeer",
  },
  {
    label: "Allow to Unmute",
    icon: "mic",
    shows: ({ isMutedByHost }) => isMutedByHost,
    run: "allowToUnmutePeer",
  },
  {
    label: "Ban from public chat",
    icon: "speaker_notes_off",
    shows: ({ isChatBannedByHost }) => !isChatBannedByHost,
    run: "banPeerFromChat",
  },
  {
    label: "Unban from public chat",
    icon: "chat",
    shows: ({ isChatBannedByHost }) => isChatBannedByHost,
    run: "unbanPeerFromChat",
  },
  {
    label: "Pass mic",
    icon: "mic_external_on",
    // If a holds the mic, a gets "Take back mic", while b gets "Pass mic" unless b is on the
    // stage.
    shows: (peer, room) => isConference(room) && room.Event_micPeerId !== peer.id && !isOnStage(peer, room),
    run: "passMic",
  },
  {
    label: "Take back mic",
    icon: "mic_external_off",
    shows: ({ id }, room) => isConference(room) && room.Event_micPeerId === id,
    run: "removeMic",
  },
  {
    label: "Invite on stage",
    icon: "co_present",
    shows: (peer, room) => isConference(room) && !isOnStage(peer, room),
    run: "callOnStage",
  },
  {
    label: "Remove from stage",
    icon: "cancel_presentation",
    shows: (peer, room) => isConference(room) && isOnStage(peer, room),
    run: "removeFromStage",
  },
  {
    label: "Make Host",
    icon: "add_moderator",
    shows: (peer) => !leads(peer),
    run: "makeCoHost",
  },
  {
    label: "Remove Host",
    icon: "remove_moderator",
    // A trivia host loses both roles together, through the entry below, so this one is left out
    // for them.
    shows: ({ isCoHost, isTriviaHost }) => isCoHost && !isTriviaHost,
    run: "removeCoHost",
  },
  {
    label: "Remove Trivia Host and Host",
    icon: "remove_moderator",
    // Only the host sees this, and not during a running trivia.
    shows: (peer, room) => room.ME_me?.isHost && peer.isTriviaHost && !room.isTriviaRunning,
    run: "removeTriviaHost",
  },
  {
    label: "Make Trivia Host and Host",
    icon: "trophy",
    shows: (peer, room) => room.ME_me?.isTriviaHost && canHostTrivia(room, peer),
    run: "makeTriviaHost",
  },
  { label: "Kick out", icon: "person_remove", shows: () => true, run: "removePeer", isDanger: true },
];

/** What a host can do with this attendee now. */
export const attendeeMenuLines = (peer: PeerRecord, room: RoomClient) => lines.filter(({ shows }) => shows(peer, room));
