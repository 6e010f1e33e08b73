import { Service } from "@angular/core";
import { notBuilt } from "./not-built.ts";

/** The steps from registration to the room's state, in reading order. */
@Service()
export class Join {
  prepareForLiveJoin = notBuilt as () => void;
  reconnectEvent = notBuilt as () => Promise<void>;
  beginEvent_LoadTransports = notBuilt as () => Promise<void>;
  beginEvent_LoadPeers = notBuilt as () => Promise<void>;
  beginEvent_SoloMode = notBuilt as () => Promise<void>;
}
