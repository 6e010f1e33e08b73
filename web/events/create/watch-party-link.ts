import { youTubeIdOf } from "../../../protocol/video-link.ts";

/** What a watch party shows, in the order in which it is offered. */
export const linkTypes = [
  { value: "HLS", text: "HLS" },
  { value: "WEBRTC", text: "WebRTC" },
  { value: "BROADCASTER", text: "Broadcaster" },
  { value: "youtube", text: "YouTube embed Link" },
  { value: "karaoke", text: "Karaoke Event" },
  { value: "trivia", text: "Trivia Event" },
  { value: "cricket", text: "Cricket Event" },
  { value: "cricket-studio", text: "Cricket Studio" },
];

/** Its picture comes from a person, not from an address. */
export const hasNoLink = (linkType: string | null) => linkType === "BROADCASTER" || linkType === "cricket-studio";

/** What is wrong with a link of a type; empty when nothing is. */
export function linkError(linkType: string | null, link: string) {
  switch (linkType) {
    case "HLS":
    case "cricket":
    case "karaoke":
    case "trivia":
      return /^https?:\/\/\S+\.m3u8$/i.test(link)
        ? ""
        : "Enter a stream link that starts with https:// and ends with .m3u8.";
    case "WEBRTC":
      return /^https?:\/\/\S+$/i.test(link) ? "" : "Enter the streamer's address, which starts with https://.";
    case "youtube":
      return youTubeIdOf(link) ? "" : "Enter a YouTube link, such as https://www.youtube.com/embed/….";
    default:
      return "";
  }
}
