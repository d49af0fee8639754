/** The colours of a child's day by the letter of its code, alike for every client. */
const couleurs: Readonly<Record<string, readonly [background: string, color: string]>> = {
  A: ['#6C1685', '#FFFFFF'],
  C: ['#C1EF86', '#000000'],
  E: ['#FFFFFF', '#000000'],
  F: ['#888888', '#FFFFFF'],
  M: ['#9A0707', '#FFFFFF'],
  P: ['#FFFFFF', '#000000'],
  R: ['#007DEA', '#FFFFFF'],
  V: ['#ECC200', '#000000'],
};

export function couleursJour(lettre: string | null | undefined) {
  const [background, color] = couleurs[lettre ?? ''] ?? [];
  return background ? { background, color } : null;
}
