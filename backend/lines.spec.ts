import { once } from "node:events";
import { createServer } from "node:http";
import { type AddressInfo, connect } from "node:net";
import { expect, it, onTestFinished } from "vitest";
import { shareLines } from "./lines.ts";

it("answers a network and its neighbours, however many lines somebody holds there with half a request", async () => {
  const server = createServer((request, response) => {
    request.on("end", () => response.end("Tea?")).resume();
  });
  shareLines(server, 40);
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  const open = (network: string) => {
    const line = connect(port, "127.0.0.1");
    line.on("error", () => {});
    line.write(`POST / HTTP/1.1\r\nHost: tea\r\nX-Forwarded-For: ${network}\r\nContent-Length: 1\r\n\r\n`);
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
});
