// Runs in each of our windows before the page's first script. The shell reads this file as text and adds `start`.
import type {
  BridgeCall,
  DesktopBridge,
  RoomHandoff,
  SystemNotification,
  WindowRole,
} from "../../../../protocol/bridge.ts";

declare const start: {
  origin: string;
  socketPath: string;
  mediaPath: string;
  calls: BridgeCall[];
  /** Source of the worker that has the file open that is shared with the shell. */
  fileWorker: string;
  hidesBrowser: boolean;
  windowRole: WindowRole;
  desktopRestUrl: string;
  canSignInWithGoogle: boolean;
  handoff: RoomHandoff | null;
};

// A window that a page opens begins blank with the page's origin, and may keep its globals for what it loads then.
if (window === window.top && window.origin === start.origin && !window.vimo) {
  const shell = connectToShell();
  installBridge(shell);
  answerDisplayCapture(shell);
  openSmallWindows(shell);
  showNotifications(shell);
  translateMediaAddresses();
  keepForeignPagesOut(shell);
  addEventListener("beforeunload", (event) => event.preventDefault());
  if (start.hidesBrowser) {
    addEventListener("keydown", blockBrowserKeys);
    addEventListener("contextmenu", blockPageMenu);
  }
}

type Shell = ReturnType<typeof connectToShell>;

function connectToShell() {
  const pending = new Map<number, PromiseWithResolvers<unknown>>();
  const listeners: Record<string, ((data: never) => void)[]> = {};
  let lastId = 0;
  let sending = Promise.resolve();
  let sharedFile: ReturnType<typeof shareFile> | undefined;
  const file = () => (sharedFile ??= shareFile(call));
  const page = crypto.randomUUID();
  let socket = connect();

  function connect() {
    const opening = new WebSocket(`${start.origin.replace("http", "ws")}${start.socketPath}?${page}`);
    opening.onmessage = ({ data }: MessageEvent<string>) => receive(data);
    return new Promise<WebSocket>((open, fail) => {
      opening.onopen = () => open(opening);
      opening.onclose = () => {
        const error = new Error("Error: The connection to the desktop app was lost.");
        fail(error);
        for (const answer of pending.values()) answer.reject(error);
        pending.clear();
        setTimeout(() => (socket = connect()), 500);
      };
    });
  }

  function receive(text: string) {
    const message = JSON.parse(text) as { id?: number; result?: unknown; error?: string; event?: string; data: never };
    if (message.event) {
      for (const listener of listeners[message.event] ?? []) listener(message.data);
      return;
    }
    const answer = pending.get(message.id ?? 0);
    pending.delete(message.id ?? 0);
    if (message.error === undefined) answer?.resolve(message.result);
    else answer?.reject(new Error(`Error: ${message.error}`));
  }

  async function send(name: string, values: unknown[], answer: PromiseWithResolvers<unknown>) {
    const open = await socket;
    const id = ++lastId;
    pending.set(id, answer);
    const bytes = values.at(-1) instanceof Uint8Array ? (values.pop() as Uint8Array<ArrayBuffer>) : null;
    const inFile = bytes && (await file().write(bytes, answer.promise));
    open.send(JSON.stringify({ id, name, values, inFile, inNextFrame: bytes !== null && !inFile }));
    if (bytes && !inFile) open.send(bytes);
  }

  function call(name: string, ...values: unknown[]) {
    const answer = Promise.withResolvers<unknown>();
    // One after the other, as a recording must not end before its last bytes are on their way.
    sending = sending.then(() => send(name, values, answer)).catch(answer.reject);
    return answer.promise;
  }

  return {
    call,
    file,
    on(event: string, listener: (data: never) => void) {
      (listeners[event] ??= []).push(listener);
    },
  };
}

