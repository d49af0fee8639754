import { DataType } from 'breeze-client';
import { writeDate } from '../fields/write.ts';

/**
 * A local midnight means a day, and travels as that day: as an instant it would be the day before for a device in a zone
 * further east. So does a time of day that somebody has read off a clock. Any other time is an instant.
 */
export function toWire(time: Date, isTimeOfDay = false): Date | string {
  const isDay = !(time.getHours() || time.getMinutes() || time.getSeconds() || time.getMilliseconds());
  if (!(isDay || isTimeOfDay) || Number.isNaN(time.getTime())) return time;
  return `${writeDate(time)}T${time.toTimeString().slice(0, 8)}`;
}

/** For each type, the fields that hold a time of day. */
let timesOfDay: Readonly<Record<string, readonly string[]>> = {};
export function sendTimesOfDay(fields: typeof timesOfDay): void {
  timesOfDay = fields;
}

/** The values of a row on its way, days as days, and what clocks show as they show it. */
export const withDays = <R extends object>(row: R, type: string): R =>
  Object.fromEntries(
    Object.entries(row).map(([name, value]) => [
      name,
      value instanceof Date ? toWire(value, timesOfDay[type]?.includes(name)) : value,
    ]),
  ) as R;

/** Conditions of queries name days in the same way. */
export function sendDaysInQueries(): void {
  const { DateTime } = DataType;
  const format = DateTime.fmtOData!;
  DateTime.fmtOData = (value: unknown) => {
    const text = value instanceof Date ? toWire(value) : value;
    return typeof text === 'string' ? `datetime'${text}'` : format(value);
  };
}
