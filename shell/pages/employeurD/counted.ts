/** "{0} employé{1}" with its number; `{1}`, up to twice, is the sign of the plural. */
export const counted = (text: string, count: number): string => {
  const plural = count === 1 ? '' : 's';
  return text.replace('{0}', String(count)).replace('{1}', plural).replace('{1}', plural);
};
