import { Service } from "@angular/core";
import { notBuilt } from "./not-built.ts";

/** An entry of the notification history that asks for an answer: a request to join my group, or an invitation. */
export interface GroupQuestion {
  notificationId: string;
  srcPeerId?: string;
  srcPeerName?: string;
  destGroupId?: string;
  isInvitation?: boolean;
  isResolved?: boolean;
}

/** The header's notices about groups. */
@Service()
export class GroupNotices {
  acceptGroupJoinRequest = notBuilt as (item: GroupQuestion) => Promise<void>;
  declineGroupJoinRequest = notBuilt as (item: GroupQuestion) => Promise<void>;
  removeGroupNotification = notBuilt as (notificationId: string, peerId?: string, groupId?: string) => void;
  /** Offers the next open question in the header. */
  skipNotification = notBuilt as (notificationId?: string) => void;
  generateNewGroupNotificationId = notBuilt as () => string;
  playNotificationAudio = notBuilt as () => void;
}
