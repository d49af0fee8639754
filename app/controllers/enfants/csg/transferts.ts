import type { Entity } from '#domain/entities/index';

/** Where the transfer of a child's file stands, by `enfant.csg_statut`. */
export const statutCsg = { preparation: 0, attente: 1, transfere: 2, erreur: 3 } as const;

const statuts: Readonly<Record<number, string>> = {
  [statutCsg.preparation]: 'En préparation',
  [statutCsg.attente]: 'En attente de transfert',
  [statutCsg.transfere]: 'Transféré',
  [statutCsg.erreur]: 'Erreur détectée',
};
export const getStatutDesc = (statut: number | null | undefined): string => statuts[statut ?? -1] ?? '';

const retours: Readonly<Record<number, string>> = {
  0: 'Succès',
  1: 'Erreur fonctionnelle',
  [-1]: 'Erreur technique',
};
export const getDescRetour = (code: number | null): string =>
  retours[code ?? NaN] ?? `Erreur inconnue (${code})`;

type Transaction = Entity<'csg_log_parentenfant_add'> | Entity<'csg_log_parentenfant_upd'>;
type Detail = Entity<'csg_log_code_detail'>;

/** What was exchanged about a child's file, with the codes that it was answered. */
export interface LogCsg {
  readonly transaction: Transaction;
  readonly personneId: string | null;
  readonly details: readonly Detail[];
}

/** The newest first. A file is known by its child, or by her agreement. */
export function logsOf(transactions: readonly Transaction[], details: readonly Detail[]): readonly LogCsg[] {
  const codes = Map.groupBy(
    details.toSorted((a, b) => (a.code ?? '').localeCompare(b.code ?? '')),
    ({ id_transaction }) => id_transaction,
  );
  return transactions
    .map((transaction) => ({
      transaction,
      personneId: transaction.personne_id ?? transaction.contrat?.personne_id ?? null,
      details: (transaction.id_transaction && codes.get(transaction.id_transaction)) || [],
    }))
    .sort((a, b) => Number(b.transaction.date_transaction) - Number(a.transaction.date_transaction));
}
