/** Prints one figure beside its goal; nothing depends on it. */
export type Measured = (name: string, value: number, unit: 'ms' | 'kB', goal: number) => void;

/** The middle of several figures, so that a busy machine tells less. */
export const middle = (figures: readonly number[]): number =>
  figures.toSorted((a, b) => a - b)[Math.floor(figures.length / 2)]!;

/** The middle time of several runs. */
export async function median(runs: number, work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let i = 0; i < runs; i++) {
    const start = performance.now();
    await work();
    times.push(performance.now() - start);
  }
  return middle(times);
}
