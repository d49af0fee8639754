import type { Entity as Cached } from 'breeze-client';
import type { StoredOf } from '#domain/entities/index';
import type { Datacontext } from './datacontext.ts';
import { TestServer, startApplication } from './testing.ts';

let datacontext: Datacontext;
beforeEach(async () => {
  new TestServer();
  datacontext = await startApplication();
});
afterEach(() => vi.unstubAllGlobals());

function errorsOf(row: object): Record<string, string[]> {
  const { entityAspect } = row as Cached;
  entityAspect.validateEntity();
  const errors: Record<string, string[]> = {};
  for (const { propertyName, errorMessage } of entityAspect.getValidationErrors()) {
    (errors[propertyName] ??= []).push(errorMessage);
  }
  return errors;
}

const obligatoire = 'Ce champ est obligatoire';
const day = (n: number) => new Date(2024, 2, n);

test.each<[string, Partial<StoredOf<'personne'>>, Record<string, string[]>]>([
  ['a user without an address', { personne_type_id: 3 }, { usager: ['Le champ est obligatoire'] }],
  ['a user with an empty one', { personne_type_id: 3, usager: '' }, { usager: ['Le champ est obligatoire'] }],
  ['a parent without one', { personne_type_id: 1 }, {}],
  [
    'a parent with a wrong one',
    { personne_type_id: 1, usager: 'lea@' },
    { usager: ["L'adresse courriel est invalide"] },
  ],
])('%s', (_, values, errors) => {
  const personne = datacontext.personne.create();
  expect(errorsOf(Object.assign(personne, { nom: 'Roy', prenom: 'Léa' }, values))).toEqual(errors);
});

test('a name that is older than its limit keeps nobody from changing something else', () => {
  const nom = 'a'.repeat(300);
  const personne = datacontext.personne.base.receive({ id: 'léa', nom, prenom: 'Léa' });
  personne.ville = 'Lévis';
  expect(errorsOf(personne)).toEqual({});
  personne.nom += 'a';
  expect(errorsOf(personne)).toEqual({ nom: ['Ce champ doit avoir un maximum de 255 caractères'] });
  personne.nom = nom;
  expect(errorsOf(personne)).toEqual({});
});

const minMax = "L'âge minimum doit être plus petit que l'âge maximum";
test.each<[Partial<StoredOf<'groupe_age'>>, Record<string, string[]>]>([
  [
    { age_min: 5, age_max: 3, ratio: 8 },
    { age_min: [minMax], age_max: [minMax] },
  ],
  [{ age_min: 5, age_max: 0, ratio: 8 }, {}],
  [{ age_min: 0, age_max: 18, ratio: 1000 }, { ratio: ['La valeur doit être comprise entre 0 et 999'] }],
  [{ age_min: 0, age_max: 18, ratio: null }, { ratio: [obligatoire] }],
])('age group %j', (values, errors) => {
  expect(errorsOf(datacontext.groupe_age.create({ description: 'Poupons', ...values }))).toEqual(errors);
});

/** A survey from 4 to 10 March (Monday to Sunday), on the portal, answered from 1 to 2 March. */
const survey = {
  description: 'Relâche',
  type: 2,
  dateDebut: day(4),
  dateFin: day(10),
  debut_inscription: day(1),
  fin_inscription: day(2),
};
const tooLate = 'Doit être plus petit que le début';
test.each<[string, Partial<StoredOf<'horaire_sondage'>>, Record<string, string[]>]>([
  ['as it should be', {}, {}],
  [
    'portal, answers begin with the survey',
    { debut_inscription: day(4), fin_inscription: day(5) },
    { debut_inscription: [tooLate], fin_inscription: [tooLate] },
  ],
  ['SMS, the same', { type: 1, debut_inscription: day(4), fin_inscription: day(5) }, {}],
  ['SMS, seven days over a change of clocks', { type: 1, dateDebut: day(4), dateFin: day(10) }, {}],
  [
    'SMS, eight days',
    { type: 1, dateDebut: day(4), dateFin: day(11) },
    { dateFin: ['Dépassement maximum de 7 jours'] },
  ],
  ['portal, any length', { dateFin: day(30) }, {}],
  ['ends before it starts', { type: 1, dateFin: day(3) }, { dateFin: ['Doit être plus grand que le début'] }],
  [
    'answers end before they start',
    { debut_inscription: day(2), fin_inscription: day(1) },
    { fin_inscription: ['Doit être plus grand que le début insc.'] },
  ],
])('survey: %s', (_, values, errors) => {
  const sondage = datacontext.manager.createEntity('horaire_sondage', { ...survey, ...values });
  expect(errorsOf(sondage)).toEqual(errors);
});

test('two surveys of one period must not meet; one that encloses the other passes', () => {
  const { id } = datacontext.horaire_periode.create();
  const create = (dateDebut: Date, dateFin: Date) =>
    datacontext.manager.createEntity('horaire_sondage', {
      ...survey,
      horaire_periode_id: id,
      dateDebut,
      dateFin,
    });
  const [first, second, third] = [create(day(4), day(8)), create(day(8), day(12)), create(day(3), day(28))];
  const taken = ["En même temps qu'un autre sondage"];
  expect(errorsOf(first!)).toEqual({ dateDebut: taken, dateFin: taken });
  datacontext.manager.detachEntity(third!);
  expect(errorsOf(first!)).toEqual({ dateFin: taken });
  expect(errorsOf(second!)).toEqual({ dateDebut: taken });
  (second as unknown as { dateFin: null }).dateFin = null;
  expect(errorsOf(first!)).toEqual({});
});

test('an agreement lasts a day at least', () => {
  const contrat = datacontext.contrat.createContrat('a');
  Object.assign(contrat, { installation_id: 1, date_debut: day(4), date_fin: day(4) });
  expect(errorsOf(contrat)).toEqual({});
  contrat.date_fin = day(3);
  expect(errorsOf(contrat)).toEqual({ date_fin: ['La fin précède le début'] });
});

test('midnight is a time', () => {
  const service = datacontext.service.create({ description: 'Nuit' });
  service.heure_debutDateTime = new Date(2000, 1, 1);
  expect([service.heure_debut, errorsOf(service)]).toEqual(['P', {}]);
});
