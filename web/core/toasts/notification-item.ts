export type NotificationType =
  | "general"
  | "chat_everyone"
  | "chat_group"
  | "chat_private"
  | "qa_question_public"
  | "qa_question_private"
  | "qa_answer"
  | "file_shared";

/** An entry of the notification history. */
export interface NotificationItem {
  notificationId: string;
  /** Simple markup: see `simpleMarkup`. */
  text: string;
  /** "green", "orange" or a word of the server's. */
  color: string;
  timestamp: number;
  notificationType: NotificationType;
  srcPeerId: string;
  srcPeerName: string;
  destGroupId: string;
  clickCallback: (() => void) | null;
  /** Whether it waits for an answer: a request to join a group, or an invitation. */
  isQuestion: boolean;
  isInvitation: boolean;
  isRecordingRequest: boolean;
  isResolved: boolean;
  isSkippedInTopBar: boolean;
  isLockStatusRelatedNotification: boolean;
}

export const waitsForAnswer = ({ isQuestion, isInvitation, isRecordingRequest }: NotificationItem) =>
  isQuestion || isInvitation || isRecordingRequest;

let count = 0;

/** An entry with defaults for whatever isn't given. */
export const notificationItem = (told: Partial<NotificationItem> & { text: string }): NotificationItem => ({
  notificationId: `notification-${String(Date.now())}-${String(count++)}`,
  color: "green",
  timestamp: Date.now(),
  notificationType: "general",
  srcPeerId: "",
  srcPeerName: "",
  destGroupId: "",
  clickCallback: null,
  isQuestion: false,
  isInvitation: false,
  isRecordingRequest: false,
  isResolved: false,
  isSkippedInTopBar: false,
  isLockStatusRelatedNotification: false,
  ...told,
});
