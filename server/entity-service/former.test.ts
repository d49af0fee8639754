import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';

const direction = await signIn('direction');
const { cpe } = backend.databases;
const date = '2030-05-04T10:00:00';
const email = cpe.save('email', { sujet: 'Sortie', repondre_a: '', message: 'Bonjour', statut: 0, date }).id!;
const modele = cpe.save('email_modele', { description: 'Bienvenue', modele: 'Bonjour' }).id!;
const groupe = cpe.save('groupe_contact', { nom: 'Comité' }).id!;
const anne = { email: 'anne@a.example', nom: 'Anne', note: 'Le matin' };
const { id: membre } = cpe.save('groupe_contact_membre', { ...anne, groupe_contact_id: groupe });
const rapport = cpe.save('rapport_visite', { description: 'Visite' }).id!;
const cuisine = { rapport_visite_id: rapport, description: 'Cuisine', ordre: 1 };
const categorie = cpe.save('rapport_visite_categorie', cuisine).id!;
const personne_id = cpe.one('personne', { personne_type_id: 4 })?.id ?? 'x';
const controle = cpe.save('employe_controle', { personne_id, type: 1, note: 'Reçu' }).id!;
const type = cpe.save('evenement_type', { titre: 'Réunion', type: 2, notification: 0 }).id!;
const heures = { debut: '2027-01-01T07:00:00', fin: '2027-01-01T17:00:00' };
const modeleAcces = cpe.save('horaire_installation', { description: 'Jour', ...heures }).id!;
const acces = { horaireInstallationId: modeleAcces, description: 'Jour', isLundi: false };

interface Refused {
  readonly EntityErrors: readonly { PropertyName: string; Custom: { stored: unknown } }[];
}

const cases = [
  {
    path: 'email/saveEmail',
    record: { id: email, subject: 'Sortie', from: '', message: 'Bonsoir', date: '2030-05-04 10:00' },
    former: { subject: 'Sortie', message: 'Bonjour', date: '2030-05-04 10:00' },
    meanwhile: () => cpe.save('email', { id: email, message: 'Allô' }),
    refused: [['message', 'Allô']],
    kept: () => cpe.one('email', { id: email })!.message,
  },
  {
    path: 'email/updateEmailTemplate',
    record: { id: modele, description: 'Bienvenue', template: 'Bonsoir' },
    former: { description: 'Bienvenue', template: 'Bonjour' },
    meanwhile: () => cpe.save('email_modele', { id: modele, modele: 'Allô' }),
    refused: [['template', 'Allô']],
    kept: () => cpe.one('email_modele', { id: modele })!.modele,
  },
  {
    path: 'email/updateGroupContactsAndMembers',
    record: { id: groupe, nom: 'Comité', members: [{ ...anne, note: 'Bonsoir' }] },
    former: { nom: 'Comité', members: [anne] },
    meanwhile: () => cpe.save('groupe_contact_membre', { id: membre, note: 'Allô' }),
    refused: [['members/anne@a.example/note', 'Allô']],
    kept: () => cpe.one('groupe_contact_membre', { email: anne.email })!.note,
  },
  {
    path: 'inspection/saveCategories',
    record: { id: rapport, categories: [{ id: categorie, ordre: 1, description: 'Bonsoir' }] },
    former: { categories: [{ id: categorie, description: 'Cuisine' }] },
    meanwhile: () => cpe.save('rapport_visite_categorie', { id: categorie, description: 'Allô' }),
    refused: [[`categories/${categorie}/description`, 'Allô']],
    kept: () => cpe.one('rapport_visite_categorie', { id: categorie })!.description,
  },
  {
    path: 'empechements/updateEmpechements',
    record: { id: controle, dueDate: '202805040000', note: 'Bonsoir', statut: 1 },
    former: { dueDate: '', note: 'Reçu', statut: 0 },
    meanwhile: () => cpe.save('employe_controle', { id: controle, note: 'Allô', echeance: date }),
    refused: [
      ['dueDate', '203005040000'],
      ['note', 'Allô'],
    ],
    kept: () => cpe.one('employe_controle', { id: controle })!.note,
  },
  {
    path: 'event/saveEventsParam',
    record: { id: type, type: 2, title: 'Bonsoir', notification: 0, frequenceRappel: 212, uniteRappel: 0 },
    former: { title: 'Réunion', notification: 0 },
    meanwhile: () => cpe.save('evenement_type', { id: type, titre: 'Allô' }),
    refused: [['title', 'Allô']],
    kept: () => cpe.one('evenement_type', { id: type })!.titre,
  },
  {
    // Its hours come with the day on which they are sent, which means nothing.
    path: 'doorAccess/updateDoorAccessModel',
    record: { ...acces, description: 'Bonsoir', debut: '2030-05-04 07:00', fin: '2030-05-04 18:00' },
    former: { ...acces, debut: '07:00', fin: '17:00' },
    meanwhile: () =>
      cpe.save('horaire_installation', { id: modeleAcces, description: 'Allô', fin: '2027-01-01T18:00:00' }),
    refused: [['description', 'Allô']],
    kept: () => cpe.one('horaire_installation', { id: modeleAcces })!.description,
  },
  {
    path: 'employeurd/save',
    record: { cie_number: 'Bonsoir' },
    former: { cie_number: '' },
    meanwhile: () => direction.post('/api/employeurd/save', { cie_number: 'Allô' }),
    refused: [['cie_number', 'Allô']],
    kept: async () =>
      (await direction.get<{ cie_number: string }>('/api/employeurd/getConfiguration')).cie_number,
  },
];

for (const { path, record, former, meanwhile, refused, kept } of cases)
  test(`who saves second gets what the first has written, and nothing of it is lost: ${path}`, async () => {
    const save = (more: object) => direction.post(`/api/${path}`, { ...record, ...more });
    await meanwhile();
    await assert.rejects(save({ former }), ({ EntityErrors }: Refused) => {
      assert.deepEqual(
        EntityErrors.map(({ PropertyName, Custom }) => [PropertyName, Custom.stored]),
        refused,
      );
      return true;
    });
    assert.equal(await kept(), 'Allô');
    // Applications that tell nothing of what they found are served as before.
    await save({});
    assert.equal(await kept(), 'Bonsoir');
  });

test('two people change one list of recipients: whom each has added or taken out stays so', async () => {
  const [a, b, c, d] = ['a', 'b', 'c', 'd'].map((name) => ({ name, email: `${name}@a.example` }));
  const save = (destinataires: object[], former?: object[]) =>
    direction.post<{ destinataires: { email: string }[] }>('/api/email/saveRecipients', {
      emailId: email,
      destinataires,
      ...(former && { former: { destinataires: former } }),
    });
  await save([a!, b!]);
  await save([a!, b!, c!], [a!, b!]);
  const { destinataires } = await save([b!, d!], [a!, b!]);
  assert.deepEqual(destinataires.map((one) => one.email[0]).sort(), ['b', 'c', 'd']);
});
