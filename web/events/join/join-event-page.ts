import { HttpErrorResponse } from "@angular/common/http";
import {
  type AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  HostListener,
  inject,
  Injector,
  Input,
  type OnInit,
} from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatError, MatFormField, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { RouterLink } from "@angular/router";
import { isOn } from "../../../protocol/enumerations.ts";
import { addressesOnStage } from "../../../protocol/event-kinds.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { readableName } from "../../../protocol/person-name.ts";
import { feedbackFormConfig } from "../../../protocol/webinar/feedback-form.ts";
import { readDocument } from "../../../protocol/webinar/kept-fields.ts";
import { VerifyEmail } from "../../account/profile/verify-email.ts";
import { canMeet } from "../../core/device.ts";
import { DeleteConfirmationDialog } from "../../core/dialogs/delete-confirmation-dialog.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { answerTo } from "../../core/dialogs/says-yes.ts";
import { fieldFocus, FocusFirstField } from "../../core/look/field-focus.ts";
import { Logo } from "../../core/look/logo.ts";
import { maySignOut } from "../../core/navigation/in-event.ts";
import { getAppBaseUrl } from "../../core/navigation/landing.ts";
import { NavigationLinksService } from "../../core/navigation/navigation-links-service.ts";
import { SeoService } from "../../core/navigation/seo-service.ts";
import { codeOf, reasonOf, refusalOf, unreachable } from "../../core/rest/remote.ts";
import { Navbar } from "../../public/navbar.ts";
import { EventEntry } from "./event-entry.ts";
import { EventSummary } from "./event-summary.ts";

/** The page behind invitation links, on which anyone enters an event, with or without an account. */
@Component({
  selector: "join-event-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    EventSummary,
    FocusFirstField,
    FormsModule,
    Logo,
    MatButton,
    MatError,
    MatFormField,
    MatIcon,
    MatInput,
    MatLabel,
    Navbar,
    RouterLink,
    VerifyEmail,
  ],
  host: { role: "main" },
  templateUrl: "./join-event-page.html",
  styleUrls: ["../../core/pages/form-page.css", "./join.css", "./join-event-page.css"],
})
export class JoinEventPageComponent extends EventEntry implements OnInit, AfterViewInit {
  readonly #dialog = inject(MatDialog);
  readonly #injector = inject(Injector);
  readonly #focusField = fieldFocus();
  readonly #navService = inject(NavigationLinksService);
  readonly #canonicalTagService = inject(SeoService);

  /** Event number, passcode and team, from the page's address. */
  @Input() roomId?: string;
  @Input() pwd?: string;
  @Input() tid?: string;
  /** Set in links for people whom the host has on the event's stage. */
  @Input() onStage?: string;

  userName = this.appState.CurrentUser?.firstName ?? sessionStorage.getItem("peerName") ?? "";
  userNameError = "";
  emptyEventLink = "";
  emptyEventId = "";
  emptyEventPasscode = "";
  eventDetails: EventRecord | null = null;
  /** Whether to show the link's event. Otherwise the page asks for its number and passcode. */
  showLinkView = true;

  /** Whether only people with an account may enter. */
  isLoginRequired = false;
  /** Whether somebody with a link to the stage comes into the audience instead. */
  isListener = false;
  /** Whether the page's own link works, so that nobody has to look at it. */
  isLinkKnown = false;

  /** The webinar that is over, if this person had a ticket: the page asks for feedback. */
  feedbackOn: number | null = null;

  readonly nameErrors = { isErrorState: () => !!this.userNameError };
  readonly linkErrors = { isErrorState: () => !!this.emptyEventLink };
  readonly idErrors = { isErrorState: () => !!this.emptyEventId };
  readonly passcodeErrors = { isErrorState: () => !!this.emptyEventPasscode };
  readonly isOn = isOn;
  readonly canMeet = canMeet;

