/** A paragraph, or a term with what it means. */
type Paragraph = string | readonly [term: string, meaning: string];
/**
 * One heading with the paragraphs below it, shown in the order of the arrays. A plain string
 * becomes a paragraph of its own. A pair becomes a bold term, a colon and its meaning:
 * ["Personnel", "people who work for the company."] reads "Personnel: people who work for the
 * company." The colon comes from the page, so a term must not bring one. The page inserts texts by
 * interpolation, so markup in them would show as typed characters.
 */
export interface PolicySection {
  heading: string;
  paragraphs: readonly Paragraph[];
}

/**
 * What differs from one platform to another; the rest of the policy is fixed text. The values go
 * into the sentences as they are, without a check or a change of case, so each has to fit the
 * grammar around it. site follows "This policy covers" and precedes "with its sub-domains", which
 * works for meet.example.org as well as for "this web site". maker is followed by "is responsible"
 * and "is incorporated", so it has to read as a singular name.
 */
interface Operator {
  /** The company that is responsible for people's information. */
  maker: string;
  /**
   * Used in two statements: where the owners of maker are based, and where maker is incorporated
   * and information is processed. A new value changes both at once. It has to read well after "in"
   * and also at the start of a definition, as in "Norway, where the owners of Acme are based."
   */
  country: string;
  /** The web site's address, or its name if it has one. */
  site: string;
}

