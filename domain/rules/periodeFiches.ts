/** Six weeks at most for one attendance sheet: the Saturday of the week in which the sixth begins. */
export function finAuPlusTard(debut: Date): Date {
  const fin = new Date(debut.getFullYear(), debut.getMonth(), debut.getDate() + 35);
  fin.setDate(fin.getDate() + 6 - fin.getDay());
  return fin;
}
