/*
 * Holds lines open on a real HTTP server to show that one network can't use up what it shares with
 * others. The test floods it with requests that lack their last byte, asks from that network and
 * two others, and then repeats the flood beside requests that get no answer.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import { type AddressInfo, connect } from "node:net";
import { expect, it, onTestFinished } from "vitest";
import { shareLines } from "./lines.ts";

it("answers a network and its neighbours, however many lines somebody holds there with half a request", async () => {
  const server = createServer((request, response) => {
    if (request.url === "/slow") return;
    request.on("end", () => response.end("Tea?")).resume();
  });
  shareLines(server, 40);
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  const open = (network: string, asked = "POST /", length = 1) => {
    const line = connect(port, "127.0.0.1");
    // The server destroys lines that have to give way, and an error event without a listener would
    // be thrown.
    line.on("error", () => {});
    line.write(
      `${asked} HTTP/1.1\r\nHost: tea\r\nX-Forwarded-For: ${network}\r\nContent-Length: ${String(length)}\r\n\r\n`,
    );
    return line;
  };
  const answerTo = async (network: string) => {
    const line = open(network);
    line.write("1");
    const [answer] = (await once(line, "data")) as [Buffer];
    line.destroy();
    return String(answer);
  };
  const held = Array.from({ length: 100 }, () => open("10.0.0.1"));
  onTestFinished(() => {
    for (const line of held) line.destroy();
    server.close();
  });
  const count = () => new Promise<number>((resolve) => server.getConnections((_, lines) => resolve(lines)));
  await expect.poll(count).toBe(20);
  for (const network of ["10.0.0.1", "10.0.0.2", "10.9.0.1"]) expect(await answerTo(network)).toContain("Tea?");

  for (let line = 0; line < 20; line++) held.push(open("10.0.0.1", "GET /slow", 0));
  await expect.poll(count).toBe(20);
  for (let line = 0; line < 100; line++) {
    held.push(open("10.0.0.1"));
    await once(server, "request");
  }
  // The 20 slow requests are complete, so they move to the back when tried. As at most 20 lines
  // are tried for each new one, the count may pass 20 for a while.
  await expect.poll(count, { message: "also beside a few whose answers take long" }).toBeLessThan(30);
});
