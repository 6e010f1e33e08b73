/*
 * Pins down the addresses made from an event: the public link as one string, and the room's as a
 * path with separate query parameters. The cases cover passcodes, paid webinars and teams, which
 * are entered by the number of their tournament.
 */
import { describe, expect, it } from "vitest";
import { publicLink, roomAddress } from "./event-links.ts";

/**
 * The & in the passcode shows whether it is encoded. Left as it is in a link, it would end the
 * value of pwd after "a".
 */
const open = { eventNumber: "12345678", eventPass: "a&b", layout: "square" } as const;
const team = { ...open, isTournamentMode: 1, tournamentNumber: "777" } as const;

describe("publicLink", () => {
  // A short passcode goes before the event's own. A team's link carries its own event number as
  // tid, and its pwd comes from the tournament.
  it.each([
    ["without a passcode", { ...open, enablePassword: 0 } as const, "/home/12345678"],
    ["with a passcode", { ...open, enablePassword: 1 } as const, "/home/12345678?pwd=a%26b"],
    [
      "with a short one",
      { ...open, enablePassword: 1, linkPasscode: "tea-x7k2" } as const,
      "/home/12345678?pwd=tea-x7k2",
    ],
    ["of a paid webinar", { ...open, isPaid: true, enablePassword: false }, "/join-paid-event/12345678"],
    ["of a team, by its tournament", team, "/home/777?tid=12345678"],
    ["of a team with a passcode", { ...team, tournamentPass: "cup" }, "/home/777?pwd=cup&tid=12345678"],
  ])("%s", (_, event, address) => {
    expect(publicLink("https://vimo.example", event)).toBe("https://vimo.example" + address);
  });
});

it("roomAddress carries the passcode only while it is in use", () => {
  // The passcode stays unencoded here, as the parameters are still an object and not yet a query
  // string.
  expect(roomAddress({ ...open, enablePassword: true })).toEqual({
    path: "/room/12345678",
    queryParams: { pwd: "a&b" },
  });
  expect(roomAddress({ ...open, enablePassword: false })).toEqual({ path: "/room/12345678", queryParams: {} });
});
