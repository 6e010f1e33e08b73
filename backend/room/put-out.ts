import type { PutOutReason } from "../../protocol/room/session.ts";

/** What people read who are put out. */
export const putOutTexts: Record<PutOutReason, string> = {
  REMOVED: "You were removed from this event by the host.",
  REJECTED: "The host has rejected your registration.",
  ELSEWHERE: "You have joined this event in another window.",
  SIGNED_OUT: "You were signed out.",
  PARTY_OVER: "The watch party is over. Join the event to go on.",
  FLOODING: "Your page sent far more than others can receive.",
};
