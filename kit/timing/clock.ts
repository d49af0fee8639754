/** How far the server's clock is ahead of this device's, and by what it is seen that the device's was set since. */
let known: { readonly ahead: number; readonly start: number } | undefined;

/** Milliseconds by which a clock may be wrong before anybody minds. */
const tolerance = 30_000;
/** Milliseconds by which the clocks of two devices may disagree. */
const clockError = 30 * 60_000;

/** When the page began, by the device's clock. It moves when somebody sets the clock, and when the device sleeps. */
const start = () => Date.now() - performance.now();

/** Each answer that no cache can have given tells the server's time, to the second. `asked` is when the request left. */
export function learnTime(answer: Response, asked: number): void {
  const date = Date.parse(answer.headers.get('Date') ?? '');
  if (!date) return;
  const received = Date.now();
  const ahead = date - (asked + received) / 2;
  const doubt = (received - asked) / 2;
  known = { ahead: Math.abs(ahead) > tolerance + doubt ? ahead : 0, start: start() };
}

/** Now, in milliseconds, also on a device whose clock is wrong by minutes: the hours of a day come from several devices. */
export function timeNow(): number {
  if (!known) return Date.now();
  const moved = start() - known.start;
  // By as much as it was wrong: somebody has set it. Else the device has slept, unless it went back.
  const isRight = Math.abs(moved - known.ahead) < tolerance;
  return Date.now() + (isRight ? 0 : known.ahead - Math.min(moved, 0));
}

/** What clocks on the wall show, to compare. */
const shown = (time: number): number => time - new Date(time).getTimezoneOffset() * 60_000;

/**
 * The time of something that follows the last of its kind. Times are kept to the second as clocks show them, and count only
 * in their order: a device whose clock is late all the same records the next second, and so does everybody in the hour that
 * comes twice when clocks go back.
 */
export function timeAfter(last: Date | null | undefined, now = timeNow()): Date {
  const next = (last?.getTime() ?? 0) + 1000;
  const isLate = next > now && next - now < clockError;
  const isRepeated = next <= now && shown(next) > shown(now);
  return new Date(isLate || isRepeated ? next : now);
}
