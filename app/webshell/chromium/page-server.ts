// The loopback server behind the page's address: page files, media, and one socket for each window.
import { randomUUID, timingSafeEqual } from "node:crypto";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import type { Duplex } from "node:stream";
import { getRequestListener } from "@hono/node-server";
import { WebSocketServer, type WebSocket } from "ws";
import type { WebShellHost } from "../web-shell.ts";
import { desktopOrigin } from "../../../protocol/page-policy.ts";
import { pageHost } from "./browser.ts";

export const mediaPath = "/~media/";
/** The window's id is in the query, as Chromium remembers a window's size by its path. */
const openPath = "/~open?";
const socketPath = "/~socket/";

interface Visitors {
  /** Resolves with true once the window with this id may load its page, or with false for an unknown id. */
  admit(windowId: string): Promise<boolean>;
  /** `page` is the id of this load of the window's page. */
  connect(windowId: string, page: string, socket: WebSocket): boolean;
}

export class PageServer {
  readonly #host: WebShellHost;
  readonly #visitors: Visitors;
  /**
   * A cookie that only our windows have, so that other programs and foreign pages are turned away. It is handed to the
   * browser itself, as a window's address stands among the words that start it, for all who use this computer.
   */
  readonly pass = { name: "pass", value: randomUUID(), url: desktopOrigin, httpOnly: true, sameSite: "Strict" };
  readonly #sockets = new WebSocketServer({ noServer: true, maxPayload: 256 * 1024 * 1024 });
  readonly #server = createServer((request, response) => {
    this.#answer(request, response).catch((error: unknown) => {
      this.#host.log("error", "Page server:", request.url, error);
      response.destroy();
    });
  });

  constructor(host: WebShellHost, visitors: Visitors) {
    this.#host = host;
    this.#visitors = visitors;
    this.#server.on("upgrade", (request, socket, head) => this.#upgrade(request, socket, head));
  }

  async listen() {
    await new Promise<void>((ready, fail) => this.#server.on("error", fail).listen(0, "127.0.0.1", ready));
    return (this.#server.address() as AddressInfo).port;
  }

  close() {
    this.#server.close();
    this.#server.closeAllConnections();
    for (const socket of this.#sockets.clients) socket.terminate();
  }

  openAddress = (windowId: string) => `${desktopOrigin}${openPath}${windowId}`;
  windowOf = (address: string) => address.split(`${desktopOrigin}${openPath}`)[1];
  socketPath = (windowId: string) => `${socketPath}${windowId}`;

  async #answer(request: IncomingMessage, response: ServerResponse) {
    const path = request.url ?? "/";
    if (path.startsWith(openPath) && request.headers.host === pageHost) {
      const admitted = await this.#visitors.admit(path.slice(openPath.length));
      response.writeHead(admitted ? 303 : 403, admitted ? { Location: "/" } : {}).end();
      return;
    }
    if (!this.#isOurs(request) || (request.method !== "GET" && request.method !== "HEAD")) {
      response.writeHead(403).end();
      return;
    }
    await this.#serve(request, response);
  }

  readonly #serve = getRequestListener((request) => {
    const { pathname, search } = new URL(request.url);
    if (!pathname.startsWith(mediaPath)) return this.#host.servePage(request);
    return this.#host.serveMedia(pathname.slice(mediaPath.length) + search, request.headers.get("range"));
  });

  #upgrade(request: IncomingMessage, socket: Duplex, head: Buffer) {
    socket.on("error", () => {});
    const [id, page = ""] = (request.url ?? "").split(socketPath)[1]?.split("?") ?? [];
    if (!id || !this.#isOurs(request) || request.headers.origin !== desktopOrigin) {
      socket.end("HTTP/1.1 403 Forbidden\r\n\r\n");
      return;
    }
    this.#sockets.handleUpgrade(request, socket, head, (webSocket) => {
      if (!this.#visitors.connect(id, page, webSocket)) webSocket.close();
    });
  }

  #isOurs({ headers }: IncomingMessage) {
    const given = Buffer.from(/(?:^|;\s*)pass=([^;]+)/.exec(headers.cookie ?? "")?.[1] ?? "");
    const pass = Buffer.from(this.pass.value);
    const hasPass = given.length === pass.length && timingSafeEqual(given, pass);
    return hasPass && headers.host === pageHost && (headers.origin ?? desktopOrigin) === desktopOrigin;
  }
}
