/*
 * Keeps a list of streamers' addresses and holds a connection for those on the stage. `StartWRTC`
 * connects, hands the input to `StagePeople` under its `webInputName`, and tries again after
 * growing pauses when that fails or the streamer calls back. The map of connections decides what
 * is current: an attempt that finds another connection there, or none, when its answer comes
 * changes nothing. The list and its entries are replaced, not changed in place.
 */
import { inject, NgZone, Service } from "@angular/core";
import { WebRtcStreamer } from "../../watchparty/live/webrtc-streamer.ts";
import { StreamLoader } from "../../watchparty/player/stream-loader.ts";
import { StagePeople } from "./stage-people.ts";
import { nextId } from "./studio-frame.ts";

export interface WebInputSource {
  id: number;
  /** The streamer's address. */
  name: string;
  /** Whether it is on the stage, or on its way there. */
  isAdded: boolean;
  problem: string;
}
interface Connection {
  streamer: WebRtcStreamer;
  /**
   * The timer of the next attempt. The connection stays in the map while it waits.
   */
  retry?: ReturnType<typeof setTimeout>;
}

const firstPause = 2000;
const longestPause = 30_000;

const prefix = "WIS_";
/** The id of a web input among the people on the stage. */
export const webInputName = (id: number) => prefix + String(id);
export const isWebInput = (name: string) => name.startsWith(prefix);

/** Live pictures from streamers on the web, on the stage beside the people. */
@Service()
export class WebInputs {
  readonly #streams = inject(StreamLoader);
  readonly #people = inject(StagePeople);
  readonly #zone = inject(NgZone);
  readonly #connections = new Map<number, Connection>();
  webInputSourcesList: readonly WebInputSource[] = [];
  webInputSourceURL: string | null = null;
  webInputSourceURLError: string | null = null;

  addWebInputSourceToPreparedList() {
    if (this.webInputSourceURL === null) return;
    const name = this.webInputSourceURL.trim();
    if (!name.startsWith("http") || !URL.canParse(name)) {
      this.webInputSourceURLError = "Enter an address that begins with http:// or https://";
      return;
    }
    const source = { id: nextId(this.webInputSourcesList), name, isAdded: false, problem: "" };
    this.webInputSourcesList = [...this.webInputSourcesList, source];
    this.clearWebInputSourceURL();
  }

  clearWebInputSourceURL() {
    this.webInputSourceURL = this.webInputSourceURLError = null;
  }

  /** Adds an input. It gets its place with its first picture, and comes back by itself after a break. */
  addWebInputSourceToStream(id: number) {
    // Also true while an input waits for its next attempt, so pressing again neither doubles the
    // connection nor shortens the pause.
    if (this.#connections.has(id)) return;
    // Has to come before `StartWRTC`, which gives up at once on a source that isn't added.
    this.#change(id, { isAdded: true });
    void this.StartWRTC(id);
  }

  removeWebInputSourceFromStream(id: number) {
    this.#disconnect(id);
    this.#people.removePeerVideo(webInputName(id));
    this.#change(id, { isAdded: false, problem: "" });
  }

  deleteWebInputSource(id: number) {
    this.removeWebInputSourceFromStream(id);
    this.webInputSourcesList = this.webInputSourcesList.filter((source) => source.id !== id);
  }

  async StartWRTC(id: number, pause = firstPause) {
    const source = this.webInputSourcesList.find((one) => one.id === id);
    if (!source?.isAdded) return;
    this.#disconnect(id);
    // Failures in a row wait 2, 4, 8, 16 and then 30 seconds each: this attempt waits `pause`, and
    // the next one gets the doubled value.
    let nextPause = Math.min(2 * pause, longestPause);
    const again = () => {
      if (connection !== this.#connections.get(id)) return;
      // Several calls for one connection leave a single timer, the latest.
      clearTimeout(connection.retry);
      connection.retry = setTimeout(() => void this.StartWRTC(id, nextPause), pause);
    };
    const connection: Connection = { streamer: new WebRtcStreamer(this.#streams, again) };
    this.#connections.set(id, connection);
    try {
      await connection.streamer.connect(source.name.replace(/\/+$/, ""));
      // The input may have been removed or started anew during the wait. Without this check it
      // would come back onto the stage.
      if (connection !== this.#connections.get(id)) return;
      // `again` reads both variables when it is called, so a break after a success starts over
      // with the short pause.
      pause = nextPause = firstPause;
      this.#zone.run(() => {
        this.#change(id, { problem: "" });
        this.#people.addPeerVideo(webInputName(id));
      });
    } catch (error) {
      if (connection !== this.#connections.get(id)) return; // it isn't wanted any more
      console.warn("[studio] not able to connect webrtc server.", error);
      this.#zone.run(() => this.#change(id, { problem: "This address doesn't answer. Trying again…" }));
      again();
    }
  }

  /** A web input's picture or sound. */
  webInputTrack(name: string, kind: "video" | "audio") {
    // Compares whole names instead of cutting the id out of one, so a name without a connection
    // finds nothing and gives null.
    const id = [...this.#connections.keys()].find((one) => webInputName(one) === name);
    const tracks = id === undefined ? [] : this.#connections.get(id)?.streamer.stream.getTracks();
    return tracks?.find((track) => track.kind === kind && track.readyState === "live") ?? null;
  }

  /** Brings back web inputs after a reload, and connects those on the stage again. */
  restoreWebInputs(sources: readonly WebInputSource[]) {
    this.webInputSourcesList = sources;
    for (const { id, isAdded } of sources) if (isAdded) void this.StartWRTC(id);
  }

  clearWebInputs() {
    // Each deletion puts a new array in the field, while the loop goes on over the one it began
    // with and skips nothing.
    for (const { id } of this.webInputSourcesList) this.deleteWebInputSource(id);
    this.clearWebInputSourceURL();
  }

  #disconnect(id: number) {
    const connection = this.#connections.get(id);
    // Taken out before the streamer is told to disconnect, so that a call of `again` caused by
    // this finds itself outdated and sets no timer.
    this.#connections.delete(id);
    clearTimeout(connection?.retry);
    connection?.streamer.disconnect();
  }

  #change(id: number, change: Partial<WebInputSource>) {
    this.webInputSourcesList = this.webInputSourcesList.map((source) =>
      source.id === id ? { ...source, ...change } : source,
    );
  }
}
