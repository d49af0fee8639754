/** Whom a report is about: a home daycare that was visited, or an installation that was inspected. */
export type Proprietaire = { readonly mf_id: string } | { readonly installation_id: number };

/** What a report completed without signature holds in the place of one. */
export const sansSignature = '{NO_SIGNATURE}';

/** The number of the answer type "Oui - Non". */
const ouiNon = 2;

export interface Question {
  readonly id: number | null;
  readonly code: string | null;
  readonly description: string | null;
  readonly ordre: number | null;
  readonly type: number | null;
  readonly include_note: number | null;
  readonly rapport_visite_categorie: {
    readonly ordre: number | null;
    readonly description: string | null;
  } | null;
}

/** The key of a new report: it is made on the device, also without a connection. */
export const cleRapport = (proprietaire: Proprietaire, now: number): string =>
  'mf_id' in proprietaire ? `${proprietaire.mf_id}${now}` : String(proprietaire.installation_id + now);

/**
 * The answers that a new report begins with. Each copies its question: the report keeps the wording and the order that
 * it was filled in with, whatever becomes of its template.
 */
export function reponsesInitiales(questions: readonly Question[]) {
  const once = new Map(questions.map((question) => [question.id, question]));
  // Questions are entities: their fields can be read, not spread.
  return [...once.values()].flatMap((question) => {
    const { rapport_visite_categorie: categorie } = question;
    return categorie
      ? {
          rapport_visite_detail_id: question.id,
          categorie_ordre: categorie.ordre,
          categorie_description: categorie.description,
          detail_code: question.code,
          detail_description: question.description,
          detail_ordre: question.ordre,
          detail_type: question.type,
          detail_include_note: question.include_note,
          text_value: question.type === ouiNon ? 'Non' : '',
        }
      : [];
  });
}

interface Reponse {
  readonly categorie_description: string | null;
  readonly categorie_ordre: number | null;
  readonly detail_ordre: number | null;
}

interface Categorie<R> {
  readonly description: string;
  readonly ordre: number;
  readonly reponses: readonly R[];
}

/** The answers of a report as people read them. Categories of one name are one, and stand where its first answer says. */
export function parCategorie<R extends Reponse>(reponses: readonly R[]): Categorie<R>[] {
  const groups = Map.groupBy(reponses, ({ categorie_description }) => categorie_description ?? '');
  return [...groups]
    .map(([description, group]) => ({
      description,
      ordre: group[0].categorie_ordre ?? 0,
      reponses: group.toSorted((a, b) => (a.detail_ordre ?? 0) - (b.detail_ordre ?? 0)),
    }))
    .sort((a, b) => a.ordre - b.ordre);
}

const lectures = new Map([
  ['true', 'Oui'],
  ['false', 'Non'],
  ['', 'Non-validé'],
]);

/** The number of the answer type "Nombre". */
const nombre = 4;

/** An answer as people read it: "Oui", "4,5". */
export const reponseLisible = (text: string | null, type?: number | null): string =>
  lectures.get(text ?? '') ?? (type === nombre ? text!.replace('.', ',') : text!);

interface Resultat {
  readonly archived: number | null;
  readonly date_rapport: Date | null;
}

/** What the list of reports says of one owner; without an active report, its last date stays. */
export function resumeRapports(resultats: readonly Resultat[]): { compte: number; date?: Date | null } {
  const active = resultats
    .filter(({ archived }) => archived !== 1)
    .map(({ date_rapport }) => date_rapport)
    .sort((a, b) => Number(b) - Number(a));
  return { compte: active.length, ...(active.length && { date: active[0] }) };
}

/** The financial year that begins in April of that year, as local days; `fin` is outside. */
export const exercice = (year: number): { readonly debut: string; readonly fin: string } => ({
  debut: `${year}-04-01`,
  fin: `${year + 1}-04-01`,
});
