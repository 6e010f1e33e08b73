// The program's log: one folder for each day, one line for each entry. Logging never fails its caller.
import { appendFileSync, mkdirSync, readdirSync, renameSync, rmSync, statSync } from "node:fs";
import { join } from "node:path";
import { inspect } from "node:util";

type Level = "info" | "warn" | "error";

const maxFileSize = 5 * 1024 * 1024;
const daysKept = 30;

export class Log {
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = folder;
  }

  info = (...parts: unknown[]) => this.write("info", ...parts);
  warn = (...parts: unknown[]) => this.write("warn", ...parts);
  error = (...parts: unknown[]) => this.write("error", ...parts);

  write = (level: Level, ...parts: unknown[]) => this.#append("main", level, parts.map(asText).join(" "));

  /** Logs what pages write to their console. */
  page = (level: Level, words: string) => this.#append("renderer", level, words);

  /** Deletes the folders of days long gone. */
  prune(now = new Date()) {
    const oldest = dayName(new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysKept));
    for (const name of readdirSync(this.#folder))
      if (/^\d{4}-\d\d-\d\d$/.test(name) && name < oldest) rmSync(join(this.#folder, name), { recursive: true });
  }

  #append(name: string, level: Level, message: string) {
    try {
      const now = new Date();
      const folder = join(this.#folder, dayName(now));
      const file = join(folder, `${name}.log`);
      mkdirSync(folder, { recursive: true });
      if ((statSync(file, { throwIfNoEntry: false })?.size ?? 0) > maxFileSize)
        renameSync(file, join(folder, `${name}.old.log`));
      const line = withoutSecrets(message)
        .replace(/\s*\n\s*/g, " | ")
        .replace(/\p{Cc}/gu, " ");
      appendFileSync(file, `${dayName(now)} ${timeText(now)} [${level}] ${line}\n`, { mode: 0o600 });
    } catch {
      // A full disk or a missing folder must not stop the program.
    }
  }
}

const asText = (part: unknown) =>
  typeof part === "string" ? part : inspect(part, { depth: 4, breakLength: Infinity });

const two = (value: number) => String(value).padStart(2, "0");
const dayName = (date: Date) => `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
const timeText = (date: Date) =>
  `${two(date.getHours())}:${two(date.getMinutes())}:${two(date.getSeconds())}.${String(date.getMilliseconds()).padStart(3, "0")}`;

/** The text without the tokens, keys and passcodes that addresses, headers and records hold. */
export function withoutSecrets(text: string) {
  return text
    .replace(/(\w:\/\/)[^\s/@"']+@/g, "$1***@")
    .replace(/\b(rtmps?:\/\/[^\s?"']*\/)[^\s"']+/gi, "$1***")
    .replace(/([?&#;](?:pwd|accessCode|ac|token|key|code|state|nonce|id_token|tid)=)[^&\s"'#]+/gi, "$1***")
    .replace(
      /((?:authorization|password|passcode|token|secret|jwt|eventPass|pwd)["']?\s*[:=]\s*["']?)(?:bearer\s+)?[^\s"',}&]+/gi,
      "$1***",
    )
    .replace(/\beyJ[\w-]+\.[\w-]+\.[\w-]*/g, "***");
}
