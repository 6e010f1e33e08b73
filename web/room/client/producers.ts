import { Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { notBuilt } from "./not-built.ts";

export type ProducerScore = readonly { score: number }[];

/** All that I send. */
@Service()
export class Producers {
  _sendTransport: types.Transport | null = null;
  _micProducer: types.Producer | null = null;
  _webcamProducer: types.Producer | null = null;
  _shareProducer: types.Producer | null = null;
  _chatDataProducer: types.DataProducer | null = null;
  _botDataProducer: types.DataProducer | null = null;

  /** My microphone, my camera as it is shown, my screen. */
  ME_audioTrack: MediaStreamTrack | null = null;
  ME_videoTrack: MediaStreamTrack | null = null;
  ME_secondVideoTrack: MediaStreamTrack | null = null;

  ME_audioUnmute = false;
  ME_videoVisible = false;
  ME_shareState = false;
  shareInProgress = false;

  /** My voice level: 0, or 2 to 9. */
  ME_audioVolume = 0;
  ME_AudioScore: ProducerScore | null = null;
  ME_VideoScore: ProducerScore | null = null;
  ME_ShareScreenScore: ProducerScore | null = null;

  /** The room's one presentation, mine or received. */
  ME_presentationVideoTrack: MediaStreamTrack | null = null;
  ME_presentationAudioTrack: MediaStreamTrack | null = null;
  /** I present a video file. */
  ME_sharingPresentationVideo = false;
  ME_presentationVideoInterval: ReturnType<typeof setInterval> | null = null;
  ME_presentationVideoCanvas: HTMLCanvasElement | null = null;

  /** Only my group sees my camera, my screen. */
  ME_privateVideo = false;
  ME_privateScreenShare = false;

  /** A video element in place of microphone and camera. */
  _externalVideo: HTMLVideoElement | null = null;
  _externalVideoStream: MediaStream | null = null;

  enableMic = notBuilt as () => Promise<void>;
  muteMic = notBuilt as () => Promise<void>;
  unmuteMic = notBuilt as () => Promise<void>;
  changeMicDevice = notBuilt as () => Promise<void>;

  enableWebcam = notBuilt as () => Promise<void>;
  disableWebcam = notBuilt as (previewOnly?: boolean) => Promise<void>;
  changeWebcamDevice = notBuilt as (skipPreview?: boolean) => Promise<void>;
  changeWebcam = notBuilt as () => Promise<void>;
  flipMobileBrowserCamera = notBuilt as () => Promise<void>;
  changeWebcamResolution = notBuilt as () => Promise<void>;
  switchToPresentationProfile = notBuilt as () => Promise<void>;
  switchToNormalProfile = notBuilt as () => Promise<void>;
  DisableVirtualBackground = notBuilt as () => Promise<void>;

  enableShare = notBuilt as () => Promise<void>;
  disableShare = notBuilt as () => Promise<void>;
  enablePresentation = notBuilt as () => Promise<void>;
  disablePresentation = notBuilt as (keepShareState?: boolean) => Promise<void>;
  SharePresentationVideo = notBuilt as (source: string) => Promise<void>;
  disablePresentationShareVideo = notBuilt as () => Promise<void>;

  privateVideoStatusCheckBoxChange = notBuilt as (force: boolean, mode: boolean) => Promise<void>;
  privateScreenShareStatusCheckBoxChange = notBuilt as (force: boolean, mode: boolean) => Promise<void>;

  shareStudioScreen = notBuilt as (canvas: HTMLCanvasElement) => Promise<void>;
  shareNormalStudioAudio = notBuilt as (track: MediaStreamTrack) => Promise<void>;
  shareVideoClipsAudioOfStudio = notBuilt as (track: MediaStreamTrack) => Promise<void>;
  stopVideoClipsAudioOfStudio = notBuilt as () => Promise<void>;

  getExternalVideoStream = notBuilt as () => Promise<MediaStream>;
}
