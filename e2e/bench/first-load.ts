/*
 * Measures the bytes that travel to a new visitor, first for the sign-in page and then for a guest
 * who goes through the device check into a room. The back end is stopped and started again first,
 * so its start can be timed too. Both weights for the guest come from the same running count, and
 * the rows show the differences between the stages.
 */
import { createMeeting, enterDeviceCheck, passDeviceCheck, start } from "../meeting.ts";
import { inWorld } from "../visitors.ts";
import { weigh } from "../wire.ts";

/** How long a newcomer waits for the sign-in page with an empty cache, and how much more loads on the way to a room. */
export const measure = () =>
  inWorld(async ({ backend, host, visitor }) => {
    await backend.kill();
    const asked = performance.now();
    await backend.start();
    const ready = performance.now() - asked;
    const newcomer = await visitor();
    const signIn = weigh(newcomer);
    await newcomer.goto("/login", { waitUntil: "networkidle" });
    const paint = await newcomer.evaluate(
      () => performance.getEntriesByName("first-contentful-paint")[0]?.startTime ?? NaN,
    );

    const meeting = await createMeeting(host);
    await start(host, meeting);
    const guest = await visitor();
    const onTheWay = weigh(guest);
    // The room is held back until the device check is there.
    let letGo = () => {};
    const isChecking = new Promise<void>((resolve) => (letGo = resolve));
    // Scripts and styles that the page asks for once a room-visit element exists wait here until
    // letGo is called. After that the promise stays resolved, so later requests pass at once.
    await guest.route(/\.(js|css)$/, async (route) => {
      if (await guest.locator("room-visit").count()) await isChecking;
      await route.continue();
    });
    await enterDeviceCheck(guest, meeting, "Guest");
    // Has to be read before letGo, or files of the room would count as part of the device check.
    const deviceCheck = await onTheWay();
    letGo();
    await passDeviceCheck(guest);
    await guest.waitForLoadState("networkidle");
    const room = await onTheWay();

    const kilobytes = (bytes: number) => `${(bytes / 1024).toFixed(0)} KB`;
    const first = await signIn();
    return [
      { name: "First load of the sign-in page, scripts and styles as they are sent", value: kilobytes(first) },
      { name: "Before the device check of an event, more than that", value: kilobytes(deviceCheck - first) },
      { name: "While people check their devices", value: kilobytes(room - deviceCheck) },
      { name: "Start of the back end", value: `${ready.toFixed(0)} ms` },
      { name: "Address entered to first paint", value: `${paint.toFixed(0)} ms` },
    ];
  });
