import * as v from "valibot";

/** Samples a second, mono, 16 bits each. */
export const speechRate = 16_000;
export const speechFormat = `audio/pcm;rate=${String(speechRate)}` as const;

const setup = v.object({ setup: v.object({ model: v.string() }) });
const sound = v.object({
  realtimeInput: v.object({
    audio: v.object({ data: v.pipe(v.string(), v.base64()), mimeType: v.literal(speechFormat) }),
  }),
});
const end = v.object({ realtimeInput: v.object({ audioStreamEnd: v.literal(true) }) });

/** What a page sends to the speech recognition, as JSON. */
export const speechRequest = v.union([sound, setup, end]);

/** What it answers: the text so far, and the whole sentence when the speaker pauses. */
export type SpeechAnswer =
  | { setupComplete: object }
  | { serverContent: { interimInputTranscription: { text: string } } | { inputTranscription: { text: string } } }
  | { goAway: { timeLeft: string } };
