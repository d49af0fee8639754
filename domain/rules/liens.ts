/** How a person is tied to a child, by `personne_lien.type`. */
const labels: Readonly<Record<number, string>> = {
  1: 'Parent',
  [-1]: 'Enfant',
  [-101]: 'Fille',
  [-102]: 'Fils',
  [-103]: 'Conjoint',
  [-106]: 'Mère',
  [-107]: 'Père',
  [-108]: 'Tuteur',
  [-109]: 'Soeur',
  [-110]: 'Frère',
  [-111]: 'Grand-mère',
  [-112]: 'Grand-père',
  [-113]: 'Tante',
  [-114]: 'Oncle',
  [-115]: 'Cousine',
  [-116]: 'Cousin',
  [-117]: 'Autre',
  [-118]: 'Tutrice',
  [-119]: 'Mère biologique',
  [-120]: 'Belle-mère',
  [-121]: 'Beau-père',
};

/** None without a code; codes that stand for nothing in particular, such as "not chosen yet", read "Autre". */
export const libelleLien = (type: number | null | undefined): string | null =>
  type === null || type === undefined ? null : (labels[type] ?? 'Autre');
