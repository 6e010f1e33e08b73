interface Texts {
  title?: string;
  question: string;
  cancel?: string;
  confirm: string;
  /** Nothing is lost by the main answer. */
  isHarmless?: boolean;
}

const keep = "No, Keep It";
const unable = { title: "Unable to Attach File", confirm: "Ok, Got it", isHarmless: true };
const deletion = (what: string, consequence = ""): Texts => ({
  question: `Are you sure, you want to delete this ${what}?${consequence && ` ${consequence}`}`,
  cancel: keep,
  confirm: "Yes, Delete It",
});
const clear = (what: string): Texts => ({
  question: `Are you sure you want to clear all ${what}reactions?`,
  cancel: keep,
  confirm: "Yes, Clear It",
});

export const confirmationTexts = {
  event: deletion("event"),
  premiumWebinar: deletion(
    "event",
    "This also deletes its registrations and feedback. If it is still to come, everyone registered is told by email.",
  ),
  tournament: deletion("tournament", "This also deletes its teams, and ends the game for everyone playing."),
  team: deletion("team"),
  approvedTeam: deletion("team", "Its event is deleted too, and ends for everyone in it."),
  recording: deletion("recording"),
  poll: deletion("poll"),
  brand: deletion("brand"),
  activeBrand: deletion("brand", "Your stage loses its look at once."),
  logo: deletion("logo"),
  banner: deletion("banner"),
  background: {
    question: "Are you sure, you want to remove this background?",
    cancel: keep,
    confirm: "Yes, Remove It",
  },
  video: deletion("video"),
  unsavedLook: {
    question: "Your stage has something that no brand keeps. Replace it all the same?",
    cancel: keep,
    confirm: "Yes, Replace It",
  },
  lookOnAir: {
    question: "Logos and banners that are on the air go off at once. Replace the look all the same?",
    cancel: keep,
    confirm: "Yes, Replace It",
  },
  kickOut: {
    question: "Are you sure, you want to kickout this attendee?<br>They can't come back into this event.",
    cancel: "No, Keep Them",
    confirm: "Yes, Kickout",
  },
  clearAllRaiseHand: clear("raised hand "),
  clearAllWaveHand: clear("wave "),
  clearAllUpVote: clear("upvote "),
  clearAllDownVote: clear("downvote "),
  clearAllReaction: clear(""),
  discardChanges: { question: "Discard your changes to this event?", cancel: "Keep editing", confirm: "Discard" },
  discardText: { question: "Discard what you have typed?", cancel: "Keep editing", confirm: "Discard" },
  discardDesign: {
    question: "Discard your changes to the stream design?",
    cancel: "Keep editing",
    confirm: "Discard",
  },
  goBack: {
    question: "Go back to the kinds of event? What you entered is lost.",
    cancel: "Keep editing",
    confirm: "Go back",
  },
  paymentKey: {
    title: "Disconnect Stripe?",
    question:
      "Are you sure you want to disconnect your Stripe account? You will not be able to charge for paid webinars until you reconnect it.",
    cancel: "No, Keep It",
    confirm: "Disconnect",
  },
  webinarTakeNotes: { question: "Discard your notes?", cancel: keep, confirm: "Yes, Discard It" },
  chat: { ...unable, question: "A file can have up to 25 MB." },
  chatSize: { ...unable, question: "This file is empty." },
  chatFileType: { ...unable, question: "Allowed files:" },
  isLoginRequired: {
    title: "Sign in to enter",
    question:
      "Entering this event requires you to log in. Click on Login if you already have an account on Vimo OR Click on Create if you do not have an account.",
    cancel: "Login",
    confirm: "Create",
    isHarmless: true,
  },
} satisfies Record<string, Texts>;

export type ConfirmationName = keyof typeof confirmationTexts;
export const confirmationOf = (name: ConfirmationName): Texts => confirmationTexts[name];
