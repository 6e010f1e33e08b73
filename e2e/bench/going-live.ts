/*
 * Goes live from the desktop app with several people and slides in the picture, and measures both
 * what the platform receives and how much the app's page is held up. Films sent by extra
 * participants fill the picture, and the host's own camera and microphone are replaced by a blink
 * and a beep. Timer delays are taken before and during the stream. The received file is examined
 * after the stream has stopped, for its picture rate and the gap between blink and beep.
 */
import { statSync } from "node:fs";
import { setTimeout as wait } from "node:timers/promises";
import type { Page } from "@playwright/test";
import { RtpFilm } from "../../backend/streams/rtp-film.ts";
import { Backend } from "../backend.ts";
import { Extra } from "../crowd.ts";
import { DesktopApp } from "../desktop-app.ts";
import { goLive, hostInApp } from "../live-webinar.ts";
import { control } from "../meeting.ts";
import { delayOfPicture, picturesOf } from "../video-file.ts";
import { VideoPlatform } from "../video-platform.ts";
import { newAccount } from "../visitors.ts";

const seconds = 15;
const presenters = ["Elena Rossi", "Samuel Brandt", "Kwame Asante"];
/** The host's place in the picture while slides are shown. */
const host = [0.85, 0.06, 0.1, 0.08] as const;
const camera = () =>
  new RtpFilm("testsrc2=s=640x360:r=30 [pictures]; sine=frequency=440:r=48000 [sound]", "-b:v", "600k", "-g", "60");
const slides = () =>
  new RtpFilm("testsrc=s=1920x1080:r=5 [pictures]; sine=frequency=440:r=48000 [sound]", "-b:v", "2M", "-g", "25");

/** A host, three presenters and slides at 1920x1080, on a computer without a graphics card. */
export async function measure() {
  const backend = new Backend();
  await backend.start();
  const app = new DesktopApp(backend.url);
  const platform = new VideoPlatform();
  await platform.start();
  const films = [camera(), slides()] as const;
  try {
    const { room, webinar } = await hostInApp(app, ...presenters);
    await blinkAndBeep(room);
    for (const film of films) await film.play();
    for (const [index, name] of presenters.entries()) {
      const extra = await Extra.join(backend.url, webinar, index, await newAccount(backend, name));
      // The three presenters share the camera film, and the first of them also shows the slides.
      await extra.show(films[0], true, index ? undefined : films[1]);
    }
    await room.locator("presentation-player").waitFor();
    await room.waitForFunction(
      (count) => document.querySelectorAll("app-peer video").length === count,
      presenters.length,
    );

    const quality = async () => {
      await room.getByLabel("Quality").click();
      await room.getByRole("option", { name: "1080p - 30 fps" }).click();
    };
    // Taken with everyone already in the picture, so that the later value can be compared with it:
    // by then the stream has been added.
    const calm = await lateness(room);
    const firstBytes = await goLive(room, platform.address, { beforehand: quality }).then(async () => {
      // The clock starts when goLive has finished and stops when some file at the platform has
      // grown past 100 bytes. Polling can make the result about 10 ms too long.
      const pressed = performance.now();
      while (!platform.films.some((film) => statSync(film).size > 100)) await wait(10);
      return performance.now() - pressed;
    });
    await room.getByRole("heading", { name: "Live", exact: true }).waitFor();
    await wait(2000);
    const late = await lateness(room);
    await room.getByRole("button", { name: "Stop stream" }).click();
    await wait(1000);

    const [film = ""] = platform.films;
    const { rate, size } = picturesOf(film);
    const figure = (name: string, value: string) => ({ name: `Going live, five in the picture: ${name}`, value });
    return [
      figure("first bytes at the platform after the press", `${(firstBytes / 1000).toFixed(1)} s`),
      figure(`pictures a second that arrive, ${size}`, rate.toFixed(0)),
      figure("the page's timers are late, 95 %; before and meanwhile", `${calm.toFixed(0)}; ${late.toFixed(0)} ms`),
      figure("picture after the sound of the same moment", `${(1000 * delayOfPicture(film, host)).toFixed(0)} ms`),
    ];
  } finally {
    for (const film of films) film.end();
    await app.remove();
    await platform.remove();
    await backend.remove();
  }
}

/** Replaces the host's camera and microphone: once a second a white picture and a tone begin together. */
async function blinkAndBeep(room: Page) {
  // An init script takes effect at the next load of the page, hence the reload below.
  await room.addInitScript(() => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 1280, height: 720 });
    const context = canvas.getContext("2d");
    const audio = new AudioContext();
    const gain = new GainNode(audio, { gain: 0 });
    const out = audio.createMediaStreamDestination();
    const tone = new OscillatorNode(audio, { frequency: 880 });
    tone.connect(gain).connect(out);
    tone.start();
    const stream = canvas.captureStream(30);
    // Picture and tone are set in the same call from one reading of the clock, on for the first
    // 200 ms of a second, so that a gap between them in the received film can be put down to the
    // way they took.
    const draw = () => {
      const isOn = performance.now() % 1000 < 200;
      gain.gain.value = isOn ? 0.5 : 0;
      if (context) context.fillStyle = isOn ? "white" : "black";
      context?.fillRect(0, 0, canvas.width, canvas.height);
    };
    setInterval(draw, 10);
    // Hands out clones, so a page that stops its track doesn't end the source for the next
    // request. A request that asks for sound gets the sound alone, others get the picture.
    navigator.mediaDevices.getUserMedia = ({ audio: wantsSound } = {}) =>
      Promise.resolve(new MediaStream((wantsSound ? out.stream : stream).getTracks().map((track) => track.clone())));
  });
  await room.reload(); // both are opened again
  for (const device of ["Microphone", "Camera"])
    await control(room, device).and(room.locator("[aria-pressed=true]")).waitFor();
}

/** Milliseconds within which 95 % of the page's timers come. */
const lateness = (room: Page) =>
  room.evaluate(async (seconds) => {
    const late: number[] = [];
    const end = performance.now() + seconds * 1000;
    while (performance.now() < end) {
      // A timer set at 100 ms is due at 110; if it fires at 114, it is 4 ms late.
      const due = performance.now() + 10;
      await new Promise((next) => setTimeout(next, 10));
      late.push(performance.now() - due);
    }
    return late.sort((a, b) => a - b)[Math.floor(late.length * 0.95)] ?? NaN;
  }, seconds);
