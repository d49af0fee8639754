/** Whether two values are one: dates by their time, everything else by itself. */
export const same = (a: unknown, b: unknown): boolean =>
  a === b || (a instanceof Date && b instanceof Date && a.getTime() === b.getTime());

/** Forms leave nothing, an empty text or a zero where there is nothing to say. */
export const alike = (a: unknown, b: unknown): boolean => a === b || (!a && !b);
