import {
  ApplicationRef,
  type ComponentRef,
  createComponent,
  EnvironmentInjector,
  inject,
  NgZone,
  Service,
} from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import { isPanelist } from "../../../protocol/room/rules.ts";
import { RoomClient } from "../../room/room-client.ts";
import { PipView } from "./pip-view.ts";

declare global {
  interface Window {
    /** Only Chromium has it. */
    documentPictureInPicture?: { requestWindow: (size: { width: number; height: number }) => Promise<Window> };
  }
}

/** A small window in front of everything while a speaker of a webinar has its page out of sight. */
@Service()
export class PipService {
  readonly #room = inject(RoomClient);
  readonly #app = inject(ApplicationRef);
  readonly #injector = inject(EnvironmentInjector);
  readonly #zone = inject(NgZone);
  pipWindow: Window | null = null;
  #view: ComponentRef<PipView> | null = null;

  /** Opens and closes the window with the page's visibility. Returns a function that ends this. */
  follow() {
    const ends = new AbortController();
    const look = async () => {
      if (document.hidden && this.canOpenPip && !this.pipWindow) await this.openPiP();
      if (!document.hidden) this.resetPiP(); // perhaps before it was there
    };
    document.addEventListener("visibilitychange", () => void look(), { signal: ends.signal });
    addEventListener("focus", () => this.resetPiP(), { signal: ends.signal });
    // Browsers that want a click for the window offer one themselves when the page goes out of sight.
    this.#offer(() => {
      if (this.canOpenPip) void this.openPiP();
    });
    return () => {
      ends.abort();
      this.#offer(null);
      this.resetPiP();
    };
  }

  get canOpenPip() {
    const { ME_me: me, Event_mode, status } = this.#room;
    return status === "connected" && Event_mode === EventKind.Webinar && isPanelist(me);
  }

  async openPiP() {
    try {
      const opened = await window.documentPictureInPicture?.requestWindow({ width: 480, height: 270 });
      if (opened) this.#zone.run(() => this.#fill(opened));
    } catch (error) {
      console.warn("[webinar] no small window", error); // one that another request has opened stays
    }
  }

  resetPiP() {
    const { pipWindow } = this;
    this.pipWindow = null;
    this.#view?.destroy();
    this.#view = null;
    pipWindow?.close();
  }

  /** Fills the window, which is a page of its own, with our look. */
  #fill(opened: Window) {
    this.resetPiP();
    this.pipWindow = opened;
    const { document: page } = opened;
    const hostElement = page.body.appendChild(document.createElement("pip-view"));
    this.#view = createComponent(PipView, { environmentInjector: this.#injector, hostElement });
    this.#view.instance.closed.subscribe(() => this.resetPiP());
    this.#app.attachView(this.#view.hostView);
    this.#view.changeDetectorRef.detectChanges(); // brings the styles of what it shows
    page.documentElement.className = document.documentElement.className;
    for (const sheet of document.querySelectorAll("style, link[rel=stylesheet]")) {
      const copy = page.head.appendChild(sheet.cloneNode(true));
      if (sheet instanceof HTMLLinkElement) (copy as HTMLLinkElement).href = sheet.href;
    }
    opened.addEventListener("pagehide", () =>
      this.#zone.run(() => {
        if (this.pipWindow === opened) this.resetPiP();
      }),
    );
  }

  #offer(open: (() => void) | null) {
    navigator.mediaSession.metadata = open && new MediaMetadata({ title: "Meeting in progress" });
    navigator.mediaSession.playbackState = open ? "playing" : "none";
    try {
      navigator.mediaSession.setActionHandler("enterpictureinpicture" as MediaSessionAction, open);
    } catch {
      // This browser doesn't know the action.
    }
  }
}
