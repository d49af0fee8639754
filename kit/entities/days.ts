import { DataType } from 'breeze-client';

/**
 * A local midnight means a day, and travels as that day: as an instant it would be the day before for a device in a zone
 * further east. Any other time is an instant.
 */
export function toWire(time: Date): Date | string {
  const isDay = !(time.getHours() || time.getMinutes() || time.getSeconds() || time.getMilliseconds());
  if (!isDay || Number.isNaN(time.getTime())) return time;
  const part = (value: number, length = 2) => String(value).padStart(length, '0');
  return `${part(time.getFullYear(), 4)}-${part(time.getMonth() + 1)}-${part(time.getDate())}T00:00:00`;
}

/** The values of a row on its way, days as days. */
export const withDays = <R extends object>(row: R): R =>
  Object.fromEntries(
    Object.entries(row).map(([name, value]) => [name, value instanceof Date ? toWire(value) : value]),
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
