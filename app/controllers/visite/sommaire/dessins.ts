import { readJson, writeStored } from '#bridge/storage';
import type { Entity } from '#domain/entities/index';
import type { Drawings } from '../../../services/pads/signaturePad.ts';
import { currentOwner } from '../../../services/unsent/keptSaves.ts';

type Reponse = Entity<'rapport_visite_resultat_detail'>;

interface Garde {
  readonly contenu: string;
  readonly dessins: Drawings;
}

/** A question and its answer, as the summary shows them. */
export const texteDe = ({ detail_code, detail_description, text_value, note }: Reponse): string =>
  [detail_code, detail_description, text_value, note].map((text) => text ?? '').join('\n');

/** What is signed: nobody has signed answers that were changed later. */
const contenuDe = (rapportId: string, reponses: readonly Reponse[]): string =>
  JSON.stringify([currentOwner(), rapportId, ...reponses.map(texteDe).sort()]);

/** Keeps the lines of the open signature dialog, in case that the tablet goes off before "Signer". */
export function dessinsDe(rapportId: string, reponses: readonly Reponse[]) {
  const contenu = contenuDe(rapportId, reponses);
  const garde = readJson<Garde>('dessinsVisite');
  return {
    /** Those that an earlier page has kept. */
    drawings: garde?.contenu === contenu ? garde.dessins : null,
    drawn: (dessins: Drawings): void =>
      writeStored('dessinsVisite', JSON.stringify({ contenu, dessins } satisfies Garde)),
  };
}

export const oublierDessins = (): void => writeStored('dessinsVisite', null);
