// Sign-in with Google in the user's own browser. The answer comes back to a listener on this computer.
import { randomBytes } from "node:crypto";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import { text } from "node:stream/consumers";
import { decodeJwt } from "jose";
import type { GoogleSignIn as SignedIn } from "../protocol/bridge.ts";
import type { BridgeHandlers } from "./bridge.ts";

const path = "/google/callback";
const timeLimit = 2 * 60 * 1000;
const largestAnswer = 64 * 1024;

export class GoogleSignIn {
  readonly #clientId: string;
  readonly #openBrowser: (url: string) => Promise<void>;
  readonly #port: number;
  #end: ((message: string) => void) | undefined;
  #flow: Promise<unknown> | undefined;

  constructor(clientId: string, openBrowser: (url: string) => Promise<void>, port = 17832) {
    this.#clientId = clientId;
    this.#port = port;
    this.#openBrowser = openBrowser;
  }

  readonly calls = {
    signInWithGoogle: async (window) => {
      if (!this.#clientId) throw new Error("This build has no Google sign-in.");
      // A second try ends the first, whose tab in the browser may have been closed.
      this.#end?.("Another Google sign-in was started.");
      await this.#flow?.catch(() => {});
      const flow = this.#signIn();
      this.#flow = flow;
      const signedIn = await flow;
      await window.focus();
      return signedIn;
    },
  } satisfies Partial<BridgeHandlers>;

  async #signIn(): Promise<SignedIn> {
    const state = randomBytes(24).toString("base64url");
    const nonce = randomBytes(24).toString("base64url");
    const answer = Promise.withResolvers<SignedIn>();
    const server = createServer((request, response) => {
      readAnswer(request, { state, nonce, clientId: this.#clientId })
        .then(({ idToken, error }) => {
          if (idToken) answer.resolve({ idToken, nonce });
          else answer.reject(new Error(error));
          reply(response, 200, idToken ? "You are signed in. Go back to Vimo." : "Vimo did not sign you in.");
        })
        .catch(() => reply(response, 400, "This is not the answer that Vimo is waiting for."));
    });
    const limit = setTimeout(() => end("Google sign-in took too long. Please try again."), timeLimit);
    const end = (message: string) => answer.reject(new Error(message));
    this.#end = end;
    try {
      await new Promise<void>((ready, fail) => server.on("error", fail).listen(this.#port, "127.0.0.1", ready)).catch(
        () => {
          throw new Error("Another program is in the way of Google sign-in. Close it and try again.");
        },
      );
      await this.#openBrowser(this.#address(state, nonce));
      return await answer.promise;
    } finally {
      clearTimeout(limit);
      answer.promise.catch(() => {});
      server.close();
      setTimeout(() => server.closeAllConnections(), 1000).unref();
    }
  }

  #address(state: string, nonce: string) {
    const query = new URLSearchParams({
      client_id: this.#clientId,
      redirect_uri: `http://127.0.0.1:${this.#port}${path}`,
      response_type: "id_token",
      response_mode: "form_post",
      scope: "openid email profile",
      prompt: "select_account",
      state,
      nonce,
    });
    return `https://accounts.google.com/o/oauth2/v2/auth?${query}`;
  }
}

interface Expected {
  state: string;
  nonce: string;
  clientId: string;
}

/** Reads the browser's answer and throws if it isn't that of our own sign-in. The back end checks the signature. */
async function readAnswer(request: IncomingMessage, { state, nonce, clientId }: Expected) {
  const isForm = request.headers["content-type"]?.startsWith("application/x-www-form-urlencoded");
  const isShort = Number(request.headers["content-length"] ?? Infinity) <= largestAnswer;
  if (request.method !== "POST" || request.url !== path || !isForm || !isShort) throw new Error("not an answer");
  const form = new URLSearchParams(await text(request));
  if (form.get("state") !== state) throw new Error("another flow");
  const idToken = form.get("id_token");
  if (!idToken) return { error: "Google did not sign you in." };
  const claims = decodeJwt(idToken);
  if (claims["nonce"] !== nonce || claims.aud !== clientId) throw new Error("another flow's token");
  return { idToken };
}

function reply(response: ServerResponse, status: number, message: string) {
  response.writeHead(status, { "Content-Type": "text/html; charset=utf-8", Connection: "close" });
  response.end(`<!doctype html><title>Vimo</title><p style="font: 18px sans-serif; margin: 4em">${message}</p>`);
}
