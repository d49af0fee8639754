/** What taps open, fetched ahead: by then the network may be gone. */
export const fetchDialogs = (): Promise<unknown> =>
  Promise.all([
    import('./modal/presenceModal.ts'),
    import('./modal/heuresPresences.ts'),
    import('./modal/note.ts'),
    import('./modal/selectPickup.ts'),
    import('../../common/modal/selectItem.ts'),
  ]).catch(console.error);
