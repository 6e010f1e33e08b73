/*
 * Checks how uploads share the free disk, first through a Hono app, then on the shares alone. Each
 * test supplies the number of free bytes itself.
 */
import { DatabaseSync } from "node:sqlite";
import { Hono } from "hono";
import { expect, it } from "vitest";
import type { Accounts } from "../accounts/accounts.ts";
import { Attempts } from "../brakes/attempts.ts";
import { answerError } from "../rest.ts";
import { DiskShares, shareDisk } from "./disk-shares.ts";

it("leaves others room on the disk, whatever one account uploads", async () => {
  let free = 100_000_000;
  const accounts = { userOfToken: (token: string) => Promise.resolve(token ? { id: Number(token) } : null) };
  const database = new DatabaseSync(":memory:");
  const start = () => {
    const disk = new DiskShares(database, () => Promise.resolve(free));
    const app = new Hono().onError(answerError);
    app.use(shareDisk({ accounts: accounts as unknown as Accounts, attempts: new Attempts(), disk }));
    app.post("/", (context) => {
      if (context.req.header("x-kind") === "wrong") return context.text("No picture", 400);
      free -= 1_000_000;
      return context.text("Kept");
    });
    return app;
  };
  let app = start();
  const upload = async (authorization: string, kind = "", type = "multipart/form-data") => {
    const headers = {
      "content-type": type,
      "content-length": "1000000",
      "x-kind": kind,
      authorization,
    };
    const incoming = { socket: { remoteAddress: "10.0.0.1" }, headers: {} };
    return (await app.request("/", { method: "POST", headers }, { incoming })).status;
  };
  // A refused upload gives its reservation back, as its status isn't ok, so these 200 leave the
  // account's share untouched.
  for (let time = 0; time < 200; time++) await upload("1", "wrong");
  // Sent together, so reservations underway must count too: 50 uploads of 1,000,000 bytes pass,
  // and half the disk stays free.
  await Promise.all(Array.from({ length: 200 }, () => upload("1")));
  expect(free).toBe(50_000_000);
  // A new `DiskShares` reads the stored bytes back from the same database, so a restart resets
  // nobody's share.
  app = start(); // again
  expect(await upload("1", "", "application/json"), "a long text").toBe(413);
  expect([await upload("1"), await upload("2"), await upload("")]).toEqual([413, 200, 200]);
});

it("tells who has uploaded nothing that the disk is full", async () => {
  // Free stays at 1000: 600 bytes are too many even for a newcomer, but after ana's 400 a newcomer
  // could still store 400, so her own use is blamed.
  const disk = new DiskShares(new DatabaseSync(":memory:"), () => Promise.resolve(1000));
  const upload = (payer: string, bytes: number) => disk.use(payer, bytes, () => Promise.resolve(bytes));
  await expect(upload("ana", 600)).rejects.toThrow("The platform's disk is full");
  await upload("ana", 400);
  await expect(upload("ana", 400)).rejects.toThrow("You have uploaded much today");
});
