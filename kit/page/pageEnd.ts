const end = new AbortController();

/** For what listens to the page around this one, or to its device: it would keep this whole page in memory once it is loaded anew. */
export const pageEnd = end.signal;

// A page that is only put aside comes back as it was.
addEventListener('pagehide', ({ persisted }) => {
  if (!persisted) end.abort();
});
