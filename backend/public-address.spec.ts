import { expect, it } from "vitest";
import { publicAddress } from "./public-address.ts";
import { settingsOf, WrongSetting } from "./settings.ts";

const addressOf = (setting: string) => publicAddress(settingsOf({ VIMO_PUBLIC_URL: setting }).VIMO_PUBLIC_URL, own);

const own = ["10.0.0.5", "192.168.7.5"];
const everywhere = [{ ip: "10.0.0.5" }, { ip: "192.168.7.5" }];
const onlyHere = { hostname: "127.0.0.1", media: [{ ip: "127.0.0.1" }, ...everywhere] };

it.each([
  ["", onlyHere],
  ["http://localhost:4280", onlyHere],
  ["http://10.0.0.5:4280/", { url: "http://10.0.0.5:4280", hostname: "0.0.0.0", media: everywhere }],
  [
    "https://203.0.113.9",
    {
      url: "https://203.0.113.9",
      hostname: "127.0.0.1",
      media: [{ ip: "10.0.0.5", announcedAddress: "203.0.113.9", exposeInternalIp: true }, { ip: "192.168.7.5" }],
    },
  ],
])("lets people come to %s", async (setting, expected) => {
  expect(await addressOf(setting)).toEqual(expected);
});

it.each([
  "10.0.0.5:4280",
  "ftp://10.0.0.5",
  "https://meet.example.org/vimo",
  "https://user@meet.example.org",
  "http://no-such-host.invalid",
])("names what is wrong with %s", async (setting) => {
  await expect(async () => addressOf(setting)).rejects.toThrow(WrongSetting);
});
