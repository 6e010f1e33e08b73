import type { MediaTransport } from "../media/media-engine.ts";
import { refuse } from "./refuse.ts";

/**
 * Opens a stream on the transport that `granted` gives, or throws its refusal. Rights, groups and people may change
 * while the engine works, so `granted` is asked again afterwards: a stream that it wouldn't grant any more is closed,
 * and any other is taken by `keep` at once.
 */
export async function openStream<Stream extends { close(): void }, Kept>(
  granted: () => MediaTransport,
  open: (transport: MediaTransport) => Promise<Stream>,
  keep: (stream: Stream) => Kept,
) {
  const transport = granted();
  const stream = await open(transport).catch((fault: unknown) => {
    granted(); // refuses if its owner is gone by now
    throw fault;
  });
  try {
    if (granted() !== transport) refuse("The media connection was lost.", "TRANSPORT_GONE");
  } catch (refusal) {
    stream.close();
    throw refusal;
  }
  return keep(stream);
}
