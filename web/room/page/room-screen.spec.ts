/*
 * Checks which screen each state of a room leads to. Rows that set several fields at once show
 * which of them wins, such as the device check over a connection still being made.
 */
import { expect, it } from "vitest";
import { LocalPeer } from "../client/local-peer.ts";
import { screenOf } from "./room-screen.ts";

const host = Object.assign(new LocalPeer("maya0000", "Maya"), { isHost: true });
/**
 * A connected guest in an open lobby, which gives "room" when nothing is changed.
 */
const inside = {
  status: "connected" as const,
  closeMessage: null,
  isWelcomeScreenVisible: false,
  isEventNotLiveVisible: false,
  isViewOnlyMode: false,
  ME_lockLobby: false,
  GS_myGroupId: null,
  ME_me: new LocalPeer("omar0000", "Omar"),
  isTournamentScreenVisible: false,
};

it.each([
  ["room", {}],
  ["waiting", { ME_lockLobby: true }],
  ["room", { ME_lockLobby: true, GS_myGroupId: "group000" }],
  ["room", { ME_lockLobby: true, ME_me: host }],
  ["tournament", { isTournamentScreenVisible: true }],
  ["notLive", { isEventNotLiveVisible: true }],
  ["deviceCheck", { isWelcomeScreenVisible: true, status: "connecting" as const }],
  ["film", { isViewOnlyMode: true, ME_lockLobby: true }],
  ["reconnecting", { status: "reconnecting" as const }],
  ["closed", { status: "closed" as const, closeMessage: "The host ended the event." }],
  ["left", { status: "closed" as const }],
])("%s for %o", (screen, state) => {
  // The row is spread last, so its fields replace those of the base, which itself stays unchanged
  // for the next row.
  expect(screenOf({ ...inside, ...state })).toBe(screen);
});
