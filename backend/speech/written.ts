/** Words that the recognition makes out of noise. */
const noise = new Set(["the", "huh", "hm"]);

/** Writes a sentence with a capital and a full stop, which speech doesn't have. */
export function written(words: string, isWhole: boolean) {
  if (!words || noise.has(words)) return "";
  const text = words.replace(/\bi\b/g, "I");
  return text.charAt(0).toUpperCase() + text.slice(1) + (isWhole ? "." : "");
}
