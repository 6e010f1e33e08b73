// Films lie anywhere, and the page's policy lets it reach nobody but its platform: this worker has a policy of its own
// and fetches for it, without telling who asks.
const running = new Map();

onmessage = async ({ data: { id, url, ...request } }) => {
  if (!url) {
    running.get(id)?.abort();
    return;
  }
  const ending = new AbortController();
  running.set(id, ending);
  try {
    const { signal } = ending;
    const answer = await fetch(url, { ...request, signal, credentials: "omit", referrerPolicy: "no-referrer" });
    const bytes = await answer.arrayBuffer();
    postMessage({ id, url: answer.url, status: answer.status, bytes }, [bytes]);
  } catch {
    postMessage({ id, url, status: 0, bytes: new ArrayBuffer(0) });
  }
  running.delete(id);
};
