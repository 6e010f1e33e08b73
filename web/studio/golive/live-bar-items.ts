/*
 * Builds the bar's entries for streaming, whose getters and functions read `LiveState` anew at
 * each call, so the same array follows the stream as it starts, breaks and ends.
 */
import { inject, Injector } from "@angular/core";
import { desktopBridge } from "../../core/bridge.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import type { BarItem } from "../../room/control-bar/bar-items.ts";
import { RoomClient } from "../../room/room-client.ts";
import { LiveState } from "./live-state.ts";

/** The buttons for going live in a webinar's bar, for its host and presenters. */
export function liveItems(): BarItem[] {
  const room = inject(RoomClient);
  const live = inject(LiveState);
  // Kept for later, as `inject` no longer works once a press has waited for the import.
  const injector = inject(Injector);
  const canGoLive = () => !isMobileWebBrowser && !!(room.ME_me?.isHost || room.ME_me?.isWebinarPresenter);
  const flow = async () => injector.get((await import("./go-live-flow.ts")).GoLiveFlow);
  const platform = desktopBridge() ? "YouTube " : "";
  return [
    {
      icon: "sensors",
      get caption() {
        if (live.isStreaming) return `Stop ${platform}Stream`;
        return platform ? "Go live on YouTube" : "Go live";
      },
      // The second half keeps the stop button for somebody who loses the role during a stream.
      isShown: () => canGoLive() || live.isStreaming,
      isOnAir: () => live.streamState === "live",
      // A lost line also counts as "starting" while the stream is still wanted, so the button is
      // busy during reconnects too.
      isBusy: () => live.streamingBusy || live.streamState === "starting",
      press: async () => (await flow()).toggleYoutubeLive(),
      more: [{ caption: "Preview, logos and test clip", press: () => (live.previewVisible = true) }],
    },
    {
      icon: "palette",
      caption: "Stream design",
      isShown: () => live.isStreaming,
      press: async () => (await flow()).openStreamDesign(),
    },
    {
      icon: "monitoring",
      get caption() {
        return live.statusPanelVisible ? "Hide Stream Status" : "Show Stream Status";
      },
      isShown: () => live.isStreaming,
      isOn: () => live.statusPanelVisible,
      // A panel reduced to a pill counts as visible, so a press closes it instead of enlarging it.
      press: () => (live.statusPanelVisible = !live.statusPanelVisible),
    },
  ];
}
