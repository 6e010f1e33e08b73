/*
 * Holds the words of the questions that are asked before something is lost, and of a few notices.
 * Callers know them by name: the table's keys make up the type of the names, and a lookup gives
 * the texts for one. Small helpers build the entries that differ in a word or two, so a change to
 * a helper changes all of its questions.
 */
import type { QuestionTexts } from "./question.ts";

const keep = "No, Keep It";
/**
 * Without a text for "no", these notices get a single button.
 */
const unable = { title: "Unable to Attach File", yes: "Ok, Got it", isHarmless: true };
/**
 * An empty consequence adds nothing, not even a space: "team" alone ends in "delete this team?",
 * while a consequence follows the question mark after one space.
 */
const deletion = (what: string, consequence = ""): QuestionTexts => ({
  question: `Are you sure, you want to delete this ${what}?${consequence && ` ${consequence}`}`,
  no: keep,
  yes: "Yes, Delete It",
});
/**
 * The caller's word brings its own trailing space: "wave " gives "all wave reactions?", and an
 * empty string gives "all reactions?" without a double space.
 */
const clear = (what: string): QuestionTexts => ({
  question: `Are you sure you want to clear all ${what}reactions?`,
  no: keep,
  yes: "Yes, Clear It",
});

/**
 * `satisfies` checks every entry but keeps the exact keys, from which the type of the names is
 * made; a plain annotation would widen them to any string. An entry may need more text from its
 * asker, as "Allowed files:" does, which the dialog appends from `more`. In `isLoginRequired` both
 * answers lead on: "no" stands for Login and "yes" for Create.
 */
const confirmationTexts = {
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
    no: keep,
    yes: "Yes, Remove It",
  },
  video: deletion("video"),
  unsavedLook: {
    question: "The look of your stage isn't saved in any brand, and will be lost. Replace it anyway?",
    no: keep,
    yes: "Yes, Replace It",
  },
  lookOnAir: {
    question: "Logos and banners that are on air will disappear at once. Replace the look anyway?",
    no: keep,
    yes: "Yes, Replace It",
  },
  kickOut: {
    question: "Are you sure, you want to kickout this attendee?",
    no: "No, Keep Them",
    yes: "Yes, Kickout",
  },
  clearAllRaiseHand: clear("raised hand "),
  clearAllWaveHand: clear("wave "),
  clearAllUpVote: clear("upvote "),
  clearAllDownVote: clear("downvote "),
  clearAllReaction: clear(""),
  discardChanges: { question: "Discard your changes to this event?", no: "Keep editing", yes: "Discard" },
  discardText: { question: "Discard what you have typed?", no: "Keep editing", yes: "Discard" },
  discardDesign: {
    question: "Discard your changes to the stream design?",
    no: "Keep editing",
    yes: "Discard",
  },
  goBack: {
    question: "What you entered will be lost. Go back to the kinds of event?",
    no: "Keep editing",
    yes: "Go back",
  },
  paymentKey: {
    title: "Disconnect Stripe?",
    question:
      "Are you sure you want to disconnect your Stripe account? You will not be able to charge for paid webinars until you reconnect it.",
    no: "No, Keep It",
    yes: "Disconnect",
  },
  webinarTakeNotes: { question: "Discard your notes?", no: keep, yes: "Yes, Discard It" },
  chat: { ...unable, question: "A file can have up to 25 MB." },
  chatSize: { ...unable, question: "This file is empty." },
  chatFileType: { ...unable, question: "Allowed files:" },
  isLoginRequired: {
    title: "Sign in to enter",
    question:
      // eslint-disable-next-line texts/words
      "Entering this event requires you to log in. Click on Login if you already have an account on Vimo OR Click on Create if you do not have an account.",
    no: "Login",
    yes: "Create",
    isHarmless: true,
  },
} satisfies Record<string, QuestionTexts>;

export type ConfirmationName = keyof typeof confirmationTexts;
/**
 * The declared return type lets callers read `title` and `no` on any entry, though many entries
 * lack them.
 */
export const confirmationOf = (name: ConfirmationName): QuestionTexts => confirmationTexts[name];
