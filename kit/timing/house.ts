/** The time zone in which the house stands. Empty: that of the device. */
export const house: { zone?: string } = {};

/** What the clocks of the house show, as a local time of this device. */
export function houseTime(now = new Date()): Date {
  if (!house.zone) return now;
  return new Date(now.toLocaleString('sv-SE', { timeZone: house.zone }).replace(' ', 'T'));
}

/** Midnight of today in the house, or of a day before or after: the day that its people call so, on any device. */
export function today(offset = 0, now = new Date()): Date {
  const time = houseTime(now);
  return new Date(time.getFullYear(), time.getMonth(), time.getDate() + offset);
}
