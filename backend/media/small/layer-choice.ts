const silentAfter = 1500;

/**
 * The layer to send: the best one up to the preferred, or else the next above it. Browsers stop upper layers when they
 * lack power, so a layer that fell silent while another goes on doesn't count.
 */
export function chooseLayer(layers: readonly { lastPacketAt: number }[], preferred: number) {
  const latest = Math.max(...layers.map(({ lastPacketAt }) => lastPacketAt));
  const flowing = layers.flatMap(({ lastPacketAt }, layer) =>
    lastPacketAt > -Infinity && latest - lastPacketAt < silentAfter ? layer : [],
  );
  return flowing.findLast((layer) => layer <= preferred) ?? flowing[0];
}
