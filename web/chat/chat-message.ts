import type { ChatChannel } from "../../protocol/rest/chat-files.ts";
import { isFile, isGif, isText } from "../../protocol/room/chat.ts";

/** A message as chat windows show it. */
export interface ChatMessage {
  id: string;
  userName: string;
  /** What was written, a GIF's address, or the name under which a file was stored. */
  text: string;
  /** The name that its sender knows the file by. */
  fileName?: string | undefined;
  /** "text", "image" for a GIF, or a file's extension. */
  type: string;
  /** "gif" for a GIF, or a file's media type. */
  fileContentType: string;
  isCurrentUserMsg: boolean;
  isByHost: boolean;
  /** Milliseconds since the epoch, by the room's clock. */
  timestamp: number;
}

type Content = Pick<ChatMessage, "type" | "fileContentType">;
export const isPicture = (message: Content) =>
  isFile(message) && message.fileContentType.toLowerCase().startsWith("image/");

/** Who a chat window writes to. */
export interface Conversation {
  channel: ChatChannel;
  /** The other person, in a private chat. */
  peerId?: string;
  /** My group when the message was written. */
  groupId?: string | null;
}

const shortened = (text: string, length: number) => {
  const letters = [...text]; // whole letters, as an emoji has several parts
  return letters.length > length ? `${letters.slice(0, length).join("")}...` : text;
};

/** The part of a message for toasts and notices, where others may read it. */
export function chatNotificationPreview(message: Content & Pick<ChatMessage, "text" | "fileName">) {
  if (isText(message)) return shortened(message.text, 5);
  if (isGif(message)) return "GIF";
  if (message.fileName) return shortened(message.fileName, 25);
  return isPicture(message) ? "Picture" : "File";
}

export const isSameConversation = (a: Conversation, b: Conversation) =>
  a.channel === b.channel && a.peerId === b.peerId;
