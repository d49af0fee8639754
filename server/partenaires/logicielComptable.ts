import { etat, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import type { Db } from '../db.ts';
import { lienAvec, lier } from './liens.ts';
import { ententeSansJours } from './place05.ts';

type Dossier = Partial<Row<'personne'>>;

/** Whom the accounting software knows, by her file number there. */
const dossiers: Record<'employe' | 'enfant', readonly Dossier[]> = {
  employe: [
    {
      import_key: '5101',
      nom: 'Lacasse',
      prenom: 'Mireille',
      sexe: 'F',
      date_naissance: '1988-05-17T00:00:00',
      date_embauche: '2026-11-30T00:00:00',
      telephone3: '819 555-0141',
      note: 'Payée aux deux semaines.',
    },
    {
      import_key: '5102',
      nom: 'Ouellette',
      prenom: 'Samuel',
      sexe: 'M',
      date_naissance: '1995-11-02T00:00:00',
      date_embauche: '2026-12-14T00:00:00',
      telephone3: '819 555-0152',
    },
  ],
  enfant: [
    {
      import_key: '96101',
      nom: 'Lafrenière',
      prenom: 'Éloi',
      sexe: 'M',
      date_naissance: '2024-10-07T00:00:00',
    },
  ],
};

/**
 * Takes people's files from the accounting software: who is new gets one, and the others take over what has changed there
 * since the last time. Whatever was written here stays. Gives what went wrong.
 */
export function importerDossiers(
  db: Db,
  quoi: 'employe' | 'enfant',
  envoyes: readonly Dossier[] = dossiers[quoi],
): string | undefined {
  if (!lienAvec(db, 'comptable'))
    return "Aucun logiciel comptable n'est relié à ce serveur : rien n'a été importé.";
  db.atomic(() => {
    const recus = { ...lienAvec(db, 'dossiersRecus') };
    for (const dossier of envoyes) {
      const cle = `${quoi}/${dossier.import_key}`;
      const known = db.one('personne', {
        import_key: dossier.import_key,
        personne_type_id: typePersonne[quoi],
      });
      if (known) db.save('personne', { id: known.id, ...changements(dossier, recus[cle], known) });
      else ouvrir(db, dossier, quoi);
      recus[cle] = dossier;
    }
    lier(db, 'dossiersRecus', recus);
  });
  return undefined;
}

/** Into a file that has never come from there goes only what it lacks. */
const changements = (dossier: Dossier, recu: Dossier | undefined, known: Dossier): Dossier =>
  Object.fromEntries(
    (Object.keys(dossier) as (keyof Dossier)[])
      .filter((field) => (recu ? dossier[field] !== recu[field] : !known[field]))
      .map((field) => [field, dossier[field]]),
  );

function ouvrir(db: Db, dossier: Dossier, quoi: 'employe' | 'enfant'): void {
  const [{ id: installation_id } = { id: null }] = db.all('installation');
  const { id: personne_id } = db.save('personne', {
    ...dossier,
    personne_type_id: typePersonne[quoi],
    statut: etat.actif,
    bc_id: db.one('bureau_coord', {})?.id,
    installation_id,
  });
  if (quoi === 'employe') {
    db.save('educatrice', { personne_id, liste_rappel: 0 });
    db.save('educatrice_installation', { personne_id, installation_id });
    // Hours without a function can't be approved, and no screen gives one.
    const [fonction] = db.all('fonction');
    if (fonction) db.save('educatrice_fonction', { personne_id, fonction_id: fonction.id });
  } else {
    db.save('enfant', { personne_id, id: 1, csg_statut: 0 });
    ententeSansJours(db, { personne_id, installation_id });
  }
}
