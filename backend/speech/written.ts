/** On noise the recognition hears these. */
const noise = new Set(["the", "huh", "hm"]);

/** Speech comes without capitals and full stops. */
export function written(words: string, isWhole: boolean) {
  if (!words || noise.has(words)) return "";
  const text = words.replace(/\bi\b/g, "I");
  return text.charAt(0).toUpperCase() + text.slice(1) + (isWhole ? "." : "");
}
