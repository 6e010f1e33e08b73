/// <reference types="dom-mediacapture-transform" />
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join as joinPath } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { Page } from "@playwright/test";
import { RtpFilm } from "../../backend/streams/rtp-film.ts";
import { Extra } from "../crowd.ts";
import { control, join, start, withCamera } from "../meeting.ts";
import { open, press, studioEvent, writeColour } from "../studio.ts";
import { inWorld, newAccount } from "../visitors.ts";

/**
 * Length of both picture counts. It is handed to the page as an argument, because code that runs
 * there can't see this module.
 */
const seconds = 5;
/**
 * The name of the figure below says 9 people in plain text, so the two have to change together.
 */
const actors = Array.from({ length: 9 }, (_, index) => `Actor ${String(index)}`);

/** A studio event on a computer without a graphics card. */
export const measure = () =>
  inWorld(async ({ backend, visitor, host }) => {
    const folder = mkdtempSync(joinPath(tmpdir(), "vimo-"));
    const film = new RtpFilm("testsrc2=s=640x360:r=30 [pictures]; sine=frequency=440:r=48000 [sound]", "-b:v", "600k");
    try {
      // An init script takes effect with the next page load, so it is added before the event is
      // set up and the page asks for a camera.
      await host.addInitScript(standBeforeGreen);
      const event = await studioEvent(host, ...actors);
      await start(host, event, withCamera);
      const guest = await visitor();
      await join(guest, event, "Gus");
      // The host is presser and viewer at once. The camera's green background is what shows that
      // the person has arrived.
      const person = await untilSeen(host, host, "Add yourself to stream", "green");
      await press(host, "Remove yourself from stream");
      await press(host, "Apply Chroma Key Filter");
      // The person was taken off and is added again with the filter on, so the count that follows
      // is of keyed pictures.
      await press(host, "Add yourself to stream");
      await wait(2000);
      const keyed = await newPictures(host);

      await control(host, "Camera").click();

      await film.play();
      // One after the other, each with an account of its own; all of them show the same film.
      for (const [index, name] of actors.entries())
        await (await Extra.join(backend.url, event, index, await newAccount(backend, name))).show(film, true);
      // The buttons go by "Extra 0" to "Extra 8", not by the names of the accounts.
      for (const [index] of actors.entries()) await press(host, `Add Extra ${String(index)} to stream`);
      await open(host, "Logo");
      for (const colour of ["red", "blue"]) {
        const logo = writeColour(joinPath(folder, `${colour}.png`), colour);
        await host.getByLabel("Add a logo").last().setInputFiles(logo);
        await press(host, "Add To Stream");
      }
      await press(host, "Banners");
      await press(host, "New Banner");
      await host.getByLabel("Text", { exact: true }).fill("Good evening, and welcome to the Friday show");
      await host.getByLabel("Font Size (px)").fill("50");
      // This red is what the guest's page looks for after the next press.
      await host.locator("banner-list").getByLabel("Background Color").fill("#ff0000");
      await press(host, "Save");
      const change = await untilSeen(host, guest, "Add To Stream", "red");
      await wait(2000);
      const pictures = await picturesOf(host);

      const figure = (name: string, value: string) => ({ name: `Studio event: ${name}`, value });
      return [
        figure("a person is in the picture after the press", `${person.toFixed(0)} ms`),
        figure("a viewer sees a change after the press", `${change.toFixed(0)} ms`),
        figure("pictures a second with 9 people, 2 logos, a banner", pictures.toFixed(0)),
        figure("pictures a second of a camera without its green", keyed.toFixed(0)),
      ];
    } finally {
      // Runs after a failed step too, so neither the film nor the folder with the logos outlives
      // the measurement.
      film.end();
      rmSync(folder, { recursive: true });
    }
  });

