/*
 * Writes a snapshot of the studio to a store in the browser and puts it back later. Restoring
 * comes first, as it sets the address without which nothing is kept. After that, frequent calls
 * collect the state from the other services and write it when a part has changed. What is read
 * back has to match a schema before the services get it. Leaving the room clears the address and
 * drops the entry.
 */
import { inject, Service } from "@angular/core";
import * as v from "valibot";
import {
  bannerConfig,
  brandConfig,
  type BannerConfig,
  type BrandConfig,
  brandEntry,
  type BrandEntry,
} from "../../../protocol/brand-record.ts";
import { LargeStore } from "../../core/large-store.ts";
import { windowSecret } from "../../core/window-secret.ts";
import { RoomSession } from "../../room/client/session.ts";
import { Banners } from "./banners.ts";
import { Brands } from "./brands.ts";
import { Logos } from "./logos.ts";
import { ScoreLayer } from "./score-layer.ts";
import { StagePeople } from "./stage-people.ts";
import { StageCast } from "./stage-cast.ts";
import { StageVideos } from "./stage-videos.ts";
import { StudioSound } from "./studio-sound.ts";
import { StudioLook } from "./studio-look.ts";
import { WebInputs } from "./web-inputs.ts";

const store = new LargeStore("vimo-studio");
/**
 * The least time between two writes, in the same unit as the time passed to keepStudio.
 */
const pause = 1000;

/**
 * A new field also needs a line in keptState and in #state, and a step in restoreStudio that hands
 * it back.
 */
interface StudioState {
  /** My id in the room. After a crash I have another one. */
  me: string;
  config: BrandConfig;
  activeBrand: BrandEntry | null;
  isBrandSaved: boolean;
  videos: StageVideos["videos"];
  isCustom: boolean;
  logos: Logos["logos"];
  banners: Banners["banners"];
  editedBanner: number | null;
  writtenBanner: BannerConfig | null;
  channels: StudioSound["soundChannels"];
  inputs: WebInputs["webInputSourcesList"];
  match: ScoreLayer["match"];
}

const box = v.object({ x: v.number(), y: v.number(), width: v.number(), height: v.number() });
/** A look as in a brand, but with its pictures as data URLs. */
const look = v.object({
  ...brandConfig.entries,
  logoList: v.array(v.object({ id: v.number(), name: v.string(), url: v.string() })),
  bgFile: v.optional(v.object({ name: v.string(), url: v.string() })),
  banners: v.array(v.object({ id: v.number(), config: bannerConfig })),
});
/**
 * Fields with a default may be absent from a stored state. If another one is absent or has the
 * wrong type, parsing throws and nothing is restored.
 */
const keptState: v.GenericSchema<unknown, StudioState> = v.object({
  me: v.optional(v.string(), ""),
  config: look,
  activeBrand: v.nullable(brandEntry),
  isBrandSaved: v.optional(v.boolean(), false),
  videos: v.array(v.object({ peerId: v.string(), box, isKeyed: v.boolean() })),
  isCustom: v.boolean(),
  logos: v.array(v.object({ id: v.number(), box })),
  banners: v.array(v.number()),
  editedBanner: v.optional(v.nullable(v.number()), null),
  writtenBanner: v.optional(v.nullable(bannerConfig), null),
  channels: v.optional(v.record(v.string(), v.object({ volume: v.number(), isMuted: v.boolean() })), {}),
  inputs: v.optional(
    v.array(v.object({ id: v.number(), name: v.string(), isAdded: v.boolean(), problem: v.string() })),
    [],
  ),
  match: v.optional(v.nullable(v.object({ clubId: v.string(), matchId: v.string() })), null),
});

/** Keeps the studio over a reload, a crash or a break. Its pictures are too large for the window's storage. */
@Service()
export class KeptStudio {
  readonly #session = inject(RoomSession);
  readonly #look = inject(StudioLook);
  readonly #brands = inject(Brands);
  readonly #videos = inject(StageVideos);
  readonly #logos = inject(Logos);
  readonly #banners = inject(Banners);
  readonly #cast = inject(StageCast);
  readonly #sound = inject(StudioSound);
  readonly #inputs = inject(WebInputs);
  readonly #score = inject(ScoreLayer);
  /** The key under which it is kept, which only this window knows. */
  #address = "";
  /**
   * The state last handed to the store, against which the next one is compared.
   */
  #kept: StudioState | null = null;
  #keptAt = 0;

