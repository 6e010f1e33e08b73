/*
 * Gives scenarios the steps to make a webinar, enter it in a browser or in the desktop app, and
 * send it to a streaming server. Both ways in turn the invitation link into the room's address and
 * put the event's number into session storage first. Going live has two halves, the way to the
 * question of destination and its answer, which can also be used apart.
 */
import type { Page } from "@playwright/test";
import { type DesktopApp, signUp } from "./desktop-app.ts";
import { control, createMeeting, type Meeting } from "./meeting.ts";
import { emailOf } from "./visitors.ts";

/**
 * Each address ends with a comma, also the last one, and no presenters give an empty string.
 */
export const webinarOf = (host: Page, ...presenters: string[]) =>
  createMeeting(host, {
    eventName: "Design systems that last",
    isScheduleMode: false,
    isWebinarMode: true,
    presenterInviteList: presenters.map((name) => `${emailOf(name)},`).join(""),
  });

async function speak(page: Page) {
  await control(page, "Microphone").click();
  await control(page, "Camera").click();
}

/**
 * The page must already be on the platform's origin, as session storage belongs to one origin and
 * would not be found after the move otherwise.
 */
export async function enter(page: Page, { eventNumber, link }: Meeting) {
  await page.evaluate((number) => sessionStorage.setItem("lseid", number), eventNumber);
  await page.goto(link.replace("/home/", "/room/"));
  await speak(page);
}

/** A webinar in the desktop app of its host. */
export async function hostInApp(app: DesktopApp, ...presenters: string[]) {
  const dashboard = await app.start();
  await signUp(dashboard);
  await dashboard.getByRole("button", { name: "Create event" }).waitFor();
  const webinar = await webinarOf(dashboard, ...presenters);
  const room = await openInApp(app, dashboard, webinar);
  await speak(room);
  return { room, webinar };
}

/** Opens an event's window as the dashboard's start buttons do. */
export async function openInApp(app: DesktopApp, dashboard: Page, event: Meeting) {
  // Hands the dashboard's whole session over to the new window. The number comes last in the list,
  // so it replaces an `lseid` that is already stored.
  await dashboard.evaluate(({ link, eventNumber }) => {
    const session = Object.fromEntries([...Object.entries(sessionStorage), ["lseid", eventNumber]]) as Record<
      string,
      string
    >;
    return window.vimo?.openRoomWindow({ url: link.replace("/home/", "/room/"), session });
  }, event);
  return app.window("room");
}

interface Destination {
  key?: string;
  /** Called in the dialog before the stream starts. */
  beforehand?: () => Promise<void>;
}

export const streamStudio = (page: Page) => page.getByRole("dialog", { name: "Stream Studio" });

/** Goes past the design to the question where the stream goes. */
export async function askForDestination(room: Page) {
  await control(room, "Go live on YouTube").click();
  await streamStudio(room).getByRole("button", { name: "Next" }).click();
}

export async function goLive(room: Page, address: string, destination: Destination = {}) {
  await askForDestination(room);
  await chooseDestination(room, address, destination);
}

/** Fills in where the stream goes, up to the last press. */
export async function chooseDestination(
  room: Page,
  address: string,
  { key = "abcd-efgh", beforehand }: Destination = {},
) {
  await room.getByLabel("Server address").fill(address);
  await room.getByLabel("Stream key").fill(key);
  // Runs with both fields filled in and nothing sent yet, so a caller can still look at the dialog
  // or change it.
  await beforehand?.();
  await room.getByRole("button", { name: "Go live", exact: true }).click();
}
