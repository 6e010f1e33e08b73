// Loaded before each program that tests start, when they have a clock of their own.
import { ServerResponse } from "node:http";
import { clockAhead, setClock } from "./clock.ts";

setClock(clockAhead);

/** Node dates its answers by the machine's clock, and pages go by that. */
const writeHead = Reflect.get(ServerResponse.prototype, "writeHead") as (...values: unknown[]) => ServerResponse;
Object.assign(ServerResponse.prototype, {
  writeHead(this: ServerResponse, ...values: unknown[]) {
    this.setHeader("date", new Date().toUTCString());
    return writeHead.apply(this, values);
  },
});
