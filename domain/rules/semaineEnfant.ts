/** What is out of the ordinary on a child's day: the codes in its `errors`. */
export const errorCode = { none: 0, absence: 1, plus10h: 2, apresFermeture: 3, nonPrevu: 4 } as const;

/** A day on which a child stays longer than this stands out, in minutes. */
export const longueJournee = 600;

/** One day of a child: what the agreement planned beside what was recorded. */
export interface JourSemaine {
  readonly date: string;
  /** `P` presence, `R` replacement, `F` where a holiday took the planned day; empty when nothing was planned. */
  readonly code: string;
  /** Letter of the recorded code; empty when nothing was recorded. */
  readonly code_histo: string;
  /** Place and group of the agreement. */
  readonly installation_id: number | null;
  readonly mf_id: string | null;
  readonly errors: readonly number[];
  readonly heures: string;
  /** Records of that day. */
  readonly count: number;
}

/** A child's week, from Monday on, as the server sums it up. */
export interface SemaineEnfant {
  readonly id: string;
  readonly personneId: string;
  readonly nom: string | null;
  readonly prenom: string | null;
  readonly couleur_photo: string | null;
  readonly groupes: readonly string[];
  readonly ententes: readonly JourSemaine[];
  readonly total10h: number;
  readonly totalApresFermeture: number;
  readonly totalNotGroup: number;
  readonly totalNotInstallation: number;
  readonly totalNotPlanned: number;
  readonly transfert: boolean;
  readonly transfertInProgress: boolean;
}

/** A child whose days a batch of corrections has left as they were, and why. */
export interface Refus {
  readonly personneId: string;
  readonly nom: string;
  readonly raison: string;
}
