import { EventKind, isOn } from "./enumerations.ts";
import { addressesOf, type EventRecord } from "./event-record.ts";
import { isStudioParty } from "./party-kinds.ts";

/** Marks on a person's record in the room. */
type StageRole = "isHost" | "isWebinarPresenter" | "isCricketStudioBroadcaster" | "isStudioActor";

/** What hosts can switch about who hears whom: everybody or they themselves hear all groups, a host or a guest is heard in all. */
export type SoundSwitch = "listenAll" | "hostsListenAll" | "announcement" | "passedMic";

/** What an event of one kind is, and what it allows while it runs. Both ends ask. */
interface KindOfEvent {
  /** The field that marks a stored event as one of this kind. */
  flag: Extract<keyof EventRecord, `is${string}Mode` | "isRapidEvent">;
  /** The room of such an event is run as one of this kind. */
  room: EventKind;
  /** open: hosts bring people onto its stage and down again; assigned: people's roles do; null: there is none. */
  stage: "open" | "assigned" | null;
  /** Who stands on the stage from the beginning. */
  beginsOnStage: readonly StageRole[];
  hasLobby: boolean;
  /** optional: once its host switches them on; always: also while they are switched off; assigned: by people's roles. */
  groups: "optional" | "always" | "assigned";
  /** Those that its hosts have. What another kind had switched doesn't count. */
  soundSwitches: readonly SoundSwitch[];
}

const meeting = {
  room: EventKind.Normal,
  stage: null,
  beginsOnStage: [],
  hasLobby: true,
  groups: "optional",
  soundSwitches: ["announcement"],
} satisfies Partial<KindOfEvent>;

/** In the order in which the flags of a stored event count. A kind says where it is no ordinary meeting. */
export const eventKinds: Readonly<Record<EventKind, KindOfEvent>> = {
  [EventKind.WatchParty]: {
    ...meeting,
    flag: "isWatchPartyMode",
    room: EventKind.WatchParty,
    stage: "open",
    groups: "always",
    soundSwitches: ["listenAll", "hostsListenAll", "announcement", "passedMic"],
  },
  [EventKind.Conference]: {
    ...meeting,
    flag: "isConferenceMode",
    room: EventKind.Conference,
    stage: "open",
    beginsOnStage: ["isHost"],
    groups: "always",
    soundSwitches: ["listenAll", "passedMic"],
  },
  [EventKind.Rapid]: { ...meeting, flag: "isRapidEvent" },
  [EventKind.Schedule]: { ...meeting, flag: "isScheduleMode" },
  [EventKind.Webinar]: {
    ...meeting,
    flag: "isWebinarMode",
    room: EventKind.Webinar,
    stage: "assigned",
    beginsOnStage: ["isHost", "isWebinarPresenter"],
    hasLobby: false,
    groups: "assigned",
    soundSwitches: ["passedMic"],
  },
  [EventKind.Trivia]: {
    ...meeting,
    flag: "isTriviaMode",
    room: EventKind.Trivia,
    soundSwitches: ["listenAll", "hostsListenAll", "announcement"],
  },
  [EventKind.Gaming]: { ...meeting, flag: "isGamingMode", room: EventKind.Gaming },
  [EventKind.Tournament]: {
    ...meeting,
    flag: "isTournamentMode",
    room: EventKind.Gaming,
    hasLobby: false,
  },
  [EventKind.Studio]: {
    ...meeting,
    flag: "isStudioMode",
    room: EventKind.Studio,
    stage: "assigned",
    beginsOnStage: ["isCricketStudioBroadcaster", "isStudioActor"],
    groups: "always",
  },
  [EventKind.Normal]: { ...meeting, flag: "isScheduleMode" },
};

const kindsOf = (event: Partial<EventRecord>) =>
  (Object.keys(eventKinds) as EventKind[]).filter((kind) => isOn(event[eventKinds[kind].flag]));

/** The kind of a stored event, by the first of its flags that is on. */
export const eventKindOf = (event: EventRecord): EventKind => kindsOf(event)[0] ?? EventKind.Schedule;

/** Hosts of a room that is run as such a kind bring people onto a stage. */
export const hasOpenStage = (mode: EventKind) => eventKinds[mode].stage === "open";

/** The kind that its room has: scheduled and rapid events are ordinary meetings. */
export const roomModeOf = (event: Partial<EventRecord>): EventKind =>
  kindsOf(event)
    .map((kind) => eventKinds[kind].room)
    .find((room) => room !== EventKind.Normal) ?? EventKind.Normal;

/**
 * What hosts can make of an event while it runs: an ordinary meeting, a conference, a quiz, or what it was made as. Webinars
 * and tournaments stay what they are.
 */
export function mayBecome(event: Partial<EventRecord>, kind: EventKind) {
  const made = roomModeOf(event);
  if (made === EventKind.Webinar || isOn(event.isTournamentMode)) return false;
  return kind === made || [EventKind.Normal, EventKind.Conference, EventKind.Trivia].some((one) => one === kind);
}

export const hasSoundSwitch = (mode: EventKind, name: SoundSwitch) => eventKinds[mode].soundSwitches.includes(name);

/** The addresses of those whom a stored event has on its stage. Whoever comes signed in with one of them stands there. */
export function addressesOnStage(event: Partial<EventRecord>) {
  const mode = roomModeOf(event);
  if (mode === EventKind.Webinar) return addressesOf(event.presenterInviteList);
  const isStudio = mode === EventKind.Studio || isStudioParty(event);
  return isStudio ? [event.broadcasterEmailId, event.actorEmaillist].flatMap(addressesOf) : [];
}
