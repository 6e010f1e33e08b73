import { lettingIn } from "../../core/navigation/letting-in.ts";

/** Questions and answers, in their order on the page. They call controls by their names on the screen. */
export const questions: readonly (readonly [question: string, answer: string])[] = [
  [
    "1) How do I schedule an event?",
    "Press Create event on your dashboard and choose Schedule. Give the event a name, a day and a time, then press Create Event. It stands among your upcoming events and in your calendar.",
  ],
  [
    "2) Can I create an event without a passcode?",
    "Yes. Tick “Don’t Require Passcode?” in the event’s form. Whoever has the link or the event ID then comes in without one.",
  ],
  [
    "3) How do I invite people by email?",
    "Enter their addresses under To when you create or edit the event. They get the time and the link, once you have verified your own address in your profile. Where a platform sends no emails, the invitation waits for them on its page Emails: copy the link and send it yourself too.",
  ],
  [
    "4) Can I choose the shape of people’s tiles?",
    "Yes, in the event’s form: under Tile Style choose Square, Rectangle or Hexagon.",
  ],
  [
    "5) How do I create a group?",
    "The host first enables groups: press Lobby and groups in the header and set Groups to Enable. Then press New group in the bar below, and you are its first member.",
  ],
  [
    "6) How do I name a group?",
    "Press the name of your own group, type another one and press Enter. Every member can do that.",
  ],
  [
    "7) How do I chat with other attendees?",
    "Press Messages in the bar. Public Chat reaches everyone, Group Chat your own group. To write to one person, press the speech bubble on their tile or beside their name in the list of attendees.",
  ],
  [
    "8) What can I share in the chat besides messages?",
    "Emoji, pictures and other files: up to 10 at a time, each up to 25 MB. Where the platform has set up a search for GIFs, you find them there too.",
  ],
  [
    "9) Who can read what I write?",
    "Each chat says so below its name: everyone in the event, your group, or only the two of you.",
  ],
  [
    "10) How do I move to another group?",
    "Drag your own tile onto it, or press Groups in the header and then Join beside its name. Where a group is locked, its members are asked first.",
  ],
  [
    "11) How do I go back to the lobby?",
    "Press Lobby in the bar, then Go to lobby. Or drag your own tile onto the open lobby.",
  ],
  ["12) How do I mute myself?", "Press Microphone in the bar, or Alt and M together. The same unmutes you."],
  [
    "13) Can I be in two groups at once?",
    "No. When you join a group you leave the one that you were in. You still see the other groups, and walk over whenever you like.",
  ],
  [
    "14) How do I lock a group?",
    "The host first enables Lock/Unlock Group under Lobby and groups in the header. Then press the lock beside your group’s name: others have to ask before they come in.",
  ],
  [
    "15) How do I share my screen?",
    "Press Share Screen in the bar and choose a screen or a window. The arrow on the button lets you show it to your group only. Press Share Screen again to stop.",
  ],
  [
    "16) Can I turn off the video of another attendee?",
    "Yes, for yourself: point at their tile and press the camera. Everyone else still sees them. A host turns a camera off for everyone with Disable Video in the tile’s menu.",
  ],
  [
    "17) How do I see one person on the full screen?",
    "Point at their tile and press Full screen, or double-click the tile. The button in the lower right corner leads back.",
  ],
  [
    "18) How do I admit attendees when the lobby is locked?",
    "When somebody waits, the header tells you: press Admit. Or press Lobby in the bar, then Admit beside a name or Admit All.",
  ],
  [
    "19) How do I raise my hand?",
    "Press Reactions in the bar and choose the raised hand. It stays up until you press it again.",
  ],
  [
    "20) Where do I find my scheduled events, and how do I change them?",
    "On your dashboard, under Upcoming and in the calendar. The three dots of an event offer Edit Event and Delete Event.",
  ],
  [
    "21) How do I join an event with its ID?",
    "Press Join event on your dashboard, or open the page Join Event when you have no account. There choose “Enter event with event ID and passcode” and enter both.",
  ],
  [
    "22) Can I turn off videos when my computer is slow?",
    "Yes. Point at a tile and press the camera: that video no longer reaches your computer. A host relieves everyone with Disable All Video, under Sound and video in the header.",
  ],
  [
    "23) How do I make another attendee a host?",
    "Press Attendees in the bar, then the three dots beside their name, and choose Make Host. Hosts admit people, mute them and change the settings of the event as you do.",
  ],
  [
    "24) How do I remove somebody from my event?",
    "Open the menu of their tile, or the three dots beside their name under Attendees, and choose Kick out. They stay out, unless you let them in again. Whoever has no account could try another window: lock the lobby, too, and nobody comes in without you.",
  ],
  [
    "25) How do I bring an attendee of another group into mine?",
    "Open the menu of their tile and choose Invite to my group. They accept or decline.",
  ],
  [
    "26) Where do notifications appear during a meeting?",
    "What waits for your answer stands in the middle of the header, one at a time. The bell beside it keeps them all. While you look at something else, your system shows them, if you let your browser do so when you join.",
  ],
  [
    "27) How do I change my background?",
    "Press the arrow on Camera in the bar. Under Virtual Background choose a blur, one of the pictures, or a picture of your own.",
  ],
  [
    "28) How do I set up a karaoke night?",
    "Create a Conference: its stage carries each song to everyone. Everybody can have up to five of them ready under More, Video Share Settings: a video file, which has to be chosen again after the page was reloaded, or a YouTube link where the platform copies videos.",
  ],
  [
    "29) How do I play the karaoke song for everyone?",
    "Press Go to stage, then the arrow on Share Screen, and Share beside your song. Everybody sees and hears it.",
  ],
  [
    "30) Do I need an account to join an event?",
    "No. Open the link, enter your name and press Join Event. Only events for invited people ask you to sign in.",
  ],
  [
    "31) How do I invite more people during a meeting?",
    "Press Invite in the bar. Copy link takes only the link, Copy invitation takes the time and your message, too. Send it to whom you like.",
  ],
  [
    "32) How do I start the whiteboard, and what can I do on it?",
    "Hosts press WhiteBoard in the bar. Draw, write, put up sticky notes, shapes and pictures with the tools beside the board. Export board keeps it for another time.",
  ],
  [
    "33) Can I draw over a shared screen?",
    "Yes. Hosts press Annotate in the bar: a transparent whiteboard lies over what is shared. It goes when the host ends it.",
  ],
  [
    "34) Who can draw on the whiteboard?",
    "The hosts, and up to two others at the same time. Everybody else presses Request Access, and a host answers.",
  ],
  [
    "35) How do I run a poll?",
    "Hosts press Create Poll in the bar. In a Public Poll everyone sees who chose what, in a Private Poll only the host and presenters do. In a webinar whose guests don’t see each other, a Public Poll shows them only how many chose each answer. Press Start, and End Poll when all have voted. Then Export saves the results as a spreadsheet.",
  ],
  ["36) Can I change my vote?", "Yes, until the poll ends: press another option."],
  [
    "37) How do I see all groups at once?",
    "Press Bird’s Eye View in the bar: the groups together take up the whole area.",
  ],
  ["38) How do I zoom in on my own group?", "Press My Group View in the bar."],
  [
    "39) Can I record an event?",
    "Yes, in the desktop app. Hosts press Record in the header, everybody else asks the host with the same button. The video is on your computer, and under Recordings on your dashboard. The app is Vimo’s own program: on a computer that has its folder, start it there with your platform’s address, such as VIMO_BACKEND=https://meet.example.org npm start.",
  ],
  [
    "40) Can I read along while people speak?",
    "Yes. Press Start Closed Caption at the left of the header. Open full transcript, beside the captions, leads to all that was said: search it, save it, or have it summed up.",
  ],
  [
    "41) How do I bring an attendee onto the stage?",
    "In a conference, open the menu of their tile and choose Invite on stage.",
  ],
  [
    "42) How do I stream a webinar to YouTube?",
    "Press Go live on YouTube in the bar. Put titles, your logo or an animated card over the picture if you like, then press Next, paste the stream key from YouTube Studio and press Go live. The panel beside the stage shows when the platform has your picture, and how the stream does. In a browser the same button streams to a link of its own, which you copy from the panel.",
  ],
  [
    "43) How do we watch a film together?",
    "Press Create event, choose Watch Party and paste the link of the film or stream. In the event the host presses play, and everybody sees the same picture at the same moment. You can pause for yourself: play brings you back to the others.",
  ],
  [
    "44) How do I sing karaoke?",
    "In a conference, add your song under More, Video Share Settings. When the host has invited you onto the stage, play it with the arrow on Share Screen and sing: all hear you and the song. On a phone Share a video stands under More.",
  ],
  [
    "45) Who can watch the recording of a watch party?",
    "Only its host, until they open the menu of the past event and show it to those invited, who come by its link, or to everyone. Then it stands under Public Events on everybody’s dashboard. A cricket match can also be found by visitors without an account.",
  ],
  [
    "46) How do we watch the best moments of a cricket match?",
    "Create a watch party, choose the link type Cricket Event and paste the link of the recorded match. In the event open the Score Card: when the host presses a four, a six or a wicket, everybody sees it.",
  ],
  [
    "47) How do I stream a game to my friends?",
    "Press Create event and choose Games. In the event, press the gear and then Game Stream: copy server and key into your streaming program, which must know WHIP, and start it there. Send only the game’s sound, without your microphone: people hear your voice here already. Then press Start Streaming in the bar.",
  ],
  [
    "48) How do I run a tournament?",
    "Press Create event and choose Tournament. Once it is created, hand out the RSVP form’s link: teams sign up there, and the button Teams on the tournament’s card shows them. A team is approved when all its players have accounts with the addresses that they gave.",
  ],
  [`49) ${lettingIn.question}`, lettingIn.answer],
  [
    "50) How do I play a quiz?",
    "Press Create event and choose Trivia. In the event press Create Your Own Trivia and write the questions, or Create Random Trivia to have them drawn for you. Press Continue, choose who sees the results, and start. Each group plays together against the others.",
  ],
  [
    "51) How do I give a test?",
    "Press Create event, choose Trivia and tick “Campus Trivia Mode?”. In the event press Create Your Own Trivia and write the questions, days earlier if you like. When everybody is there press Continue, then Start Trivia: they answer on their own, with one time limit for all questions. Download results saves them as a spreadsheet.",
  ],
];

/** Short guides, each a list of answers by their numbers. The first has all of them. */
export const guides = {
  faq: {
    title: "Frequently asked questions",
    file: "VIMO_FAQs_Mobile.pdf",
    numbers: questions.map((_, index) => index + 1),
  },
  scheduleEvent: { title: "Schedule an event", file: "VIMO_Schedule_Event.pdf", numbers: [1, 2, 3, 4, 20, 31, 49] },
  joinEvent: { title: "Join an event", file: "VIMO_Join_Event.pdf", numbers: [30, 21, 12, 27, 19, 7, 15, 10] },
} as const;
