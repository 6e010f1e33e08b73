import { existsSync } from "node:fs";
import { join } from "node:path";
import * as v from "valibot";
import { isAddress } from "../protocol/email-address.ts";

const project = join(import.meta.dirname, "..");

const noWebAddress = "isn't a web address like https://example.org";
const webAddress = v.pipe(v.string(), v.url(noWebAddress), v.regex(/^https?:/, noWebAddress));

const origin = v.pipe(
  webAddress,
  v.regex(/^https?:\/\/[^/?#@]+\/?$/, "is more than an address like https://meet.example.org"),
  v.transform((address) => new URL(address).origin),
);

const emailAddress = v.pipe(v.string(), v.toLowerCase(), v.check(isAddress, "isn't an email address"));

const folder = v.pipe(
  v.string(),
  v.check((path) => !/^~([/\\]|$)/.test(path), "begins with ~, which only a shell understands. Write the whole path"),
);

const noMailServer =
  "isn't the address of a mail server like smtp://user:password@mail.example.org:587. In a password / is written %2F, # %23 and ? %3F";
/** Anything after the server's name is the rest of a password with a sign that ends the name. */
const mailServer = v.pipe(
  v.string(),
  v.url(noMailServer),
  v.regex(/^smtps?:/, noMailServer),
  v.check((address) => {
    const { pathname = "", hash = "" } = URL.parse(address) ?? {};
    return /^\/?$/.test(pathname + hash);
  }, noMailServer),
);

const list = v.pipe(
  v.string(),
  v.transform((entries) => entries.split(",").map((entry) => entry.trim())),
);

/** Everything that can be set, as environment variables. A wrong one is named at the start. */
const settings = v.object({
  /** 0 takes a free port. */
  VIMO_PORT: v.optional(
    v.pipe(v.string(), v.digits("isn't a port"), v.transform(Number), v.maxValue(65_535, "isn't a port")),
    "4280",
  ),
  VIMO_DATA: v.optional(folder, join(project, "data")),
  /** Where others reach this back end: http://10.0.0.5:4280, or https://meet.example.org through a proxy. */
  VIMO_PUBLIC_URL: v.optional(origin),
  /** Where sound and pictures find this machine from outside, when VIMO_PUBLIC_URL leads somewhere else. */
  VIMO_MEDIA_ADDRESS: v.optional(
    v.pipe(v.string(), v.regex(/^[\w-]+(\.[\w-]+)*$/, "isn't an address like 203.0.113.9")),
  ),
  VIMO_MEDIA: v.optional(v.picklist(["native", "small"], 'is "native" or "small"')),
  /** The account that sees a poll's links and places it on streams and web sites. */
  VIMO_POLL_ACCOUNT: v.optional(emailAddress),
  /** Gets the questions that people ask from their dashboard. */
  VIMO_SUPPORT: v.optional(emailAddress),
  /** The mail server, and the address that mails come from. */
  VIMO_SMTP: v.optional(mailServer),
  VIMO_MAIL_FROM: v.optional(emailAddress),
  /** A service that sends text messages, and its key. */
  VIMO_SMS: v.optional(webAddress),
  VIMO_SMS_KEY: v.optional(v.string()),
  /** The payment provider's service. */
  VIMO_PAYMENTS: v.optional(
    v.pipe(
      webAddress,
      v.transform((address) => address.replace(/(\/v1)?\/?$/, "")), // each call names its version
    ),
  ),
  /** Hosts that pictures in sheets of questions may come from even if they aren't public: "10.0.0.7:8080, files". */
  VIMO_MEDIA_HOSTS: v.optional(list, ""),
  /** A file-sharing service whose links in such sheets lead to the files themselves. */
  VIMO_SHARE_HOST: v.optional(v.string()),
  /** A folder with another model for the speech recognition of this machine. */
  VIMO_SPEECH_MODEL: v.optional(
    v.pipe(
      folder,
      v.check((path) => existsSync(path), "isn't a folder"),
    ),
  ),
  /** Key and model of an outside service for speech recognition, and its address. */
  VIMO_SPEECH_KEY: v.optional(v.string()),
  VIMO_SPEECH_SERVICE_MODEL: v.optional(v.string()),
  VIMO_SPEECH_SERVICE: v.optional(
    v.pipe(v.string(), v.url("isn't a web address"), v.regex(/^wss?:/, "isn't the address of a web socket")),
    "wss://generativelanguage.googleapis.com/ws/google.ai.generativelanguage.v1beta.GenerativeService.BidiGenerateContent",
  ),
  /** A chat service that sums up meetings: what stands before "/chat/completions", its key, and the model to ask. */
  VIMO_AI_SERVICE: v.optional(webAddress),
  VIMO_AI_KEY: v.optional(v.string()),
  VIMO_AI_MODEL: v.optional(v.string()),
  /** Where webinars stream to until their host says otherwise, and a server that tells pages their own address. */
  VIMO_RTMP_URL: v.optional(v.pipe(v.string(), v.regex(/^rtmps?:\/\//, "isn't an RTMP address"))),
  VIMO_WHIP_URL: v.optional(webAddress),
  VIMO_STUN: v.optional(v.pipe(v.string(), v.regex(/^stuns?:/, "isn't an address like stun:stun.example.org:3478"))),
  /** Another server that takes players' games and shows them: what stands before the name of a game. */
  VIMO_GAME_STREAMS: v.optional(
    v.pipe(v.string(), v.url("isn't a web address"), v.regex(/^wss?:/, "isn't the address of a web socket")),
  ),
  /** A program that copies YouTube videos: it gets a video's link and the name of the file to write. */
  VIMO_VIDEO_COPIER: v.optional(v.string()),
  /** Serves score cards and clips of live cricket matches. */
  VIMO_CRICKET: v.optional(webAddress),
  /** The web site of a cricket scoring service, its API, and the two keys of that: "consumer, api". */
  VIMO_SCORES: v.optional(webAddress),
  VIMO_SCORES_API: v.optional(webAddress),
  VIMO_SCORES_KEYS: v.optional(list, ""),
  /** Where visitors of the public events get the apps. */
  VIMO_DESKTOP_APP: v.optional(webAddress),
  VIMO_IOS_APP: v.optional(webAddress),
  VIMO_ANDROID_APP: v.optional(webAddress),
  /** The web site of whoever runs the platform, their page on LinkedIn, and the telephone number of their support. */
  VIMO_MAKER_SITE: v.optional(webAddress),
  VIMO_MAKER_PAGE: v.optional(webAddress),
  VIMO_SUPPORT_PHONE: v.optional(v.pipe(v.string(), v.maxLength(40, "is too long"))),
  VIMO_GIF_SERVICE: v.optional(webAddress),
  VIMO_GIF_KEY: v.optional(v.string()),
  VIMO_GIF_PICTURES: v.optional(webAddress),

  // Settings of the desktop app.
  /** A platform that is used in place of the local back end. */
  VIMO_BACKEND: v.optional(webAddress),
  VIMO_APP_DATA: v.optional(folder),
  VIMO_GOOGLE_CLIENT_ID: v.optional(v.string()),
  /** Folder or address of releases, and the public key that they are signed with. */
  VIMO_RELEASES: v.optional(folder),
  VIMO_RELEASE_KEY: v.optional(v.string()),
  VIMO_HEADLESS: v.optional(v.string()),
  VIMO_DIAG: v.optional(v.string()),
  VIMO_ELECTRON_MODE: v.optional(v.string()),
  VIMO_BROWSER_FLAGS: v.optional(v.string()),
  VIMO_WGC: v.optional(v.string()),
  /** Where scenarios wait for their turn. */
  VIMO_TURNS: v.optional(v.string()),
});
export interface Settings extends v.InferOutput<typeof settings> {}

/** Settings that do nothing without another one. */
const pairs: readonly (readonly [keyof Settings, keyof Settings])[] = [
  ["VIMO_SMTP", "VIMO_MAIL_FROM"],
  ["VIMO_SMTP", "VIMO_PUBLIC_URL"],
  ["VIMO_MAIL_FROM", "VIMO_SMTP"],
  ["VIMO_SMS_KEY", "VIMO_SMS"],
  ["VIMO_GIF_SERVICE", "VIMO_GIF_KEY"],
  ["VIMO_GIF_KEY", "VIMO_GIF_SERVICE"],
  ["VIMO_GIF_PICTURES", "VIMO_GIF_SERVICE"],
  ["VIMO_SPEECH_KEY", "VIMO_SPEECH_SERVICE_MODEL"],
  ["VIMO_SPEECH_SERVICE_MODEL", "VIMO_SPEECH_KEY"],
  ["VIMO_SPEECH_SERVICE", "VIMO_SPEECH_KEY"],
  ["VIMO_AI_KEY", "VIMO_AI_SERVICE"],
  ["VIMO_AI_MODEL", "VIMO_AI_SERVICE"],
  ["VIMO_SCORES_API", "VIMO_SCORES"],
  ["VIMO_SCORES_KEYS", "VIMO_SCORES"],
  ["VIMO_RELEASES", "VIMO_RELEASE_KEY"],
  ["VIMO_RELEASE_KEY", "VIMO_RELEASES"],
];

/** Reads the settings. Throws with the name of a wrong one. One that is set to nothing counts as not set. */
export function settingsOf(environment: Readonly<Record<string, string | undefined>>): Settings {
  const given = Object.fromEntries(Object.entries(environment).filter(([, value]) => value));
  const checked = v.safeParse(settings, given);
  if (!checked.success) {
    const [{ message, path }] = checked.issues;
    throw new WrongSetting(`The setting ${String(path?.[0].key)} ${message}`);
  }
  const half = pairs.find(([one, other]) => given[one] && !given[other]);
  if (half) throw new WrongSetting(`The setting ${half[0]} needs ${half[1]} beside it`);
  return checked.output;
}

/** A line for each setting that Vimo doesn't know. */
export function unknownSettings(environment: Readonly<Record<string, string | undefined>>) {
  const known = Object.keys(settings.entries);
  return Object.keys(environment)
    .filter((name) => name.startsWith("VIMO_") && !known.includes(name))
    .map((name) => {
      const [nearest = ""] = known.toSorted((one, other) => likeness(other, name) - likeness(one, name));
      return `Vimo has no setting ${name}. Do you mean ${nearest}?`;
    });
}

/** How alike two names are: the part of their pairs of letters that both have. */
function likeness(one: string, other: string) {
  const pairsOf = (name: string) => [...name.slice(1)].map((letter, index) => `${name[index] ?? ""}${letter}`);
  const theirs = pairsOf(other);
  return (2 * pairsOf(one).filter((pair) => theirs.includes(pair)).length) / (one.length + other.length);
}

/** A mistake that whoever starts the back end can set right. */
export class WrongSetting extends Error {}
