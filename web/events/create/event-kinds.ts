/*
 * Holds the wording for each kind of event and derives from it the choices offered to the user and
 * the titles and buttons of the dialogs. One table feeds everything, and as it is a full `Record`,
 * the compiler demands an entry for every kind. `offers` is computed from it once, when the module
 * loads. `titleOf` and `buttonNameOf` look a kind up through `wordsOf` and then choose by mode.
 */
import { EventKind } from "../../../protocol/enumerations.ts";

/**
 * "new" takes the fixed title and button of a kind; the other two build theirs from its noun.
 */
export type DialogMode = "new" | "edit" | "reschedule";

/** How "Create event" offers a kind: on a card of a colour, or, as fewer people look for it, in a line below. */
interface KindOffer {
  name: string;
  description: string;
  icon: string;
  /**
   * Absent for Gaming, Tournament and Studio, the offers meant for the lines.
   */
  colour?: string;
}

interface KindWords {
  /** Null for what nobody chooses. */
  offer: KindOffer | null;
  title: string;
  button: string;
  /** The word for it in titles when it is edited or held again; on buttons where it differs. */
  noun: string;
  /**
   * Set only in the meeting words, where a title says "Meeting" but a button says "Event". Without
   * it, buttons use `noun`.
   */
  nounOnButton?: string;
  nameLabel: string;
  /** A new event's name, after the host's first name. */
  defaultName: string;
}

/**
 * Rapid and Schedule spread this and Normal uses it as it is. The spread has to come before their
 * own fields, or its null `offer` would replace theirs.
 */
const meeting: KindWords = {
  offer: null,
  title: "Schedule a meeting",
  button: "Create Event",
  noun: "Meeting",
  nounOnButton: "Event",
  nameLabel: "Event name",
  defaultName: "'s Vimo Meeting",
};

/** In the order in which they are offered. */
const kinds: Record<EventKind, KindWords> = {
  [EventKind.Rapid]: {
    ...meeting,
    offer: {
      name: "Rapid",
      description: "Start a meeting now and invite people as you go.",
      icon: "bolt",
      colour: "sand",
    },
    title: "Start a meeting now",
    button: "Create And Start Event",
  },
  [EventKind.Schedule]: {
    ...meeting,
    offer: {
      name: "Schedule",
      description: "Plan a meeting for a later day and send invitations.",
      icon: "calendar_month",
      colour: "purple",
    },
  },
  [EventKind.WatchParty]: {
    offer: {
      name: "Watch Party",
      description: "Watch a stream, a match or a show together.",
      icon: "smart_display",
      colour: "trophy",
    },
    title: "Schedule a watch party",
    button: "Create Watch Party",
    noun: "Watch Party",
    nameLabel: "Watch party name",
    defaultName: "'s Vimo Watch Party",
  },
  [EventKind.Conference]: {
    offer: {
      name: "Conference",
      description: "A stage for speakers or karaoke, groups for everyone else.",
      icon: "groups",
      colour: "green",
    },
    title: "Schedule a conference",
    button: "Create Conference",
    noun: "Conference",
    nameLabel: "Conference name",
    defaultName: "'s Vimo Conference",
  },
  [EventKind.Webinar]: {
    offer: {
      name: "Webinar",
      description: "Present to an audience, with or without registration.",
      icon: "podcasts",
      colour: "purple",
    },
    title: "Schedule a webinar",
    button: "Create Webinar",
    noun: "Webinar",
    nameLabel: "Webinar Name",
    defaultName: "'s Vimo Webinar",
  },
  [EventKind.Trivia]: {
    offer: {
      name: "Trivia",
      description: "Teams answer against the clock, with a leaderboard.",
      icon: "quiz",
      colour: "blue",
    },
    title: "Schedule Trivia",
    button: "Create Trivia",
    noun: "Trivia",
    nameLabel: "Trivia name",
    defaultName: "'s Trivia Event",
  },
  [EventKind.Gaming]: {
    offer: { name: "Games", description: "Stream your games, and watch those of others.", icon: "sports_esports" },
    title: "Schedule Gaming Event",
    button: "Create Gaming Event",
    noun: "Gaming Event",
    nameLabel: "Gaming Event Name",
    defaultName: "'s Gaming Event",
  },
  [EventKind.Tournament]: {
    offer: { name: "Tournament", description: "Teams sign up and play, and others watch.", icon: "trophy" },
    title: "Create a tournament",
    button: "Create Tournament",
    noun: "Tournament",
    nameLabel: "Tournament name",
    defaultName: "'s Tournament",
  },
  [EventKind.Studio]: {
    offer: {
      name: "Studio event",
      description: "Direct a live stream that everyone watches.",
      icon: "video_camera_front",
    },
    title: "Schedule Studio Event",
    button: "Create Studio Event",
    noun: "Studio Event",
    nameLabel: "Studio Event Name",
    defaultName: "'s Studio Event",
  },
  [EventKind.Normal]: meeting,
};

/**
 * A kind whose offer is null, here Normal, becomes an empty array, which `flatMap` drops. The cast
 * is needed because `Object.entries` types keys as plain strings. It also sets the order: as
 * written in the table, except that integer-like keys would come first, ascending.
 */
export const offers = (Object.entries(kinds) as [EventKind, KindWords][]).flatMap(([kind, { offer }]) =>
  offer ? { kind, ...offer } : [],
);

/**
 * While no kind is set, the words of Normal stand in, so callers can pass null.
 */
export const wordsOf = (kind: EventKind | null) => kinds[kind ?? EventKind.Normal];

/**
 * For Schedule this gives "Schedule a meeting", "Edit Meeting" or "Reschedule Meeting".
 */
export function titleOf(kind: EventKind | null, mode: DialogMode) {
  const { title, noun } = wordsOf(kind);
  return mode === "new" ? title : `${mode === "edit" ? "Edit" : "Reschedule"} ${noun}`;
}

export function buttonNameOf(kind: EventKind | null, mode: DialogMode) {
  // The default applies where `nounOnButton` is undefined: editing gives "Update Event" for
  // Schedule, but "Update Webinar" for Webinar.
  const { button, noun, nounOnButton = noun } = wordsOf(kind);
  return mode === "new" ? button : `${mode === "edit" ? "Update" : "Reschedule"} ${nounOnButton}`;
}
