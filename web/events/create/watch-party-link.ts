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

/** The kind that a link leads to, if the link alone tells it. */
const typeOf = (link: string): LinkType | null =>
  links.youtube.isRight(link) ? "youtube" : links.playlist.isRight(link) ? "HLS" : null;

/** The kind for an entered link: the one that its host has chosen, or the shown one, unless the link belongs to another. */
export function typeFor(link: string, chosen: LinkType | "", shown: LinkType | "") {
  return chosen && !linkError(chosen, link) ? chosen : (typeOf(link) ?? shown);
}

/** What is wrong with a party's link, or empty. */
export function linkError(linkType: LinkType, link: string) {
  const { link: wanted } = partyKinds[linkType];
  return !wanted || links[wanted].isRight(link) ? "" : links[wanted].advice;
}
