/** Functions that browsers of 2023 lack, old iPads above all. Both applications wait for it before they start. */
export async function completeBrowser(): Promise<void> {
  const isComplete =
    'any' in AbortSignal &&
    'groupBy' in Map &&
    'parse' in URL &&
    'withResolvers' in Promise &&
    'showPopover' in HTMLElement.prototype;
  if (!isComplete) await import('./missingFunctions.ts');
}
