import { RoomError } from "../../core/rest/remote.ts";

export type DeviceName = "microphone" | "camera" | "screen" | "speaker";

/** Why an open device gives nothing: a key or a switch of the computer turns it off for all programs. */
export const offInSystem = {
  microphone: "Your system has muted your microphone. Switch it on there.",
  camera: "Your system has turned off your camera. Turn it on there.",
};

/** Why a device couldn't be opened, and what to do about it. */
export function deviceProblem(error: unknown, device: DeviceName) {
  if (!("mediaDevices" in navigator)) return `This window can't use your ${device}. Open the page in Safari or Chrome.`;
  const name = error instanceof Error ? error.name : "";
  switch (name) {
    case "NotAllowedError":
    case "SecurityError":
      if (device === "screen")
        return "Your system doesn't let this browser show your screen. On a Mac allow it in System Settings, under Privacy & Security, Screen Recording.";
      return `Your ${device} is blocked. Allow it in the settings of your browser or system, then try again.`;
    case "NotFoundError":
      return `No ${device} was found. Connect one, then try again.`;
    case "NotReadableError":
    case "AbortError":
      return `Your ${device} is in use by another program. Close that program, then try again.`;
    case "OverconstrainedError":
      return `The chosen ${device} is not connected any more. Choose another one.`;
    default:
      if (error instanceof RoomError) return `Your ${device} could not be turned on: ${error.message}`;
      console.warn("[devices]", error); // the browser's own words, which aren't for users
      return `Your ${device} could not be turned on. Try again, or leave the event and join again.`;
  }
}
