import { existsSync } from "node:fs";
import { join } from "node:path";
import * as v from "valibot";
import { isAddress } from "../protocol/email-address.ts";

const project = join(import.meta.dirname, "..");

const webAddress = v.pipe(v.string(), v.url("is no web address"), v.regex(/^https?:/, "is no web address"));

const origin = v.pipe(
  webAddress,
  v.regex(/^https?:\/\/[^/?#@]+\/?$/, "is more than an address like https://meet.example.org"),
  v.transform((address) => new URL(address).origin),
);

const emailAddress = v.pipe(v.string(), v.toLowerCase(), v.check(isAddress, "is no email address"));

const list = v.pipe(
  v.string(),
  v.transform((entries) => entries.split(",").map((entry) => entry.trim())),
);

/** Everything that can be set about the back end, as environment variables. `main.ts` names a wrong one as it starts. */
const settings = v.object({
  /** 0 takes a free one. */
  VIMO_PORT: v.optional(
    v.pipe(v.string(), v.digits("is no port"), v.transform(Number), v.maxValue(65_535, "is no port")),
    "4280",
  ),
  VIMO_DATA: v.optional(v.string(), join(project, "data")),
  /** Where others reach this back end: http://10.0.0.5:4280, or https://meet.example.org through a proxy. */
  VIMO_PUBLIC_URL: v.optional(origin),
  /** Where sound and pictures find this machine from outside, when VIMO_PUBLIC_URL leads somewhere else. */
  VIMO_MEDIA_ADDRESS: v.optional(v.pipe(v.string(), v.regex(/^[\w-]+(\.[\w-]+)*$/, "is no address like 203.0.113.9"))),
  VIMO_MEDIA: v.optional(v.picklist(["native", "small"], 'is "native" or "small"')),
  /** The account that sees a poll's links and places it on streams and web sites. */
  VIMO_POLL_ACCOUNT: v.optional(emailAddress),
  /** Gets the questions that people ask from their dashboard. */
  VIMO_SUPPORT: v.optional(emailAddress),
  /** The mail server, and the address that mails come from. */
  VIMO_SMTP: v.optional(
    v.pipe(v.string(), v.url("is no address of a mail server"), v.regex(/^smtps?:/, "is no address of a mail server")),
  ),
  VIMO_MAIL_FROM: v.optional(emailAddress),
  /** A service that sends text messages, and its key. */
  VIMO_SMS: v.optional(webAddress),
  VIMO_SMS_KEY: v.optional(v.string()),
  /** The payment provider's service. */
  VIMO_PAYMENTS: v.optional(webAddress),
  /** Hosts that pictures in sheets of questions may come from though they are not public: "10.0.0.7:8080, files". */
  VIMO_MEDIA_HOSTS: v.optional(list, ""),
  /** A file-sharing service whose links in such sheets lead to the files themselves. */
  VIMO_SHARE_HOST: v.optional(v.string()),
  /** A folder with another model for the speech recognition of this machine. */
  VIMO_SPEECH_MODEL: v.optional(
    v.pipe(
      v.string(),
      v.check((folder) => existsSync(folder), "is no folder"),
    ),
  ),
  /** Key and model of an outside service for speech recognition, and its address. */
  VIMO_SPEECH_KEY: v.optional(v.string()),
  VIMO_SPEECH_SERVICE_MODEL: v.optional(v.string()),
  VIMO_SPEECH_SERVICE: v.optional(
    v.pipe(v.string(), v.url("is no web address"), v.regex(/^wss?:/, "is no address of a web socket")),
    "wss://generativelanguage.googleapis.com/ws/google.ai.generativelanguage.v1beta.GenerativeService.BidiGenerateContent",
  ),
  /** A chat service that sums up meetings: what stands before "/chat/completions", its key, and the model to ask. */
  VIMO_AI_SERVICE: v.optional(webAddress),
  VIMO_AI_KEY: v.optional(v.string()),
  VIMO_AI_MODEL: v.optional(v.string()),
  /** Where webinars stream to until their host says otherwise, and a server that tells pages their own address. */
  VIMO_RTMP_URL: v.optional(v.pipe(v.string(), v.regex(/^rtmps?:\/\//, "is no RTMP address"))),
  VIMO_WHIP_URL: v.optional(webAddress),
  VIMO_STUN: v.optional(v.pipe(v.string(), v.regex(/^stuns?:/, "is no address like stun:stun.example.org:3478"))),
  /** Another server that takes players' games and shows them: what stands before the name of a game. */
  VIMO_GAME_STREAMS: v.optional(
    v.pipe(v.string(), v.url("is no web address"), v.regex(/^wss?:/, "is no address of a web socket")),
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
});
export interface Settings extends v.InferOutput<typeof settings> {}

/** Throws with the name of a setting that can't be used. One that is set to nothing isn't set. */
export function settingsOf(environment: Readonly<Record<string, string | undefined>>): Settings {
  const given = Object.fromEntries(Object.entries(environment).filter(([, value]) => value));
  const checked = v.safeParse(settings, given);
  if (checked.success) return checked.output;
  const [{ message, path }] = checked.issues;
  throw new WrongSetting(`The setting ${String(path?.[0].key)} ${message}`);
}

/** Something that whoever started the back end can set right. */
export class WrongSetting extends Error {}
