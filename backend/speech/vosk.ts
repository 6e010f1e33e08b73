import koffi from "koffi";

type Pointer = object | bigint;

/** The functions of the recognition library that are needed here. */
export function loadVosk(library: string) {
  const file = koffi.load(library);
  file.func("void vosk_set_log_level(int level)")(-1);
  const accept = file.func("int vosk_recognizer_accept_waveform(void *recognizer, const uint8_t *data, int length)");
  return {
    /** Returns null if the folder holds no model. */
    openModel: file.func("void *vosk_model_new(const char *folder)") as (folder: string) => Pointer | null,
    openRecognizer: file.func("void *vosk_recognizer_new(void *model, float rate)") as (
      model: Pointer,
      rate: number,
    ) => Pointer,
    closeRecognizer: file.func("void vosk_recognizer_free(void *recognizer)") as (recognizer: Pointer) => void,
    /** Recognises some sound in a thread beside the others. Resolves with whether the speaker has paused. */
    accept: (recognizer: Pointer, sound: Uint8Array) =>
      new Promise<boolean>((done, failed) => {
        accept.async(recognizer, sound, sound.length, (error: unknown, paused: number) => {
          if (error) failed(error as Error);
          else done(paused > 0);
        });
      }),
    textSoFar: textBy("partial", file.func("const char *vosk_recognizer_partial_result(void *recognizer)")),
    /** The text of the sentence, after which the next one begins. */
    wholeText: textBy("text", file.func("const char *vosk_recognizer_result(void *recognizer)")),
    lastText: textBy("text", file.func("const char *vosk_recognizer_final_result(void *recognizer)")),
  };
}

const textBy = (field: string, result: (recognizer: Pointer) => unknown) => (recognizer: Pointer) =>
  (JSON.parse(result(recognizer) as string) as Partial<Record<string, string>>)[field] ?? "";
