/*
 * Builds the caption buttons of the control bar, one list for narrow windows and one for webinars.
 * Their state is given as functions that read `RoomClient` when called, so a list stays right
 * without being built again. Both builders call `inject` and therefore have to run in an injection
 * context.
 */
import { inject } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { isMobileWebBrowser } from "../core/device.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import type { BarItem } from "../room/control-bar/bar-items.ts";
import { isAdmitted } from "../room/page/room-screen.ts";
import { RoomClient } from "../room/room-client.ts";
import { openCaptionSettings, startCaptions } from "./open-caption-settings.ts";
import { TranscriptStudioService } from "./studio/transcript-studio.ts";

/** What the header offers, for windows that are too narrow for it. */
export function captionItems(): BarItem[] {
  const room = inject(RoomClient);
  const studio = inject(TranscriptStudioService);
  const toasts = inject(ToastService);
  const isNarrow = matchMedia("(max-width: 819px)");
  // `matches` is read at each call, so a window that is resized later is judged by its present
  // width.
  const isShown = () => isNarrow.matches && isAdmitted(room);
  // As long as there is no `ME_me`, captions count as off.
  const readsCaptions = () => room.ME_me?.isCCDisplaying ?? false;
  return [
    {
      icon: "closed_caption",
      caption: "Captions",
      isShown,
      isOn: readsCaptions,
      press: async () => {
        if (readsCaptions()) return room.disableClosedCaption();
        await room.enableClosedCaption();
        // Asked again after the wait, because enabling may end with captions still off, and then
        // no success is announced.
        if (readsCaptions()) toasts.toast("Captions show what people say from now on", ToastKind.Success);
      },
    },
    {
      icon: "notes",
      caption: "Transcript",
      isShown,
      isOn: () => room.ME_isViewCCFull,
      press: () => studio.open(),
    },
  ];
}

/** In a webinar captions have a button of their own. */
export function webinarCaptionItems(): BarItem[] {
  const room = inject(RoomClient);
  const dialog = inject(MatDialog);
  const readsCaptions = () => room.ME_me?.isCCDisplaying ?? false;
  return [
    {
      icon: "closed_caption",
      caption: "Captions",
      isShown: () => !isMobileWebBrowser,
      isOn: readsCaptions,
      press: () => (readsCaptions() ? room.disableClosedCaption() : startCaptions(room, dialog)),
      more: [
        { caption: "Closed Caption Settings", press: () => openCaptionSettings(dialog) },
        { caption: "Full Transcript", press: () => room.viewFullCC() },
      ],
    },
  ];
}
