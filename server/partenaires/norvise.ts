import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';

/** The option by which a person is left out of the automatic export to the communication notebook. */
const option_id = 72;

const optionOf = (db: Db, personne_id: string) => db.one('personne_option', { option_id, personne_id });

export const norvise = {
  exclusion: (personne_id: string): Partial<Row<'personne_option'>> => ({
    option_id,
    personne_id,
    value: 'true',
  }),
  isExcluded: (db: Db, personneId: string): boolean => optionOf(db, personneId)?.value === 'true',
  include(db: Db, personneId: string): void {
    const option = optionOf(db, personneId);
    if (option) db.save('personne_option', { id: option.id, value: 'false' });
  },
};
