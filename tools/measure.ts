// Measures one file of e2e/bench/ for tools/bench.ts, in a process of its own.
process.on("disconnect", () => process.exit(1)); // nobody waits for it any more
const { measure } = (await import(`../e2e/bench/${process.argv[2] ?? ""}`)) as { measure: () => Promise<object[]> };
const figures = await measure();
process.send?.(figures, () => process.exit());