  constructor() {
    inject(StagePeople).roomLeft.subscribe(() => void this.#forgetStudio());
  }

  /** Keeps what has changed. Called many times a second. */
  keepStudio(now: number) {
    // The address is empty before restoreStudio and after the room is left. The pause counts from
    // the last write: after one at 5000, a change at 5300 is written from 6000 on.
    if (!this.#address || now - this.#keptAt < pause) return;
    const state = this.#state();
    const before = this.#kept;
    // Compares fields by identity, which is cheap but notices a change only if a service replaces
    // its list or object, as Banners does, instead of altering it in place. With nothing kept yet,
    // the state counts as changed.
    const isSame =
      before && (Object.keys(state) as (keyof StudioState)[]).every((name) => state[name] === before[name]);
    if (isSame) return;
    this.#kept = state;
    this.#keptAt = now;
    store
      .keep(this.#address, state)
      .catch((error: unknown) => console.warn("[studio] a reload will start over", error));
  }

  /** Restores a studio, unless it isn't wanted any more once it has been read. */
  async restoreStudio(now: number, isWanted: () => boolean) {
    // Set before reading, which needs it, and left in place even if nothing is found, so that
    // keeping can begin.
    this.#address = `/studio/${this.#session._roomId ?? ""}/${windowSecret()}`;
    // A failed read and a state that doesn't fit the schema both end as undefined, just like an
    // empty store.
    const kept = await this.#read().catch((error: unknown) => console.warn("[studio] nothing to go on with", error));
    if (!kept || !isWanted()) return;
    const { config, activeBrand, isCustom, logos, banners, match } = kept;
    const idNow = (peerId: string) => (peerId === kept.me ? this.#session._peerId : peerId);
    const videos = kept.videos.map((video) => ({ ...video, peerId: idNow(video.peerId) }));
    const channels = Object.entries(kept.channels).map(([id, channel]) => [idNow(id), channel] as const);
    // Has to come before the logos and banners, as setting the brand's look clears both from the
    // stream. Banners also look up their texts in that look.
    this.#brands.restoreBrand(config, activeBrand, kept.isBrandSaved);
    this.#logos.restoreLogos(logos);
    this.#banners.restoreBanners(banners, kept.editedBanner, kept.writtenBanner);
    this.#sound.soundChannels = Object.fromEntries(channels);
    this.#cast.expectBack(
      videos.map(({ peerId }) => peerId),
      now,
    );
    this.#videos.restoreVideos(videos, isCustom);
    this.#inputs.restoreWebInputs(kept.inputs);
    if (match) this.#score.addScoreOverlay(match.clubId, match.matchId);
  }

  async #forgetStudio() {
    // Copied, as the field is emptied before the entry is deleted. That order stops keepStudio
    // from starting another write during the deletion.
    const address = this.#address;
    this.#kept = null;
    this.#address = "";
    if (address) await store.forget(address).catch(() => {});
  }

  async #read() {
    const kept = await store.read(this.#address);
    return kept === undefined ? undefined : v.parse(keptState, kept);
  }

  /**
   * The object is new at each call, but its fields are the services' own values and not copies, on
   * which the comparison in keepStudio relies.
   */
  #state(): StudioState {
    return {
      me: this.#session._peerId,
      config: this.#look.config,
      activeBrand: this.#brands.activeBrand,
      isBrandSaved: this.#brands.isBrandSaved,
      videos: this.#videos.videos,
      isCustom: this.#videos.isSetCustomVideoLayout,
      logos: this.#logos.logos,
      banners: this.#banners.banners,
      editedBanner: this.#banners.selectedEditBannerId,
      writtenBanner: this.#banners.tempBannerConfig,
      channels: this.#sound.soundChannels,
      inputs: this.#inputs.webInputSourcesList,
      match: this.#score.match,
    };
  }
}
