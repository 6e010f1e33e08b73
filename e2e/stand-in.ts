import { serve } from "@hono/node-server";
import type { AddressInfo } from "node:net";

interface Asked {
  method: string;
  path: string;
  query: Partial<Record<string, string>>;
  headers: Partial<Record<string, string>>;
  body: string;
}
type Answer = object | ((asked: Asked) => object | Promise<object>);

/**
 * Plays an outside service for one test, on a free port. It answers by a table, `{ "GET /v1/search": { results: [] }
 * }`, with JSON or with a `Response`, and notes what it was asked. Specs of the back end may use it too.
 */
export async function standIn(routes: Readonly<Record<string, Answer>>) {
  const asked: Asked[] = [];

  async function answer(request: Request) {
    const { pathname: path, searchParams } = new URL(request.url);
    const question: Asked = {
      method: request.method,
      path,
      query: Object.fromEntries(searchParams),
      headers: Object.fromEntries(request.headers),
      body: await request.text(),
    };
    asked.push(question);
    const route = routes[`${request.method} ${path}`];
    const found = typeof route === "function" ? await route(question) : route;
    const reply = found instanceof Response ? found : Response.json(found ?? {}, { status: found ? 200 : 404 });
    reply.headers.set("access-control-allow-origin", "*"); // pages ask some services themselves
    return reply;
  }

  const server = await new Promise<ReturnType<typeof serve>>((ready) => {
    const starting = serve({ fetch: answer, port: 0, hostname: "127.0.0.1" }, () => ready(starting));
  });
  server.unref(); // ends with the tests
  return { url: `http://127.0.0.1:${String((server.address() as AddressInfo).port)}`, asked };
}
