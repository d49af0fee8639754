interface Allergie {
  readonly epipen: boolean | null;
  readonly note: string | null;
}

/** An auto-injector is marked by records from elsewhere; a child's file tells of it in the note alone. */
export const aEpipen = ({ epipen, note }: Allergie): boolean =>
  !!epipen || /(?<!pas d['’]|sans |aucun )\bepi-?pen/i.test(note ?? '');
