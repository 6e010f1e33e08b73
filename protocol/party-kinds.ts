import { isOn } from "./enumerations.ts";
import type { EventRecord } from "./event-record.ts";
import type { SteeringRequest } from "./room/watch-party.ts";

/** What watch parties of one kind show, and what can be done with it. Page and back end both use it. */
interface PartyKind {
  /** The name of the kind in the form in which a party is made. */
  label: string;
  /** What people get when they choose it. */
  about: string;
  /** The name of the list of such parties among the public events, or null if there is none. */
  tab: string | null;
  /** What its link leads to; null where people make the picture in the room. */
  link: "playlist" | "streamer" | "youtube" | null;
  /** Whether nobody can see afterwards what it showed. */
  isGoneAfterwards: boolean;
  /** What its recordings are called that can also be watched in parts, such as one singer's; null where they can't. */
  highlights: string | null;
  /** The request by which hosts play and pause everybody's film; null where it runs by itself. */
  steeredBy: Extract<SteeringRequest, `${string}PlayingMode`> | null;
}

const film = { link: "playlist", isGoneAfterwards: false, highlights: null, steeredBy: null } as const;

/** All kinds by the `linkType` of a stored event, in the order of the form. `WatchParty` in `web/` plays them. */
export const partyKinds = {
  HLS: {
    ...film,
    label: "HLS",
    about: "A film or live stream whose link ends with .m3u8",
    tab: "Films",
    steeredBy: "watchPartyPlayingMode",
  },
  WEBRTC: {
    ...film,
    label: "WebRTC",
    about: "The live picture of a WebRTC streamer",
    tab: null,
    link: "streamer",
    isGoneAfterwards: true,
  },
  BROADCASTER: {
    ...film,
    label: "Broadcaster",
    about: "Your screen or a video file, which you show in the event",
    tab: null,
    link: null,
    isGoneAfterwards: true,
  },
  youtube: {
    ...film,
    label: "YouTube embed Link",
    about: "A YouTube video, which everybody plays for themselves",
    tab: null,
    link: "youtube",
  },
  cricket: {
    ...film,
    label: "Cricket Event",
    about: "A recorded match, with a score card that plays its moments",
    tab: "Sports",
    highlights: "Cricket",
    steeredBy: "cricketIndexWatchPartyPlayingMode",
  },
  karaoke: {
    ...film,
    label: "Karaoke Event",
    about: "The recording of a karaoke night, also singer by singer. To sing live, create a Conference",
    tab: "Karaoke",
    highlights: "Karaoke",
    steeredBy: "karaokeIndexWatchPartyPlayingMode",
  },
  trivia: {
    ...film,
    label: "Trivia Event",
    about: "The recording of a trivia night",
    tab: "Trivia",
    highlights: "Trivia",
    steeredBy: "triviaIndexWatchPartyPlayingMode",
  },
  "cricket-studio": {
    ...film,
    label: "Live Event Studio",
    about: "A live stream that somebody makes in a studio",
    tab: "Live",
    link: null,
  },
} satisfies Record<string, PartyKind>;
export type LinkType = keyof typeof partyKinds;

export const linkTypes = Object.keys(partyKinds) as LinkType[];

type Party = Pick<EventRecord, "linkType">;

/** What a party shows, which is a film if its event doesn't say. */
export const linkTypeOf = ({ linkType }: Party): LinkType => linkTypes.find((known) => known === linkType) ?? "HLS";

export const partyKindOf = (event: Party): PartyKind => partyKinds[linkTypeOf(event)];

/** Whether somebody makes this party's picture in a studio, as for a studio event. */
export const isStudioParty = (event: Party & Pick<EventRecord, "isWatchPartyMode">) =>
  isOn(event.isWatchPartyMode) && linkTypeOf(event) === "cricket-studio";
