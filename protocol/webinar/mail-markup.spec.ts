/*
 * Turns blocks and templates into mails and checks the markup, subject and plain text that come
 * out. The tests share one webinar, whose title holds an ampersand and the name of a variable, so
 * the expected texts show both that words are escaped and that braces inside a title stay as they
 * are.
 */
import { doIUseEmail } from "@jsx-email/doiuse-email";
import { expect, it } from "vitest";
import { escapeMarkup, shownText } from "../markup.ts";
import { blockMarkup, deadButtonIn, mailedWebinar, writtenMail } from "./mail-markup.ts";
import { defaultTemplate, mailKeys, newEmailBlock } from "./mail-template.ts";

/**
 * Eight o'clock UTC on July 1 is 10:00 AM in Berlin's summer time, the hour that the plain text
 * below has to tell.
 */
const webinar = mailedWebinar({
  eventName: "Tea & {join_link}",
  hostName: "Maya",
  startTime: Date.UTC(2026, 6, 1, 8),
  endTime: Date.UTC(2026, 6, 1, 9),
  clientInfo: { timeZone: "Europe/Berlin" },
});

// In the second case the closing i also ends the b opened inside it, so the later closing b finds
// nothing open and disappears.
it.each([
  ["Hi <b>you", "Hi <b>you</b>"],
  ["<i><b>x</i>y</b>", "<i><b>x</b></i>y"],
  ["1 < 2 & &amp; 3", "1 &#60; 2 &amp; &amp; 3"],
  ['<b onclick="x" style="color:red">x</b><img src=x onerror=x>', "<b>x</b>"],
  ["a<script>x</script>b<style>", "ab"],
  [
    '<a href="javascript:x">x</a> <a href=example.com/a?b="c>y</a>',
    '<a>x</a> <a href="https://example.com/a?b=&#34;c">y</a>',
  ],
  ["{{webinar_name}}\n{{nothing}}", "Tea &amp; {join_link}<br>{{nothing}}"],
  ["{recording_link}", "View Recording"],
])("makes harmless markup of %s", (content, markup) => {
  // The block's own div is cut off, so that the cases state just what became of their content.
  const inside = blockMarkup(newEmailBlock("text", { content }), webinar).replace(/^<div[^>]*>|<\/div>$/g, "");
  expect(inside).toBe(markup);
});

it.each([
  ["", true],
  ["javascript:x", true],
  ["example.com/more", false],
  ["{join_link}", false],
  ["{recording_link}", false], // there may be a recording by then
])("finds the button without a way: %j", (url, isDead) => {
  // This button has an address, so the search must pass over it and judge the second one.
  const linked = newEmailBlock("button", { url: "https://example.com" });
  const button = newEmailBlock("button", { url });
  expect(deadButtonIn({ subject: "", blocks: [linked, button] })).toBe(isDead ? button : undefined);
});

it("reads markup as the text that it was", () => {
  const text = `Tea & "<b>" &amp; &#39;`;
  expect(shownText(escapeMarkup(text))).toBe(text);
});

it("writes a mail of nothing but tags in no time, and one of an unknown zone by the clocks of UTC", () => {
  // At most 50 tags are open at a time and the closing i matches none, so 50 b tags open and 50
  // close at the end.
  const deep = newEmailBlock("text", { content: "<b>x</i>".repeat(100_000) });
  const before = process.cpuUsage();
  const markup = blockMarkup(deep, webinar);
  // CPU time comes in microseconds, so this allows two seconds, not counting time spent waiting.
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
  expect(markup.match(/<b>/g)?.length).toBe(markup.match(/<\/b>/g)?.length);
  expect(mailedWebinar({ startTime: 0, clientInfo: { timeZone: "Etc/Unknown" } }).zone).toBe("(UTC +00:00)");
});

it("leaves out what names its webinar or links its recording by the thousand", () => {
  // Escaping makes each ampersand five letters: the name grows to 1000 and the address to over
  // 20,000, each named 5000 times below.
  const long = { ...webinar, name: "&".repeat(200), recording: `https://example.com/${"&".repeat(4000)}` };
  const flood = ["{{webinar_name}}", "{recording_link}"].map((word) =>
    newEmailBlock("text", { content: word.repeat(5000) }),
  );
  const { subject, html } = writtenMail(
    { subject: "{{webinar_name}}".repeat(5000), blocks: [newEmailBlock("text", { content: "Hi" }), ...flood] },
    long,
  );
  expect(html).toContain("Hi");
  expect(subject.length + html.length).toBeLessThan(500_000);
});

it("writes mails that ordinary programs show as they are", () => {
  const picture = newEmailBlock("image", { src: "/webinar/media/a.png", width: "50%" });
  const film = newEmailBlock("video", { videoUrl: "https://films.example/1", thumbnailSrc: "/webinar/media/b.png" });
  // The two half-width blocks share a line, where 252 pixels remain for each; the picture at 50%
  // gets 126.
  const more = [{ ...picture, width: "half" }, { ...film, width: "half" }, newEmailBlock("divider")];
  const clients = ["gmail.*", "outlook.*", "apple-mail.*", "yahoo.*"];
  // Differences that lose nothing, such as square corners.
  const bearable = /body|role attribute|border-radius/;
  for (const key of mailKeys) {
    const { subject, blocks } = defaultTemplate(key);
    const { html } = writtenMail({ subject, blocks: [...blocks, ...more] }, webinar);
    const result = doIUseEmail(`<!doctype html><html><body>${html}</body></html>`, { emailClients: clients });
    const errors = "errors" in result ? result.errors : [];
    expect(errors.filter((error) => !bearable.test(error))).toEqual([]);
  }
});

it("tells time and links as plain text too", () => {
  const { text } = writtenMail(defaultTemplate("confirmation"), webinar);
  expect(text).toContain("Wednesday, July 1, 2026\n10:00 AM - 11:00 AM (UTC +02:00)");
  expect(text).toContain("Join Webinar: {join_link}");
});
