import { once } from "node:events";
import { createServer } from "node:net";
import { SignJWT } from "jose";
import { expect, it, vi } from "vitest";
import { GoogleSignIn } from "./google-sign-in.ts";
import type { AppWindow } from "./webshell/web-shell.ts";

const port = 20_000 + (process.pid % 10_000);
const window = { focus: () => Promise.resolve() } as AppWindow;
const token = (nonce: string, audience = "client") =>
  new SignJWT({ nonce }).setProtectedHeader({ alg: "HS256" }).setAudience(audience).sign(new Uint8Array(32));

/** Signs in with a browser that does what the test says. */
async function signIn(browser: (query: URLSearchParams, answer: (form: object) => Promise<number>) => Promise<void>) {
  const google = new GoogleSignIn(
    "client",
    async (url) => {
      const query = new URL(url).searchParams;
      const answer = async (form: object) => {
        const body = new URLSearchParams({ ...form });
        return (await fetch(query.get("redirect_uri") ?? "", { method: "POST", body })).status;
      };
      void browser(query, answer);
      await Promise.resolve();
    },
    port,
  );
  return google.calls.signInWithGoogle(window);
}

it("takes the token of its own flow only", async () => {
  const refused: number[] = [];
  const signedIn = await signIn(async (query, answer) => {
    const [state, nonce] = [query.get("state") ?? "", query.get("nonce") ?? ""];
    refused.push(await answer({ state: "guess", id_token: await token(nonce) }));
    refused.push(await answer({ state, id_token: await token("another") }));
    refused.push(await answer({ state, id_token: await token(nonce, "another client") }));
    await answer({ state, id_token: await token(nonce) });
  });
  expect(refused).toEqual([400, 400, 400]);
  expect(signedIn.idToken.split(".")).toHaveLength(3);
});

it("tells a refusal, and gives way to a second try", async () => {
  await expect(
    signIn(async (query, answer) => void (await answer({ state: query.get("state"), error: "access_denied" }))),
  ).rejects.toThrow("Google did not sign you in.");

  const opened = vi.fn(() => Promise.resolve());
  const google = new GoogleSignIn("client", opened, port);
  const other = createServer().listen(port, "127.0.0.1");
  await once(other, "listening");
  await expect(google.calls.signInWithGoogle(window)).rejects.toThrow("Another program");
  await new Promise((closed) => other.close(closed));

  const first = google.calls.signInWithGoogle(window);
  await expect.poll(() => opened).toHaveBeenCalledOnce();
  const second = google.calls.signInWithGoogle(window);
  await expect(first).rejects.toThrow("Another Google sign-in was started.");
  await expect.poll(() => opened).toHaveBeenCalledTimes(2);
  const third = google.calls.signInWithGoogle(window);
  await expect(second).rejects.toThrow("Another");
  third.catch(() => {});
});
