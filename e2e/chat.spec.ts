import type { Page } from "@playwright/test";
import { control, createMeeting, join, start, switchGroupsOn } from "./meeting.ts";
import { expect, test } from "./people.ts";
import { standIn } from "./stand-in.ts";

const write = async (page: Page, readers: string, text: string) => {
  // `fill` also focuses the box, which is why the key press that follows needs no target.
  await page.getByRole("textbox", { name: `Message ${readers}` }).fill(text);
  await page.keyboard.press("Enter");
};
const messages = (page: Page, chat = "Messages") => page.getByRole("log", { name: chat }).locator("message-bubble");

/** Opens the messages by the button, whose name also tells how many are unread. */
const openMessages = (page: Page) =>
  page
    .getByRole("navigation", { name: "Controls" })
    .getByRole("button", { name: /^Messages/ })
    .click();

/** Collects everything that the room sends to a page, as text. */
function wireOf(page: Page) {
  const frames: string[] = [];
  page.on("websocket", (socket) => socket.on("framereceived", ({ payload }) => frames.push(payload.toString())));
  return frames;
}

test("messages, a file and a private word, over a lost connection", async ({ person, visitor }) => {
  const [hanna, bo, cy] = [await person("Hanna Berg"), await visitor(), await visitor()];
  const heardByCy = wireOf(cy);
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting);
  await join(bo, meeting, "Bo");
  await join(cy, meeting, "Cy");

  await openMessages(hanna);
  await write(hanna, "everyone", "Hello <img src=x onerror=alert(1)> https://example.com/plan");
  await expect(cy.getByText("sent a message to everyone")).toBeVisible();
  await cy.getByText("sent a message to everyone").click();
  // The tag has to appear as literal text. Had the page parsed it as markup, it would be missing
  // from the text.
  await expect(messages(cy)).toHaveText([/Hello <img src=x onerror=alert\(1\)>/]);
  await expect(messages(cy).getByRole("link")).toHaveAttribute("href", "https://example.com/plan");

  // Bo is cut off for ten seconds; what he writes meanwhile and what he misses both arrive, once and in order.
  await openMessages(bo);
  await bo.context().setOffline(true);
  // The page has to notice the loss before the host writes on, or the messages might still get
  // through directly.
  await expect(bo.getByText("Connection lost")).toBeVisible();
  await write(hanna, "everyone", "Are you still there?");
  await write(hanna, "everyone", "We go on");
  await bo.context().setOffline(false);
  // A list demands exactly these bubbles in this order, so a message delivered twice after the
  // reconnection fails as much as a lost one.
  await expect(messages(bo)).toHaveText([/Hello/, "Are you still there?", "We go on"]);
  await write(bo, "everyone", "Back again");
  await expect(messages(hanna)).toHaveText([/Hello/, "Are you still there?", "We go on", "Back again"]);

  // Waiting starts before the click, as the event could otherwise fire unheard. The download below
  // is awaited the same way.
  const chooser = hanna.waitForEvent("filechooser");
  await hanna.getByRole("button", { name: "Add files" }).click();
  await (
    await chooser
  ).setFiles({ name: "plan.html", mimeType: "text/html", buffer: Buffer.from("<script>alert(1)</script>") });
  await hanna.getByRole("button", { name: "Send message" }).click();
  const saved = bo.waitForEvent("download");
  await messages(bo).last().getByRole("button", { name: "Download" }).click();
  expect((await saved).suggestedFilename()).toBe("plan.html");

  await hanna.getByRole("group", { name: "Bo" }).hover();
  await hanna.getByRole("button", { name: "Message Bo privately" }).click();
  await write(hanna, "Bo", "Between us");
  await bo.getByText("messaged you in private").click();
  // Each side's private chat bears the other's name, so one conversation is looked up under two
  // titles.
  await expect(messages(bo, "Hanna")).toHaveText(["Between us"]);
  await write(bo, "Hanna", "Of course");
  await expect(messages(hanna, "Bo")).toHaveText(["Between us", "Of course"]);
  await expect(hanna.getByRole("textbox", { name: "Message Bo" })).toHaveValue("");

  await switchGroupsOn(hanna);
  await control(cy, "New group").click();
  await openMessages(hanna);
  await hanna.getByRole("menuitem", { name: "Group Chat" }).click();
  await write(hanna, "your group", "Only us here");
  await bo.getByText("sent a message to group").click();
  await expect(messages(bo, "Group Chat")).toHaveText(["Only us here"]);

  // Hanna closes her page and comes back by the link.
  const back = await hanna.context().newPage();
  // The new page was opened in the same context first, so it shares the host's sign-in.
  await hanna.close();
  await back.goto("/dashboard");
  await start(back, meeting);
  await bo.getByRole("group", { name: "Hanna" }).hover();
  await bo.getByRole("button", { name: "Message Hanna privately" }).click();
  await write(bo, "Hanna", "There you are");
  await back.getByText("messaged you in private").click();
  for (const [page, chat] of [
    [bo, "Hanna"],
    [back, "Bo"],
  ] as const)
    await expect(messages(page, chat)).toHaveText(["Between us", "Of course", "There you are"]);

  // Proves that the recorder works; with an empty list the next check would pass without showing
  // anything.
  expect(heardByCy.some((frame) => frame.includes("Hello"))).toBe(true);
  expect(heardByCy.some((frame) => /Between us|Of course|Only us here/.test(frame))).toBe(false);
});

test("a GIF from the search service", async ({ backend, person, visitor }) => {
  // A function, since the body of a `Response` can be read only once and the picture may be
  // fetched several times.
  const picture = () =>
    new Response(Buffer.from("R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7", "base64"), {
      headers: { "content-type": "image/gif" },
    });
  const service = await standIn({
    "GET /v1/categories": { tags: [] },
    "GET /v1/search": () => {
      // `service` is still being assigned when this handler is defined. That works because the
      // handler runs only on a request, after `standIn` has returned.
      const rendition = { url: `${service.url}/tea.gif` };
      return { results: [{ content_description: "a cup of tea", media: [{ tinygif: rendition, gif: rendition }] }] };
    },
    "GET /tea.gif": picture,
  });
  await backend.restart({ VIMO_GIF_SERVICE: service.url, VIMO_GIF_KEY: "the key" });
  const [hanna, bo] = [await person("Hanna Berg"), await visitor()];
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting);
  await join(bo, meeting, "Bo");
  await openMessages(bo);

  await openMessages(hanna);
  await hanna.getByRole("button", { name: "GIF" }).click();
  await hanna.getByLabel("Search GIFs").fill("tea");
  await hanna.keyboard.press("Enter");
  await hanna.getByRole("button", { name: "Send a cup of tea" }).click();
  const shown = messages(bo).getByRole("img");
  // An image that failed to load has a natural width of 0, so 1 shows that the picture itself
  // arrived.
  await expect.poll(() => shown.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1);
  expect(service.asked.find(({ path }) => path === "/v1/search")?.query).toMatchObject({ q: "tea", key: "the key" });
});
