import * as v from "valibot";
import { request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

/** The most videos in somebody's list. */
export const mostSongs = 5;

/** The path of the platform's copies of videos, before their ids. */
export const copiesPath = "/event/getYTVideoById/";
const copyAddress = new RegExp(`^.*(${copiesPath}[\\w-]{1,64})$`);

const id = v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(1_000_000));
const name = v.pipe(v.string(), v.maxLength(300));

/** A video for other people's pages, which play only the platform's own copies, from wherever they are asked for. */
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
  /** The link from which it was copied. */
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

/** The videos that people have ready to play them to everyone, most of all songs to sing to. */
export const songs = {
  requests: {
    /** Replaces my whole list. */
    updateKaraokeLink: requestUpTo({ letters: 10_000 })(v.object({ updateKaraokeLink: songList })),
    getKaraokeVideoLinkForPeer: request(v.object({ peerId }), songList),
    saveTempListForPeer: request(v.object({ peerId, karaokeVideoURL: copiedSong })),
    deleteTempListForPeer: request(v.object({ peerId, id })),
    /** Opens the settings of a person's list, on their page. */
    openVideoLinkForPeer: request(v.object({ peerId, videolinkStatus: v.boolean() })),
    /** Lets a person play and stop their videos. */
    openVideoShareForPeer: request(v.object({ peerId, videoShareStatus: v.boolean() })),
  },
  notifications: {
    /** Tells hosts of a changed list. */
    KaraokeChangeForPeerCase: v.object({ peerId, link: songList }),
    saveTempListForPeerCase: v.object({ karaokeVideoURL: song }),
    deleteTempListForPeerCase: v.object({ id }),
    openVideoLinkForPeerCase: v.object({ videolinkStatus: v.optional(v.boolean(), true) }),
    openVideoShareForPeerCase: v.object({ videoShareStatus: v.optional(v.boolean(), true) }),
  },
  /** My own list. */
  snapshot: { playlistVideos: songList },
};
