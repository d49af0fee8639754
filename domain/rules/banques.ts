import { statutFt, typeFt } from '../entities/codes.ts';
import { dayNumber, isoDay, type Moment } from './cycle.ts';
import { getDuree } from './durees.ts';

export interface Transaction {
  readonly start_time: Moment | null;
  readonly debut: Moment | null;
  readonly fin: Moment | null;
  readonly pause_non_remu: number | null;
  readonly horairecode_id: number | null;
  /** 1: it counts. */
  readonly statut: number | null;
  /** 0: the official row, which stands for the employee's own rows (1) of that day. */
  readonly type_ft: number | null;
}
export interface Calcul {
  /** Negative until it is saved. */
  readonly id: number | null;
  readonly horairecode_id: number | null;
  readonly date_debut: Moment | null;
  readonly date_fin: Moment | null;
  /** 1: the time is added to the bank, -1: it is taken from it. */
  readonly type: number | null;
  /** Empty or 0: once. */
  readonly multiple: number | null;
}
export interface Banque {
  readonly id: number | null;
  readonly description: string | null;
  /** Hours. */
  readonly minimum: number | null;
  readonly maximum: number | null;
  readonly banque_calcul: readonly Calcul[];
}
interface Solde {
  readonly banque: Banque | null;
  /** The first day on which it holds. */
  readonly date_solde: Moment | null;
  /** Minutes at the start of that day. */
  readonly solde: number | null;
}

/** A balance with what was earned and spent since; all amounts in minutes. */
interface Situation<S, T> {
  readonly row: S;
  readonly solde: number;
  readonly total_transactions: number;
  /** Of these, what falls in the period. */
  readonly used: number;
  /** It holds on some day of the period. */
  readonly courant: boolean;
  readonly description_detail: string;
  /** What counts, newest first. */
  readonly transactions: readonly { readonly row: T; readonly duree: number }[];
}
export interface BanqueEmploye<S, T> {
  readonly id: number | null;
  readonly description: string | null;
  /** Minutes. */
  readonly minimum: number;
  readonly maximum: number;
  /** Oldest first. */
  readonly soldes: readonly Situation<S, T>[];
}

/**
 * The hour banks of one employee, from all her balances and timesheet rows. A balance runs until the next one of its
 * bank begins; all dates count as whole days.
 */
export function banquesEmploye<S extends Solde, T extends Transaction>(
  soldes: readonly S[],
  transactions: readonly T[],
  periode: { readonly start: Moment; readonly end: Moment },
): BanqueEmploye<S, T>[] {
  const [start, end] = [dayNumber(periode.start), dayNumber(periode.end)];
  const official = new Set(transactions.filter(({ type_ft }) => type_ft === typeFt.officielle).map(dayOf));
  const counted = transactions
    .filter(
      (row) =>
        row.statut === statutFt.comptee && !(row.type_ft === typeFt.employe && official.has(dayOf(row))),
    )
    .map((row) => ({ row, day: dayOf(row), duree: getDuree(row.debut, row.fin, row.pause_non_remu) }))
    .sort((a, b) => b.day - a.day);

  const banques = Map.groupBy(
    soldes.filter(({ banque }) => banque),
    ({ banque }) => banque!,
  );
  return [...banques]
    .sort(([a], [b]) => a.id! - b.id!)
    .map(([banque, rows]) => {
      const ordered = rows.toSorted((a, b) => begun(a) - begun(b));
      return {
        id: banque.id,
        description: banque.description,
        minimum: (banque.minimum ?? 0) * 60,
        maximum: (banque.maximum ?? 0) * 60,
        soldes: ordered.map((row, index) => {
          const next = ordered[index + 1];
          const [from, until] = [firstDay(row), next ? firstDay(next) : Infinity];
          const accepted = counted
            .filter(({ day }) => from <= day && day < until)
            .map((transaction) => ({ ...transaction, factor: factorOf(banque, transaction.row) }))
            .filter(({ factor }) => factor !== null);
          const sum = (list: typeof accepted) =>
            exact(list.reduce((total, { duree, factor }) => total + duree * factor!, 0));
          return {
            row,
            solde: row.solde ?? 0,
            total_transactions: sum(accepted),
            used: sum(accepted.filter(({ day }) => start <= day && day <= end)),
            courant: from <= end && until >= start,
            description_detail: next ? `${written(row)} au ${written(next)}` : `À partir du ${written(row)}`,
            transactions: accepted.map(({ row: transaction, duree }) => ({ row: transaction, duree })),
          };
        }),
      };
    });
}

/** The balances that hold in the period, as approvals judge them: both bounds still fit. */
export function soldesCourants<S, T>(banques: readonly BanqueEmploye<S, T>[]) {
  return banques.flatMap(({ description: name, minimum, maximum, soldes }) =>
    soldes
      .filter(({ courant }) => courant)
      .map((solde) => {
        const available = solde.solde + solde.total_transactions;
        const { used, description_detail: detail } = solde;
        const valid = minimum <= available && available <= maximum;
        return { name, available, minimum, maximum, used, detail, valid, solde };
      }),
  );
}

type Courant<S, T> = ReturnType<typeof soldesCourants<S, T>>[number];

/** Banks that keep a timesheet from being submitted or approved: out of their bounds, by what is counted in them. */
export const banquesEnErreur = <S, T>(banques: readonly Courant<S, T>[]): Courant<S, T>[] =>
  banques.filter(({ valid, solde }) => !valid && solde.transactions.length);

/** Names the banks whose balance does not hold. */
export function messageBanques(banques: readonly { readonly name: string | null }[], more = ''): string {
  const names = [...new Set(banques.map(({ name }) => name))];
  const subject =
    names.length === 1
      ? 'Le solde de la banque suivante est invalide: '
      : 'Les soldes des banques suivantes sont invalides: ';
  return `${subject}${names.join(', ')}. Veuillez vérifier le tout et effectuer les ajustements nécessaires à votre feuille de temps.${more}`;
}

/** How often and in which direction a row counts in a bank; null when no rule names its code on its day. */
function factorOf({ banque_calcul }: Banque, row: Transaction): number | null {
  const day = dayOf(row);
  const rules = banque_calcul
    .filter(
      ({ horairecode_id, date_debut, date_fin }) =>
        horairecode_id === row.horairecode_id &&
        (!date_debut || dayNumber(date_debut) <= day) &&
        (!date_fin || day <= dayNumber(date_fin)),
    )
    .sort((a, b) => age(a) - age(b));
  const type = rules.at(-1)?.type ?? null;
  return type && type * (rules.findLast(({ multiple }) => multiple)?.multiple ?? 1);
}

/** Ten hours at 1.1 are eleven, which still fit into a bank of eleven: without the dust of binary fractions. */
const exact = (minutes: number): number => Math.round(minutes * 1000) / 1000;

/** Rules count in the order of their making: a cached list changes its order when a deletion is taken back. */
const age = ({ id }: Calcul): number => (id! < 0 ? 2 ** 31 - id! : id!);

const dayOf = ({ start_time }: Transaction): number => (start_time ? dayNumber(start_time) : -Infinity);
const firstDay = ({ date_solde }: Solde): number => (date_solde ? dayNumber(date_solde) : -Infinity);
/** Of two balances of one day, the later one holds from then on. */
const begun = ({ date_solde }: Solde): number => (date_solde ? +new Date(date_solde) : 0);

const written = ({ date_solde }: Solde): string => (date_solde ? isoDay(new Date(date_solde)) : '');
