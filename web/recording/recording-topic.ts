import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { EventKind, RecordAccessRole } from "../../protocol/enumerations.ts";
import type { PeerRecord } from "../../protocol/room/peer-record.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../protocol/room/room.ts";
import { leads, mayRecord } from "../../protocol/room/rules.ts";
import { AppState } from "../core/app-state.ts";
import { escapeMarkup } from "../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { Notices } from "../room/client/notices.ts";
import { Peers } from "../room/client/peers.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { RoomSession } from "../room/client/session.ts";
import { Stay } from "../room/client/stay.ts";
import type { Topic } from "../room/client/topic.ts";
import { ScreenRecorder } from "./screen-recorder.ts";

/**
 * One id for each asker, so that a repeated request and its removal meet at the same notification.
 * The answer to the room carries it as well.
 */
const requestId = (peerId: string) => `recording_request_notification${peerId}`;

/**
 * The part of the state that `clear` resets, by assigning a fresh instance over the topic. A field
 * added here is reset without further code.
 */
class RecordingFields {
  /** The number of people who record the event now. */
  totalRecordCount = 0;
}

/** Who may record the event, and who does. */
@Service()
export class RecordingTopic extends RecordingFields implements Topic {
  readonly #appState = inject(AppState);
  readonly #session = inject(RoomSession);
  readonly #peers = inject(Peers);
  readonly #notices = inject(Notices);
  readonly #socket = inject(RoomSocket);
  readonly #stay = inject(Stay);
  readonly #toast = inject(ToastService);
  readonly #recorder = inject(ScreenRecorder);

  /** Emits when my permission is taken away. */
  readonly recordAccessRemovedSubject = new Subject<void>();

