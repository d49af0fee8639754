import { readJson, writeStored } from '#bridge/storage';
import type { Entity } from '#domain/entities/index';
import { writeOver } from '#kit/entities/saves';
import { currentOwner } from '../../services/unsent/keptSaves.ts';

type Reponse = Entity<'rapport_visite_resultat_detail'>;
type Rapport = Entity<'rapport_visite_resultat'>;
type Champ = 'text_value' | 'note';

interface Brouillon {
  readonly valeur: string;
  /** What the answer was before, and what of it may have arrived since. */
  readonly avant: readonly string[];
}
type Brouillons = Record<string, Brouillon>;
/** An answer as it was signed, by its question. */
type Lue = readonly [question: number | null, reponse: Pick<Reponse, Champ>];
type Signe = Pick<Rapport, 'signature' | 'signature2' | 'date_visite'> & { readonly lues?: readonly Lue[] };

const read = (): Brouillons => ({ ...readJson<Brouillons>('reponsesVisite') }) as Brouillons;

const write = (brouillons: Brouillons): void =>
  writeStored('reponsesVisite', Object.keys(brouillons).length ? JSON.stringify(brouillons) : null);

const own = (): string => `${currentOwner()} `;
const prefix = (rapportId: string | null): string => `${own()}${rapportId} `;
/** New answers have another key after their first save; their question stays the same. */
const keyOf = (reponse: Reponse, champ: Champ): string =>
  `${prefix(reponse.rapport_visite_resultat_id)}${reponse.rapport_visite_detail_id} ${champ}`;
const keyOfSignature = (rapportId: string | null): string => `${prefix(rapportId)}signature`;

/**
 * What is typed stands in the browser's storage in the same moment, until it is saved: a tablet may be switched off
 * between two letters.
 */
export const brouillons = {
  /** The reports of which something waits here. */
  rapports(): readonly string[] {
    const keys = Object.keys(read()).filter((key) => key.startsWith(own()));
    return [...new Set(keys.map((key) => key.slice(own().length).split(' ')[0]))];
  },

  /** The user gives up what she has not sent. */
  effacer(): void {
    write(Object.fromEntries(Object.entries(read()).filter(([key]) => !key.startsWith(own()))));
  },

  /** Writes into an answer. */
  saisir(reponse: Reponse, champ: Champ, valeur: string): void {
    const avant = reponse[champ] ?? '';
    if (avant === valeur) return;
    reponse[champ] = valeur;
    const all = read();
    const key = keyOf(reponse, champ);
    write({ ...all, [key]: { valeur, avant: all[key]?.avant ?? [avant] } });
  },

  /** A report was signed, with these answers: its provider may be gone when the tablet comes back. */
  signer({ id, signature, signature2, date_visite }: Rapport, reponses: readonly Reponse[] = []): void {
    const lues = reponses.map(({ rapport_visite_detail_id, text_value, note }): Lue => [
      rapport_visite_detail_id,
      { text_value, note },
    ]);
    const valeur = JSON.stringify({ signature, signature2, date_visite, lues });
    write({ ...read(), [keyOfSignature(id)]: { valeur, avant: [] } });
  },

  /**
   * Brings back the signatures that an earlier page could not save, and what they stand under. True: there is something
   * to save.
   */
  resigner(rapport: Rapport, pending: readonly object[], reponses: readonly Reponse[] = []): boolean {
    const { [keyOfSignature(rapport.id)]: brouillon, ...others } = read();
    if (!brouillon) return false;
    if (rapport.signature) {
      if (!pending.length) write(others);
      return false;
    }
    const { signature, signature2, date_visite, lues } = JSON.parse(brouillon.valeur) as Signe;
    Object.assign(rapport, { signature, signature2, date_visite: date_visite && new Date(date_visite) });
    const parQuestion = new Map(lues);
    for (const reponse of reponses) {
      const lue = parQuestion.get(reponse.rapport_visite_detail_id);
      for (const champ of ['text_value', 'note'] as const)
        if (lue && (reponse[champ] ?? '') !== (lue[champ] ?? ''))
          writeOver(reponse, champ, lue[champ], lue[champ]);
    }
    return true;
  },

  /** A save of the report begins; the result is called when it has ended well. */
  partir(rapportId: string | null): () => void {
    const left = Object.entries(read()).filter(([key]) => key.startsWith(prefix(rapportId)));
    const sent = left.map(([key, { valeur, avant }]) => [
      key,
      { valeur, avant: [...new Set([...avant, valeur])] },
    ]);
    if (left.length) write({ ...read(), ...Object.fromEntries(sent) });
    return () => {
      const all = read();
      for (const [key, { valeur }] of left) if (all[key]?.valeur === valeur) delete all[key];
      write(all);
    };
  },

  /** Brings back what an earlier page could not save. True: there is something to save. */
  restaurer(reponses: readonly Reponse[], pending: readonly object[]): boolean {
    const all = read();
    let isChanged = false;
    for (const reponse of reponses) {
      for (const champ of ['text_value', 'note'] as const) {
        const key = keyOf(reponse, champ);
        const brouillon = all[key];
        if (!brouillon) continue;
        const value = reponse[champ] ?? '';
        if (value === brouillon.valeur) {
          if (!pending.includes(reponse)) delete all[key];
        } else if (value.includes(brouillon.valeur)) delete all[key];
        else {
          // Of what somebody else has answered since and this, she chooses when it is saved.
          const former = brouillon.avant.includes(value) ? value : brouillon.avant[0]!;
          writeOver(reponse, champ, brouillon.valeur, former);
          isChanged = true;
        }
      }
    }
    write(all);
    return isChanged;
  },
};
