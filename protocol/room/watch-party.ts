import * as v from "valibot";
import { eventRecord, filmFields } from "../event-record.ts";
import { wholeMatch } from "../match-clips.ts";
import { begunAnew, type Change, movedTo, playback, playingMode, switchedTo } from "../playback.ts";
import { requestUpTo, type RoomRequest } from "./message.ts";

const label = v.pipe(v.string(), v.maxLength(200));
const link = v.pipe(v.string(), v.maxLength(2000));
/** Room for the link of a film, and some words. */
const steeringRequest = requestUpTo({ letters: 5000 });

/** What hosts have chosen of a karaoke night's recording. */
const karaokeChoice = v.object({
  watchPartyLink: link,
  /** Empty for the whole event. */
  watchpartyLinkStatus: label,
  /** The singer, if only one is to be heard. */
  currentTeamPlayingplayerNameStatus: label,
  karaokeIndexCurrentValue: label,
  karaokeIndexMobileCurrentValue: label,
});
export interface KaraokeChoice extends v.InferOutput<typeof karaokeChoice> {}

/** What hosts have chosen of a recorded match. */
const cricketChoice = v.object({
  watchPartyLink: link,
  /** A kind of highlight; empty for the whole match. */
  watchpartyLinkStatus: label,
  /** The score card in which it was chosen: "Team A" or "Team B". */
  currentTeamPlayingwatchpartyLinkStatus: label,
  /** The player, and which of their clips, or "" for a team's. */
  currentTeamPlayingplayerNameStatus: label,
  cricketIndexCurrentValue: label,
  cricketIndexMobileCurrentValue: label,
});
export interface CricketChoice extends v.InferOutput<typeof cricketChoice> {}

/** One way to steer a film: what is sent, and what becomes of the playback. */
const way = <Sent extends v.ObjectSchema<v.ObjectEntries, undefined>>(
  sent: Sent,
  changeBy: (sent: v.InferOutput<Sent>) => Change,
) => ({ sent, changeBy });

const position = way(
  /** In seconds. */
  v.object({ watchPartyLinkCurrentTimeDuration: v.pipe(v.number(), v.minValue(0), v.maxValue(1_000_000)) }),
  (sent) => movedTo(sent.watchPartyLinkCurrentTimeDuration),
);

/** How hosts steer the film for everybody: a few requests for each kind of film. */
const steering = {
  watchPartyPlayingMode: way(v.object({ playingMode }), (sent) => switchedTo(sent.playingMode)),
  watchPartyLinkCurrentTimeDuration: position,
  karaokeIndexWatchPartyPlayingMode: way(v.object({ karaokeIndexvideoPlayingMode: playingMode }), (sent) =>
    switchedTo(sent.karaokeIndexvideoPlayingMode),
  ),
  karaokeIndexWatchPartyLinkCurrentTimeDuration: position,
  karaokeIndexWatchPartyLink: way(karaokeChoice, () => begunAnew),
  triviaIndexWatchPartyPlayingMode: way(v.object({ triviaIndexvideoPlayingMode: playingMode }), (sent) =>
    switchedTo(sent.triviaIndexvideoPlayingMode),
  ),
  triviaIndexWatchPartyLinkCurrentTimeDuration: position,
  cricketIndexWatchPartyPlayingMode: way(v.object({ cricketIndexvideoPlayingMode: playingMode }), (sent) =>
    switchedTo(sent.cricketIndexvideoPlayingMode),
  ),
  cricketIndexWatchPartyLinkCurrentTimeDuration: position,
  cricketIndexWatchPartyLink: way(cricketChoice, () => begunAnew),
};
type Steering = typeof steering;
type EntriesOf<Schema> = Schema extends v.ObjectSchema<infer Entries, undefined> ? Entries : never;
export type SteeringRequest = keyof Steering;
export const steeringRequests = Object.keys(steering) as SteeringRequest[];

/** How a checked request changes the playback. */
export const changeOf = (name: SteeringRequest, sent: object) =>
  (steering[name].changeBy as (sent: object) => Change)(sent);

/** The playback after a request. Platforms that leave it out expect pages to work it out. */
const result = v.object({ playback: v.optional(playback) });

/** What plays, under the name of its kind. The others are null. */
const playing = {
  watchPartyData: v.nullable(result),
  triviaEventData: v.nullable(result),
  karaokeEventData: v.nullable(
    v.object({
      watchPartyKaraokeIndexLink: v.optional(link, ""),
      watchpartyLinkStatus: v.optional(label, ""),
      currentTeamPlayingplayerNameStatus: v.optional(label, ""),
      karaokeIndexCurrentValue: v.optional(label, ""),
      karaokeIndexMobileCurrentValue: v.optional(label, ""),
      ...result.entries,
    }),
  ),
  cricketEventData: v.nullable(
    v.object({
      watchPartyCricketIndexLink: v.optional(link, ""),
      watchpartyLinkStatus: v.optional(label, ""),
      currentTeamPlayingwatchpartyLinkStatus: v.optional(label, ""),
      currentTeamPlayingplayerNameStatus: v.optional(label, ""),
      cricketIndexCurrentValue: v.optional(label, wholeMatch.sentence),
      cricketIndexMobileCurrentValue: v.optional(label, wholeMatch.title),
      ...result.entries,
    }),
  ),
};

const eachWay = (entryOf: (name: SteeringRequest) => [string, unknown]) =>
  Object.fromEntries(steeringRequests.map(entryOf));

export const watchParty = {
  requests: eachWay((name) => [name, steeringRequest(steering[name].sent, result)]) as {
    [N in SteeringRequest]: RoomRequest<Steering[N]["sent"], typeof result, Record<never, never>>;
  },
  /** The same requests for the other pages, each with "Case" after its name. */
  notifications: {
    ...(eachWay((name) => [`${name}Case`, v.object({ ...steering[name].sent.entries, ...result.entries })]) as {
      [N in SteeringRequest as `${N}Case`]: v.ObjectSchema<
        EntriesOf<Steering[N]["sent"]> & typeof result.entries,
        undefined
      >;
    }),
    /** Tells of another film for the event, or of the one that plays when I am let in. */
    filmChanged: v.object({ ...v.pick(eventRecord, filmFields).entries, ...playing }),
  },
  snapshot: playing,
};
