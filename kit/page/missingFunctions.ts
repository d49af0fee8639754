import '@oddbird/popover-polyfill';
import 'core-js/actual/map/group-by';
import 'core-js/actual/object/group-by';
import 'core-js/actual/promise/with-resolvers';
import 'core-js/modules/web.url.parse';

/** Ends with the first of the signals, and for its reason. */
function any(signals: Iterable<AbortSignal>): AbortSignal {
  const all = [...signals];
  const end = new AbortController();
  const ended = all.find(({ aborted }) => aborted);
  if (ended) end.abort(ended.reason);
  for (const signal of ended ? [] : all)
    signal.addEventListener('abort', () => end.abort(signal.reason), { signal: end.signal });
  return end.signal;
}

if (!('any' in AbortSignal)) Object.assign(AbortSignal, { any });
