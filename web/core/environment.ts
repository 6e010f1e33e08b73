import { isDevMode } from "@angular/core";
import { desktopBridge } from "./bridge.ts";

/** Settings for one company's installation. */
export const AppEnvironment = {
  get production() {
    return !isDevMode();
  },
  /** Whether chats limit the kinds of files. */
  enableChatFileRestrictions: false,
  /** The platform's address, for a page that it serves itself. */
  restUrl: location.origin,
  /** The platform's address inside the desktop app; empty in a browser. */
  desktopRestUrl: desktopBridge()?.desktopRestUrl ?? "",
  /** The address of the public web site. */
  landingUrl: location.origin,
  /** Whether that site has a page about webinars at /webinars. */
  hasWebinarsPage: false,
  /** A part of the addresses of public forms, such as those by which people ask to come. */
  formKey: "qm7tkr2wxb9hnc3v",
  /** Where guides and films are, below /downloads. */
  downloadSite: location.origin,
  /** The company that is responsible for people's information, and where it is based. */
  maker: "Vimo-Harlen",
  makerCountry: "the United States",
  /** Where phones get their apps; empty when there are none. */
  iosStoreUrl: "",
  androidStoreUrl: "",
  androidPackage: "",
};
