/*
 * Streams a synthetic game from one page and reads on three friends' screens how old the picture
 * is when it appears. The picture carries the time itself: playGame paints a flash and a binary
 * second into the corner, and agesOfFlashes decodes them from the played video, so both must agree
 * on the layout and share one clock. Afterwards ten bare connections join the same stream, and the
 * back end's processor time before and after shows their cost.
 */
import { once } from "node:events";
import { setTimeout as wait } from "node:timers/promises";
import type { Page } from "@playwright/test";
import WebSocket from "ws";
import type { MediaTransport } from "../../backend/media/media-engine.ts";
import type { ViewerRequest } from "../../protocol/stream-viewing.ts";
import { connectMedia, dtlsParameters } from "../media/connection.ts";
import { streamByWhip } from "../media/whip-sender.ts";
import { control, createMeeting, join, start } from "../meeting.ts";
import { feelPulse } from "../pulse.ts";
import { inWorld } from "../visitors.ts";

const friends = 3;
const crowd = 10;
const seconds = 10;

/** How old a game's picture is on the screens of friends, and what each further viewer costs. */
export const measure = () =>
  inWorld(async ({ backend, host: player, visitor }) => {
    const meeting = await createMeeting(player, { isScheduleMode: false, isGamingMode: true });
    await start(player, meeting);
    const viewers = await Promise.all(Array.from({ length: friends }, visitor));
    for (const [index, viewer] of viewers.entries()) await join(viewer, meeting, `Friend ${String(index)}`);
    const [first] = viewers as [Page];
    let name = "";
    // Listens before the stream starts, because the stream's name is taken from the address of the
    // socket that the friend's page opens. Sockets with other addresses leave the name as it is.
    first.on("websocket", (socket) => (name = /\/game-streams\/app\/(.+)/.exec(socket.url())?.[1] ?? name));

    await control(player, "More").click();
    await player.getByRole("menuitem", { name: "Audio & Video Settings" }).click();
    await player.getByRole("tab", { name: "Game Stream" }).click();
    const key = await player.getByLabel("Stream Key").inputValue();
    await player.keyboard.press("Escape");
    const program = await visitor();
    await program.goto("/login");
    await playGame(program);
    await streamByWhip(program, key, { width: 1280, height: 720 });

    // Begins to poll before the button is pressed, so that the first picture isn't noticed late.
    const seen = viewers.map(firstPicture);
    const pressed = Date.now();
    await control(player, "Start Streaming").click();
    const latest = Math.max(...(await Promise.all(seen))) - pressed;
    const ages = (await Promise.all(viewers.map(agesOfFlashes))).flat().sort((one, other) => one - other);

    // Returns seconds of processor time per second that passed, so 0.25 is a quarter of a core. It
    // divides by the measured time, since the wait can run over.
    const usedIn = async () => {
      const [used, began] = [backend.processorTime(), performance.now()];
      await wait(seconds * 1000);
      return (backend.processorTime() - used) / ((performance.now() - began) / 1000);
    };
    const before = await usedIn();
    const address = `${backend.url.replace("http", "ws")}/game-streams/app/${name}`;
    const others = await Promise.all(Array.from({ length: crowd }, () => watch(address)));
    const pause = feelPulse(backend.url);
    const after = await usedIn();
    const longest = await pause();
    for (const leave of others) leave();

    const figure = (what: string, value: string) => ({ name: `A game of 1280x720: ${what}`, value });
    return [
      figure(`the last of ${String(friends)} friends sees it after the press`, `${String(latest)} ms`),
      figure("how old it is on their screens, half and 95 %", [0.5, 0.95].map((part) => at(ages, part)).join("; ")),
      figure(`${String(crowd)} more viewers cost the back end`, `${((after - before) * 100).toFixed(0)}% of a core`),
      figure("the longest pause of the back end meanwhile", `${longest.toFixed(0)} ms`),
    ];
  });

/**
 * Expects the ages in ascending order. With 30 of them, 0.95 gives index 28; with none the result
 * is NaN.
 */
const at = (ages: readonly number[], part: number) => `${String(ages[Math.floor(ages.length * part)] ?? NaN)} ms`;

/**
 * Replaces the page's camera by one in which something moves and a corner turns white for a moment each second. Four
 * fields beside it tell which second of sixteen it is.
 */
