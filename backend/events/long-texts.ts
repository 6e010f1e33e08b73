import type { EventRecord } from "../../protocol/event-record.ts";

const [text, addresses] = [5000, 100_000];

/** Texts that hosts write at length, with their most letters. Lists of events are read without them. */
export const longTexts = {
  hostMessage: text,
  eventDescription: text,
  description: text,
  wishlist: text,
  webinarDetails: text,
  invitationMessage: text,
  refundPolicy: text,
  ticketLink: text,
  partyLink: text,
  inviteEmaillist: addresses,
  toInviteEmaillist: addresses,
  ccInviteEmaillist: addresses,
  bccInviteEmaillist: addresses,
  actorEmaillist: addresses,
  approvedUserList: addresses,
} as const satisfies Partial<Record<keyof EventRecord, number>>;

/** Fields with other limits, as lists show them too. */
const others: Partial<Record<string, number>> = { vodLink: text, presenterInviteList: 1000 };

export const mostLetters = (field: string): number =>
  (Object.hasOwn(longTexts, field) ? longTexts[field as keyof typeof longTexts] : others[field]) ?? 300;

export const isLong = (field: string) => Object.hasOwn(longTexts, field);
