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

/** What a link leads to, where that can be told from the link alone. */
const typeOf = (link: string): LinkType | null =>
  links.youtube.isRight(link) ? "youtube" : links.playlist.isRight(link) ? "HLS" : null;

/** The type for a link that has been entered: the chosen one, unless the link is of another. */
export function typeFor(link: string, chosen: LinkType | "") {
  const type = typeOf(link);
  return type && (!chosen || linkError(chosen, link)) ? type : chosen;
}

/** What is wrong with the link of a party of some kind; empty when nothing is. */
export function linkError(linkType: LinkType, link: string) {
  const { link: wanted } = partyKinds[linkType];
  return !wanted || links[wanted].isRight(link) ? "" : links[wanted].advice;
}
