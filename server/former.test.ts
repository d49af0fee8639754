import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from './testing.ts';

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
];

for (const { path, record, former, meanwhile, refused, kept } of cases)
  test(`who saves second gets what the first has written, and nothing of it is lost: ${path}`, async () => {
    const save = (more: object) => direction.post(`/api/${path}`, { ...record, ...more });
    meanwhile();
    await assert.rejects(save({ former }), ({ EntityErrors }: Refused) => {
      assert.deepEqual(
        EntityErrors.map(({ PropertyName, Custom }) => [PropertyName, Custom.stored]),
        refused,
      );
      return true;
    });
    assert.equal(kept(), 'Allô');
    // Applications that tell nothing of what they found are served as before.
    await save({});
    assert.equal(kept(), 'Bonsoir');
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
