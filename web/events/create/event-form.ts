import { Injectable } from "@angular/core";
import { FormControl, FormGroup, Validators } from "@angular/forms";
import { GroupLayout } from "../../../protocol/enumerations.ts";
import type { LinkType } from "../../../protocol/party-kinds.ts";
import { addressRule } from "../../core/look/address-rule.ts";

const text = () => new FormControl<string | null>("");

const controls = () => ({
  eventname: text(),
  /** Times of day, always "HH:mm". */
  startime: text(),
  endtime: text(),
  invitation_message: text(),
  webinarDetails: text(),
  customEventId: text(),
  customEventPsw: text(),
  layout: new FormControl<GroupLayout>(GroupLayout.Square, { nonNullable: true }),
  /** What a watch party shows; empty until it is chosen. */
  linkType: new FormControl<LinkType | "" | null>(""),
  partyLink: new FormControl<string | null>("", Validators.required),
  broadcasterEmailId: new FormControl<string | null>("", [Validators.required, addressRule]),
  devicelimit: new FormControl<number | string | null>(null),
  /** What is being typed after the last chip of each list. */
  toinvitemail: text(),
  ccinvitemail: text(),
  bccinvitemail: text(),
  actorEmail: text(),
});

/** What the user types into the dialog. One for each dialog. */
@Injectable()
export class EventForm extends FormGroup<ReturnType<typeof controls>> {
  constructor() {
    super(controls());
  }
}
