/*
 * Builds the item lists for the webinar bar as objects whose state is given by functions, so what
 * is shown, lit or counted is read from the services when the bar asks, not fixed when the list is
 * made. Live, caption and poll items are spread in from their own functions, while the message,
 * notes, question and attendee items are put together here. The builders call inject, so they have
 * to run in an injection context.
 */
import { inject } from "@angular/core";
import { isPanelist } from "../../../protocol/room/rules.ts";
import { webinarCaptionItems } from "../../captions/caption-bar-items.ts";
import { ChatService } from "../../chat/chat-service.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import { webinarPollItems } from "../../polls/poll-bar-items.ts";
import { Layers } from "../../room/client/layers.ts";
import type { BarItem } from "../../room/control-bar/bar-items.ts";
import { RoomClient } from "../../room/room-client.ts";
import { liveItems } from "../../studio/golive/live-bar-items.ts";
import { WebinarService } from "../webinar-service.ts";

/** The webinar bar's items after microphone, camera and screen. Each feature's items come from its own folder. */
export const stageItems = (): BarItem[] => [...liveItems(), ...webinarCaptionItems()];

/** The bar's right end: items that open beside or over the stage. */
export const panelItems = (): BarItem[] => [...webinarPollItems(), ...audienceItems()];

/** The items after the reactions. */
export function messageItems(): BarItem[] {
  const room = inject(RoomClient);
  const webinar = inject(WebinarService);
  const chat = inject(ChatService);
  // A tab counts as open only if its chat has collapse set to exactly false, so a tab without a
  // chat is passed over.
  const openTab = () => chat.tabs.find((tab) => chat.chatOf(tab)?.collapse === false);
  return [
    {
      icon: "chat_bubble",
      caption: "Messages",
      isShown: () => !isMobileWebBrowser && (webinar.enablePublicChat || isPanelist(room.ME_me)),
      isOn: () => !!openTab(),
      count: () => chat.tabs.reduce((sum, tab) => sum + chat.unreadOf(tab), 0),
      press: () => {
        const open = openTab();
        // Prefers the first tab with unread messages, then the first tab at all. Without tabs it
        // is undefined and the press does nothing.
        const wanted = chat.tabs.find((tab) => chat.unreadOf(tab)) ?? chat.tabs[0];
        if (open) chat.close(open);
        else if (wanted) chat.openTab(wanted.channel);
      },
    },
  ];
}

function audienceItems(): BarItem[] {
  const room = inject(RoomClient);
  const layers = inject(Layers);
  const webinar = inject(WebinarService);
  return [
    {
      icon: "edit_note",
      caption: "Notes",
      isShown: () => !isMobileWebBrowser,
      isOn: () => webinar.displayNotes,
      // The dialog call runs only if uncover returns something falsy, so one press never does
      // both.
      press: () => layers.uncover("notes") || webinar.takeNoteDialog(),
    },
    {
      icon: "contact_support",
      caption: "Questions",
      isShown: () => webinar.enableQuestionandAnswer,
      isOn: () => webinar.isQuestionandAnswerPanel,
      // Only those who answer questions have any in these lists.
      count: () => webinar.unanswredQuestionAndAnswerList.length + webinar.privateQuestionAndAnswerList.length,
      isWaiting: true,
      news: () => (webinar.attendeeSideDot ? "Your question was answered" : ""),
      press: () => webinar.toggleWebinarQuestionPanel(),
    },
    {
      icon: "group",
      caption: "Attendees",
      isShown: () => !room.ME_me?.isWebinarAttendeesHide,
      isOn: () => webinar.isShowParticipants,
      count: () => room.GS_nonPanelGroupPeers.length + (room.GS_myGroupId && !room.GS_isMeInPanelGroup ? 1 : 0),
      press: () => webinar.toggleWebinarAttendees(),
    },
  ];
}
