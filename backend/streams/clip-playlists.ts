/** Seconds of one piece of a film. */
export const pieceLength = 4;

/** Where a running stream's list stands in all that was shown. */
interface Live {
  /** How many pieces were shown before this list. */
  sequence: number;
  /** How often the film had begun again before it. */
  rounds: number;
  /** When its first piece was shown, in milliseconds. */
  startsAt: number;
}

/** A playlist of the sample film's pieces, in any order: one film serves all streams, so their clips need no files. */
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

/** The endless film, as if it had always been running, so that all back ends show the same. */
export function livePlaylist(filmPieces: number, now: number) {
  const sequence = Math.floor(now / 1000 / pieceLength) - inLiveList; // without the piece that is still running
  const pieces = Array.from({ length: inLiveList }, (_, index) => (sequence + index) % filmPieces);
  const rounds = Math.floor(sequence / filmPieces);
  return playlistOf(pieces, { sequence, rounds, startsAt: sequence * pieceLength * 1000 });
}
