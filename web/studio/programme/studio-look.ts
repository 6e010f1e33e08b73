import { Service } from "@angular/core";
import { Subject } from "rxjs";
import type { BrandConfig } from "../../../protocol/brand-record.ts";

export const newBrandConfig = (): BrandConfig => ({
  aspectRatio: "16/9",
  isChromaKeyFilter: false,
  logoList: [],
  bgColor: "#000000",
  banners: [],
});

/** How the studio looks: everything that a brand keeps. It is a value, and each change makes a new one. */
@Service()
export class StudioLook {
  config: BrandConfig = newBrandConfig();
  /** Emits when somebody has changed something. */
  readonly changed = new Subject<void>();

  change(part: Partial<BrandConfig>) {
    this.replace({ ...this.config, ...part });
  }

  replace(config: BrandConfig) {
    this.config = config;
    this.changed.next();
  }
}
