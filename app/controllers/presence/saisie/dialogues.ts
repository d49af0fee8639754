/** What taps open, fetched ahead: by then the network may be gone. */
export const fetchDialogs = (): Promise<unknown> =>
  Promise.all([
    import('./presenceModal.ts'),
    import('./heuresPresences.ts'),
    import('./note.ts'),
    import('./selectPickup.ts'),
    import('../../../common/modal/selectItem.ts'),
  ]).catch(console.error);
