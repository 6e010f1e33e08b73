import { Service } from "@angular/core";
import { type PageSettings, pageSettingsCalls } from "../../../protocol/page-settings.ts";
import { Remote } from "./remote.ts";

/** The platform's settings, for features that need an outside service. */
@Service()
export class PageSettingsRemote extends Remote {
  #settings: PageSettings | null = null;

  /** Loads them once. */
  async getPageSettings() {
    return (this.#settings ??= await this.call(pageSettingsCalls.getPageSettings, {}));
  }
}
