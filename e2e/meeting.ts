import type { Page } from "@playwright/test";
import type { EventRecord } from "../protocol/event-record.ts";
import { expect } from "./people.ts";

export interface Meeting {
  eventNumber: string;
  passcode: string;
  /** The link in an invitation. */
  link: string;
}

/** A name that is longer than any place for it. */
export const longName = "Planning the annual gathering of everybody who designs systems that are meant to last";
/** The window of a laptop. For phones use `devices` of Playwright. */
export const smallWindow = { viewport: { width: 1024, height: 700 } };

/** Asks the platform as its user's own page does. */
export const ask = (page: Page, path: string, body: object) =>
  page.evaluate(
    async ([path, body]) => {
      const headers = { authorization: localStorage.getItem("jwt") ?? "", "content-type": "application/json" };
      const address = (window.vimo?.desktopRestUrl ?? "") + path;
      const answer = await fetch(address, { method: "POST", headers, body });
      return (await answer.json()) as {
        eventNumber: string;
        eventPass: string;
        event: EventRecord & { eventId: number };
      };
    },
    [path, JSON.stringify(body)] as const,
  );

/** Creates an event in the host's name, without the dialogs that are tried elsewhere. */
export async function createMeeting(host: Page, event: Partial<EventRecord> = {}): Promise<Meeting> {
  const { eventNumber, eventPass } = await ask(host, "/event/generateEventDetail", {});
  const usual = {
    eventName: longName,
    layout: "square",
    isScheduleMode: true,
    startTime: Date.now(),
    endTime: Date.now() + 3_600_000,
    enablePassword: true,
  };
  await ask(host, "/event/createEvent", { event: { ...usual, eventNumber, eventPass, ...event } });
  return { eventNumber, passcode: eventPass, link: `/home/${eventNumber}?pwd=${eventPass}` };
}

/** Changes an event in the host's name, before it begins or while it runs. */
export async function changeMeeting(host: Page, { eventNumber }: Meeting, changes: Partial<EventRecord>) {
  const { event } = await ask(host, "/event/getEventByEventNumber", { eventnumber: eventNumber });
  await ask(host, "/event/updateEventById", { event: { ...event, ...changes } });
}

/** For people whose picture matters, as cameras are what scenarios cost most. */
export const withCamera = true;

/** Lets the host enter as the dashboard's start buttons do. */
export async function start(host: Page, { eventNumber, link }: Meeting, hasCamera = false) {
  await host.evaluate((number) => sessionStorage.setItem("lseid", number), eventNumber);
  await host.goto(link.replace("/home/", "/room/"));
  await passDeviceCheck(host, hasCamera);
}

/** Lets a guest enter by the invitation link. */
export async function join(guest: Page, meeting: Pick<Meeting, "link">, name: string, hasCamera = false) {
  await enterDeviceCheck(guest, meeting, name);
  await passDeviceCheck(guest, hasCamera);
}

export async function enterDeviceCheck(guest: Page, { link }: Pick<Meeting, "link">, name: string) {
  await guest.goto(link);
  await guest.getByLabel("Full Name").fill(name);
  await guest.getByRole("button", { name: "Join Event", exact: true }).click();
  await guest.getByRole("button", { name: "Join event", exact: true }).waitFor();
}

/** Enters the room with the microphone on, and the camera if it matters. */
export async function passDeviceCheck(page: Page, hasCamera = false) {
  await page.waitForURL("**/room/**");
  await page.getByRole("button", { name: "Unmute microphone" }).click();
  if (hasCamera) {
    await page.getByRole("button", { name: "Turn camera on" }).click();
    await page.getByText("Camera is on").waitFor();
  }
  await page.getByRole("button", { name: /^(join|start) event$/i }).click();
  await control(page, hasCamera ? "Camera" : "Microphone")
    .and(page.locator("[aria-pressed=true]"))
    .waitFor();
}

/** Lets the host switch groups on. */
export async function switchGroupsOn(host: Page) {
  await host.getByRole("button", { name: "Lobby and groups" }).click();
  await host.getByRole("radiogroup", { name: "Groups", exact: true }).getByRole("radio", { name: "Enable" }).click();
  await host.keyboard.press("Escape");
}

/** A button of the bar below the room. */
export const control = (page: Page, name: string | RegExp) =>
  page.getByRole("navigation", { name: "Controls" }).getByRole("button", { name, exact: true });

/** Whether one part of a page lies over any of the others. */
export const covers = (page: Page, one: string, others: string) =>
  page.evaluate(
    ([above, below]) => {
      const top = document.querySelector(above)?.getBoundingClientRect() ?? new DOMRect();
      return [...document.querySelectorAll(below)].some((element) => {
        const { left, right, top: upper, bottom } = element.getBoundingClientRect();
        return top.left < right && left < top.right && top.top < bottom && upper < top.bottom;
      });
    },
    [one, others] as const,
  );

export interface Perceived {
  /** New pictures within the last moment. */
  frames: number;
  width: number;
  /** The loudest sample of the last moment. */
  loudness: number;
}

/** What a page shows and plays of each other person, by name. */
export const perceive = (page: Page) =>
  page.evaluate(async () => {
    const audio = new AudioContext();
    const tiles = [...document.querySelectorAll("app-peer .tile")];
    const videos = new Map(tiles.map((tile) => [tile.getAttribute("aria-label") ?? "", tile.querySelector("video")]));
    const sounds = [...document.querySelectorAll<HTMLAudioElement>("audio[data-peer]")];
    const voices = new Map(sounds.map((sound) => [sound.dataset["peer"] ?? "", sound.srcObject]));
    const people = [...new Set([...videos.keys(), ...voices.keys()])].map((name) => {
      const [video, voice] = [videos.get(name), voices.get(name)];
      const analyser = new AnalyserNode(audio, { fftSize: 4096 });
      if (voice instanceof MediaStream) audio.createMediaStreamSource(voice).connect(analyser);
      return { name, video, frames: 0, analyser, loudness: 0 };
    });
    for (const person of people) {
      const count = () => {
        person.frames++;
        person.video?.requestVideoFrameCallback(count);
      };
      person.video?.requestVideoFrameCallback(count);
    }
    const samples = new Float32Array(4096);
    for (let turn = 0; turn < 12; turn++) {
      await new Promise((next) => setTimeout(next, 90)); // the fake microphone beeps once a second
      for (const person of people) {
        person.analyser.getFloatTimeDomainData(samples);
        person.loudness = Math.max(person.loudness, ...samples);
      }
    }
    await audio.close();
    return Object.fromEntries(
      people.map(({ name, video, frames, loudness }): [string, Perceived] => [
        name,
        { frames, width: video?.videoWidth ?? 0, loudness },
      ]),
    );
  });

/** Waits until a page shows moving pictures of the others and plays their voices. */
export async function seesAndHears(page: Page, ...names: string[]) {
  await expect
    .poll(async () => {
      const perceived = await perceive(page);
      return names.filter((name) => (perceived[name]?.frames ?? 0) > 0 && (perceived[name]?.loudness ?? 0) > 0.01);
    })
    .toEqual(names);
}

/** Waits until only these people are heard on a page, by the sound that it plays. */
export async function hearsOnly(page: Page, ...names: string[]) {
  await expect
    .poll(async () => {
      const heard = Object.entries(await perceive(page)).filter(([, { loudness }]) => loudness > 0.01);
      return heard.map(([name]) => name).sort();
    })
    .toEqual(names);
}
