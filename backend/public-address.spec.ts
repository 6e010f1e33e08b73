/*
 * Runs `PublicAddress.find` on a made-up machine, whose addresses, lookups and DNS answers are
 * plain functions, and checks which addresses pages are told for media. The first table goes
 * through settings and networks, the second test moves a fake clock so that the repeated lookup
 * runs, and the last table holds settings that must be refused.
 */
import type { IceCandidate } from "mediasoup-client/types";
import { afterEach, expect, it, vi } from "vitest";
import { PublicAddress } from "./public-address.ts";
import { settingsOf, WrongSetting } from "./settings.ts";

// Restoring the clock here, not at the end of a test, also works when the test fails halfway.
afterEach(() => void vi.useRealTimers());

const own = ["10.0.0.5", "192.168.7.5"];
/**
 * The code decides what happens: `#follow` throws a WrongSetting on ENOTFOUND, but only warns and
 * tries again later on others. A new rejection is made per call, so none exists before somebody
 * waits for it.
 */
const failure = (code: string) => () => Promise.reject(Object.assign(new Error(code), { code }));

/** A machine on which names lead to some addresses, and in the DNS perhaps to others. */
const machine = (names: Record<string, string[]> = {}, dns = names, addresses = own) => ({
  addresses: () => addresses,
  lookUp: (name: string) => {
    const found = /^[\d.]+$/.test(name) ? [name] : names[name];
    return found ? Promise.resolve(found) : failure("ENOTFOUND")();
  },
  askDns: (name: string) => Promise.resolve(dns[name] ?? []),
});

const listening = (ip: string, port: number): IceCandidate => ({
  foundation: "udp",
  priority: 9,
  protocol: "udp",
  type: "host",
  address: ip,
  ip,
  port,
});
/**
 * All candidates share one protocol and port, so `told` adds each outside address just once, with
 * the copied port 4281.
 */
const told = (address: PublicAddress) =>
  address.told(address.own().map((ip) => listening(ip, 4281))).map(({ ip, port }) => `${ip}:${String(port)}`);

const meet = "https://meet.example.org";
it.each([
  ["on this machine", {}, machine(), { hostname: "127.0.0.1" }, ["127.0.0.1", ...own]],
  ["by its own name", { VIMO_PUBLIC_URL: "http://localhost:4280" }, machine(), {}, ["127.0.0.1", ...own]],
  ["without a network", {}, machine({}, {}, []), {}, ["127.0.0.1"]],
  ["in scenarios", { VIMO_MEDIA_ADDRESS: "127.0.0.1" }, machine(), {}, ["127.0.0.1"]],
  [
    "in the house",
    { VIMO_PUBLIC_URL: "http://10.0.0.5:4280/" },
    machine(),
    { url: "http://10.0.0.5:4280", hostname: "0.0.0.0" },
    own,
  ],
  [
    "behind a router",
    { VIMO_PUBLIC_URL: meet },
    machine({ "meet.example.org": ["203.0.113.9"] }),
    { url: meet, hostname: "127.0.0.1" },
    [...own, "203.0.113.9"],
  ],
  [
    "whose list of names has its own",
    { VIMO_PUBLIC_URL: meet },
    machine({ "meet.example.org": ["127.0.1.1"] }, { "meet.example.org": ["203.0.113.9"] }),
    {},
    [...own, "203.0.113.9"],
  ],
  [
    "with a DNS of the house",
    { VIMO_PUBLIC_URL: meet },
    machine({ "meet.example.org": own }),
    { isHalfOpen: true },
    own,
  ],
  [
    "behind a content network",
    { VIMO_PUBLIC_URL: meet, VIMO_MEDIA_ADDRESS: "8.8.4.4" },
    machine({ "meet.example.org": ["1.1.1.1"] }),
    { isHalfOpen: false },
    [...own, "8.8.4.4"],
  ],
])("tells pages where media are: %s", async (_, settings, asked, expected, addresses) => {
  const address = await PublicAddress.find(settingsOf(settings), asked);
  // Compares only the fields a row names, so rows can check `url`, `hostname` or `isHalfOpen`
  // alone.
  expect(address).toMatchObject(expected);
  expect(told(address)).toEqual(addresses.map((ip) => `${ip}:4281`));
  // Ends the repeated lookup that `find` starts when the setting holds a name.
  address.close();
});

it("follows a name that leads elsewhere, also one that can't be looked up at first", async () => {
  // Must come before `find`, so that the timer for the next lookup is a fake one.
  vi.useFakeTimers();
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  // The PublicAddress keeps this very object, so replacing its functions later changes what the
  // next lookup finds.
  const asked = { ...machine(), lookUp: failure("EAI_AGAIN") as () => Promise<string[]> };
  const address = await PublicAddress.find(settingsOf({ VIMO_PUBLIC_URL: meet }), asked);
  expect(warn.mock.calls.flat()).toEqual([expect.stringContaining("meet.example.org can't be looked up now")]);
  expect(address.all).toEqual(own);
  for (const now of ["203.0.113.9", "203.0.113.77"]) {
    asked.lookUp = () => Promise.resolve([now]);
    // As long as `lookEvery`, so another lookup is due. The async variant also lets its promises
    // settle before the check.
    await vi.advanceTimersByTimeAsync(60_000);
    expect(address.all).toEqual([...own, now]);
  }
  // The name server fails, also for a machine whose own list has the name.
  for (const lookUp of [failure("EAI_AGAIN"), () => Promise.resolve(["127.0.1.1"])]) {
    Object.assign(asked, { lookUp, askDns: failure("ESERVFAIL") });
    await vi.advanceTimersByTimeAsync(60_000);
    expect(address.all).toContain("203.0.113.77");
  }
  address.close();
});

it.each([
  "10.0.0.5:4280",
  "ftp://10.0.0.5",
  "https://meet.example.org/vimo",
  "https://user@meet.example.org",
  "http://no-such-host.invalid",
])("names what is wrong with %s", async (setting) => {
  // Both steps run inside one async function, so an error from reading the settings becomes a
  // rejection just like one from the lookup.
  const found = async () => PublicAddress.find(settingsOf({ VIMO_PUBLIC_URL: setting }), machine());
  await expect(found).rejects.toThrow(WrongSetting);
});
