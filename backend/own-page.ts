import type { IncomingMessage } from "node:http";
import { isIP } from "node:net";
import { desktopOrigin } from "../protocol/page-policy.ts";

/**
 * Tells requests of our own page, and of programs, from those of other web sites. People who look at such a site let it
 * call a back end on their machine or in their house, even under a name of its own that leads there.
 */
export function ownPageOf(publicUrl: string | undefined) {
  const known = publicUrl ? new URL(publicUrl) : null;
  const isOurName = (name: string) =>
    isIP(name.replace(/^\[|\]$/g, "")) || name === "localhost" || name === known?.hostname;
  return ({ headers: { host = "localhost", origin } }: Pick<IncomingMessage, "headers">) => {
    const called = URL.parse(`http://${host}`);
    if (!called || !isOurName(called.hostname)) return false;
    return !origin || [`http://${host}`, `https://${host}`, known?.origin, desktopOrigin].includes(origin);
  };
}
