import { inject, Service } from "@angular/core";
import type { Loader, LoaderCallbacks, LoaderConfiguration, LoaderContext } from "hls.js";
import { AppState } from "../../core/app-state.ts";
import { RoomSession } from "../../room/client/session.ts";

export interface Fetched {
  url: string;
  /** 0 if nobody answered, or the answer is kept from this page. */
  status: number;
  bytes: ArrayBuffer;
}

/** Fetches films from wherever a link leads, through a worker whose content policy allows it. */
@Service()
export class StreamLoader {
  readonly #appState = inject(AppState);
  readonly #session = inject(RoomSession);
  readonly #waiting = new Map<number, (fetched: Fetched) => void>();
  #worker: Worker | null = null;
  #last = 0;

  /** Fetches without a token, whatever the address. */
  fetch(url: string, request: Pick<RequestInit, "method" | "body" | "headers"> = {}, signal?: AbortSignal) {
    const worker = (this.#worker ??= this.#start());
    const id = ++this.#last;
    signal?.addEventListener("abort", () => worker.postMessage({ id }));
    worker.postMessage({ id, url, ...request });
    return new Promise<Fetched>((done) => this.#waiting.set(id, done));
  }

  /** Rewrites a host's "localhost" link to this platform's own streams so that others reach them too. */
  reachable(link: string) {
    const { hostname, pathname, search } = URL.parse(link) ?? {};
    const isHere = hostname !== undefined && /^(localhost|127\.|\[::1\]$)/.test(hostname);
    return isHere && pathname?.startsWith("/stream") ? `${this.#appState.RestUrl}${pathname}${search ?? ""}` : link;
  }

  /** Fetches the key of encrypted films, which the platform gives to those with an account or a place in an event. */
  async fetchKey(signal: AbortSignal): Promise<Fetched> {
    const url = `${this.#appState.RestUrl}/user/getHLSKey`;
    const Authorization = this.#appState.JWT || JSON.stringify(this.#session.placeInRoom);
    const answer = await fetch(url, { headers: { Authorization }, signal });
    return { url, status: answer.status, bytes: await answer.arrayBuffer() };
  }

  #start() {
    const worker = new Worker("/assets/watchparty/stream-loader.js");
    worker.onmessage = ({ data }: MessageEvent<Fetched & { id: number }>) => {
      this.#waiting.get(data.id)?.(data);
      this.#waiting.delete(data.id);
    };
    // Its script didn't come. The next request starts another worker.
    worker.onerror = () => {
      worker.terminate();
      this.#worker = null;
      for (const done of this.#waiting.values()) done({ url: "", status: 0, bytes: new ArrayBuffer() });
      this.#waiting.clear();
    };
    return worker;
  }
}

/** Makes a loader for the HLS player, which wants a new one for each file. */
export function playerLoader(streams: StreamLoader) {
  return class implements Loader<LoaderContext> {
    context: LoaderContext | null = null;
    readonly stats = newStats();
    readonly #ending = new AbortController();

    load(context: LoaderContext, { loadPolicy }: LoaderConfiguration, callbacks: LoaderCallbacks<LoaderContext>) {
      const { stats } = this;
      this.context = context;
      stats.loading.start = performance.now();
      const timer = setTimeout(() => {
        this.abort();
        callbacks.onTimeout(stats, context, null);
      }, loadPolicy.maxLoadTimeMs);
      this.#fetch(context)
        .then(({ url, status, bytes }) => {
          if (stats.aborted) return;
          stats.loading.first = stats.loading.end = performance.now();
          stats.loaded = stats.total = bytes.byteLength;
          if (status < 200 || status > 299) throw new Refused(status);
          const data = context.responseType === "arraybuffer" ? bytes : new TextDecoder().decode(bytes);
          callbacks.onSuccess({ url, data, code: status }, stats, context, null);
        })
        .catch((error: unknown) => {
          if (stats.aborted) return;
          const code = error instanceof Refused ? error.status : 0;
          callbacks.onError({ code, text: String(error) }, context, null, stats);
        })
        .finally(() => clearTimeout(timer));
    }

    #fetch({ url, headers, rangeStart, rangeEnd }: LoaderContext) {
      const { signal } = this.#ending;
      if (url.includes("key.key")) return streams.fetchKey(signal);
      const part = rangeEnd ? { Range: `bytes=${String(rangeStart ?? 0)}-${String(rangeEnd - 1)}` } : {};
      return streams.fetch(url, { headers: { ...headers, ...part } }, signal);
    }

    abort() {
      this.stats.aborted = true;
      this.#ending.abort();
    }

    destroy() {
      this.abort();
    }
  };
}

class Refused extends Error {
  readonly status: number;
  constructor(status: number) {
    super(`The server answered with ${String(status)}`);
    this.status = status;
  }
}

const newStats = () => ({
  aborted: false,
  loaded: 0,
  total: 0,
  retry: 0,
  chunkCount: 0,
  bwEstimate: 0,
  loading: { start: 0, first: 0, end: 0 },
  parsing: { start: 0, end: 0 },
  buffering: { start: 0, first: 0, end: 0 },
});
