import { Pipe, type PipeTransform } from "@angular/core";

export interface MessagePiece {
  text: string;
  link?: string;
}

/** The most parts of a message, as more would be slow to draw each time. */
const mostPieces = 200;
const address = /\b(?:https?:\/\/|www\.)[^\s<>"\u202a-\u202e\u2066-\u2069]+|\b[\w.+'-]{1,64}@[\w-]+(?:\.[\w-]+)+/gi;

/** A message as plain text and the links in it. */
export function findLinks(text: string): MessagePiece[] {
  const pieces: MessagePiece[] = [];
  let end = 0;
  for (const match of text.matchAll(address)) {
    if (pieces.length >= mostPieces) break;
    const found = trimmed(match[0]);
    if (match.index > end) pieces.push({ text: text.slice(end, match.index) });
    pieces.push({ text: found, link: linkTo(found) });
    end = match.index + found.length;
  }
  if (end < text.length) pieces.push({ text: text.slice(end) });
  return pieces;
}

/** An address without the punctuation after it. A closing bracket belongs to it if there is an opening one. */
function trimmed(found: string) {
  const signs = found.includes("(") ? ".,;:!?'" : ".,;:!?')";
  let end = found.length;
  while (end && signs.includes(found.charAt(end - 1))) end--;
  return found.slice(0, end);
}

function linkTo(found: string) {
  if (/^https?:/i.test(found)) return found;
  return found.includes("@") && !/^www\./i.test(found) ? `mailto:${found}` : `https://${found}`;
}

@Pipe({ name: "findUrlLink" })
export class FindUrlLink implements PipeTransform {
  transform = findLinks;
}
