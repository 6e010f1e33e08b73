import { DestroyRef, Directive, inject, Input, type OnInit } from "@angular/core";
import { type PollLetter, lettersOf, optionKey } from "../../../protocol/poll-record.ts";
import { AppState } from "../../core/app-state.ts";
import { SeoService } from "../../core/navigation/seo-service.ts";
import { StandalonePollService } from "./standalone-poll-service.ts";

/** The base of a poll's pages outside its room. They follow one room's poll, and are hidden from search engines. */
@Directive()
export abstract class StandalonePage implements OnInit {
  readonly standAlonepollService = inject(StandalonePollService);
  @Input() roomId = "";

  constructor() {
    inject(SeoService).hideFromSearch();
    inject(AppState).isPromptForApp = false;
    inject(DestroyRef).onDestroy(() => this.standAlonepollService.socketDisconnect());
  }

  ngOnInit() {
    this.standAlonepollService._saRoomId = this.roomId;
    this.standAlonepollService.socketConnection();
  }

  get poll() {
    return this.standAlonepollService.poll;
  }

  get votes() {
    return this.standAlonepollService.standalonePollDetailResults;
  }

  /** The letters to show: by link a poll has at most four options. */
  get letters() {
    return this.poll ? lettersOf(this.poll).filter((letter) => letter <= "D") : [];
  }

  textOf = (letter: PollLetter) => this.poll?.[optionKey(letter)] ?? "";
}
