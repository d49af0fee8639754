import type { Entity } from '#domain/entities/index';
import { personnesDe } from './rubriques.ts';

const personne = (nom: string, personne_type_id: number, statut = 208, assistante = 0) =>
  ({ nom, personne_type_id, statut, assistante }) as Entity<'personne'>;

test('who helps at two home daycares is family at her own alone', () => {
  const conjoint = personne('Roy', -4, 208, 1);
  const [fils, parti, aide] = [personne('Côté', 229), personne('Allard', 229, 209), personne('Diallo', 213)];
  expect(personnesDe('famille', [fils, parti, aide], [conjoint])).toEqual([fils]);
  expect(personnesDe('aides', [fils, parti, aide], [conjoint, aide])).toEqual([aide, conjoint]);
  expect(personnesDe('famille', [conjoint], [])).toEqual([conjoint]);
});
