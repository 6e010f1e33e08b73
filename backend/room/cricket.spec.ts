/*
 * Follows a studio's match from a refused guest to the host, whose two ids reach the guest with an
 * address that the host never sent. After a restart the host joins again and must find the same
 * match.
 */
import { expect, it } from "vitest";
import { startRooms } from "./room-fixture.ts";

it("tells everybody the studio's match, at the platform's own address, also after a restart", async () => {
  const rooms = await startRooms({ isWatchPartyMode: 1, linkType: "cricket-studio" });
  try {
    const { host, ana } = await rooms.meet();
    const match = { clubId: "3", matchId: "7" };
    expect(await ana.send("shareClubIdMatchIdToPeer", match)).toMatchObject({ errorCode: "NOT_ALLOWED" });
    await host.ask("shareClubIdMatchIdToPeer", match);
    const told = { ...match, liveCricketScorecardUrl: "https://scores.example.com" };
    expect(await ana.hears("shareClubIdMatchIdToPeerCase")).toEqual(told);
    await host.ask("allowLiveHighlightStatus", { status: true });
    await rooms.restart();
    await host.reconnects();
    const { cricketStudioScorecardData } = await host.join();
    // Nobody has set `allowScorecard` here: it is true from the start.
    expect(cricketStudioScorecardData).toEqual({ ...told, allowLiveHighlights: true, allowScorecard: true });
  } finally {
    await rooms.close();
  }
});
