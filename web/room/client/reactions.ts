import { Service } from "@angular/core";
import { Subject } from "rxjs";
import { notBuilt } from "./not-built.ts";

/** Hands, waves and votes of the whole room, mine included. */
@Service()
export class Reactions {
  raiseHandCount = 0;
  waveHandCount = 0;
  upVoteCount = 0;
  downVoteCount = 0;
  readonly triggerFloatingReaction$ = new Subject<string>();

  raiseHand = notBuilt as () => Promise<void>;
  downHand = notBuilt as () => Promise<void>;
  updateWaveHandStatus = notBuilt as (on: boolean) => Promise<void>;
  updateUpVoteStatus = notBuilt as (on: boolean) => Promise<void>;
  updateDownVoteStatus = notBuilt as (on: boolean) => Promise<void>;
  lowerAllHands = notBuilt as () => Promise<void>;
  lowerAllWaveHands = notBuilt as () => Promise<void>;
  lowerAllUpVotes = notBuilt as () => Promise<void>;
  lowerAllDownVotes = notBuilt as () => Promise<void>;
  clearAllReactions = notBuilt as () => Promise<void>;
  clearMyReactions = notBuilt as () => void;
}
