import { isDevMode } from "@angular/core";
import { desktopBridge } from "./bridge.ts";

/** Settings of a delivery. */
export const AppEnvironment = {
  get production() {
    return !isDevMode();
  },
  /** Limits what can be attached in a chat. */
  enableChatFileRestrictions: false,
  /** The platform's address for a page that it serves itself. */
  restUrl: location.origin,
  /** The same inside the desktop shell; empty in a browser. */
  desktopRestUrl: desktopBridge()?.desktopRestUrl ?? "",
  /** Where the public web site lives, when it is not the page's own origin. */
  landingUrl: location.origin,
  /** That site tells of webinars at /webinars. */
  hasWebinarsPage: false,
  /** Part of the addresses of public forms, such as those by which people ask to come. */
  formKey: "qm7tkr2wxb9hnc3v",
  /** Where guides and films lie, below /downloads. */
  downloadSite: location.origin,
  /** The company that is responsible for people's information, and where it is based. */
  maker: "Vimo-Harlen",
  makerCountry: "the United States",
  /** The phone apps to which browsers of phones are led; empty when there are none. */
  iosStoreUrl: "",
  androidStoreUrl: "",
  androidPackage: "",
};
