/** The address of a playlist's folder, which also has the files beside it. */
export const folderOf = (link: string) => link.slice(0, Math.max(0, link.lastIndexOf("/")));

/** A link to a file beside a playlist, escaped, as names such as "AC/DC" and "#1" stand in it. */
export function escapedBeside(playlist: string, link: string) {
  const folder = `${folderOf(playlist)}/`;
  return link === playlist || !link.startsWith(folder) ? link : folder + encodeURIComponent(link.slice(folder.length));
}
