import * as v from "valibot";
import { anyone } from "./rest/call.ts";

/** An outside service for GIFs in chats. */
const gifService = v.object({
  address: v.string(),
  key: v.string(),
  /** The origin that its pictures come from. */
  pictures: v.string(),
});
export interface GifService extends v.InferOutput<typeof gifService> {}

/** Where webinars stream to, until their host says otherwise. */
const liveStreams = v.object({
  rtmpUrl: v.string(),
  /** Null where the platform takes the streams itself. */
  whipUrl: v.nullable(v.string()),
  /** A STUN server, which tells a page its own address. */
  stun: v.nullable(v.string()),
});

/** The apps, and who runs the platform, for visitors of the public events. Empty where nothing is set. */
const delivery = v.object({
  desktopInstallerUrl: v.string(),
  iosStoreUrl: v.string(),
  androidStoreUrl: v.string(),
  makerSite: v.string(),
  makerCompanyPage: v.string(),
  supportPhone: v.string(),
});
export interface Delivery extends v.InferOutput<typeof delivery> {}

/** What pages need to know of the platform's settings; null for what isn't set. */
const pageSettings = v.object({
  gifService: v.nullable(gifService),
  /** Where others reach the platform; null when it is only for this machine. */
  publicUrl: v.nullable(v.string()),
  /** The address that answers people's questions. */
  supportContact: v.nullable(v.string()),
  /** Whether mails wait on the platform's own page, as it has no mail server. */
  keepsMails: v.boolean(),
  liveStreams,
  /** Where players' games are watched; null where the platform shows them itself. */
  gameStreams: v.optional(v.nullable(v.string()), null),
  /** Whether the platform copies YouTube videos for people who want to play them to an event. */
  copiesVideos: v.optional(v.boolean(), false),
  delivery: v.optional(v.nullable(delivery), null),
});
export interface PageSettings extends v.InferOutput<typeof pageSettings> {}

export const pageSettingsCalls = { getPageSettings: anyone("GET /user/pageSettings", {}, pageSettings.entries) };

/** The environment variables that pages may know of. */
interface ToldSettings {
  VIMO_PUBLIC_URL?: string | undefined;
  VIMO_SUPPORT?: string | undefined;
  VIMO_SMTP?: string | undefined;
  VIMO_RTMP_URL?: string | undefined;
  VIMO_WHIP_URL?: string | undefined;
  VIMO_STUN?: string | undefined;
  VIMO_GIF_SERVICE?: string | undefined;
  VIMO_GIF_KEY?: string | undefined;
  VIMO_GIF_PICTURES?: string | undefined;
  VIMO_VIDEO_COPIER?: string | undefined;
  VIMO_GAME_STREAMS?: string | undefined;
  VIMO_DESKTOP_APP?: string | undefined;
  VIMO_IOS_APP?: string | undefined;
  VIMO_ANDROID_APP?: string | undefined;
  VIMO_MAKER_SITE?: string | undefined;
  VIMO_MAKER_PAGE?: string | undefined;
  VIMO_SUPPORT_PHONE?: string | undefined;
}

/** The settings for pages. Both the back end and the desktop app serve them. */
export function pageSettingsOf(settings: ToldSettings): PageSettings {
  const { VIMO_GIF_SERVICE: address, VIMO_GIF_KEY: key, VIMO_GIF_PICTURES: pictures } = settings;
  return {
    publicUrl: settings.VIMO_PUBLIC_URL ?? null,
    supportContact: settings.VIMO_SUPPORT ?? null,
    keepsMails: !settings.VIMO_SMTP,
    liveStreams: {
      rtmpUrl: settings.VIMO_RTMP_URL ?? "rtmp://a.rtmp.youtube.com/live2",
      whipUrl: settings.VIMO_WHIP_URL ?? null,
      stun: settings.VIMO_STUN ?? null,
    },
    gameStreams: settings.VIMO_GAME_STREAMS ?? null,
    copiesVideos: !!settings.VIMO_VIDEO_COPIER,
    delivery: {
      desktopInstallerUrl: settings.VIMO_DESKTOP_APP ?? "",
      iosStoreUrl: settings.VIMO_IOS_APP ?? "",
      androidStoreUrl: settings.VIMO_ANDROID_APP ?? "",
      makerSite: settings.VIMO_MAKER_SITE ?? "",
      makerCompanyPage: settings.VIMO_MAKER_PAGE ?? "",
      supportPhone: settings.VIMO_SUPPORT_PHONE ?? "",
    },
    gifService:
      address && key
        ? { address: address.replace(/\/$/, ""), key, pictures: new URL(pictures || address).origin }
        : null,
  };
}
