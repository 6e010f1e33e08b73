type Speakers = ReadonlyMap<string, Pick<MediaDeviceInfo, "label">>;

/** Whether the user can choose a speaker. Phones choose by themselves. */
export const canChooseSpeaker = "setSinkId" in HTMLMediaElement.prototype;

/** Names of speakers that people wear. */
export const headset = /bluetooth|airpods|headset|headphone|earphone|buds/i;

/** The speaker for a phone: a headset once it is put on, and the phone's own choice after that. */
export function chooseSpeaker(before: Speakers, now: Speakers, chosen: string | null) {
  for (const [id, { label }] of now)
    if (!before.has(id) && id !== "default" && id !== "communications" && headset.test(label)) return id;
  const systemChoice = now.get("default");
  const changed = systemChoice && systemChoice.label !== before.get("default")?.label;
  const gone = chosen === null || !now.has(chosen);
  if (systemChoice && (changed || gone)) return "default";
  return gone ? null : chosen;
}
