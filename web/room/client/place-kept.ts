const key = "placeInRoom";

/** What is kept over a reload, so that the same person comes back to their place. */
export interface KeptPlace {
  roomId: string;
  peerId: string;
  secret: string;
  /** Under which name they came. Earlier versions didn't keep it. */
  name?: string;
  /** Whether they made a programme that others watch. */
  isBroadcaster: boolean;
  /** What the topics keep. */
  kept: object;
  /** When it was kept. */
  at: number;
}

export function keepPlace(place: KeptPlace) {
  try {
    sessionStorage.setItem(key, JSON.stringify(place));
  } catch (error) {
    const parts = Object.entries(place.kept);
    if (!parts.length) throw error;
    // Without room for everything, the longest part is left out, such as the transcript of a long day.
    const lengths = parts.map((part) => JSON.stringify(part).length);
    const others = parts.toSpliced(lengths.indexOf(Math.max(...lengths)), 1);
    keepPlace({ ...place, kept: Object.fromEntries(others) });
  }
}

export const forgetPlace = () => {
  sessionStorage.removeItem(key);
};

export function keptPlace(roomId: string) {
  const kept = sessionStorage.getItem(key);
  const place = kept ? (JSON.parse(kept) as KeptPlace) : null;
  return place?.roomId === roomId ? place : null;
}
