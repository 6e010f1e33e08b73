// A worker at the page's end of the file that it shares with the shell: Chromium gives only workers direct access.

interface SharedFile {
  write(bytes: Uint8Array, options: { at: number }): number;
  read(bytes: Uint8Array, options: { at: number }): number;
}

interface Writing {
  buffer: ArrayBuffer;
  length: number;
  at: number;
}

/** Where the shell notes the newest picture, and the track that shows it, or null to end that. */
interface Showing {
  pictures: WritableStream<VideoFrame> | null;
  at: number;
}

const opening = openFreeFile();
/** Milliseconds between looks for a new picture, few enough to show one every 33 as evenly as they come. */
const lookEvery = 5;
let looking: ReturnType<typeof setInterval> | undefined;

onmessage = async ({ data }: MessageEvent<Writing | Showing>) => {
  if ("pictures" in data) return show(data, await opening);
  const { buffer, length, at } = data;
  const isWritten = await opening
    .then((file) => file.write(new Uint8Array(buffer, 0, length), { at }) === length)
    .catch(() => false);
  postMessage(isWritten && buffer, { transfer: isWritten ? [buffer] : [] });
};

function show({ pictures, at }: Showing, file: SharedFile) {
  clearInterval(looking);
  if (!pictures) return;
  const track = pictures.getWriter();
  const head = new Uint32Array(4);
  let bytes = new Uint8Array();
  let last = 0;
  looking = setInterval(() => {
    file.read(new Uint8Array(head.buffer), { at });
    const [number = 0, width = 0, height = 0, place = 0] = head;
    if (number === last) return;
    last = number;
    const length = width * height * 1.5;
    if (bytes.length !== length) bytes = new Uint8Array(length); // kept, as a new one for each picture takes longer
    file.read(bytes, { at: place });
    const size = { codedWidth: width, codedHeight: height };
    const colorSpace = { matrix: "bt709", primaries: "bt709", transfer: "bt709", fullRange: false } as const;
    const timestamp = performance.now() * 1000;
    track.write(new VideoFrame(bytes, { format: "I420", ...size, timestamp, colorSpace })).catch(() => {}); // it ended
  }, lookEvery);
}

/** Opens the first file that no window holds. The next window takes over what was left. */
async function openFreeFile(): Promise<SharedFile> {
  const folder = await navigator.storage.getDirectory();
  for (let number = 1; ; number++) {
    const file = await folder.getFileHandle(`to-shell-${String(number)}`, { create: true });
    try {
      return await (file as unknown as { createSyncAccessHandle(): Promise<SharedFile> }).createSyncAccessHandle();
    } catch (error) {
      if ((error as DOMException).name !== "NoModificationAllowedError") throw error;
    }
  }
}
