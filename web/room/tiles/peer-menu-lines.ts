/*
 * Decides which entries a person's menu has. One fixed list holds a label, an icon, a condition
 * and the name of the PeerActions member to run for each entry. peerMenuLines works out my role
 * and the event kind once, then keeps the lines whose condition holds. The conditions just read
 * state, so the list can be asked again at each change of the room. canChat is exported too, so
 * that a button outside the menu can follow the same rule.
 */
import { DeviceKind, EventKind } from "../../../protocol/enumerations.ts";
import { hasOpenStage } from "../../../protocol/event-kinds.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { leads } from "../../../protocol/room/rules.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import type { RoomClient } from "../room-client.ts";
import type { PeerActions } from "./peer-actions.ts";

/** What decides about a menu's lines. */
export interface MenuState {
  room: RoomClient;
  peer: PeerRecord;
  bInviteOptionVisible: boolean;
  isStagePeer: boolean;
  /** Whether a webinar's public chat is on. */
  enablePublicChat: boolean;
}
/**
 * What the conditions get: the caller's state plus three answers that many of them need, worked
 * out once per call.
 */
interface State extends MenuState {
  isHost: boolean;
  isHostOrCoHost: boolean;
  isWebinar: boolean;
}
export interface MenuLine {
  label: string;
  icon: string;
  /**
   * Undefined is allowed, as optional chains and lookups by peer id may end in it. The filter
   * takes it for a no.
   */
  shows: (state: State) => boolean | undefined;
  /**
   * Ties a line to a member of PeerActions by name, so a renamed action is a compile error here.
   * The menu calls it with the peer as its one argument.
   */
  run: Exclude<keyof PeerActions, symbol>;
  /**
   * Makes the menu draw a divider above the line and give it the danger class.
   */
  isDanger?: boolean;
}

/** What stands in a menu, as one text. */
export const namesOf = (lines: readonly { run: string }[]) => lines.map(({ run }) => run).join();

const isInMode = ({ room }: MenuState, ...modes: EventKind[]) => modes.includes(room.Event_mode);
/** Whether this is trivia in groups, to which people can be invited. */
const isOpenTrivia = (state: MenuState) => isInMode(state, EventKind.Trivia) && !state.room.TS_isCampusTriviaMode;
/**
 * An invitation needs a group of my own to invite to, so a null group id rules it out.
 */
const canInvite = ({ bInviteOptionVisible, room }: MenuState) => bInviteOptionVisible && room.GS_myGroupId !== null;

/** Whether I may write to this person alone. A webinar's host can switch that off. */
export const canChat = (room: RoomClient, peer: PeerRecord) =>
  !isMobileWebBrowser &&
  peer.iGroupId !== null &&
  !(room.Event_mode === EventKind.Webinar && peer.isWebinarChatHide) &&
  (!playsAlone(room) || room.isHostOrCoHost || leads(peer));

/**
 * In campus trivia there is no group to write to, so canChat leaves just hosts, co-hosts and
 * people who lead while such a game runs.
 */
const playsAlone = (room: RoomClient) => room.isTriviaRunning && room.TS_isCampusTriviaMode;

/** Whether this person can host the trivia. Phone apps can't, and during a game its host stays. */
export const canHostTrivia = (room: RoomClient, { device }: PeerRecord) =>
  room.Event_mode === EventKind.Trivia && !room.isTriviaRunning && device.flag !== DeviceKind.Mobile;

/** Whether I can ask people to sing, on a conference's stage. */
const leadsSinging = (state: State) => state.isHostOrCoHost && isInMode(state, EventKind.Conference);

/** Whether this is an actor of the studio's programme that I make. */
const isDirected = (state: State) =>
  isInMode(state, EventKind.Studio) && state.room.ME_me?.isCricketStudioBroadcaster && state.peer.isStudioActor;

/**
 * The order here is the order in the menu, as filtering keeps it. Each run must stay unique,
 * because the menu tracks its buttons by it.
 */
