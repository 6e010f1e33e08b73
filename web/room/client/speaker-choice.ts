type Speakers = ReadonlyMap<string, Pick<MediaDeviceInfo, "label">>;

/** Phones choose by themselves. */
export const canChooseSpeaker = "setSinkId" in HTMLMediaElement.prototype;

const worn = /bluetooth|airpods|headset|headphone|earphone|buds/i;

/** On a phone the sound follows a headset that is put on, and goes back to the phone's own choice when it is taken off. */
export function chooseSpeaker(before: Speakers, now: Speakers, chosen: string | null) {
  for (const [id, { label }] of now)
    if (!before.has(id) && id !== "default" && id !== "communications" && worn.test(label)) return id;
  const systemChoice = now.get("default");
  const changed = systemChoice && systemChoice.label !== before.get("default")?.label;
  const gone = chosen === null || !now.has(chosen);
  if (systemChoice && (changed || gone)) return "default";
  return gone ? null : chosen;
}