/** What happens to people's information. For each new table of the back end, say what it holds, and for how long. */
export const privacyPolicy = ({ maker, country, site }: Operator): readonly PolicySection[] => [
  {
    heading: "What this policy covers",
    paragraphs: [
      `This policy covers ${site} with its sub-domains, and the application Vimo. ${maker} is responsible for the information that is described here. If somebody else runs this platform, such as your school or company, they are responsible for it instead.`,
    ],
  },
  {
    heading: "Our stance",
    paragraphs: [
      "We are here to serve our customers, not to make money from what we learn about them. Vimo shows no advertisements and follows nobody through the web.",
    ],
  },
  {
    heading: "Your consent",
    paragraphs: [
      "When you use Vimo you agree that your personal information is collected, stored, used and disclosed as this policy and the terms of service describe.",
    ],
  },
  {
    heading: "Words that we use",
    paragraphs: [
      ["Company", `${maker}, also “we” and “us”.`],
      ["Country", `${country}, where the owners of ${maker} are based.`],
      ["Customer", "a person or an organisation that hosts events with Vimo."],
      ["Device", "a computer, tablet or phone on which somebody uses Vimo."],
      ["IP address", "the number by which a device is reached on the internet."],
      ["Personnel", "people who work for the company."],
      ["Personal data", "information that says who somebody is, alone or together with other information."],
      ["Service", "the web site and the application Vimo."],
      ["Event", "a meeting, conference, webinar or game that a customer hosts."],
      ["Host", "the customer whose event it is, and those whom they make hosts."],
      ["You", "whoever uses the service, with or without an account."],
    ],
  },
  {
    heading: "What information do we collect?",
    paragraphs: [
      "Your account: your name, your picture, your email address, your mobile number when you link one, how you like times and dates to be written, and the looks of your studio events with their pictures. Your password is kept in a form from which nobody can read it, the keys to your game stream and to your account at the payment provider under lock. All of this is deleted with your account.",
      "Your events: their names, times, pictures, polls and questions, and the addresses of those whom you invite. They are deleted with the event, or with your account.",
      "Your registration for a webinar: your name, your address, your answers to its host’s questions, and when you registered. What you answer when it is over is kept with it. Its host reads all of that. Tickets are paid for at the payment provider: we learn that one is paid, and no number of a card. All of it is deleted with the webinar.",
      "Emails from Vimo, such as invitations, with the address that they are for. They are deleted when a mail server has taken them, or else with the account of that address. How many each host has sent to an address in a day is kept until emails go out on another day: nobody is to get too many.",
      "What people do in an event: messages, files, drawings, votes and answers. It is there for the people of that event and is deleted when the event is over.",
      "The people who came to an event: the name that each person gave, the email address of those who were signed in, when they came and left, and how often they raised a hand. The host can read it. It is deleted with the event.",
      "Votes by link, and requests to join an event that asks for them: your email address with your vote, or with your name, company and region. The host can read them. They are deleted with the event.",
      "Teams that sign up for a tournament: the name of the team, and the names and email addresses of its players. The host can read them. They are deleted with the tournament.",
      "Payments for hosting, where hosting costs something: the event, the amount, the day, and the number that the payment provider gave it. We never see the number of your card.",
      "Sound and video pass through the service to the people of the event and are not kept. Somebody may record them on their own computer: everyone in the event sees that they do, except in studio events.",
      "Recordings that the service keeps for a customer: the video, its captions, and the email addresses with which they share it. They are deleted when their owner deletes them.",
    ],
  },
  {
    heading: "What is collected when you only visit?",
    paragraphs: [
      "Your IP address, as no answer could reach you without it. We count for a short while how often an address tries passwords and codes, to keep out those who guess. We don’t write down which pages you read.",
      "Your browser keeps on your device that you are signed in, your settings, what you put over your streams, the results of polls that you ran, and for a day notes with pictures. There are no cookies for advertising: the only one says that you signed in on a shared computer, and goes when you close the browser.",
    ],
  },
  {
    heading: "How do we use the information?",
    paragraphs: [
      "To bring people together in events, and to show hosts who came.",
      "To send the emails that belong to an event or an account.",
      "To answer your questions to our support.",
      "To keep the service safe from misuse.",
      "To tell of a contest, promotion or survey, but only to those who have asked for periodic emails. At present there are none.",
    ],
  },
  {
    heading: "When do we use information from third parties?",
    paragraphs: [
      "When a host invites you, we get your email address from them. When somebody pays for an event, the payment provider tells us whether the payment arrived.",
    ],
  },
  {
    heading: "Do we share information with third parties?",
    paragraphs: [
      "As a rule we don’t. These are the exceptions:",
      "When the business is transferred, for instance by a merger or a sale of its assets, the information goes along, and this policy with it.",
      "Log data may be shared with a service that analyses it, to find out what fails. At present there is no such service.",
      "When the law obliges us to, we disclose information to government or law-enforcement officials.",
    ],
  },
  {
    heading: "Which outside services can take part?",
    paragraphs: [
      "Whoever runs a platform can connect some. A speech service turns what is said into captions while somebody reads them: it then hears the voice of those who speak. A language service sums up what was said when somebody asks for that, and gets the transcript. A GIF search gets the words that you search for. A mail server delivers the emails, and a service for text messages the codes that prove a mobile number. The payment provider checks the key that a host enters. Without them captions are made on the platform’s own computer, and emails and codes stay there. When a host or presenter streams a webinar, the video platform of their choice gets the picture and the sound of its stage. The key for it stays on their computer.",
    ],
  },
  {
    heading: "Where is information processed?",
    paragraphs: [
      `${maker} is incorporated in ${country}, and information is processed there. If somebody else runs this platform, it is processed where they keep it. Sound and video take the shortest way that your connection allows.`,
    ],
  },
  {
    heading: "How do we protect it?",
    paragraphs: [
      "Sound and video are encrypted on their way between your device and the service. An account opens only with its password, and our personnel don’t know it.",
    ],
  },
  {
    heading: "How do you change or delete your information?",
    paragraphs: [
      "Delete Account in the menu of your account deletes your account with all your events at once. A single event is deleted from its own menu. Copies that keep the service from losing its data still have them until newer copies take their place.",
    ],
  },
  {
    heading: "Changes to this policy",
    paragraphs: [
      "When the service changes, this page changes with it. What you read here describes the service as it is.",
    ],
  },
];
