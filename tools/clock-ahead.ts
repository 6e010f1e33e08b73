// Loaded before each program that tests start with a clock of their own.
import { ServerResponse } from "node:http";
import { clockAhead, setClock } from "./clock.ts";

setClock(clockAhead);

/** Node dates its answers by the machine's clock, and pages follow that date. */
const writeHead = Reflect.get(ServerResponse.prototype, "writeHead") as (...values: unknown[]) => ServerResponse;
Object.assign(ServerResponse.prototype, {
  writeHead(this: ServerResponse, ...values: unknown[]) {
    this.setHeader("date", new Date().toUTCString());
    return writeHead.apply(this, values);
  },
});
