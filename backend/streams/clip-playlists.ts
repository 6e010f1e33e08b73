/** Of one piece of a film, in seconds. */
export const pieceLength = 4;

/** A stream that runs on: where its list stands in all that was shown. */
interface Live {
  /** How many pieces came before. */
  sequence: number;
  /** How often the film had begun anew. */
  rounds: number;
  /** When the first piece was shown, in milliseconds. */
  startsAt: number;
}

/** Pieces of the sample film, in any order: one film serves all streams, none of their clips is a file. */
export function playlistOf(pieces: readonly number[], live?: Live) {
  const kind = live
    ? [`#EXT-X-MEDIA-SEQUENCE:${String(live.sequence)}`, `#EXT-X-DISCONTINUITY-SEQUENCE:${String(live.rounds)}`]
    : ["#EXT-X-PLAYLIST-TYPE:VOD"];
  const lines = pieces.flatMap((piece, index) => {
    const isCut = index > 0 && piece !== (pieces[index - 1] ?? 0) + 1;
    const date = live && new Date(live.startsAt + index * pieceLength * 1000).toISOString();
    return [
      ...(isCut ? ["#EXT-X-DISCONTINUITY"] : []),
      ...(date ? [`#EXT-X-PROGRAM-DATE-TIME:${date}`] : []),
      `#EXTINF:${String(pieceLength)},`,
      `../film/${String(piece)}.ts`,
    ];
  });
  return [
    "#EXTM3U",
    "#EXT-X-VERSION:3",
    `#EXT-X-TARGETDURATION:${String(pieceLength)}`,
    ...kind,
    `#EXT-X-KEY:METHOD=AES-128,URI="key.key",IV=0x${"0".repeat(32)}`,
    ...lines,
    ...(live ? [] : ["#EXT-X-ENDLIST"]),
    "",
  ].join("\n");
}

const inLiveList = 6;

/** The film without an end, as if it had always been running: all back ends show the same. */
export function livePlaylist(filmPieces: number, now: number) {
  const sequence = Math.floor(now / 1000 / pieceLength) - inLiveList; // the piece that runs now isn't whole
  const pieces = Array.from({ length: inLiveList }, (_, index) => (sequence + index) % filmPieces);
  const rounds = Math.floor(sequence / filmPieces);
  return playlistOf(pieces, { sequence, rounds, startsAt: sequence * pieceLength * 1000 });
}
