/*
 * Keeps the caption settings of one device, in memory and in local storage. Stored values and
 * patches alike go through `sanitize`, so `prefs` is complete and within its limits whatever came
 * in. A change replaces the whole object, and the getters work out their values from it when read.
 */
import { Service } from "@angular/core";
import { clamp } from "../core/clamp.ts";

export const CAPTION_LIMITS = { minFont: 14, maxFont: 36, minOpacity: 0.4, maxOpacity: 0.95 };
/** Pixels. */
export const CAPTION_WIDTHS = { narrow: 420, medium: 640, wide: 880 };
export const CAPTION_SIZE_PRESETS = [
  { label: "Small", value: 16 },
  { label: "Medium", value: 20 },
  { label: "Large", value: 26 },
  { label: "Huge", value: 32 },
];
export const CAPTION_PREFS_KEY = "ccLive.prefs.v1";

export interface CaptionPrefs {
  fontSize: number;
  opacity: number;
  width: keyof typeof CAPTION_WIDTHS;
  showNames: boolean;
  /** Where the bar was moved: its part of the window's width, and pixels above the lower edge. Null where it begins. */
  cx: number | null;
  bottom: number | null;
}

/**
 * Kept apart from the position, so that `resetLook` leaves a moved bar where it is and
 * `isDefaultLook` ignores it.
 */
const defaultLook = { fontSize: 18, opacity: 0.72, width: "medium", showNames: true } as const;
export const DEFAULT_CAPTION_PREFS: CaptionPrefs = { ...defaultLook, cx: null, bottom: null };

/** How captions look on this device, for its user alone. */
@Service()
export class CaptionSettingsService {
  /** A new object after each change. */
  prefs = this.#load();

  get isDefaultLook() {
    return (Object.keys(defaultLook) as (keyof typeof defaultLook)[]).every(
      (name) => this.prefs[name] === defaultLook[name],
    );
  }

  get hasCustomPosition() {
    return this.prefs.cx !== null || this.prefs.bottom !== null;
  }

  get background() {
    return `rgba(17, 19, 24, ${String(this.prefs.opacity)})`;
  }

  get widthPx() {
    return CAPTION_WIDTHS[this.prefs.width];
  }

  /**
   * With `persist` false the change lives in memory only, until something calls `save`.
   */
  set(patch: Partial<CaptionPrefs>, persist = true) {
    this.prefs = this.sanitize({ ...this.prefs, ...patch });
    if (persist) this.save();
  }

  resetLook() {
    this.set(defaultLook);
  }

  resetPosition() {
    this.set({ cx: null, bottom: null });
  }

  save() {
    try {
      localStorage.setItem(CAPTION_PREFS_KEY, JSON.stringify(this.prefs));
    } catch {
      // storage is full or forbidden: the settings hold until the page is closed
    }
  }

  /** Makes complete settings of whatever was stored. */
  sanitize({ fontSize, opacity, width, showNames, cx, bottom }: { [N in keyof CaptionPrefs]?: unknown }): CaptionPrefs {
    const { minFont, maxFont, minOpacity, maxOpacity } = CAPTION_LIMITS;
    // A font size of 50 becomes 36, and "20" as a text becomes 18, the default. An opacity of
    // 0.726 becomes 0.73. Names are hidden only by an explicit false. A position of null or
    // undefined stays null, while an unusable one falls back to a fixed place.
    return {
      fontSize: Math.round(limited(fontSize, minFont, maxFont, defaultLook.fontSize)),
      opacity: Math.round(limited(opacity, minOpacity, maxOpacity, defaultLook.opacity) * 100) / 100,
      width: Object.hasOwn(CAPTION_WIDTHS, String(width)) ? (width as CaptionPrefs["width"]) : defaultLook.width,
      showNames: showNames !== false,
      cx: (cx ?? null) === null ? null : limited(cx, 0, 1, 0.5),
      bottom: (bottom ?? null) === null ? null : limited(bottom, 0, 4000, 128),
    };
  }

  #load() {
    try {
      const stored: unknown = JSON.parse(localStorage.getItem(CAPTION_PREFS_KEY) ?? "{}");
      // Stored fields win over the defaults, which fill in those that an older or partial record
      // lacks.
      return this.sanitize({ ...DEFAULT_CAPTION_PREFS, ...(stored as object) });
    } catch {
      // Reached when the storage is forbidden or its text is no JSON.
      return DEFAULT_CAPTION_PREFS;
    }
  }
}

/**
 * `Number.isFinite` converts nothing, so texts, null and NaN all give `otherwise`.
 */
const limited = (value: unknown, least: number, most: number, otherwise: number) =>
  Number.isFinite(value) ? clamp(value as number, least, most) : otherwise;
