/** What lies beside a playlist begins like this. */
export const folderOf = (link: string) => link.slice(0, Math.max(0, link.lastIndexOf("/")));

/** A link to what lies beside a playlist, as it is fetched: people and teams have names like "AC/DC" and "#1". */
export function escapedBeside(playlist: string, link: string) {
  const folder = `${folderOf(playlist)}/`;
  return link === playlist || !link.startsWith(folder) ? link : folder + encodeURIComponent(link.slice(folder.length));
}