/** Shares a file with the shell, which takes bytes from it several times as fast as from the socket. */
function shareFile(call: (name: string, mark: string) => Promise<unknown>) {
  const source = new Blob([start.fileWorker], { type: "text/javascript" });
  const worker = new Worker(URL.createObjectURL(source));
  const largest = 4 * 1024 * 1024;
  /** Free places in the file, each with the memory from which it is filled. */
  const free: { at: number; buffer: ArrayBuffer }[] = [];

  async function put(bytes: Uint8Array, place: (typeof free)[number]) {
    const { at, buffer } = place;
    new Uint8Array(buffer).set(bytes);
    worker.postMessage({ at, buffer, length: bytes.length }, [buffer]);
    const back = await new Promise<ArrayBuffer | false>((written) => {
      worker.onmessage = ({ data }: MessageEvent<ArrayBuffer | false>) => written(data);
    });
    if (back) place.buffer = back;
    return back !== false;
  }

  async function prepare() {
    const mark = crypto.randomUUID();
    const place = (number: number) => ({ at: number * largest, buffer: new ArrayBuffer(largest) });
    const first = place(0);
    const isWritten = await put(new TextEncoder().encode(mark), first);
    if (isWritten && (await call("shareFile", mark))) free.push(place(3), place(2), place(1), first);
  }
  const prepared = prepare().catch(() => {}); // the socket does as well

  return {
    /** Writes the bytes. Resolves with their place until the call is answered, or null if they must take the socket. */
    async write(bytes: Uint8Array, answered: Promise<unknown>) {
      const place = bytes.length <= largest ? free.pop() : undefined;
      if (!place || !(await put(bytes, place))) return null;
      const release = () => void free.push(place);
      answered.then(release, release);
      return { at: place.at, length: bytes.length };
    },
    /** Resolves with the place in the file where the shell puts pictures for `showPictures`. */
    async placeOfPictures() {
      await prepared;
      return 4 * largest;
    },
    showPictures(pictures: WritableStream<VideoFrame> | null) {
      worker.postMessage({ pictures, at: 4 * largest }, pictures ? [pictures] : []);
    },
  };
}

function installBridge(shell: Shell) {
  let handoff = start.handoff;
  const calls = start.calls.map((name) => [name, (...values: unknown[]) => shell.call(name, ...values)]);
  const bridge = {
    ...(Object.fromEntries(calls) as Pick<DesktopBridge, BridgeCall>),
    windowRole: start.windowRole,
    desktopRestUrl: start.desktopRestUrl,
    canSignInWithGoogle: start.canSignInWithGoogle,
    takeRoomHandoff: () => {
      const taken = handoff;
      handoff = null;
      if (taken) void shell.call("handoffTaken");
      return taken;
    },
    openWindowPicture: takeWindowPicture(shell),
    recordsSlowly: () => shell.call("recordsSlowly") as Promise<boolean>,
    onStopRecordingForQuit: (callback) => shell.on("stopRecordingForQuit", () => callback()),
    onCloseAsked: (callback) => shell.on("closeAsked", () => callback()),
    onRoomWanted: (callback) => shell.on("roomWanted", callback),
    onRoomClosed: (callback) => shell.on("roomClosed", () => callback()),
    onUpdateState: (callback) => shell.on("updateState", callback),
  } satisfies DesktopBridge;
  Object.defineProperty(window, "vimo", { value: Object.freeze(bridge), enumerable: true });
}

/** Shows a page the shell's pictures of its own window, until their track is stopped. */
function takeWindowPicture(shell: Shell) {
  const size = () => [innerWidth, innerHeight].map((length) => Math.round(length * devicePixelRatio));
  const follow = () => void shell.call("resizePicture", ...size());
  let track: MediaStreamTrack | undefined;

  function stop(this: MediaStreamTrack) {
    MediaStreamTrack.prototype.stop.call(this);
    if (this !== track) return;
    track = undefined;
    removeEventListener("resize", follow);
    shell.file().showPictures(null);
    void shell.call("closePicture");
  }

  shell.on("pictureLost", () => {
    const lost = track;
    lost?.stop();
    lost?.dispatchEvent(new Event("ended"));
  });

  return async () => {
    const file = shell.file();
    if (!(await shell.call("openPicture", await file.placeOfPictures(), ...size()))) return null;
    const pictures = new MediaStreamTrackGenerator({ kind: "video" });
    file.showPictures(pictures.writable);
    addEventListener("resize", follow);
    return (track = Object.assign(pictures, { stop }));
  };
}

