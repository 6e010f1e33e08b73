// Measures one file of e2e/bench/ for tools/bench.ts, in a process of its own.
for (const end of ["disconnect", "SIGTERM"]) process.on(end, () => process.exit(1)); // nobody waits for it any more
const { measure } = (await import(`../e2e/bench/${process.argv[2] ?? ""}`)) as { measure: () => Promise<object[]> };
const figures = await measure();
process.send?.(figures, () => process.exit());
