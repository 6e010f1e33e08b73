/*
 * Keeps this screen's board in step with the room. Notices from the server arrive in
 * `notifications`, change roles, questions and view, and hand drawings to the engine (WbService);
 * what the engine reports goes the other way, through the subscriptions made in the constructor. A
 * board begins in #opened, by a notice or a snapshot, and ends in #closed, which resets the state
 * and makes unfinished fetches void. Most requests let their errors pass to the caller, while
 * shareWbData deals with a refused drawing itself.
 */
import { inject, Service } from "@angular/core";
import { isOn, WhiteBoardRole } from "../../protocol/enumerations.ts";
import type { PeerRecord } from "../../protocol/room/peer-record.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../protocol/room/room.ts";
import { leads } from "../../protocol/room/rules.ts";
import type { BoardQuestion, WbData, WbObject } from "../../protocol/room/whiteboard.ts";
import type { Point } from "../core/boxes.ts";
import { insist } from "../core/insist.ts";
import { isLost, RoomError } from "../core/rest/remote.ts";
import { escapeMarkup } from "../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { writerOf } from "../room/client/notices.ts";
import { Peers } from "../room/client/peers.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { RoomSession } from "../room/client/session.ts";
import { SidePanel } from "../room/client/side-panel.ts";
import type { Topic } from "../room/client/topic.ts";
import { View } from "../room/client/view.ts";
import { toX, toY } from "./engine/boxes.ts";
import { WbService } from "./engine/wb-service.ts";
import { PictureRemote } from "./picture-remote.ts";

type BoardAnswer = Extract<WhiteBoardRole, "access" | "wait" | "remove">;

/**
 * What the person concerned reads, by the answer that a leader gave.
 */
const answers = {
  access: "You can draw on the whiteboard now.",
  wait: "The host asks you to wait a moment.",
  remove: "You can't draw on the whiteboard any more.",
};

/**
 * The state that belongs to one board. It is a class of its own so that #closed can copy a new
 * instance over the topic: a field added here is reset with each closing, one added to the topic
 * itself is not.
 */
class WhiteboardFields {
  /** Whether the board lies see-through over what the room shows. */
  _transparentWb = false;
  /** Whether I left the running board on this screen. */
  _peerWBBack = false;
  boardPanelTab: "chat" | "req" = "chat";
  _whiteBoardAllowQuestionToPost = true;
  chatQAMessages: BoardQuestion[] = [];
}

/**
 * The unsent question, which keep hands out and restore takes back.
 */
interface Kept {
  boardQuestion: string;
}

/** The board of a room: who may draw on it, what the others do on it, and the questions beside it. */
@Service()
export class WhiteboardTopic extends WhiteboardFields implements Topic<Kept> {
  readonly #session = inject(RoomSession);
  readonly #peers = inject(Peers);
  readonly #view = inject(View);
  readonly #panel = inject(SidePanel);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);
  readonly #board = inject(WbService);
  readonly #pictures = inject(PictureRemote);
  /** What I write beside the board and haven't sent yet. */
  boardQuestion = "";
  /**
   * Belongs to the current board. #closed aborts it and puts a new one in its place.
   */
  #closing = new AbortController();
  /** Counts fetches of the board, as only the last one counts. */
  #fetches = 0;

