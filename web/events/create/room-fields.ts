/*
 * Supplies what the room part of an event form shows: three two-way settings and three tile
 * layouts with small drawings. It keeps no values of its own; the injected form and details belong
 * to whichever dialog provides them, so several field groups work on the same event.
 */
import { ChangeDetectionStrategy, Component, inject, input } from "@angular/core";
import { GroupLayout } from "../../../protocol/enumerations.ts";
import { EventDetails } from "./event-details.ts";
import { EventForm } from "./event-form.ts";
import { TwoOptionSwitch } from "./two-option-switch.ts";

/**
 * Each place is a top left corner, and every tile is 12 high. Width 12 at [7, 2] gives "M7
 * 2h12v12h-12z": right, down, back, close. All tiles join into one path string.
 */
const rectangles = (width: number, places: [number, number][]) =>
  places.map(([x, y]) => `M${String(x)} ${String(y)}h${String(width)}v12h${String(-width)}z`).join("");
/**
 * Each place is the top corner, not the left edge. From [12, 1.5] the outline reaches down to y
 * 16.3 and spans x 5.5 to 18.5, so a second row at 17 doesn't touch the first.
 */
const hexagons = (places: [number, number][]) =>
  places.map(([x, y]) => `M${String(x)} ${String(y)}l6.5 3.7v7.4l-6.5 3.7l-6.5-3.7v-7.4z`).join("");

/** How a group's tiles are arranged, and what people may do in the room. */
@Component({
  selector: "room-fields",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [TwoOptionSwitch],
  templateUrl: "./room-fields.html",
  styleUrl: "./room-fields.css",
})
export class RoomFields {
  readonly details = inject(EventDetails);
  readonly form = inject(EventForm);
  /** Whether there are settings. A tournament has no room of its own. */
  readonly hasSettings = input(true);

  /**
   * `as const` keeps each `field` a literal name instead of any string.
   */
  readonly settings = [
    { field: "enableLockLoby", name: "Lobby", label: "Lobby locked", off: "Open", option: "Locked" },
    {
      field: "lockLobyVisible",
      name: "Who sees the lobby",
      label: "Everyone sees the lobby",
      off: "Host Only",
      option: "All",
    },
    {
      field: "recordPermission",
      name: "Recording Capability",
      label: "Everyone can record",
      off: "Host Only",
      option: "All",
    },
  ] as const;
  readonly layouts = [
    {
      value: GroupLayout.Square,
      name: "Square",
      shape: rectangles(12, [
        [7, 2],
        [24, 2],
        [41, 2],
        [7, 19],
        [24, 19],
        [41, 19],
      ]),
    },
    {
      value: GroupLayout.Rectangle,
      name: "Rectangle",
      shape: rectangles(24, [
        [3, 2],
        [32, 2],
        [3, 19],
        [32, 19],
      ]),
    },
    {
      value: GroupLayout.Hexagon,
      name: "Hexagon",
      shape: hexagons([
        [12, 1.5],
        [30, 1.5],
        [48, 1.5],
        [21, 17],
        [39, 17],
      ]),
    },
  ];
}
