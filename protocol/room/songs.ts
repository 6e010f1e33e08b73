import * as v from "valibot";
import { request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

/** A participant's list holds this many. */
export const mostSongs = 5;

/** Before the id of the platform's copy of a video. */
export const copiesPath = "/event/getYTVideoById/";
const copyAddress = new RegExp(`^.*(${copiesPath}[\\w-]{1,64})$`);

const id = v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(1_000_000));
const name = v.pipe(v.string(), v.maxLength(300));

/** Other people's pages play what stands here: the platform's copy of a video, wherever it is asked for, and nothing else. */
const copiedSong = v.object({
  id,
  name,
  type: v.literal("YT"),
  src: v.pipe(
    v.string(),
    v.maxLength(500),
    v.regex(copyAddress),
    v.transform((address) => address.replace(copyAddress, "$1")),
  ),
  /** The link that was copied. */
  file: v.pipe(v.string(), v.maxLength(500)),
});
/** A file that only its owner can play. */
const ownSong = v.pipe(
  v.object({ id, name, type: v.literal("LOCAL") }),
  v.transform((song) => ({ ...song, src: "", file: null })),
);
const song = v.variant("type", [copiedSong, ownSong]);
export type Song = v.InferOutput<typeof song>;
export const songList = v.pipe(v.array(song), v.maxLength(mostSongs));

const peerId = shortId;

/** The videos that each participant has ready, to play them to everyone: songs to sing to, most of all. */
export const songs = {
  requests: {
    /** Mine, as a whole. */
    updateKaraokeLink: requestUpTo({ letters: 10_000 })(v.object({ updateKaraokeLink: songList })),
    getKaraokeVideoLinkForPeer: request(v.object({ peerId }), songList),
    saveTempListForPeer: request(v.object({ peerId, karaokeVideoURL: copiedSong })),
    deleteTempListForPeer: request(v.object({ peerId, id })),
    /** That person sees the settings of their list. */
    openVideoLinkForPeer: request(v.object({ peerId, videolinkStatus: v.boolean() })),
    /** That person sees what they can play or stop. */
    openVideoShareForPeer: request(v.object({ peerId, videoShareStatus: v.boolean() })),
  },
  notifications: {
    /** To hosts. */
    KaraokeChangeForPeerCase: v.object({ peerId, link: songList }),
    saveTempListForPeerCase: v.object({ karaokeVideoURL: song }),
    deleteTempListForPeerCase: v.object({ id }),
    openVideoLinkForPeerCase: v.object({ videolinkStatus: v.optional(v.boolean(), true) }),
    openVideoShareForPeerCase: v.object({ videoShareStatus: v.optional(v.boolean(), true) }),
  },
  /** Mine. */
  snapshot: { playlistVideos: songList },
};