  constructor() {
    super();
    this.#board._shareWBDataToPeerSub.subscribe((record) => void this.shareWbData(record));
    this.#board.pointed.subscribe((point) => void this.shareCursorToPeer(point));
    this.#board.text.shortened.subscribe(() =>
      this.#toast.toast("There is no room for the end of this text.", ToastKind.Warning, 5000),
    );
    // The engine hears back in both cases: with the picture, or with null when it didn't come or
    // the board was closed meanwhile.
    this.#board.pictures.wanted.subscribe((src) => {
      insist(() => this.#pictures.pictureOf(src), this.#closing.signal).then(
        (picture) => this.#board.pictureCame(src, picture),
        () => this.#board.pictureCame(src, null),
      );
    });
  }

  readonly frequent = ["newWbData"] as const;

  readonly notifications = {
    newWbData: ({ entries, cursors }) => {
      const me = this.#session.ME_me?.id ?? "";
      this.#board.peerWBDataReceived(entries, me);
      for (const cursor of cursors) if (cursor.id !== me) this.#board.cursorHostData(cursor);
    },
    boardHostAccess: ({ value }) => {
      if (!isOn(value)) this.#closed();
      else if (!this.isWhiteBoardRunning) {
        for (const one of [this.#session.ME_me, ...this.#peers.PS_peers])
          if (one) one.whiteBoardRole = leads(one) ? WhiteBoardRole.Access : WhiteBoardRole.Initial;
        this.#opened();
      }
    },
    startStopTransparentWb: (on) => {
      // Set before #uncover, which reads it.
      this._transparentWb = on;
      if (this.#view.whiteBoardOpen) this.#uncover();
    },
    boardAccessRequest: (peerId) => {
      const peer = this.#setRole(peerId, WhiteBoardRole.Request);
      // Somebody who isn't among the peers gets no message.
      if (!peer) return;
      // The toast takes markup, so the name has to be escaped.
      const text = `<b>${escapeMarkup(peer.displayName)}</b> requested to access the whiteboard. <b>View Request</b>`;
      this.#toast.toast(text, ToastKind.Info, 15_000, () => this.openMsgRequestPanel("req"));
    },
    boardCancelRequest: (peerId) => {
      this.#setRole(peerId, WhiteBoardRole.Initial);
    },
    boardAllow: ({ id, value }) => {
      this.#setRole(id, value);
      // Everyone notes the new role, but just the person it is about goes on from here.
      if (id !== this.#session.ME_me?.id) return;
      // Also after "wait", not merely after a removal.
      if (value !== WhiteBoardRole.Access) this.#board.clearWBHostremoveAccess();
      this.#toast.toast(answers[value], ToastKind.Info, 15_000);
    },
    boardHostControlsUpdateWithToggle: ({ whiteBoardAllowQuestionToPost }) => {
      this._whiteBoardAllowQuestionToPost = whiteBoardAllowQuestionToPost;
      if (!whiteBoardAllowQuestionToPost && !this.#session.isHostOrCoHost) this.#panel.close("board"); // it would be empty
    },
    sendQAMessageToEveryone: ({ message }) => {
      this.chatQAMessages = [...this.chatQAMessages, message];
      // No message for someone who has the board closed or is looking at the questions already.
      if (!this.#view.whiteBoardOpen || this.isBoardPanelShown("chat")) return;
      const text = `${writerOf(message)} asks: ${escapeMarkup(message.text)}`;
      this.#toast.toast(text, ToastKind.Info, 15_000, () => this.openMsgRequestPanel("chat"));
    },
  } satisfies NotificationHandlers;

  /**
   * Works for a first entry as well as for a return: a board that is open stays as it is on the
   * screen, and its content is fetched again. Without a running board, #closed puts the fields set
   * here back to their defaults.
   */
  applySnapshot(snapshot: RoomSnapshot) {
    this._transparentWb = snapshot.isTransparentWb ?? false;
    this._whiteBoardAllowQuestionToPost = snapshot.whiteBoardAllowQuestionToPost ?? true;
    this.chatQAMessages = snapshot.chatQAMessages ?? [];
    if (snapshot.isWhiteBoardRunning) this.#opened();
    else this.#closed();
  }

  /** Closes the board when I leave. A lost connection keeps it, and what I drew is sent after that. */
  forget() {
    this.#closed();
    // Cleared here and not in #closed, so a half-written question outlives the end of a board but
    // not my leaving.
    this.boardQuestion = "";
  }

  keep(): Kept {
    return { boardQuestion: this.boardQuestion };
  }

  restore({ boardQuestion = "" }: Partial<Kept>) {
    this.boardQuestion = boardQuestion;
  }

  get isWhiteBoardRunning() {
    // Leaving the board on this screen doesn't stop it for the room, so both cases count as
    // running.
    return this.#view.whiteBoardOpen || this._peerWBBack;
  }

  get mayDrawOnBoard() {
    return this.#session.ME_me?.whiteBoardRole === WhiteBoardRole.Access;
  }

  /** Opens the board for everyone, or closes it. */
  async boardHostAccess(value: boolean) {
    await this.#socket.request("boardHostAccess", { id: this.#session.ME_me?.id ?? "", value });
  }

  async stopWhiteBoard() {
    if (this.isWhiteBoardRunning) await this.boardHostAccess(false);
  }

  async startStopTransparentWb(on: boolean) {
    await this.#socket.request("startStopTransparentWb", on);
  }

  /**
   * The role changes after the server has taken the request. If it refuses, the error goes to the
   * caller and the role stays.
   */
  async boardAccessRequest() {
    await this.#socket.request("boardAccessRequest");
    if (!this.mayDrawOnBoard) this.#setMyRole(WhiteBoardRole.Request); // or a leader was faster
  }

  async boardCancelRequest() {
    await this.#socket.request("boardCancelRequest");
    // A leader may have given access while this was under way, and that answer stands.
    if (!this.mayDrawOnBoard) this.#setMyRole(WhiteBoardRole.Initial);
  }

  /** Sends a leader's answer to somebody who asks to draw, or draws. */
  async boardAllowWaitRemove(answer: { id: string; value: BoardAnswer }) {
    await this.#socket.request("boardAllow", answer);
  }

  async toggleAllowQuestions({ checked }: { checked: boolean }) {
    await this.#socket.request("boardHostControlsUpdateWithToggle", {
      whiteBoardAllowQuestionToPost: checked,
      whiteBoardQA_ReqAccessPanel: this.#panel.shown === "board",
    });
  }

  async sendQAChatMessage(text: string) {
    const message = await this.#socket.request("sendQAMessageToEveryone", { message: { text } });
    // The message may be in the list by the time the answer arrives. Sender and time together tell
    // whether it is the same one.
    const isHere = this.chatQAMessages.some(
      ({ srcId, timestamp }) => srcId === message.srcId && timestamp === message.timestamp,
    );
    if (!isHere) this.chatQAMessages = [...this.chatQAMessages, message];
  }

  async requestUndoRedo(direction: "undo" | "redo") {
    await this.#socket.request("undoRedo", direction);
  }

  /**
   * Sends one change from the engine. It doesn't throw, since the subscription that calls it
   * doesn't wait for it.
   */
  async shareWbData(record: WbData) {
    try {
      await this.#socket.request("shareWbData", record);
    } catch (error) {
      // A lost connection isn't a refusal, so the engine isn't told to take the change back.
      if (isLost(error)) return;
      this.#board.refused(record);
      // Other refusals are undone without a word; a full board is explained.
      if (error instanceof RoomError && error.errorCode === "FULL") this.#tellRefusal(error);
    }
  }

  /** Shows the others my name where I draw. */
  async shareCursorToPeer({ x, y }: Point) {
    const name = this.#session.ME_me?.displayName ?? "";
    await this.#socket.attempt("shareCursorToPeer", { name, x: toX(x), y: toY(y), host: true, type: true });
  }

  /** Adds a board that was kept as a file. */
  async shareBwbFileData(file: { data: WbObject[]; img: WbObject[] }) {
    await this.#socket.request("shareBwbFileData", file);
  }

  /** Fetches the whole board, part by part, and from here on everything that happens on it. */
  async fetchAllWBData() {
    // Marks this run. If a second fetch starts while run 1 waits, or #closed raises the count to
    // 2, run 1 finds 1 !== 2 at its next reply and stops, so old parts don't mix with a newer
    // board.
    const fetch = ++this.#fetches;
    let next: number | null = 0;
    while (next !== null) {
      const place: number = next;
      const reply = await this.#socket.requestUntilAnswered("fetchAllWBData", place);
      if (!reply || fetch !== this.#fetches) return;
      const objects = [...reply.data, ...reply.img];
      // The part at place 0 begins the board anew, and later ones add to it. The second argument
      // of goOn is true for the last part, whose `next` is null.
      if (place === 0) this.#board.ifNewPeerRefreshPage(objects, reply);
      else this.#board.copy.goOn(objects, reply.next === null);
      next = reply.next;
    }
  }

  /** Those who ask to draw. */
  get boardRequests() {
    // Drawn from the peers' roles at each call, so an answer or a cancelled request takes the
    // person off the list at once.
    return this.#peers.PS_peers.filter(({ whiteBoardRole }) => whiteBoardRole === WhiteBoardRole.Request);
  }

  getAwaitCount() {
    return this.boardRequests.length;
  }

  isBoardPanelShown(tab: "chat" | "req") {
    return this.#panel.shown === "board" && this.boardPanelTab === tab;
  }

  openMsgRequestPanel(tab: "chat" | "req") {
    this.boardPanelTab = tab;
    this.#panel.show("board");
  }

  #opened() {
    // For a board that runs already the view is left alone, so somebody who has left it isn't
    // pulled back in. The content is fetched in either case.
    if (!this.isWhiteBoardRunning) {
      this.#view.whiteBoardOpen = true;
      this.#view._smallView = false;
      this.#uncover();
    }
    void this.fetchAllWBData();
  }

  /** Closes a film's list where it would lie over the board that has taken the film's place. */
  #uncover() {
    const isOfFilm = this.#panel.shown === "scorecard" || this.#panel.shown === "highlights";
    // On a room 390 wide the score card covers the board and goes; at 1280 it stands beside the
    // board and stays. Under a see-through board it stays too, since the film can still be seen.
    if (isOfFilm && this.#panel.covers && !this._transparentWb) this.#panel.makeWay();
  }

  /**
   * Also runs when no board was open, as after a snapshot without one, so each step has to bear
   * repeating.
   */
  #closed() {
    // Makes the replies to a fetch that is under way count for nothing.
    this.#fetches++;
    this.#closing.abort();
    // An aborted controller can't be used again, and the next board needs one that is still open.
    this.#closing = new AbortController();
    this.#panel.close("board");
    this.#view.whiteBoardOpen = this.#view._smallView = false;
    // Takes the questions and the chosen tab with it, but not the unsent question, which isn't
    // among these fields.
    Object.assign(this, new WhiteboardFields());
    this.#board.setAllWBDefault();
  }

  #setMyRole(role: WhiteBoardRole) {
    if (this.#session.ME_me) this.#session.ME_me.whiteBoardRole = role;
  }

  /**
   * My own record is held by the session and the others' by Peers, so both are looked at. Gives
   * undefined when Peers doesn't know the id.
   */
  #setRole(peerId: string, role: WhiteBoardRole): PeerRecord | undefined {
    if (peerId === this.#session.ME_me?.id) this.#setMyRole(role);
    const peer = this.#peers.peerOf(peerId);
    if (peer) peer.whiteBoardRole = role;
    return peer;
  }

  #tellRefusal(error: unknown) {
    if (error instanceof RoomError) this.#toast.toast(escapeMarkup(error.message), ToastKind.Danger, 5000);
  }
}
