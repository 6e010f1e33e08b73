/*
 * Holds four separate address lists as shared state; entries and removals change a list in place,
 * while clearing puts new arrays in their stead.
 */
import { Service } from "@angular/core";
import { type EmailChip, typedChips } from "./email-chips.ts";

/** The address lists of the event that is being made, for the whole page. Empty while no dialog is open. */
@Service()
export class EmailInvValidationService {
  toEmailArray: EmailChip[] = [];
  ccEmailArray: EmailChip[] = [];
  bccEmailArray: EmailChip[] = [];
  actorEmailArray: EmailChip[] = [];

  /**
   * Arrow functions keep their object when handed on as callbacks, and look up the list at each
   * call, so they still work after a clear.
   */
  toEmailEnter = (text: string) => enter(this.toEmailArray, text);
  ccEmailEnter = (text: string) => enter(this.ccEmailArray, text);
  bccEmailEnter = (text: string) => enter(this.bccEmailArray, text);
  actorEmailEnter = (text: string) => enter(this.actorEmailArray, text);

  toRemoveChip = (position: number) => this.toEmailArray.splice(position, 1);
  ccRemoveChip = (position: number) => this.ccEmailArray.splice(position, 1);
  bccRemoveChip = (position: number) => this.bccEmailArray.splice(position, 1);
  actorRemoveChip = (position: number) => this.actorEmailArray.splice(position, 1);

  /**
   * Whoever kept one of the old arrays still sees its old chips.
   */
  clearEmailValues() {
    this.toEmailArray = [];
    this.ccEmailArray = [];
    this.bccEmailArray = [];
    this.actorEmailArray = [];
  }
}

/**
 * Only addresses not yet in the list come back, so entering a known one adds nothing.
 */
function enter(list: EmailChip[], text: string) {
  list.push(...typedChips(text, list));
}
