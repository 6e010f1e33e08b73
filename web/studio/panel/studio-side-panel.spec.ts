/*
 * Checks that destroying the side panel also closes the mixer dialog, which is not part of the
 * panel's own view.
 */
import { TestBed } from "@angular/core/testing";
import { MatDialog } from "@angular/material/dialog";
import { expect, it } from "vitest";
import { roomWith } from "../../room/room-fixture.ts";
import { StudioSidePanel } from "./studio-side-panel.ts";

it("takes the audio mixer along when the studio ends", async () => {
  roomWith();
  const panel = TestBed.createComponent(StudioSidePanel);
  const { openDialogs } = TestBed.inject(MatDialog);
  panel.componentInstance.openAudioMixerDialog();
  expect(openDialogs).toHaveLength(1);
  panel.destroy();
  // Polled because a dialog leaves the list when its closing has finished, not at once.
  await expect.poll(() => openDialogs.length).toBe(0);
});
