import { EventKind, isOn } from "./enumerations.ts";
import { addressesOf, type EventRecord } from "./event-record.ts";
import { isStudioParty } from "./party-kinds.ts";

/** Flags on a person's record that may bring them onto a stage. */
type StageRole = "isHost" | "isWebinarPresenter" | "isCricketStudioBroadcaster" | "isStudioActor";

/** Switches for who hears whom: everybody or only hosts hear all groups, a host or a guest is heard in all. */
export type SoundSwitch = "listenAll" | "hostsListenAll" | "announcement" | "passedMic";

/** What an event of one kind is, and what it allows while it runs. Page and back end both use it. */
interface KindOfEvent {
  /** The field that marks a stored event as one of this kind. */
  flag: Extract<keyof EventRecord, `is${string}Mode` | "isRapidEvent">;
  /** The kind as which the room of such an event is run. */
  room: EventKind;
  /** "open" if hosts bring people onto the stage and down again, "assigned" if their roles do, null for no stage. */
  stage: "open" | "assigned" | null;
  /** Who stands on the stage from the beginning. */
  beginsOnStage: readonly StageRole[];
  hasLobby: boolean;
  /** "optional" needs the host's switch, "always" doesn't, and "assigned" goes by people's roles. */
  groups: "optional" | "always" | "assigned";
  /** The switches that its hosts have. What they had switched in another kind doesn't count. */
  soundSwitches: readonly SoundSwitch[];
  /** Whether any other kind is only a break in it, after which people are back in their groups. */
  hasBreaks: boolean;
}

const meeting = {
  room: EventKind.Normal,
  stage: null,
  beginsOnStage: [],
  hasLobby: true,
  groups: "optional",
  soundSwitches: ["announcement"],
  hasBreaks: false,
} satisfies Partial<KindOfEvent>;

/** All kinds, in the order in which the flags of a stored event count. Each says where it differs from a meeting. */
export const eventKinds: Readonly<Record<EventKind, KindOfEvent>> = {
  [EventKind.WatchParty]: {
    ...meeting,
    flag: "isWatchPartyMode",
    room: EventKind.WatchParty,
    stage: "open",
    groups: "always",
    soundSwitches: ["listenAll", "hostsListenAll", "announcement", "passedMic"],
    hasBreaks: true,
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
    hasBreaks: true,
  },
  [EventKind.Normal]: { ...meeting, flag: "isScheduleMode" },
};

const kindsOf = (event: Partial<EventRecord>) =>
  (Object.keys(eventKinds) as EventKind[]).filter((kind) => isOn(event[eventKinds[kind].flag]));

/** The kind of a stored event, by the first of its flags that is on. */
export const eventKindOf = (event: EventRecord): EventKind => kindsOf(event)[0] ?? EventKind.Schedule;

/** Whether hosts of such a room bring people onto a stage. */
export const hasOpenStage = (mode: EventKind) => eventKinds[mode].stage === "open";

/** The kind as which an event's room is run: scheduled and rapid events are ordinary meetings. */
export const roomModeOf = (event: Partial<EventRecord>): EventKind =>
  kindsOf(event)
    .map((kind) => eventKinds[kind].room)
    .find((room) => room !== EventKind.Normal) ?? EventKind.Normal;

/**
 * Whether hosts can make an event this kind while it runs: an ordinary meeting, a conference, a quiz, or what it was
 * made as. Webinars and tournaments stay what they are.
 */
export function mayBecome(event: Partial<EventRecord>, kind: EventKind) {
  const made = roomModeOf(event);
  if (made === EventKind.Webinar || isOn(event.isTournamentMode)) return false;
  return kind === made || [EventKind.Normal, EventKind.Conference, EventKind.Trivia].some((one) => one === kind);
}

export const hasSoundSwitch = (mode: EventKind, name: SoundSwitch) => eventKinds[mode].soundSwitches.includes(name);

/** The addresses of everybody whom a stored event has on its stage, once they are signed in. */
export function addressesOnStage(event: Partial<EventRecord>) {
  const mode = roomModeOf(event);
  if (mode === EventKind.Webinar) return addressesOf(event.presenterInviteList);
  const isStudio = mode === EventKind.Studio || isStudioParty(event);
  return isStudio ? [event.broadcasterEmailId, event.actorEmaillist].flatMap(addressesOf) : [];
}
