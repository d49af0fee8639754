interface Allergie {
  readonly epipen: boolean | null;
  readonly note: string | null;
}

/**
 * An auto-injector is marked by records from elsewhere; a child's file tells of it in the note alone, where each writes its
 * name as she says it.
 */
export const aEpipen = ({ epipen, note }: Allergie): boolean =>
  !!epipen ||
  /(?<!pas d['’]|sans |aucun |\p{L})((é|e\u0301?)pi[- ]?pen|auto[- ]?injecteur|allerject)/iu.test(note ?? '');
