/*
 * Gives the event dialogs their titles, button texts and name fields by kind of event. `titleOf`
 * and `buttonNameOf` both go through `wordsOf`, which finds the words of a kind or falls back to
 * those of a meeting. The mode then decides between the fixed text for a new event and one built
 * from the noun.
 */
import { EventKind } from "../../../protocol/enumerations.ts";

export type DialogMode = "new" | "edit" | "reschedule";

interface KindWords {
  title: string;
  /**
   * Used only for a new event; in the other modes the button is a verb and a noun.
   */
  button: string;
  /** The word for it in titles when it is edited or held again; on buttons where it differs. */
  noun: string;
  /**
   * If it is left out, `buttonNameOf` takes `noun`.
   */
  nounOnButton?: string;
  nameLabel: string;
  /** A new event's name, after the host's first name. */
  defaultName: string;
}

/**
 * Serves as the entry for Schedule, the base for Rapid and the fallback for the rest, so a change
 * here reaches all three.
 */
const meeting: KindWords = {
  title: "Schedule a meeting",
  button: "Create Event",
  noun: "Meeting",
  nounOnButton: "Event",
  nameLabel: "Event name",
  defaultName: "'s Vimo Meeting",
};

/**
 * `Partial` lets a kind go without an entry. The compiler therefore doesn't report a kind that was
 * forgotten; it gets the meeting's words.
 */
const words: Partial<Record<EventKind, KindWords>> = {
  [EventKind.Schedule]: meeting,
  [EventKind.Rapid]: { ...meeting, title: "Start a meeting now", button: "Create And Start Event" },
  [EventKind.Conference]: {
    title: "Schedule a conference",
    button: "Create Conference",
    noun: "Conference",
    nameLabel: "Conference name",
    defaultName: "'s Vimo Conference",
  },
  [EventKind.WatchParty]: {
    title: "Schedule a watch party",
    button: "Create Watch Party",
    noun: "Watch Party",
    nameLabel: "Watch party name",
    defaultName: "'s Vimo Watch Party",
  },
  [EventKind.Webinar]: {
    title: "Schedule a webinar",
    button: "Create Webinar",
    noun: "Webinar",
    nameLabel: "Webinar Name",
    defaultName: "'s Vimo Webinar",
  },
  [EventKind.Trivia]: {
    title: "Schedule Trivia",
    button: "Create Trivia",
    noun: "Trivia",
    nameLabel: "Trivia name",
    defaultName: "'s Trivia Event",
  },
  [EventKind.Gaming]: {
    title: "Schedule Gaming Event",
    button: "Create Gaming Event",
    noun: "Gaming Event",
    nameLabel: "Gaming Event Name",
    defaultName: "'s Gaming Event",
  },
  [EventKind.Tournament]: {
    title: "Create a tournament",
    button: "Create Tournament",
    noun: "Tournament",
    nameLabel: "Tournament name",
    defaultName: "'s Tournament",
  },
  [EventKind.Studio]: {
    title: "Schedule Studio Event",
    button: "Create Studio Event",
    noun: "Studio Event",
    nameLabel: "Studio Event Name",
    defaultName: "'s Studio Event",
  },
};

/**
 * Null and a kind without an entry, such as Normal, both end at `meeting`, so the result is never
 * undefined.
 */
export const wordsOf = (kind: EventKind | null) => (kind && words[kind]) || meeting;

/**
 * Rapid has a title of its own only when new. Editing gives "Edit Meeting", from the noun it
 * shares with `meeting`.
 */
export function titleOf(kind: EventKind | null, mode: DialogMode) {
  const { title, noun } = wordsOf(kind);
  return mode === "new" ? title : `${mode === "edit" ? "Edit" : "Reschedule"} ${noun}`;
}

export function buttonNameOf(kind: EventKind | null, mode: DialogMode) {
  // For Rapid, editing gives "Update Event", as `nounOnButton` is set; for Trivia the default
  // applies and gives "Update Trivia".
  const { button, noun, nounOnButton = noun } = wordsOf(kind);
  return mode === "new" ? button : `${mode === "edit" ? "Update" : "Reschedule"} ${nounOnButton}`;
}
