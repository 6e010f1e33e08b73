/*
 * Holds the room's moderation flags and the passed microphone's holder as plain fields, and gives
 * the hosts' operations their typed signatures. Every operation is the same shared function cast
 * to its own parameters: calling one throws at once, before there is a promise. Nothing in the
 * class writes the fields, so they keep their starting values until other code sets them.
 */
import { Service } from "@angular/core";
import type { EventKind } from "../../../protocol/enumerations.ts";
import { notBuilt } from "./not-built.ts";

/** What hosts do to others, the roles they give, and who hears whom. */
@Service()
export class Moderation {
  Event_isMutedAll = false;
  Event_isVideoDisabledAll = false;
  Event_isListenAll = false;
  Event_isHostOnlyListenAll = false;
  /** Who holds the passed microphone. */
  Event_micPeerId: string | null = null;

  /**
   * The cast compiles because a function without parameters that never returns fits each of these
   * signatures. As the throw is synchronous, `await` inside `try` catches it, but a `.catch`
   * chained to the call does not.
   */
  muteAll = notBuilt as () => Promise<void>;
  allowToUnmuteAll = notBuilt as () => Promise<void>;
  disableAllVideo = notBuilt as () => Promise<void>;
  allowToEnableAllVideo = notBuilt as () => Promise<void>;

  mutePeer = notBuilt as (peerId: string) => Promise<void>;
  allowToUnmutePeer = notBuilt as (peerId: string) => Promise<void>;
  disablePeerVideo = notBuilt as (peerId: string) => Promise<void>;
  allowToEnablePeerVideo = notBuilt as (peerId: string) => Promise<void>;
  banPeerFromChat = notBuilt as (peerId: string) => Promise<void>;
  unbanPeerFromChat = notBuilt as (peerId: string) => Promise<void>;
  kickOutPeer = notBuilt as (peerId: string) => Promise<void>;

  makeCoHost = notBuilt as (peerId: string) => Promise<void>;
  /** `losesRecording`: the access to recording that came with the role goes too. */
  removeCoHost = notBuilt as (peerId: string, losesRecording: boolean) => Promise<void>;
  makeTriviaHost = notBuilt as (peerId: string, triviahostId: string) => Promise<void>;
  removeTriviaHost = notBuilt as (peerId: string) => Promise<void>;
  makePresenter = notBuilt as (peerId: string) => Promise<void>;
  removePresenter = notBuilt as (peerId: string, flag?: boolean) => Promise<void>;
  passMicToPeer = notBuilt as (peerId: string) => Promise<void>;
  removeMicFromPeer = notBuilt as (peerId: string) => Promise<void>;

  enableListenAll = notBuilt as () => Promise<void>;
  disableListenAll = notBuilt as () => Promise<void>;
  enableHostOnlyListenAll = notBuilt as () => Promise<void>;
  disableHostOnlyListenAll = notBuilt as () => Promise<void>;
  startBroadcast = notBuilt as () => Promise<void>;
  stopBroadcast = notBuilt as () => Promise<void>;
  switchEventManage = notBuilt as (mode: EventKind) => Promise<void>;
  /**
   * Typed without a promise, unlike the others, so callers have nothing to await.
   */
  Event_clearEventData = notBuilt as () => void;
}
