import { DestroyRef, inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import type { UserPreference, UserRecord } from "../../protocol/user-record.ts";
import { detectedPreference, normalizedPreference } from "./dates/preference.ts";
import { chooseZone, chosenZone } from "./dates/zone.ts";
import { isAndroidWebView, isDesktopView, isIOSWebView } from "./device.ts";
import { AppEnvironment } from "./environment.ts";
import { phoneApp } from "./phone-app.ts";
import { storedSession } from "./shared-computer.ts";
import { comeBack, hasLeft, isTabOwned, leaveAllTabs, takeTab } from "./tab-owner.ts";

const preferenceKey = "vimoUserPreference";
const pathKey = "pathAfterSignIn";
/** The key for the id of the user whose session is stored. */
const ownerKey = "jwtOwner";
const legacyKeys = [preferenceKey, "vimoGeneralSettings"];

/** What every screen of the page knows: the platform's address, the signed-in user and their preferences. */
@Service()
export class AppState {
  /** Base of every REST call. */
  RestUrl = (AppEnvironment.desktopRestUrl || AppEnvironment.restUrl).replace(/\/+$/, "");
  /** The desktop app's version; empty in a browser. */
  APP_VERSION = "";

  CurrentUser: (UserRecord & { isWebinarPresenter?: boolean }) | null = null;
  JWT = storedSession();
  /** The account that was signed in here before. The page's services may still hold what is theirs. */
  #lastUser: UserRecord | null = null;

  #preference = detectedPreference();
  UserPreferenceLoaded = false;
  /** Emits when the user's time zone changes: what is listed by day has to be loaded again. */
  readonly zoneChange = new Subject<void>();

  isIOSWebView = isIOSWebView;
  isAndroidWebView = isAndroidWebView;
  isDesktopView = isDesktopView;
  /** Whether screens show diagnostic details. */
  isDebugMode = false;
  /** Whether the page offers to go on in the phone app. */
  isPromptForApp = false;
  /** The link with which the phone app goes on. */
  lastSerachValue: string | null = null;

  constructor() {
    chooseZone(this.#preference.timeZone);
    // Another window, such as the dashboard beside a running event, stored a new preference.
    addEventListener("storage", ({ key }) => {
      if (key === this.getUserPreferenceStorageKey()) this.loadUserPreferenceFromLocal();
    });
    // Looks again whether the time zone has changed: a laptop travels while its page stays open.
    const lookAgain = () => {
      if (!document.hidden && !this.UserPreferenceLoaded) this.UserPreference = detectedPreference();
    };
    document.addEventListener("visibilitychange", lookAgain);
    inject(DestroyRef).onDestroy(() => document.removeEventListener("visibilitychange", lookAgain));
  }

  /** The user's preferences or, while they aren't known, what the browser tells. */
  get UserPreference() {
    return this.#preference;
  }
  set UserPreference(preference: UserPreference) {
    this.#preference = preference;
    if (preference.timeZone === chosenZone()) return;
    chooseZone(preference.timeZone);
    if (this.CurrentUser) this.zoneChange.next();
  }

  /** The page that a signed-out user asked for. Kept over a reload of the sign-in page. */
  get pathAfterSignIn() {
    return sessionStorage.getItem(pathKey);
  }
  set pathAfterSignIn(path) {
    if (path) sessionStorage.setItem(pathKey, path);
    else sessionStorage.removeItem(pathKey);
  }

  /** Takes over a session that the sign-in pages brought. */
  signedIn(token: string, user: UserRecord) {
    takeTab(user.id);
    comeBack(user.id);
    sessionStorage.removeItem("peerName"); // a guest's name is not the account's
    localStorage.removeItem("jwt"); // other windows never see it beside the id of another user
    localStorage.setItem(ownerKey, String(user.id));
    localStorage.setItem("jwt", token);
    this.JWT = token;
    this.CurrentUser = user;
  }

  /**
   * Goes on with the session that the same user has begun in another window, if any. After theirs has ended, they may
   * have stayed on this page with something to save. Where they have signed out, they stay signed out.
   */
  takeNewestSession() {
    const stored = localStorage.getItem("jwt");
    const user = this.CurrentUser ?? (isTabOwned() ? this.#lastUser : null);
    if (!stored || !isStoredOwner(user)) return;
    this.JWT = stored;
    if (this.CurrentUser) return;
    this.CurrentUser = user;
    this.loadUserPreferenceFromLocal();
  }

  /** Whether another window has signed its user out since, or somebody else in. */
  get isOutdated() {
    this.takeNewestSession();
    return this.JWT !== storedSession();
  }

  /** The session to go on with after one has ended, or empty. */
  sessionAfter(ended: string) {
    if (this.JWT === ended) this.takeNewestSession();
    return this.JWT === ended ? "" : this.JWT;
  }

  /** Signs this browser out, except if another window has a newer session than the one that ended. */
  signout(session = localStorage.getItem("jwt")) {
    if (localStorage.getItem("jwt") === session) localStorage.removeItem("jwt");
    this.#lastUser = this.CurrentUser ?? this.#lastUser;
    this.JWT = "";
    this.CurrentUser = null;
    this.UserPreference = detectedPreference();
    this.UserPreferenceLoaded = false;
  }

  /** Signs out because the user wants it: whoever is here next finds nothing of theirs in their tabs. */
  leaveAccount() {
    this.signout(isStoredOwner(this.CurrentUser) ? undefined : this.JWT); // another account's window stays signed in
    leaveAllTabs();
  }

  /** Whether this user was the last one to be signed in here, and it has ended without their doing. */
  wasSignedOut(userId: number | undefined) {
    const owner = localStorage.getItem(ownerKey);
    return !this.CurrentUser && owner === String(userId) && !hasLeft(owner);
  }

  /** Whether this page has served another account, and has to be loaded anew for this one. */
  hasServedAnother({ id }: UserRecord) {
    return this.#lastUser !== null && this.#lastUser.id !== id;
  }

  /**
   * The key under which this browser keeps something for the user alone. Earlier versions kept it for everybody on this
   * computer: it becomes that of whoever looks first.
   */
  keyOfOwn(name: string) {
    const key = `${name}.${String(this.CurrentUser?.id ?? "guest")}`;
    const shared = localStorage.getItem(name);
    if (shared !== null) {
      localStorage.removeItem(name);
      if (localStorage.getItem(key) === null) localStorage.setItem(key, shared);
    }
    return key;
  }

  downloadIosApp() {
    phoneApp.openIosStore();
  }

  downloadAndroidApp() {
    if (location.pathname !== "/downloadMobileApp") this.lastSerachValue = location.pathname + location.search;
    phoneApp.openAndroid(this.lastSerachValue ?? "/");
  }

  getDefaultUserPreference = () => detectedPreference();

  normalizeUserPreference(record?: unknown) {
    return normalizedPreference(record, this.getDefaultUserPreference());
  }

  /** Holds and stores a preference as the user's own. */
  setUserPreference(record: unknown) {
    this.UserPreference = this.normalizeUserPreference(record);
    this.UserPreferenceLoaded = true;
    for (const key of legacyKeys) localStorage.removeItem(key);
    if (this.CurrentUser) localStorage.setItem(this.getUserPreferenceStorageKey(), JSON.stringify(this.UserPreference));
    return this.UserPreference;
  }

  loadUserPreferenceFromLocal(userId = this.CurrentUser?.id) {
    if (userId === undefined) return this.UserPreference;
    for (const key of legacyKeys) localStorage.removeItem(key);
    const stored = readRecord(localStorage.getItem(this.getUserPreferenceStorageKey(userId)));
    if (stored) {
      this.UserPreference = this.normalizeUserPreference(stored);
      this.UserPreferenceLoaded = true;
    } else if (!this.UserPreferenceLoaded) this.UserPreference = this.getDefaultUserPreference();
    return this.UserPreference;
  }

  getUserPreferenceStorageKey(userId = this.CurrentUser?.id) {
    return userId === undefined ? preferenceKey : `${preferenceKey}_${String(userId)}`;
  }
}

/** Whether the session that is stored here is this user's, and not of another account in another window. */
const isStoredOwner = (user: UserRecord | null) => user !== null && localStorage.getItem(ownerKey) === String(user.id);

function readRecord(text: string | null) {
  try {
    const record: unknown = JSON.parse(text ?? "null");
    return typeof record === "object" ? record : null;
  } catch {
    return null;
  }
}
