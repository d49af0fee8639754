import { etat } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { ageEnAnnees } from '#domain/rules/ages';
import { phonenumber, writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { type Located, getUrlGoogleMaps } from '../../../common/maps.ts';

type Personne = Entity<'personne'>;

const ofType =
  (...types: number[]) =>
  ({ personne_type_id }: Personne): boolean =>
    types.includes(personne_type_id ?? 0);

const isHelper = ofType(213, 214);

/** Who belongs to a home daycare, by the card that shows them. */
export const genres = {
  famille: { titre: 'Famille', vide: 'Aucun membre', includes: ofType(229, 215, -4) },
  references: { titre: 'Références', vide: 'Aucune référence', includes: ofType(-5) },
  aides: {
    titre: 'Assist./rempl.',
    vide: 'Aucune assistante ni remplaçante',
    includes: (personne: Personne) =>
      isHelper(personne) || personne.assistante === 1 || personne.remplacante === 1,
  },
  urgence: { titre: "Remplaçantes en cas d'urgence", vide: 'Aucune remplaçante', includes: ofType(-3) },
} as const;
export type Genre = keyof typeof genres;

/**
 * The active persons whom a card shows. `voisines` come from other home daycares to help: her spouse there is nobody's
 * spouse here.
 */
export function personnesDe(
  genre: Genre,
  personnes: readonly Personne[],
  voisines: readonly Personne[],
): readonly Personne[] {
  return [...new Set([...personnes, ...(genre === 'aides' ? voisines : [])])]
    .filter((personne) => personne.statut === etat.actif && genres[genre].includes(personne))
    .sort((a, b) => (a.nom ?? '').localeCompare(b.nom ?? '', 'fr'));
}

/** Kinds of follow-ups. */
export const suivis = {
  avis: { type: 230, sousType: 12, titre: 'Avis' },
  soutiens: { type: 230, sousType: 2, titre: 'Soutiens' },
  personnalises: { type: 230, sousType: 0, titre: 'Suivis personnalisés' },
  reference: { type: 199, sousType: 1, titre: 'Perfectionnements' },
} as const;

export const sections = [
  { id: 1, titre: 'Informations générales' },
  { id: 2, titre: 'Famille' },
  { id: 3, titre: 'Assist./Rempl.' },
  { id: 4, titre: 'Avis', isForStaff: true },
  { id: 5, titre: 'Soutiens', isForStaff: true },
  { id: 6, titre: 'Suivis personnalisés', isForStaff: true },
  { id: 7, titre: 'Rapports de visites', isForStaff: true },
  { id: 8, titre: 'Notes', isForStaff: true },
] as const;

/** One thing that a card says. */
export interface Ligne {
  readonly titre: string;
  readonly texte: string;
  readonly lien?: string;
  /** A deadline that has passed. */
  readonly isPassed?: boolean;
}

/** Nothing where there is no date. */
export const jour = (titre: string, date: Date | null | undefined): Ligne[] =>
  date ? [{ titre, texte: writeDate(date) }] : [];

export const echeance = (titre: string, date: Date | null | undefined): Ligne[] =>
  jour(titre, date).map((ligne) => ({ ...ligne, isPassed: date! < today() }));

const telephone = (numero: string | null | undefined): Ligne[] =>
  numero ? [{ titre: 'Téléphone', texte: phonenumber(numero), lien: `tel:${phonenumber(numero)}` }] : [];

export function adresse(lieu: Located | null | undefined): Ligne[] {
  if (!lieu?.adresse && !lieu?.ville) return [];
  const ville = [lieu.ville, lieu.code_postal].filter(Boolean).join(', ');
  return [
    {
      titre: 'Adresse',
      texte: [lieu.adresse, ville].filter(Boolean).join('\n'),
      lien: getUrlGoogleMaps(lieu),
    },
  ];
}

function naissance({ date_naissance }: Personne): Ligne[] {
  if (!date_naissance) return [];
  const jour = writeDate(date_naissance);
  return [{ titre: 'Naissance', texte: `${jour} (${ageEnAnnees(jour, writeDate(today()))})` }];
}

/** What the card of a kind says of a person. */
export function lignesDe(genre: Genre, personne: Personne): readonly Ligne[] {
  const echeances = personne.suivi_date_personne;
  if (genre === 'references') return [...adresse(personne), ...telephone(personne.telephone1)];
  if (genre === 'urgence') return telephone(personne.telephone1);
  const empechement = echeance('Empêchement', echeances?.empechement_date_reelle);
  if (genre === 'famille') return [...naissance(personne), ...empechement];
  return [
    ...naissance(personne),
    ...jour('Embauche', personne.date_embauche),
    ...jour('Départ', personne.date_depart),
    ...empechement,
    ...echeance('Secourisme', echeances?.secourisme_date_reelle),
    ...jour("Dév. de l'enfant", echeances?.dev_enfant_date),
  ];
}

export const nomEtat = (statut: number | null): string =>
  ({ [etat.actif]: 'Actif', [etat.inactif]: 'Inactif', [etat.archive]: 'Archivé' })[statut ?? 0] ?? '';