const playGame = (program: Page) =>
  program.evaluate(() => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 1280, height: 720 });
    const context = canvas.getContext("2d") as CanvasRenderingContext2D;
    const stream = canvas.captureStream(30);
    setInterval(() => {
      const now = Date.now();
      context.fillStyle = `hsl(${String((now / 20) % 360)} 60% 40%)`;
      context.fillRect(0, 0, 1280, 720);
      context.fillStyle = "#206040";
      for (let ball = 0; ball < 40; ball++)
        context.fillRect((now / (2 + (ball % 7)) + ball * 90) % 1280, 100 + ((ball * 53) % 600), 60, 20);
      const second = Math.floor(now / 1000);
      // The first field is white for the first 300 ms of a second, and the other four show the
      // second's lowest bits. Second 1,000,005 is 5 modulo 16, so the fields for 1 and 4 are
      // white.
      for (const [index, isWhite] of [now % 1000 < 300, ...[1, 2, 4, 8].map((bit) => !!(second & bit))].entries()) {
        context.fillStyle = isWhite ? "white" : "black";
        context.fillRect(index * 100, 0, 100, 90);
      }
    }, 10);
    navigator.mediaDevices.getUserMedia = () => Promise.resolve(stream);
  });

const firstPicture = (viewer: Page) =>
  viewer.evaluate(async () => {
    const video = () => document.querySelector<HTMLVideoElement>("game-stream-playback .frame > video");
    while (!video()?.getVideoPlaybackQuality().totalVideoFrames) await new Promise((next) => setTimeout(next, 5));
    return Date.now();
  });

const agesOfFlashes = (viewer: Page) =>
  viewer.evaluate(async (seconds) => {
    const video = document.querySelector<HTMLVideoElement>("game-stream-playback .frame > video");
    const picture = new OffscreenCanvas(5, 1).getContext("2d", { willReadFrequently: true });
    if (!video || !picture) return [];
    const ages: number[] = [];
    // Starts as white so that a flash already under way isn't counted, as its beginning was
    // missed.
    let wasWhite = true;
    for (const end = Date.now() + seconds * 1000; Date.now() < end;) {
      await new Promise((shown) => video.requestVideoFrameCallback(shown));
      const now = Date.now();
      const { videoWidth: width, videoHeight: height } = video;
      // Shrinks a small patch near the middle of a field to one pixel, scaled to the size at which
      // the video arrives. At 640x360 the patch of field 2 starts at x = 245 * 640 / 1280 = 122.5
      // and y = 20.
      for (let index = 0; index < 5; index++)
        picture.drawImage(video, ((index * 100 + 45) * width) / 1280, (40 * height) / 720, 4, 4, index, 0, 1, 1);
      const { data } = picture.getImageData(0, 0, 5, 1);
      const [isWhite, ...bits] = [0, 4, 8, 12, 16].map((at) => (data[at] ?? 0) > 128);
      const second = bits.reduce((sum, isOn, index) => sum + (isOn ? 2 ** index : 0), 0);
      // A flash begins with its second, so the time since then is the picture's age. At
      // 1,000,005,180 ms with 5 on the fields, (1,000,005,180 - 5000) % 16,000 gives 180 ms. Ages
      // of 16 seconds or more would wrap.
      if (isWhite && !wasWhite) ages.push((now - second * 1000) % 16_000);
      wasWhite = !!isWhite;
    }
    return ages;
  }, seconds);

/** Receives the game as a page does, and drops it. */
async function watch(address: string) {
  const socket = new WebSocket(address);
  await once(socket, "message"); // it is on air
  let id = 0;
  // Takes the next message as the answer without comparing ids, so the requests must go one after
  // another.
  const ask = async <T>(name: ViewerRequest["name"], data: unknown = null) => {
    socket.send(JSON.stringify({ id: ++id, name, data }));
    const [answer] = (await once(socket, "message")) as [Buffer];
    return (JSON.parse(answer.toString()) as { data: T }).data;
  };
  const rtpCapabilities = await ask("getRouterRtpCapabilities");
  // Not awaited until the server has been given the DTLS parameters in the next request.
  const connecting = connectMedia(await ask<MediaTransport["parameters"]>("createWebRtcTransport"));
  await ask("connectWebRtcTransport", { dtlsParameters });
  const { close } = await connecting;
  await ask("connectConsumers", { rtpCapabilities });
  await ask("resumeConsumers");
  return () => {
    close();
    socket.close();
  };
}
