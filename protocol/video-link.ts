const hosts = /^(www\.|m\.|music\.)?(youtube\.com|youtube-nocookie\.com|youtu\.be)$/;
const videoId = /^[\w-]{1,64}$/;

/** The id of the video that a YouTube link leads to, in each of the forms in which people copy them. */
export function youTubeIdOf(link: string) {
  const url = URL.parse(link.trim());
  if (!url || !/^https?:$/.test(url.protocol) || !hosts.test(url.hostname)) return null;
  const [first = "", second = ""] = url.pathname.split("/").slice(1);
  const isPath = ["embed", "v", "vi", "live", "shorts"].includes(first);
  const id =
    url.hostname === "youtu.be" ? first : isPath ? second : (url.searchParams.get("v") ?? url.searchParams.get("vi"));
  return id && videoId.test(id) ? id : null;
}

/** The address at which a page may show it in a frame: other pages of YouTube refuse that. */
export function embedAddress(link: string) {
  const id = youTubeIdOf(link);
  if (!id) return null;
  const { search, hostname } = new URL(link.trim());
  const query = new URLSearchParams(search);
  for (const name of ["v", "vi", "si"]) query.delete(name);
  query.set("playsinline", "1");
  const host = hostname.includes("nocookie") ? "www.youtube-nocookie.com" : "www.youtube.com";
  return `https://${host}/embed/${id}?${query.toString()}`;
}
