/**
 * Describes the words of a question and keeps a table of them by name. Each entry has a question
 * and a main answer, and may have a title and a second answer. The names' type comes from the
 * table's keys, so a lookup with an unknown name fails to compile. Entries that share their
 * wording take it from the constants and the helper above the table, where one edit reaches them
 * all.
 */
interface Texts {
  title?: string;
  question: string;
  /**
   * Left out where there is nothing to decide, as in the notices about files that can't be
   * attached.
   */
  cancel?: string;
  confirm: string;
  /** Nothing is lost by the main answer. */
  isHarmless?: boolean;
}

const keep = "No, Keep It";
/**
 * Spread into three entries, each of which adds only its question. An entry's own fields come
 * after the spread, so they would win over these.
 */
const unable = { title: "Unable to Attach File", confirm: "Ok, Got it", isHarmless: true };
/**
 * The word has to end in a space, as in "raised hand ", because the template puts none before
 * "reactions". For all kinds at once it is an empty string, which gives "clear all reactions?".
 */
const clear = (what: string): Texts => ({
  question: `Are you sure you want to clear all ${what}reactions?`,
  cancel: keep,
  confirm: "Yes, Clear It",
});

/**
 * Checked with `satisfies` instead of an annotation, so that the keys stay literal and a misspelt
 * name is an error. In `isLoginRequired` the answer under `cancel` is a choice of its own, Login,
 * and not a way to leave things as they are.
 */
export const deleteConfirmationTexts = {
  event: { question: "Are you sure, you want to delete this event?", cancel: keep, confirm: "Yes, Delete It" },
  team: { question: "Are you sure, you want to delete this team?", cancel: keep, confirm: "Yes, Delete It" },
  approvedTeam: {
    question: "Are you sure, you want to delete this team? Its event is deleted too, and ends for everyone in it.",
    cancel: keep,
    confirm: "Yes, Delete It",
  },
  recording: { question: "Are you sure, you want to delete this recording?", cancel: keep, confirm: "Yes, Delete It" },
  poll: { question: "Are you sure, you want to delete this poll?", cancel: keep, confirm: "Yes, Delete It" },
  brand: { question: "Are you sure, you want to delete this brand?", cancel: keep, confirm: "Yes, Delete It" },
  activeBrand: {
    question: "Are you sure, you want to delete this brand? Your stage loses its look at once.",
    cancel: keep,
    confirm: "Yes, Delete It",
  },
  logo: { question: "Are you sure, you want to delete this logo?", cancel: keep, confirm: "Yes, Delete It" },
  banner: { question: "Are you sure, you want to delete this banner?", cancel: keep, confirm: "Yes, Delete It" },
  background: {
    question: "Are you sure, you want to remove this background?",
    cancel: keep,
    confirm: "Yes, Remove It",
  },
  video: { question: "Are you sure, you want to delete this video?", cancel: keep, confirm: "Yes, Delete It" },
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
    question: "Are you sure, you want to kickout this attendee?",
    cancel: "No, Keep Them",
    confirm: "Yes, Kickout",
  },
  clearAllRaiseHand: clear("raised hand "),
  clearAllWaveHand: clear("wave "),
  clearAllUpVote: clear("upvote "),
  clearAllDownVote: clear("downvote "),
  clearAllReaction: clear(""),
  discardChanges: { question: "Discard your changes to this event?", cancel: "Keep editing", confirm: "Discard" },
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
    title: "Log in to enter",
    question:
      "Entering this event requires you to log in. Click on Login if you already have an account on Vimo OR Click on Create if you do not have an account.",
    cancel: "Login",
    confirm: "Create",
    isHarmless: true,
  },
} satisfies Record<string, Texts>;

/**
 * A new entry in the table is a valid name at once; removing one makes the calls that name it fail
 * to compile.
 */
export type DeleteConfirmationName = keyof typeof deleteConfirmationTexts;
/**
 * Widens the entry to the common type, so that optional fields can be read whichever name is
 * given.
 */
export const deleteConfirmationOf = (name: DeleteConfirmationName): Texts => deleteConfirmationTexts[name];
