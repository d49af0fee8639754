import type { Entity } from '#domain/entities/index';
import type { BundleRow } from '#kit/entities/bundles';
import { startApplication, TestServer } from '../testing.ts';
import { questionsOf } from './questions.ts';

test.each([
  ['demande_employe', 'statut', 2, 1, 'Statut', ['Accepté', 'En traitement']],
  ['demande_employe', 'etat', 2, -1, 'État', ['Archivée', 'Supprimée']],
  ['dispo', 'type', 0, 1, 'Disponibilité', ['Disponible', 'Non disponible']],
  ['educatrice', 'lundi', 1, 0, 'Lundi', ['Oui', 'Non']],
  ['educatrice', 'mardi_debut', 'PT7H30M', null, 'Mardi, début', ['07:30', '(vide)']],
  [
    'personne',
    'installation_id',
    7,
    99,
    'Installation',
    ['Les Érables', 'Un choix dont cette page ignore le nom'],
  ],
  ['journal', 'humeur', 2, 4, 'Humeur', ['2 sur 4', '4 sur 4']],
  ['groupe_age', 'ratio', 8, 1, 'Ratio', ['8', '1']],
])(
  'two values of %s.%s are asked about in the words of the screens',
  async (type, field, stored, own, label, shown) => {
    new TestServer();
    const { manager, installation } = await startApplication();
    installation.base.receive({ id: 7, nom: 'Les Érables' });
    const entityAspect = {
      entityTypeName: manager.metadataStore.getAsEntityType(type).name,
      entityState: 'Modified',
    };
    const row = { id: 1, [field]: own, entityAspect } as BundleRow;
    const [question] = questionsOf([{ row, field, stored }], manager);
    expect([question!.label, question!.choices.map((choice) => choice.shown)]).toEqual([label, shown]);
  },
);

test('a question about a visit or its report names the home that was visited, not who wrote it', async () => {
  new TestServer();
  const { manager, milieu_familial, personne, rapport_visite } = await startApplication();
  milieu_familial.base.receive({ id: 'm', nom: 'Les Lutins' });
  personne.base.receive({ id: 'a', nom: 'Martel', prenom: 'Sophie' });
  const modele = { id: 1, rapport_visite_detail: [] } as unknown as Entity<'rapport_visite'>;
  const rapport = rapport_visite.create(modele, { mf_id: 'm' });
  rapport.personne_id = 'a';
  const entityTypeName = manager.metadataStore.getAsEntityType('rapport_visite_resultat').name;
  const entityAspect = { entityTypeName, entityState: 'Modified' };
  const row = { id: rapport.id, archived: 1, entityAspect } as BundleRow;
  const visite = { ...row, rsg_id: 'm', mf_id: 'm', note: 'À 9 h', personne_id: 'a' };
  const ofVisit = manager.metadataStore.getAsEntityType('visitemf').name;
  const questions = questionsOf(
    [
      { row, field: 'archived', stored: 0 },
      {
        row: { ...visite, entityAspect: { ...entityAspect, entityTypeName: ofVisit } },
        field: 'note',
        stored: '',
      },
    ],
    manager,
  );
  expect(questions.map(({ about }) => about)).toEqual(['Les Lutins', 'Les Lutins']);
});
