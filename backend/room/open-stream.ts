import type { MediaTransport } from "../media/media-engine.ts";
import { refuse } from "./refuse.ts";

/**
 * Opens a stream on the transport that `granted` gives, or throws its refusal. While the engine works, rights, groups and
 * people change: so it is asked again, and what it wouldn't grant any more is closed. What it still grants is taken at
 * once by `keep`, before anybody else's is looked at.
 */
export async function openStream<Stream extends { close(): void }, Kept>(
  granted: () => MediaTransport,
  open: (transport: MediaTransport) => Promise<Stream>,
  keep: (stream: Stream) => Kept,
) {
  const transport = granted();
  const stream = await open(transport).catch((fault: unknown) => {
    granted(); // what is gone meanwhile is a refusal, no fault
    throw fault;
  });
  try {
    if (granted() !== transport) refuse("The media connection is gone.", "TRANSPORT_GONE");
  } catch (refusal) {
    stream.close();
    throw refusal;
  }
  return keep(stream);
}
