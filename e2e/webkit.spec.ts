/*
 * Takes a registration and a call through WebKit, the engine behind Safari, with the `WebKit`
 * driver in place of a Playwright page. The other people in the tests still use Playwright's
 * pages. Each test gets a fresh browser from the fixture, which also fails the test if the page
 * complained of errors.
 */
import { createMeeting } from "./meeting.ts";
import { isWebKitHere } from "./other-browsers.ts";
import { expect, test as base } from "./people.ts";
import { publishWebinar } from "./registration-page.ts";
import { WebKit } from "./webkit.ts";

const test = base.extend<{ webkit: WebKit }>({
  webkit: async ({ browserName: _ }, use) => {
    const webkit = await WebKit.open();
    await use(webkit);
    // Has to be read before the browser closes, as the list lives in the page. It starts anew with
    // each `goto`, so it covers the page opened last.
    expect(await webkit.complaints).toEqual([]);
    await webkit.close();
  },
});
test.skip(!isWebKitHere, "Needs WebKit's driver");

test("somebody registers with Safari's engine on a phone, and keeps the ticket", async ({
  webkit,
  backend,
  person,
}) => {
  const { meeting } = await publishWebinar(await person("Maya Lindqvist"));
  await webkit.goto(`${backend.url}/join-paid-event/${meeting.eventNumber}`);
  await webkit.fill("Full Name", "Nora");
  await webkit.fill("Email Address", "nora@example.com");
  await webkit.press("Save my seat");
  await webkit.sees("You are registered for Design systems that last");
  await webkit.press("Close");
  await webkit.press("Your ticket");
  await webkit.sees("You are registered for Design systems that last");
});

/** Replaces calls by one that agrees to everything and carries nothing. */
function standInForCalls() {
  // The position in this list becomes the `mid` of the section: audio gets 0 and video 1.
  const codecs = [
    "audio 9 UDP/TLS/RTP/SAVPF 111\r\na=rtpmap:111 opus/48000/2",
    "video 9 UDP/TLS/RTP/SAVPF 96\r\na=rtpmap:96 VP8/90000",
  ];
  const sdp = `v=0\r\no=- 1 1 IN IP4 127.0.0.1\r\ns=-\r\nt=0 0\r\n${codecs.map((codec, mid) => `m=${codec}\r\na=mid:${String(mid)}\r\n`).join("")}`;
  // The state stays "new" and no event is fired, so a call is offered but never connects. What the
  // test checks after this are messages, which arrive without one.
  class Call extends EventTarget {
    connectionState = "new";
    iceGatheringState = "new";
    addTransceiver() {}
    close() {}
    createOffer = () => Promise.resolve({ type: "offer", sdp });
    getStats = () => Promise.resolve(new Map());
  }
  // This function reaches the page as source text, so everything it uses must be inside it or
  // belong to the browser.
  Object.assign(window, { RTCPeerConnection: Call });
}

test("a guest with Safari's engine reads why there are no calls, and with calls writes to the host", async ({
  webkit,
  backend,
  person,
}) => {
  const hanna = await person("Hanna Berg");
  const meeting = await createMeeting(hanna);
  await hanna.evaluate((number) => sessionStorage.setItem("lseid", number), meeting.eventNumber);
  await hanna.goto(meeting.link.replace("/home/", "/room/"));
  await hanna.getByRole("button", { name: "Start event", exact: true }).click();

  // The meeting's link is a path. Playwright's pages complete it themselves, but this browser
  // needs the full address.
  await webkit.goto(backend.url + meeting.link);
  await webkit.sees("This browser can’t open events");
  await webkit.run(standInForCalls);
  await webkit.fill("Full Name", "Nora");
  await webkit.press("Join Event");
  await webkit.press("Turn camera on");
  await webkit.sees("Camera is on");
  await webkit.press("Turn camera off");
  await webkit.press("Join event");
  await webkit.press("Messages");
  await webkit.fill("Message everyone", "Good evening from my phone");
  await webkit.press("Send message");
  await hanna
    .getByRole("navigation", { name: "Controls" })
    .getByRole("button", { name: /^Messages/ })
    .click();
  await expect(hanna.getByText("Good evening from my phone")).toBeVisible();
});