const lines: MenuLine[] = [
  { label: "Message privately", icon: "chat_bubble", shows: ({ room, peer }) => canChat(room, peer), run: "openChat" },
  {
    label: "Invite to my group",
    icon: "group_add",
    // In trivia with groups the line shows whether or not an invitation is out. Elsewhere it needs
    // a group of mine and no pending invitation. The last test is for campus trivia: it fails
    // isOpenTrivia, and would otherwise come in through the second half.
    shows: (state) => {
      const isInvited = state.room.PS_peersGroupInviteStatus[state.peer.id];
      if (state.room.isTriviaRunning) return false; // players stay in their groups
      return isOpenTrivia(state) || (canInvite(state) && !isInvited && !isInMode(state, EventKind.Trivia));
    },
    run: "inviteToGroup",
  },
  {
    label: "Cancel Invite",
    icon: "group_remove",
    // Without an entry for this peer the lookup gives undefined, so the line stays away.
    shows: (state) => canInvite(state) && state.room.PS_peersGroupInviteStatus[state.peer.id],
    run: "cancelGroupJoinInvitation",
  },
  {
    label: "Mute Attendee",
    icon: "mic_off",
    // A webinar can hide an attendee's microphone, and then its controls go too. In other events
    // that flag is ignored.
    shows: ({ isHostOrCoHost, peer, isWebinar }) =>
      isHostOrCoHost && peer.isProducingAudio && !peer.isMutedByHost && !(isWebinar && peer.isWebinarMicHide),
    run: "mutePeer",
  },
  {
    label: "Allow to Unmute",
    icon: "mic",
    shows: ({ isHostOrCoHost, peer, isWebinar }) =>
      isHostOrCoHost && peer.isMutedByHost && !(isWebinar && peer.isWebinarMicHide),
    run: "allowToUnmutePeer",
  },
  {
    label: "Disable Video",
    icon: "videocam_off",
    // A shared screen counts as video here, so the line also shows for somebody who shares a
    // screen with the camera off.
    shows: ({ isHostOrCoHost, peer, isWebinar }) =>
      isHostOrCoHost && (peer.isProducingVideo || peer.isSharingScreen) && !(isWebinar && peer.isWebinarVideoHide),
    run: "disablePeerVideo",
  },
  {
    label: "Allow to Enable Video",
    icon: "videocam",
    shows: ({ isHostOrCoHost, peer, isWebinar }) =>
      isHostOrCoHost && peer.isVideoDisabledByHost && !(isWebinar && peer.isWebinarVideoHide),
    run: "allowToEnablePeerVideo",
  },
  {
    label: "Ban from public chat",
    icon: "speaker_notes_off",
    // In a webinar the line needs the public chat to be on, as there is nothing to ban from
    // otherwise. In other events enablePublicChat has no say.
    shows: ({ isHostOrCoHost, peer, isWebinar, enablePublicChat }) =>
      isHostOrCoHost && !peer.isChatBannedByHost && (!isWebinar || enablePublicChat),
    run: "banPeerFromChat",
  },
  {
    label: "Unban from public chat",
    icon: "chat",
    shows: ({ isHostOrCoHost, peer, isWebinar, enablePublicChat }) =>
      isHostOrCoHost && peer.isChatBannedByHost && (!isWebinar || enablePublicChat),
    run: "unbanPeerFromChat",
  },
  {
    label: "Pass mic",
    icon: "mic_external_on",
    // One person at a time has the microphone, so its holder gets "Take back mic" instead. In a
    // webinar it can go to attendees who aren't presenters and whose microphone isn't hidden. In
    // other events it depends on whether the event kind has an open stage.
    shows: (state) =>
      state.isHostOrCoHost &&
      state.room.Event_micPeerId !== state.peer.id &&
      !state.isStagePeer &&
      (state.isWebinar
        ? !state.peer.isWebinarMicHide && !state.peer.isWebinarPresenter
        : hasOpenStage(state.room.Event_mode)),
    run: "passMic",
  },
  {
    label: "Take back mic",
    icon: "mic_external_off",
    shows: ({ isHostOrCoHost, room, peer, isWebinar }) =>
      isHostOrCoHost &&
      room.Event_micPeerId === peer.id &&
      !(isWebinar && (peer.isWebinarMicHide === true || peer.isWebinarPresenter)),
    run: "removeMic",
  },
  {
    label: "Invite on stage",
    icon: "co_present",
    // Shares its conditions with "Remove from stage" except for isStagePeer, so at most one of the
    // two shows.
    shows: (state) => state.isHostOrCoHost && !state.isStagePeer && hasOpenStage(state.room.Event_mode),
    run: "callOnStage",
  },
  {
    label: "Remove from stage",
    icon: "cancel_presentation",
    shows: (state) => state.isHostOrCoHost && state.isStagePeer && hasOpenStage(state.room.Event_mode),
    run: "removeFromStage",
  },
  {
    label: "Make Host",
    icon: "add_moderator",
    // Not offered in trivia, where the role is handed over together with that of the trivia host,
    // further down.
    shows: (state) =>
      state.isHostOrCoHost && !state.isWebinar && !leads(state.peer) && !isInMode(state, EventKind.Trivia),
    run: "makeCoHost",
  },
  {
    label: "Remove Host",
    icon: "remove_moderator",
    // A trivia host is left out, as "Remove Trivia Host and Host" takes both roles away in one
    // step.
    shows: ({ isHostOrCoHost, isWebinar, peer }) => isHostOrCoHost && !isWebinar && peer.isCoHost && !peer.isTriviaHost,
    run: "removeCoHost",
  },
  {
    label: "Remove Trivia Host and Host",
    icon: "remove_moderator",
    // Asks for the host, as removeTriviaHost does before it calls the room; a co-host doesn't see
    // it. It is held back while a game runs.
    shows: ({ isHost, room, peer }) => isHost && peer.isTriviaHost && !room.isTriviaRunning,
    run: "removeTriviaHost",
  },
  {
    label: "Make Trivia Host and Host",
    icon: "trophy",
    // Depends on my being the trivia host, not the host, which is also what makeTriviaHost looks
    // at before it acts.
    shows: ({ room, peer }) => room.ME_me?.isTriviaHost && canHostTrivia(room, peer),
    run: "makeTriviaHost",
  },
  {
    label: "Make presenter",
    icon: "co_present",
    shows: (state) => canBePresenter(state) && !state.peer.isWebinarPresenter,
    run: "makePresenter",
  },
  {
    label: "Remove presenter",
    icon: "cancel_presentation",
    shows: (state) => canBePresenter(state) && state.peer.isWebinarPresenter,
    run: "removePresenter",
  },
  {
    label: "Add To Stream",
    icon: "add_to_queue",
    // This line and the next one swap places according to addedPeersList, so a peer can be added
    // once and then removed.
    shows: (state) => isDirected(state) && !state.room.addedPeersList[state.peer.id],
    run: "addPeerStreamToStudio",
  },
  {
    label: "Remove From Stream",
    icon: "remove_from_queue",
    shows: (state) => isDirected(state) && state.room.addedPeersList[state.peer.id],
    run: "removePeerStreamFromStudio",
  },
  { label: "Insert karaoke link", icon: "queue_music", shows: leadsSinging, run: "shareVideoSettingforpeer" },
  { label: "Show them their video settings", icon: "settings", shows: leadsSinging, run: "openVideoLinkForPeer" },
  { label: "Start/Stop karaoke video", icon: "video_library", shows: leadsSinging, run: "openVideoShareForPeer" },
  {
    label: "Kick out",
    icon: "person_remove",
    shows: ({ isHostOrCoHost }) => isHostOrCoHost,
    run: "removePeer",
    isDanger: true,
  },
];

/**
 * Declared below the list that uses it. That works because the conditions run when a menu is asked
 * for, after the whole module has been evaluated.
 */
const canBePresenter = ({ isHost, isWebinar, peer }: State) => isHost && isWebinar && !peer.isHost;

/** The menu of a person's tile. */
export function peerMenuLines(state: MenuState): MenuLine[] {
  const { ME_me: me, Event_mode } = state.room;
  const isHost = me?.isHost === true;
  // Role and event kind are written after the spread, so they win over fields of the same name in
  // the caller's state.
  const asked = {
    ...state,
    isHost,
    isHostOrCoHost: leads(me),
    isWebinar: Event_mode === EventKind.Webinar,
  };
  // Gives a new array at each call, but with the same line objects, so nobody may change a line
  // they get from here.
  return lines.filter((line) => line.shows(asked));
}
