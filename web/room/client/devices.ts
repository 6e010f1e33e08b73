import { Service } from "@angular/core";
import { notBuilt } from "./not-built.ts";

/** Microphones, speakers and cameras, and the picture of my camera before anybody else sees it. */
@Service()
export class Devices {
  /** By device id, in the platform's order. */
  _mics = new Map<string, MediaDeviceInfo>();
  _speakers = new Map<string, MediaDeviceInfo>();
  _webcams = new Map<string, MediaDeviceInfo>();

  /** Screens write these and call the matching change. */
  selectedMicDeviceId: string | null = null;
  selectedSpeakerDeviceId: string | null = null;
  selectedWebcamDeviceId: string | null = null;
  selectedSpeaker: MediaDeviceInfo | null = null;

  VIDEO_CONSTRAINS: Record<string, MediaTrackConstraints> = {};
  AUDIO_PARAMETERS: { maxBitrate?: number } = {};
  STUDIO_PARAMETERS: { width: number; height: number; encodings?: RTCRtpEncodingParameters[] } | null = null;
  _webcam: { device: MediaDeviceInfo | null; resolution: string } = { device: null, resolution: "vga" };
  _isPresentationProfile = false;

  /** My camera as previews show it, and its raw track before any virtual background. */
  _realStream: MediaStream | null = null;
  webcamTrack: MediaStreamTrack | null = null;
  isMirrorMyVideo = true;

  selectedImageId = "id0";
  /** 1 blur, 2 strong blur. */
  blurIntensity = 1;
  bIsVBEnable = false;
  vbLoading = false;
  bIsWebcamChanged = false;
  OSName = "";
  bIsOSSupported = true;
  bIsMacOs = false;

  KaraokeLowGainSettings = true;

  _updateDevices = notBuilt as () => Promise<void>;
  _updateWebcams = notBuilt as () => Promise<void>;
  isPlaceholderDevice = notBuilt as (device: MediaDeviceInfo) => boolean;
  _getWebcamType = notBuilt as (device: MediaDeviceInfo) => "back" | "front";
  /** Opens the camera for a preview. */
  InitWebcam = notBuilt as () => Promise<void>;
  fetchOSName = notBuilt as () => Promise<void>;
}
