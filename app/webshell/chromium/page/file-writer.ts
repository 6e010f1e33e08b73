// A worker of the page that writes what the shell then reads: Chromium gives only workers direct access to a file.

interface WritableFile {
  write(bytes: Uint8Array, options: { at: number }): number;
}

const opening = openFreeFile();

onmessage = async ({ data }: MessageEvent<{ buffer: ArrayBuffer; length: number; at: number }>) => {
  const { buffer, length, at } = data;
  const isWritten = await opening
    .then((file) => file.write(new Uint8Array(buffer, 0, length), { at }) === length)
    .catch(() => false);
  postMessage(isWritten && buffer, { transfer: isWritten ? [buffer] : [] });
};

/** A window holds its file while it is open; the next one takes over what was left. */
async function openFreeFile(): Promise<WritableFile> {
  const folder = await navigator.storage.getDirectory();
  for (let number = 1; ; number++) {
    const file = await folder.getFileHandle(`to-shell-${String(number)}`, { create: true });
    try {
      return await (file as unknown as { createSyncAccessHandle(): Promise<WritableFile> }).createSyncAccessHandle();
    } catch (error) {
      if ((error as DOMException).name !== "NoModificationAllowedError") throw error;
    }
  }
}
