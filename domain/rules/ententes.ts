import { dayNumber, type Moment, type Weekday, weekdays, weekOfCycle } from './cycle.ts';

interface Entente {
  date_debut: Moment | null;
  /** Open-ended when empty. */
  date_fin: Moment | null;
  /** Weeks of its cycle. */
  periodicite: number | null;
}

/** One week of the cycle: 1 on the days when the child is expected. */
export type Semaine = { semaine: number | null } & {
  readonly [Day in Weekday]: number | null;
};

function isCovered({ date_debut, date_fin }: Entente, date: Date): boolean {
  const day = dayNumber(date);
  return !!date_debut && dayNumber(date_debut) <= day && (!date_fin || day <= dayNumber(date_fin));
}

/** The week rows of an agreement that hold for a date. */
export function semainesOf<S extends Semaine>(entente: Entente, semaines: readonly S[], date: Date): S[] {
  if (!isCovered(entente, date)) return [];
  // Weeks beyond a cycle that was made shorter stay, and wait for a longer one.
  const weeks = entente.periodicite || Math.max(1, ...semaines.map(({ semaine }) => semaine ?? 0));
  const week = weekOfCycle(entente.date_debut!, date, weeks, 1);
  return week ? semaines.filter(({ semaine }) => semaine === week) : [];
}

/** The child comes as usual, or in the place of somebody else. */
export type CodeEntente = 'P' | 'R';

/** Empty on a day when the child is not expected. */
export const codeEntente = (
  semaine: { readonly [Day in Weekday | `${Weekday}_type`]?: number | null },
  jour: Weekday,
): CodeEntente | '' => {
  if (semaine[jour] !== 1) return '';
  return semaine[`${jour}_type`] === 1 ? 'R' : 'P';
};

export const isExpected = (semaine: Semaine, date: Date): boolean => semaine[weekdays[date.getDay()]!] === 1;

interface Nomme {
  readonly nom: string | null;
}
interface Lieu {
  /** Group. */
  readonly mf_id: string | null;
  readonly installation_id: number | null;
  readonly milieu_familial: Nomme | null;
  readonly installation: Nomme | null;
}
type Contrat = Entente & Lieu & { readonly id: number | null; readonly personne_id: string | null };
/** Its own group and place stand for those of the agreement. */
type SemaineDeService = Semaine &
  Lieu & {
    readonly contrat_id: number | null;
    /** None outside school daycares. */
    readonly service_id: number | null;
    readonly service: { readonly description: string | null } | null;
  };

interface ServiceDuJour {
  readonly service_id: number | null;
  readonly service_nom: string;
  /** `P` when the child is expected. */
  readonly code: 'P' | '';
  readonly groupe_id?: string | null;
  readonly groupe_nom?: string;
  readonly installation_id?: number | null;
  readonly installation_nom?: string;
}

/** Each child under agreement on a date, with the services of that week; of two agreements the first one counts. */
export function ententesDuJour(
  contrats: readonly Contrat[],
  semaines: readonly SemaineDeService[],
  date: Date,
): { readonly personne_id: string | null; readonly ententes: ServiceDuJour[] }[] {
  const weeks = Map.groupBy(semaines, ({ contrat_id }) => contrat_id);
  const covering = contrats.filter((contrat) => isCovered(contrat, date));
  return [...Map.groupBy(covering, ({ personne_id }) => personne_id)].map(([personne_id, own]) => {
    const services = new Map<number | null, ServiceDuJour>();
    for (const contrat of own) {
      for (const semaine of semainesOf(contrat, weeks.get(contrat.id) ?? [], date)) {
        const { service_id } = semaine;
        // A week may name two groups, each for days of its own.
        if (!services.get(service_id)?.code) services.set(service_id, serviceDuJour(contrat, semaine, date));
      }
    }
    return { personne_id, ententes: [...services.values()] };
  });
}

function serviceDuJour(contrat: Contrat, semaine: SemaineDeService, date: Date): ServiceDuJour {
  const service = { service_id: semaine.service_id, service_nom: semaine.service?.description ?? '' };
  if (!isExpected(semaine, date)) return { ...service, code: '' };
  return {
    ...service,
    code: 'P',
    groupe_id: semaine.mf_id ?? contrat.mf_id,
    groupe_nom: (semaine.milieu_familial ?? contrat.milieu_familial)?.nom ?? '',
    installation_id: semaine.installation_id ?? contrat.installation_id,
    installation_nom: (semaine.installation ?? contrat.installation)?.nom ?? '',
  };
}
