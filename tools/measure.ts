// Measures one file of e2e/bench/ for tools/bench.ts, in a process of its own.
const { measure } = (await import(`../e2e/bench/${process.argv[2] ?? ""}`)) as { measure: () => Promise<object[]> };
const figures = await measure();
process.send?.(figures, () => process.exit());