/** Replaces the camera: 30 pictures a second of something grey that gets brighter and darker. */
function standBeforeGreen() {
  const { mediaDevices } = navigator;
  // Bound to its object, because the browser's method throws when it is called without it.
  const open = mediaDevices.getUserMedia.bind(mediaDevices);
  mediaDevices.getUserMedia = async (wanted) => {
    // Requests without video still reach the real devices.
    if (!wanted?.video) return open(wanted);
    const canvas = Object.assign(document.createElement("canvas"), { width: 1280, height: 720 });
    const context = canvas.getContext("2d");
    const stream = canvas.captureStream(30);
    let count = 0;
    const timer = setInterval(() => {
      // Once the page has stopped the tracks, the drawing ends as well and no longer costs time in
      // later figures.
      if (stream.getTracks().every(({ readyState }) => readyState === "ended")) clearInterval(timer);
      if (!context) return;
      context.fillStyle = "rgb(0 177 64)";
      context.fillRect(0, 0, 1280, 720);
      // Runs through ten greys from 60 to 222 in steps of 18, then drops back to 60, so each
      // picture clearly differs from the one before.
      const light = 60 + 18 * (++count % 10);
      context.fillStyle = `rgb(${String(light)} ${String(light)} ${String(light)})`;
      context.fillRect(480, 200, 320, 320);
    }, 1000 / 30);
    return stream;
  };
}

/** Milliseconds from a press on one page until another shows the colour at the programme's upper left. */
async function untilSeen(presser: Page, viewer: Page, button: string, colour: "red" | "green") {
  // Not awaited yet: the viewer is already looking when the button is pressed. The colour must not
  // be there beforehand, or the result could be negative.
  const seen = viewer.evaluate(async (colour) => {
    const context = new OffscreenCanvas(1, 1).getContext("2d", { willReadFrequently: true });
    for (;;) {
      const video = document.querySelector<HTMLVideoElement>("programme-stage video, #studioVideo");
      // The offset puts the video's pixel at 40, 12 on the only pixel of the canvas, which keeps
      // each look cheap.
      if (video) context?.drawImage(video, -40, -12);
      const [red = 0, green = 0] = context?.getImageData(0, 0, 1, 1).data ?? [];
      // The margins allow for colours shifted by video coding. The camera's green, 0 177 64,
      // passes as green; a pure 255 0 0 passes as red. Before there is a video both values are 0
      // and neither test passes.
      if (colour === "red" ? red > 150 && green < 80 : green > 100 && red < 80) return Date.now();
      await new Promise((next) => setTimeout(next, 5));
    }
  }, colour);
  // Both ends use Date.now, since performance.now counts from a different start on each page.
  const pressed = await presser.getByRole("button", { name: button, exact: true }).evaluate((element: HTMLElement) => {
    element.click();
    return Date.now();
  });
  return (await seen) - pressed;
}

/** Pictures per second by their own times, as a busy page shows fewer than are sent. */
const picturesOf = (host: Page) =>
  host.locator("programme-stage video").evaluate(async (video: HTMLVideoElement, seconds) => {
    // Works on a clone, so that stopping the track at the end leaves the shown video running.
    const [track] = (video.srcObject as MediaStream).clone().getVideoTracks() as [MediaStreamVideoTrack];
    const reader = new MediaStreamTrackProcessor({ track, maxBufferSize: 60 }).readable.getReader();
    const times: number[] = [];
    // Timestamps are in microseconds. A track that ends early gives no picture; the Infinity noted
    // for it ends the loop.
    while ((times.at(-1) ?? 0) - (times[0] ?? 0) < seconds * 1e6) {
      const { value: picture } = await reader.read();
      times.push(picture?.timestamp ?? Infinity);
      // Frames have to be handed back, or the processor runs out of them and stops delivering.
      picture?.close();
    }
    track.stop();
    // Counts the gaps and not the pictures: 151 timestamps over 5 seconds are 30 a second.
    return (times.length - 1) / seconds;
  }, seconds);

/** Pictures per second that differ from the one before. */
const newPictures = (host: Page) =>
  host.locator("programme-stage video").evaluate(async (video: HTMLVideoElement, seconds) => {
    const context = new OffscreenCanvas(1, 1).getContext("2d", { willReadFrequently: true });
    let [count, last] = [0, -1];
    const look = () => {
      // Looks at the pixel at 640, 360, the middle of a 1280 by 720 picture and inside the
      // camera's grey square.
      context?.drawImage(video, -640, -360);
      const [light = 0] = context?.getImageData(0, 0, 1, 1).data ?? [];
      // A new camera picture moves the grey by 18 or more, so 5 is enough to pass over coding
      // noise. A picture that is merely shown again doesn't count.
      if (Math.abs(light - last) > 5) count++;
      last = light;
      video.requestVideoFrameCallback(look);
    };
    look();
    await new Promise((next) => setTimeout(next, seconds * 1000));
    return count / seconds;
  }, seconds);
