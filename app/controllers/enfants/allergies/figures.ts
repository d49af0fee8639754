import { typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import type { GroupePresence } from '#domain/rules/presenceEnfant';

type Groupe = Pick<Entity<'milieu_familial'>, 'id' | 'nom'>;
type Allergie = Entity<'allergie'>;
/** An allergy of a child who is there or expected. */
export type AllergieEnfant = Entity<'allergie_personne'>;
type Presence = Pick<Entity<'presence_histo'>, 'personne' | 'installation_id'>;
type Entente = Pick<Entity<'C_current_contrat_service'>, 'personne'>;

export interface GroupeInstallation {
  readonly id: string | null;
  readonly nom: string;
  totalEnfant: number;
  readonly enfantAllergies: Set<string>;
}

interface Figures {
  /** Who is there or expected. At school a child has a row for each part of the day, and counts once. */
  readonly totalEnfant: number;
  readonly enfantAllergies: number;
  readonly groupes: readonly GroupeInstallation[];
  /** By name, each with the children who have it. */
  readonly allergies: readonly { readonly allergie: Allergie; readonly lignes: readonly AllergieEnfant[] }[];
}

const byChild = (a: AllergieEnfant, b: AllergieEnfant): number =>
  (a.personne?.nomcomplet ?? '').localeCompare(b.personne?.nomcomplet ?? '', 'fr');

/** The children of one installation who come today, whoever is received in it for the day, and their allergies. */
export function figuresOf(
  day: readonly GroupePresence<Groupe, Presence, Entente>[],
  installationId: number | null,
): Figures {
  const groupes: GroupeInstallation[] = [];
  const lignes = new Set<AllergieEnfant>();
  const everybody = new Set<string | null>();
  for (const { groupe, presences, attentes } of day) {
    const isHere = (one: Pick<Presence, 'installation_id'> | null) => one?.installation_id === installationId;
    const here = [
      ...presences.filter((presence) => isHere(presence) || isHere(presence.personne)),
      ...attentes.filter(({ personne }) => isHere(personne)),
    ];
    const children = new Set(
      here
        .map(({ personne }) => personne)
        .filter((personne) => personne?.personne_type_id === typePersonne.enfant),
    );
    if (!children.size) continue;
    const own: GroupeInstallation = {
      id: groupe.id,
      nom: groupe.nom ?? '',
      totalEnfant: children.size,
      enfantAllergies: new Set(),
    };
    groupes.push(own);
    for (const enfant of children) {
      everybody.add(enfant!.id);
      for (const ligne of enfant!.allergie_personne.filter(({ allergie }) => allergie)) {
        own.enfantAllergies.add(enfant!.id!);
        lignes.add(ligne);
      }
    }
  }
  const allergies = [...Map.groupBy(lignes, ({ allergie }) => allergie!)]
    .map(([allergie, own]) => ({ allergie, lignes: own.sort(byChild) }))
    .sort((a, b) => (a.allergie.description ?? '').localeCompare(b.allergie.description ?? '', 'fr'));
  return {
    totalEnfant: everybody.size,
    enfantAllergies: new Set(groupes.flatMap(({ enfantAllergies }) => [...enfantAllergies])).size,
    groupes: groupes.sort((a, b) => a.nom.localeCompare(b.nom, 'fr')),
    allergies,
  };
}

/** Whoever is counted on the card of a group is named behind it, also a child of another group who is there for the day. */
export const lignesDuGroupe = (
  { id, enfantAllergies }: GroupeInstallation,
  lignes: readonly AllergieEnfant[],
): readonly AllergieEnfant[] =>
  lignes.filter(
    ({ personne }) => enfantAllergies.has(personne?.id ?? '') || (!!id && personne?.mf_id === id),
  );