  readonly notifications = {
    recordAllow: ({ value }) => {
      const me = this.#session.ME_me;
      if (!me) return;
      // Has to be read before the role is overwritten. Remove after a request is a refusal and
      // only gets a message, while Remove for someone who had not asked takes a right away and
      // emits.
      const hadAsked = me.recordingRole === RecordAccessRole.Request;
      me.recordingRole = value;
      if (value === RecordAccessRole.Access) {
        const text = "<b>The host allowed you to record.</b><br/>Click Record to start.";
        this.#toast.toast(text, ToastKind.Success, 8000);
        this.#toast.pushToHistory("Host allowed you to record the event.", "green");
      } else if (value === RecordAccessRole.Remove && hadAsked) {
        this.#toast.toast("The host declined your recording request.", ToastKind.Warning, 6000);
        this.#toast.pushToHistory("Host declined your recording request.", "orange");
      } else if (value === RecordAccessRole.Remove) this.recordAccessRemovedSubject.next();
    },
    recordHostAccess: ({ value }) => {
      // The value may be a boolean or a role. Remove needs its own check, because a role that is a
      // filled string would count as true.
      const isAllowed = Boolean(value) && value !== RecordAccessRole.Remove;
      const me = this.#session.ME_me;
      if (me && !this.#session.isHostOrCoHost) {
        const hadAccess = me.recordingRole === RecordAccessRole.Access;
        me.recordingRole = isAllowed ? RecordAccessRole.Access : RecordAccessRole.Remove;
        if (isAllowed && !hadAccess) this.#toast.toast("The host allowed everyone to record.", ToastKind.Info, 15_000);
        if (!isAllowed) this.recordAccessRemovedSubject.next();
      }
      this.#allowAll(isAllowed);
    },
    recordingStarted: ({ peerId, totalRecordCount }) =>
      this.#recorded(peerId, true, totalRecordCount, "This event is being recorded"),
    recordingStopped: ({ peerId, totalRecordCount }) =>
      this.#recorded(peerId, false, totalRecordCount, "The recording was stopped"),
    // The role is written first, because the check after it reads the role from me.
    setCoHostStatus: ({ recRole }) => {
      if (this.#session.ME_me) this.#session.ME_me.recordingRole = recRole;
      this.#endUnlessAllowed();
    },
    peerCoHostStatusChanged: ({ peerId, recRole }) => this.setRoleOf(peerId, recRole),
    setPresentertStatus: () => this.#endUnlessAllowed(),
    // The peer is looked up in the list and not taken from the message, so it must have been added
    // before. Otherwise nothing is asked.
    newPeer: ({ id }) => this.#hearAgain(this.#peers.peerOf(id)),
    newRecordAccessRequest: ({ peerId }) => this.setRoleOf(peerId, RecordAccessRole.Request),
    recordAccessRequestCancelled: ({ peerId, recRole }) => this.setRoleOf(peerId, recRole),
  } satisfies NotificationHandlers;

  constructor() {
    super();
    this.#peers.peerLeft.subscribe((peer) => {
      // Someone who leaves while recording no longer counts. The floor keeps a count that is
      // already 0 from becoming -1.
      if (peer.isRecording) this.totalRecordCount = Math.max(0, this.totalRecordCount - 1);
    });
    this.#session.woke.subscribe(() => {
      // Comes before the stop, since only someone whose recording was still running is to be told.
      if (this.#recorder.recording)
        this.#toast.tellAtOnce("Your recording has ended because this computer went to sleep");
      this.#recorder.stopRecording();
    });
    // Settles a recording that outlived the connection: without the right it is ended, after a
    // pause it goes on, and otherwise the room is told about it.
    this.#session.entered.subscribe(() => {
      if (!this.#recorder.recording || this.#recorder.isRecordingBusy) return; // it may still be saving the last event
      if (!this.mayRecord) this.recordAccessRemovedSubject.next();
      else if (this.#recorder.isPausedForReconnect) this.#recorder.resumeAfterReconnect();
      else void this.enableRecording(); // it began while the connection was lost
    });
  }

  applySnapshot({ isRecordPermission = false, totalRecordCount = 0 }: RoomSnapshot) {
    const me = this.#session.ME_me;
    if (me && (me.isHost || isRecordPermission)) me.recordingRole = RecordAccessRole.Access;
    this.totalRecordCount = totalRecordCount;
    for (const peer of this.#peers.PS_peers) this.#hearAgain(peer);
    // Removes old requests: another host may have answered them, or the asker has left.
    for (const { isRecordingRequest, notificationId, srcPeerId } of this.#toast.groupNotifications)
      if (isRecordingRequest && this.#peers.peerOf(srcPeerId)?.recordingRole !== RecordAccessRole.Request)
        this.#notices.removeGroupNotification(notificationId);
    if (totalRecordCount && this.#session.Event_mode !== EventKind.Studio)
      this.#toast.toast("This event is being recorded.", ToastKind.Info, 5000);
  }

  clear() {
    Object.assign(this, new RecordingFields());
    // A lost connection only pauses the recorder, which `entered` can then resume. The session
    // must therefore already say "reconnecting" when this is called, or the recording is stopped
    // for good.
    if (this.#session.status === "reconnecting") this.#recorder.pauseForReconnect();
    else this.#recorder.stopRecording();
  }

  get isRecordedByOthers() {
    // The count doesn't tell whose recordings they are. With a count of 2, one of them mine, this
    // is false, although somebody else records too.
    return this.totalRecordCount > 0 && !this.#recorder.recording && this.#session.Event_mode !== EventKind.Studio;
  }

  /** Whether I may record without asking the host. */
  get mayRecord() {
    return mayRecord(this.#session.ME_me);
  }

  get recordingContext() {
    const { ME_event: event, Event_mode } = this.#session;
    // Every mode but Webinar goes as a meeting, Studio included.
    const isWebinar = Event_mode === EventKind.Webinar;
    return {
      eventName: event?.eventName || (isWebinar ? "Vimo webinar" : "Vimo meeting"),
      eventId: event?.eventId ?? null,
      userId: this.#appState.CurrentUser?.id ?? null,
      mode: isWebinar ? ("webinar" as const) : ("meeting" as const),
    };
  }

  /** Tells the room that I record, as everybody has to know. */
  async enableRecording() {
    // Taken before the wait, as it belongs to the stay in which the room was asked. Leaving
    // meanwhile brings no reply either, but that is no refusal, so an aborted signal ends nothing.
    const { signal } = this.#stay;
    const reply = await this.#socket.requestUntilAnswered("enableRecording");
    if (reply) this.totalRecordCount = reply.totalRecordCount;
    else if (!signal.aborted) this.recordAccessRemovedSubject.next();
  }

  async disableRecording() {
    const reply = await this.#socket.requestUntilAnswered("disableRecording");
    if (reply) this.totalRecordCount = reply.totalRecordCount;
  }

  async recordAccessRequest() {
    await this.#socket.request("recordAccessRequest");
    if (this.mayRecord) return; // the host has allowed it meanwhile
    if (this.#session.ME_me) this.#session.ME_me.recordingRole = RecordAccessRole.Request;
    const text = "Recording request is sent to Host, Please wait till the host accepts your request.";
    this.#toast.toast(text, ToastKind.Success);
  }

  async cancleRecordAccessRequest() {
    await this.#socket.request("cancleRecordAccessRequest");
    if (this.#session.ME_me) this.#session.ME_me.recordingRole = RecordAccessRole.Initial;
    this.#toast.toast("Recording request withdrawn.", ToastKind.Success);
  }

  /** Lets everybody record who isn't a host, or nobody. */
  async recordHostAccess(change: { toggleButton: boolean; value: boolean }) {
    // The roles of the peers change only after the request went through. If it rejects, they and
    // the open questions stay as they were.
    await this.#socket.request("recordHostAccess", change);
    this.#allowAll(change.value);
  }

  /** Answers one person's request. */
  async recordAllowRemove({ id, value }: { id: string; value: "access" | "remove" }) {
    await this.#socket.request("recordAllow", { id, value, notificationID: requestId(id) });
    this.setRoleOf(id, value);
  }

  /** Shows a request to record for as long as its sender waits. */
  setRoleOf(peerId: string, role: RecordAccessRole) {
    const peer = this.#peers.peerOf(peerId);
    if (peer) peer.recordingRole = role;
    // For a peer who isn't in the list no role is kept and nothing is asked, but an old question
    // is still removed, as its id needs only the `peerId`.
    if (role === RecordAccessRole.Request) this.#hearAgain(peer);
    else this.#notices.removeGroupNotification(requestId(peerId));
  }

  #endUnlessAllowed() {
    if (!this.mayRecord) this.recordAccessRemovedSubject.next();
  }

  /** Shows a request from before I was here, or before its sender reloaded the page. */
  #hearAgain(peer?: PeerRecord) {
    // Callers may pass a peer in any state, or none: only someone who waits is asked about, and
    // only a host or co-host is asked.
    if (peer?.recordingRole !== RecordAccessRole.Request || !this.#session.isHostOrCoHost) return;
    const { id, displayName } = peer;
    this.#notices.ask({
      notificationId: requestId(id),
      text: `${displayName} asks to record the event.`,
      srcPeerId: id,
      srcPeerName: displayName,
      isRecordingRequest: true,
    });
  }

  /**
   * Goes through `setRoleOf` so that open questions close along with the change, as neither of the
   * two roles is Request.
   */
  #allowAll(isAllowed: boolean) {
    for (const peer of this.#peers.PS_peers)
      if (!leads(peer)) this.setRoleOf(peer.id, isAllowed ? RecordAccessRole.Access : RecordAccessRole.Remove);
  }

  #recorded(peerId: string | undefined, isRecording: boolean, totalRecordCount: number, text: string) {
    // The count from the room replaces mine and isn't added to it, so a missed notification is
    // made good by the next one.
    this.totalRecordCount = totalRecordCount;
    // Without an id, or with one that isn't in the list, the message simply names nobody: "This
    // event is being recorded".
    const peer = peerId && this.#peers.peerOf(peerId);
    if (peer) peer.isRecording = isRecording;
    if (this.#session.Event_mode === EventKind.Studio) return;
    // The message is markup, so a name that contains an angle bracket would otherwise be read as a
    // tag.
    const who = peer ? ` by ${escapeMarkup(peer.displayName)}` : "";
    this.#toast.toast(`<b>${text}${who}</b>`, ToastKind.Info, 5000);
  }
}
