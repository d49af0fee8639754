/** Midnight of today, or of a day before or after. */
export const today = (offset = 0, now = new Date()): Date =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + offset);
