/*
 * Lets a local HTTP server play the platform and reads the policy header that pageFiles sends with
 * a page. The first page waits for the settings, so one request is enough to see their effect.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { expect, it, onTestFinished } from "vitest";
import { pageSettingsOf } from "../../protocol/page-settings.ts";
import { pageFiles } from "./page-files.ts";

const gifs = { address: "https://gifs.example.org", key: "key", pictures: "https://pictures.example.org" };

it.each([
  ["lets pages reach the services of their platform", gifs, "https://pictures.example.org"],
  ["takes no rule from a platform", { ...gifs, pictures: "x; script-src *" }, undefined],
])("%s", async (_, gifService, allowed) => {
  // The defaults fill all other settings, so the two cases differ only in the picture address.
  const settings = { success: true, ...pageSettingsOf({}), gifService };
  const platform = createServer((_, answer) => answer.end(JSON.stringify(settings)));
  await once(platform.listen(0, "127.0.0.1"), "listening");
  onTestFinished(() => void platform.close());
  // No built page is needed, as a short notice replaces a missing entry document and gets the same
  // headers.
  const pages = pageFiles(tmpdir(), `http://127.0.0.1:${String((platform.address() as AddressInfo).port)}`);
  const policy = (await pages.request("/login")).headers.get("content-security-policy");
  expect(policy).toContain("img-src");
  if (allowed) expect(policy).toContain(allowed);
  else expect(policy).not.toContain("script-src *");
});