  constructor() {
    super();
    this.#navService.isJoinEventAvailable = true;
    inject(DestroyRef).onDestroy(() => (this.#navService.isJoinEventAvailable = false));
    // Somebody who has just verified their address may belong on the stage.
    this.eventRemote.dialogClose.pipe(takeUntilDestroyed()).subscribe(() => void this.#introduceEvent());
  }

  ngOnInit() {
    this.eventId = this.roomId ?? "";
    this.eventPass = this.pwd ?? "";
    this.teamId = this.tid ?? "";
    if (this.eventId || this.eventPass) this.eventLink = getAppBaseUrl() + location.pathname + location.search;
    this.parseEventUrl(); // registered people's links have their access code
    void this.#introduceEvent();
  }

  ngAfterViewInit() {
    this.#canonicalTagService.setMetaTags(
      "Get in to the Vimo Conversations- Virtual Events Made Easy",
      "Join Vimo events instantly with your name and event link or ID and connect face-to-face to collaborate in different groups, conferences or webinars",
      "join event, online meeting, webinar, virtual event",
    );
  }

  /** Looks again, as an invitation may stay open for days while its host moves the event. */
  @HostListener("document:visibilitychange") lookAgain() {
    if (!document.hidden && this.isLinkKnown) void this.#introduceEvent();
  }

  enterUserName() {
    if (this.userName.trim()) this.userNameError = "";
  }

  /** Changes to the fields, with what the link says, so that it can be mended there. */
  changeView() {
    this.isLinkKnown = false;
    if (this.showLinkView) this.parseEventUrl();
    this.showLinkView = !this.showLinkView;
    this.pswEnable = !this.showLinkView;
    this.#clearErrors();
  }

  async joinEvent() {
    this.#clearErrors();
    this.userName = readableName(this.userName).replace(/ {2,}/g, " ");
    const { CurrentUser } = this.appState;
    if (!this.userName && !CurrentUser) this.userNameError = "Please enter your name.";
    if (this.showLinkView && !this.eventLink.trim()) this.emptyEventLink = "Please enter event link.";
    if (!this.showLinkView && !this.eventId.trim()) this.emptyEventId = "Please enter event id.";
    if (this.userNameError || this.emptyEventLink || this.emptyEventId) return;

    if (this.showLinkView && !this.parseEventUrl()) return;
    this.eventId = this.eventId.trim();
    if (!this.eventId) {
      this.error = "Invalid Event ID";
      return;
    }
    if (this.eventDetails?.eventNumber !== this.eventId) this.eventDetails = null; // the details of another link
    sessionStorage.setItem("peerName", this.userName || (CurrentUser?.firstName ?? ""));
    await this.verifyAndJoin();
  }

  override checkPaidStatusAndJoin(event: EventRecord) {
    this.eventDetails = event;
    return super.checkPaidStatusAndJoin(event);
  }

  async handleRoomJoinError(error: unknown) {
    this.eventRemote.handleException(error);
    const reason = reasonOf(error, unreachable);
    const code = codeOf(error);
    if (code === "ACCESS_CODE_REQUIRED") this.askForCode(reason);
    else if (code === "NOT_INVITED") {
      const { CurrentUser } = this.appState;
      if (CurrentUser) this.error = this.notInvited(CurrentUser.email);
      else await this.#offerSignIn();
    } else if (code === "WRONG_PASSCODE") {
      if (this.showLinkView) this.changeView();
      this.emptyEventPasscode = reason;
      this.#focusField("[name=passcode]");
    } else this.error = reason;
  }

  /** Whether a link to the stage doesn't work for this person: the platform only tells invited people their address. */
  get missesStage() {
    return !!this.onStage && this.eventDetails !== null && !addressesOnStage(this.eventDetails).length;
  }

  get feedbackQuery() {
    const { feedbackOn: eventId, accessCode, eventId: room } = this;
    return { eventId, accessCode, room };
  }

  /** Lets somebody sign in, and come back to enter the event. */
  comeBack() {
    this.appState.pathAfterSignIn = this.router.url;
  }

  comeAsListener() {
    this.isListener = true;
    this.#focusField("[name=fullName]");
  }

  async changeAccount() {
    if (!(await maySignOut(this.#injector))) return;
    this.userRemote.logout();
    this.appState.leaveAccount();
    this.comeBack();
    await this.router.navigateByUrl("/login");
  }

  async joinDemo() {
    const { DemoJoinPopupComponent } = await import("./demo-join-popup.ts");
    openOnce(this.#dialog, DemoJoinPopupComponent, { id: "join-demo", width: "400px", height: "auto" });
  }

  /** Shows what the link leads to, or that it leads nowhere any more. The rest shows when somebody tries to join. */
  async #introduceEvent() {
    if (!this.eventId) return;
    const { eventLink, eventId, eventPass } = this;
    const isOther = () => this.eventLink !== eventLink || this.eventId !== eventId;
    try {
      const { event } = await this.eventRemote.roomJoinVerify(eventId, eventPass, true, this.accessCode);
      if (isOther()) return;
      this.eventDetails = event;
      this.error = "";
      this.feedbackOn = null; // it was moved since the page last looked
      this.isLinkKnown = this.showLinkView;
      this.#loadRoom();
      await this.#recallName();
    } catch (error) {
      if (isOther()) return;
      const isOver = error instanceof HttpErrorResponse && [404, 410].includes(error.status);
      if (isOver) this.error = reasonOf(error, "");
      const { feedbackOn } = refusalOf(error);
      if (typeof feedbackOn !== "number") return;
      const event = await this.webinarRemote.getPublicEventConfig(feedbackOn);
      if (readDocument(feedbackFormConfig, event.feedbackFormConfig)) this.feedbackOn = feedbackOn;
    }
  }

  /** Loads the room's scripts while people type their name. If that fails, they load on the way in. */
  #loadRoom() {
    const room = this.router.config.find(({ path }) => path === "room/:roomId");
    void Promise.resolve(room?.loadComponent?.()).catch(() => {});
  }

  /** Fills in the name with which somebody has registered, as they may be on another device. */
  async #recallName() {
    if (!this.accessCode || this.userName) return;
    const { name } = await this.webinarRemote.verifyAccessCode(this.eventId, this.accessCode);
    this.userName ||= name;
  }

  async #offerSignIn() {
    this.isLoginRequired = true;
    const answer = await answerTo(this.#dialog, DeleteConfirmationDialog, { name: "isLoginRequired" });
    if (!answer) return;
    this.comeBack();
    await this.router.navigateByUrl(answer === "yes" ? "/signup" : "/login");
  }

  #clearErrors() {
    this.error = "";
    this.isLoginRequired = false;
    this.emptyFields = "";
    this.userNameError = "";
    this.emptyEventLink = "";
    this.emptyEventId = "";
    this.emptyEventPasscode = "";
  }
}