function showNotifications(shell: Shell) {
  shell.on("notify", ({ title, body, tag = "" }: SystemNotification) => {
    new Notification(title, { body, tag }).onclick = () => void shell.call("focusWindow");
  });
}

/** Leaves the choice for a display capture to the shell. The browser asks only which of several monitors. */
function answerDisplayCapture(shell: Shell) {
  const devices = MediaDevices.prototype;

  const capture = devices.getDisplayMedia;
  devices.getDisplayMedia = async function (options = {}) {
    const choice = await shell.call("beginDisplayCapture").catch((error: Error) => {
      throw new DOMException(error.message, "NotFoundError");
    });
    try {
      return await capture.call(this, { ...options, ...(choice as DisplayMediaStreamOptions) });
    } finally {
      void shell.call("endDisplayCapture");
    }
  };
}

/** Lets a small window open without a click, as when the page goes out of sight. */
function openSmallWindows(shell: Shell) {
  const { documentPictureInPicture: small } = window as { documentPictureInPicture?: SmallWindows };
  if (!small) return;
  const open = small.requestWindow.bind(small);
  small.requestWindow = async (options) => {
    await shell.call("beginSmallWindow");
    return open(options);
  };
}
interface SmallWindows {
  requestWindow: (options: object) => Promise<Window>;
}

/** Turns "vimo-media://…" into an address of the page's own, which media elements can load. */
function translateMediaAddresses() {
  const translate = (value: unknown) =>
    typeof value === "string" && value.startsWith("vimo-media://")
      ? value.replace("vimo-media://", start.mediaPath)
      : value;
  const members: [{ prototype: Element }, string][] = [
    [HTMLMediaElement, "src"],
    [HTMLSourceElement, "src"],
    [HTMLImageElement, "src"],
    [HTMLVideoElement, "poster"],
  ];
  for (const [{ prototype }, name] of members) {
    const member = Object.getOwnPropertyDescriptor(prototype, name) as PropertyDescriptor;
    Object.defineProperty(prototype, name, {
      ...member,
      set(this: Element, value: unknown) {
        member.set?.call(this, translate(value));
      },
    });
  }

  const setAttribute = Element.prototype.setAttribute;
  Element.prototype.setAttribute = function (name, value) {
    setAttribute.call(this, name, translate(value) as string);
  };
}

/** Opens addresses outside the app in the user's browser. */
function keepForeignPagesOut(shell: Shell) {
  const isForeign = (url: string) => /^(https?|mailto):/.test(url) && !url.startsWith(`${start.origin}/`);
  navigation.addEventListener("navigate", (event) => {
    if (!isForeign(event.destination.url)) return;
    event.preventDefault();
    void shell.call("openExternal", event.destination.url);
  });
  addEventListener("click", (event) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
    if (!link?.target || event.defaultPrevented || !isForeign(link.href)) return;
    event.preventDefault();
    void shell.call("openExternal", link.href);
  });
}

/** Whether an event is in a text whose letters can be underlined. */
const isInText = ({ target }: Event) => target instanceof HTMLElement && target.isContentEditable;

/** Blocks keys that open a tab, the page's source or the developer tools, or reload the page. Ctrl+К is Ctrl+R, too. */
function blockBrowserKeys(event: KeyboardEvent) {
  const isForeign = /^\p{Letter}$/u.test(event.key) && !/\p{Script=Latin}/u.test(event.key);
  const key = (isForeign ? event.code.replace("Key", "") : event.key).toLowerCase();
  const withControl = event.ctrlKey || event.metaKey;
  const tools = withControl && event.shiftKey && ["i", "j", "c", "n", "t", "r"].includes(key);
  if (
    ["f5", "f12"].includes(key) ||
    tools ||
    (withControl && !event.shiftKey && ["t", "n", "u", "r", "l"].includes(key) && !(key === "u" && isInText(event)))
  )
    event.preventDefault();
}

/** Blocks the browser's menu except on text, links and pictures, as elsewhere it only offers to reload and the like. */
function blockPageMenu(event: MouseEvent) {
  const useful = "input, textarea, [contenteditable], a[href], img, video";
  const isUseful = event.composedPath().some((node) => node instanceof Element && node.matches(useful));
  if (!isUseful && !getSelection()?.toString()) event.preventDefault();
}
