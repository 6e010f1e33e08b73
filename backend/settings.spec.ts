import { expect, it } from "vitest";
import { settingsOf, unknownSettings } from "./settings.ts";

const mail = { VIMO_MAIL_FROM: "vimo@example.org", VIMO_PUBLIC_URL: "https://meet.example.org" };

it.each([
  [{ VIMO_PORT: "http" }, "VIMO_PORT isn't a port"],
  [{ VIMO_PORT: "70000" }, "VIMO_PORT isn't a port"],
  [{ VIMO_GIF_SERVICE: "api.example.com" }, "VIMO_GIF_SERVICE isn't a web address"],
  [{ VIMO_BACKEND: "10.0.0.5:4280" }, "VIMO_BACKEND isn't a web address"],
  [{ VIMO_BACKEND: "localhost:4280" }, "VIMO_BACKEND isn't a web address"],
  [{ VIMO_MEDIA_ADDRESS: "https://203.0.113.9" }, "VIMO_MEDIA_ADDRESS isn't an address like 203.0.113.9"],
  [{ VIMO_DATA: "~/vimo" }, "VIMO_DATA begins with ~"],
  [{ ...mail, VIMO_SMTP: "smtp://ana:se/cret@mail.example.org" }, "In a password / is written %2F"],
  [{ ...mail, VIMO_SMTP: "smtp://ana:12/3@mail.example.org" }, "In a password / is written %2F"],
  [{ ...mail, VIMO_SMTP: "smtp://ana:12#3@mail.example.org" }, "In a password / is written %2F"],
  [{ VIMO_SMTP: "smtp://mail.example.org" }, "VIMO_SMTP needs VIMO_MAIL_FROM beside it"],
  [{ VIMO_GIF_SERVICE: "https://gifs.example.org" }, "VIMO_GIF_SERVICE needs VIMO_GIF_KEY beside it"],
  [{ VIMO_SPEECH_KEY: "secret" }, "VIMO_SPEECH_KEY needs VIMO_SPEECH_SERVICE_MODEL beside it"],
  [{ VIMO_AI_KEY: "secret" }, "VIMO_AI_KEY needs VIMO_AI_SERVICE beside it"],
  [{ VIMO_RELEASES: "/releases" }, "VIMO_RELEASES needs VIMO_RELEASE_KEY beside it"],
])("ends the start with a word on %o", (environment, words) => {
  expect(() => settingsOf(environment)).toThrow(words);
});

it("takes what people mean", () => {
  expect(settingsOf({ VIMO_PUBLIC_URL: "https://meet.example.org/", VIMO_SMTP: "" })).toMatchObject({
    VIMO_PUBLIC_URL: "https://meet.example.org",
  });
  expect(settingsOf({ VIMO_PAYMENTS: "https://api.stripe.com/v1/" }).VIMO_PAYMENTS).toBe("https://api.stripe.com");
  expect(settingsOf({ ...mail, VIMO_SMTP: "smtp://ana:se%2Fcret@mail.example.org:587/?pool=true" })).toMatchObject(
    mail,
  );
});

it("asks about a name that it doesn't know", () => {
  expect(unknownSettings({ VIMO_PUBLIC_URI: "https://meet.example.org", VIMO_DATA: "/data", PATH: "" })).toEqual([
    "Vimo has no setting VIMO_PUBLIC_URI. Do you mean VIMO_PUBLIC_URL?",
  ]);
});
