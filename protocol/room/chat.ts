import * as v from "valibot";
import { readableName } from "../person-name.ts";
import { instant, withoutGaps } from "../texts.ts";
import { request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

const written = {
  /** A random id, chosen by the page that sends: sent again after a lost connection, a message still arrives once. */
  id: v.pipe(v.string(), v.minLength(8), v.maxLength(64)),
  /** The written text, a GIF's address, or the name under which a file was stored. */
  text: v.pipe(
    v.string(),
    withoutGaps,
    v.nonEmpty("Write something first"),
    v.maxLength(20_000, "Write a shorter message"),
  ),
  fileName: v.optional(v.pipe(v.string(), v.transform(readableName), v.maxLength(255))),
  fileContentType: v.pipe(v.string(), v.maxLength(200)),
};
const publicMessage = v.object({ ...written, type: v.pipe(v.string(), v.maxLength(255)) });
const privateMessage = v.object({ ...written, textType: v.picklist(["text", "file", "image"]), destId: shortId });

/** Filled in by the room, whatever the page says. */
const sender = {
  userName: v.string(),
  srcId: shortId,
  sentAt: v.number(),
  /** Whether a host has written it. Anybody can take a host's name. */
  isByHost: v.optional(v.boolean(), false),
};
const receivedPublicMessage = v.object({ ...publicMessage.entries, ...sender });
const receivedPrivateMessage = v.object({ ...privateMessage.entries, ...sender });
export interface ReceivedPublicMessage extends v.InferOutput<typeof receivedPublicMessage> {}
export interface ReceivedPrivateMessage extends v.InferOutput<typeof receivedPrivateMessage> {}

/** What decides whether a message is a text, a GIF or a file. */
interface Content {
  type: string;
  fileContentType: string;
}
export const isText = ({ type }: Content) => type === "text";
export const isGif = ({ type, fileContentType }: Content) => type === "image" && fileContentType === "gif";
export const isFile = (message: Content) => !isText(message) && !isGif(message);

/** Letters of messages that pages are told at once. A room's signs of life wait behind each answer. */
export const chatSlice = 200_000;

/** The messages that I have sent or got since I first came, oldest first: whoever comes back has missed nothing. */
const messages = {
  chatMessages: v.array(receivedPublicMessage),
  groupchatMessages: v.array(receivedPublicMessage),
  chatPriMessages: v.array(receivedPrivateMessage),
  /** When these messages begin, if there are earlier ones; otherwise null. */
  chatFrom: v.nullable(v.number()),
};

const longRequest = requestUpTo({ letters: 50_000 });
const kept = v.object({ sentAt: v.number() });

export const chat = {
  requests: {
    sendEveryOneMessage: longRequest(v.object({ message: publicMessage }), kept),
    /** `groupId`: the sender's group when it was written. What was meant for one group isn't for the next. */
    sendGroupMessage: longRequest(v.object({ message: publicMessage, groupId: v.nullish(shortId) }), kept),
    sendPrivateMessage: longRequest(v.object({ message: privateMessage }), kept),
    getEarlierMessages: request(v.object({ before: instant }), v.object(messages)),
  },
  notifications: {
    newEveryOneChatMessage: v.object({ message: receivedPublicMessage }),
    newGroupChatMessage: v.object({ message: receivedPublicMessage }),
    newPrivateChatMessage: v.object({ message: receivedPrivateMessage }),
    /** Somebody to whom I have written is on another page now: their former ids, and the one to write to. */
    privateChatGoesOn: v.object({ former: v.array(shortId), peerId: shortId }),
  },
  snapshot: messages,
};
