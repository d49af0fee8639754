import { timeNow } from './clock.ts';

/** The time zone in which the house stands. Empty: that of the device. */
export const house: { zone?: string } = {};

/** Made once for a zone: it takes longer than all it is asked for. */
let clock: { readonly zone: string; readonly format: Intl.DateTimeFormat } | undefined;

/** What the clocks of the house show, as a local time of this device. */
export function houseTime(now = new Date(timeNow())): Date {
  const { zone } = house;
  if (!zone) return now;
  if (clock?.zone !== zone) {
    const format = new Intl.DateTimeFormat('sv-SE', {
      timeZone: zone,
      dateStyle: 'short',
      timeStyle: 'medium',
    });
    clock = { zone, format };
  }
  return new Date(clock.format.format(now).replace(' ', 'T'));
}

/** The moment at which the clocks of the house show what somebody has typed: a device may be in another time zone. */
export const typedInHouse = (shown: Date): Date => new Date(2 * shown.getTime() - houseTime(shown).getTime());

/**
 * Midnight of today in the house, or of a day before or after: the day that its people call so, on any device, also on
 * one whose date is wrong.
 */
export function today(offset = 0, now = new Date(timeNow())): Date {
  const time = houseTime(now);
  return new Date(time.getFullYear(), time.getMonth(), time.getDate() + offset);
}
