import { type LinkType, partyKinds } from "../../../protocol/party-kinds.ts";
import { youTubeIdOf } from "../../../protocol/video-link.ts";

const links = {
  playlist: {
    isRight: (link: string) => /^https?:\/\/\S+\.m3u8$/i.test(link),
    advice: "Enter a stream link that starts with https:// and ends with .m3u8.",
  },
  streamer: {
    isRight: (link: string) => /^https?:\/\/\S+$/i.test(link),
    advice: "Enter the streamer's address, which starts with https://.",
  },
  youtube: {
    isRight: (link: string) => youTubeIdOf(link) !== null,
    advice: "Enter a YouTube link, such as https://www.youtube.com/embed/….",
  },
};

/** What is wrong with the link of a party of some kind; empty when nothing is. */
export function linkError(linkType: LinkType, link: string) {
  const { link: wanted } = partyKinds[linkType];
  return !wanted || links[wanted].isRight(link) ? "" : links[wanted].advice;
}
