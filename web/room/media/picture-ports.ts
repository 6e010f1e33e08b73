/**
 * How pictures pass between page and worker in browsers without streams of a track's pictures, such as Firefox and
 * Safari: one at a time, whenever the worker has room for it.
 */
export type PicturePort = MessagePort;

/** Pictures a second. Without a rate, WebKit shows only two pictures of a canvas. */
const mostPictures = 60;
/** Milliseconds between pictures on a hidden page, which isn't told of new ones: the pace of most cameras. */
const hiddenPause = 30;

/** Sends a track's pictures, from the page. It ends by `end`, or when the worker has enough. */
export function givePictures(track: MediaStreamTrack, end: AbortSignal): PicturePort {
  const { port1, port2 } = new MessageChannel();
  const video = Object.assign(document.createElement("video"), { muted: true, playsInline: true });
  video.srcObject = new MediaStream([track]);
  video.play().catch(() => {}); // the track ended at once
  let isNew = false;
  let givenAt = 0;
  const note = () => {
    isNew = true;
    video.requestVideoFrameCallback(note);
  };
  video.requestVideoFrameCallback(note);
  const letGo = () => {
    port1.close();
    video.srcObject = null;
  };
  end.addEventListener("abort", letGo);
  port1.onmessage = ({ data: hasEnough }: MessageEvent<boolean>) => {
    const now = performance.now();
    const isOver = track.readyState === "ended";
    if (isOver) port1.postMessage(null);
    if (isOver || hasEnough) letGo();
    else if (video.videoWidth && (isNew || (document.hidden && now - givenAt > hiddenPause))) {
      isNew = false;
      givenAt = now;
      const picture = new VideoFrame(video);
      port1.postMessage(picture, [picture]);
    }
  };
  return port2;
}

/** Receives a track's pictures, in the worker. */
export function picturesFrom(port: PicturePort) {
  let asking: ReturnType<typeof setInterval> | undefined;
  return new ReadableStream<VideoFrame>({
    start(pictures) {
      port.onmessage = ({ data: picture }: MessageEvent<VideoFrame | null>) => {
        if (picture) pictures.enqueue(picture);
        else {
          clearInterval(asking);
          pictures.close();
        }
      };
      asking = setInterval(() => pictures.desiredSize && port.postMessage(false), 1000 / mostPictures);
    },
    cancel() {
      clearInterval(asking);
      port.postMessage(true);
    },
  });
}

/** Receives the worker's pictures, in the page, on a canvas whose picture is the track. */
export function takePictures() {
  const { port1, port2 } = new MessageChannel();
  const canvas = document.createElement("canvas");
  const context = canvas.getContext("2d", { alpha: false });
  port1.onmessage = ({ data: picture }: MessageEvent<VideoFrame>) => {
    const began = performance.now();
    const { displayWidth: width, displayHeight: height } = picture;
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    context?.drawImage(picture, 0, 0, width, height);
    picture.close();
    port1.postMessage(performance.now() - began);
  };
  const [track] = canvas.captureStream(mostPictures).getVideoTracks();
  return { track: track as MediaStreamTrack, port: port2 };
}

/** Sends pictures to the page, from the worker. After each one it rests for as long as that took. */
export const picturesTo = (port: PicturePort) =>
  new WritableStream<VideoFrame>({
    write: (picture) =>
      new Promise((rested) => {
        port.onmessage = ({ data: taken }: MessageEvent<number>) => setTimeout(rested, taken);
        port.postMessage(picture, [picture]);
      }),
  });
