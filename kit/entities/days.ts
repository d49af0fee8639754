import { DataType } from 'breeze-client';
import { toWire } from '../timing/wire.ts';

/** For each type, the fields that hold a time of day. */
let timesOfDay: Readonly<Record<string, readonly string[]>> = {};
export function sendTimesOfDay(fields: typeof timesOfDay): void {
  timesOfDay = fields;
}

const sent = <R extends object>(row: R, isTimeOfDay: (field: string) => boolean): R =>
  Object.fromEntries(
    Object.entries(row).map(([name, value]) => [
      name,
      value instanceof Date ? toWire(value, isTimeOfDay(name)) : value,
    ]),
  ) as R;

/** The values of a row on its way, days as days, and what clocks show as they show it. */
export const withDays = <R extends object>(row: R, type: string): R =>
  sent(row, (name) => !!timesOfDay[type]?.includes(name));

/** Values that the server has told, as it told them: by the clocks of the house, wherever this device is. */
export const asTold = <R extends object>(row: R): R => sent(row, () => true);

/** Conditions of queries name days in the same way. */
export function sendDaysInQueries(): void {
  const { DateTime } = DataType;
  const format = DateTime.fmtOData!;
  DateTime.fmtOData = (value: unknown) => {
    const text = value instanceof Date ? toWire(value) : value;
    return typeof text === 'string' ? `datetime'${text}'` : format(value);
  };
}
