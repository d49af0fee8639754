const kinds = ['iphone', 'android', 'bureau'] as const;
export type SimulatedKind = (typeof kinds)[number];

/** The device that a tab plays, asked for once in its address: `?device=iphone`. `?device=` ends it. */
export function simulatedKind(): SimulatedKind | undefined {
  const asked = new URLSearchParams(location.search).get('device');
  if (asked !== null) sessionStorage.setItem('simulatedDevice', asked);
  return kinds.find((kind) => kind === sessionStorage.getItem('simulatedDevice'));
}
