import assert from 'node:assert/strict';
import { test } from 'node:test';
import { backend, signIn } from '../testing.ts';
import { sql } from '../sql.ts';
import { day, now } from '../time.ts';
import type { Visitor } from '../visitor.ts';

const direction = await signIn('direction');
const lea = backend.databases.cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;
const enfant = { personne_id: lea.id!, installation_id: lea.installation_id };

const today = () => {
  const { cpe } = backend.databases;
  const ofToday = ({ start_time }: { start_time: string | null }) => start_time! >= day();
  return {
    codes: cpe.all('presence_histo', { personne_id: enfant.personne_id }).filter(ofToday),
    horaires: cpe.all('horaire', { personne_id: enfant.personne_id }).filter(ofToday),
  };
};
const addCode = (horairecode_id: number) => {
  const { cpe } = backend.databases;
  const row = { ...enfant, horairecode_id, start_time: day() };
  const horaire = cpe.save('horaire', { ...row, end_time: day(1), mod: 1, type: 0 });
  cpe.save('presence_histo', { ...row, statut: 2, horaire_id: horaire.id });
};

test('of two day codes the last one holds; waiting again takes it back', async () => {
  addCode(240);
  addCode(243);
  const { personne_id } = enfant;
  await direction.get(`/api/horaires/fixDuplicatePresenceHistoAndHorairePersonne?personneId=${personne_id}`);
  const { codes, horaires } = today();
  assert.deepEqual(
    [codes, horaires].map((rows) => rows.map(({ horairecode_id }) => horairecode_id)),
    [[243], [243]],
  );
  const takeBack = `/api/horaires/deleteHoraireToday?personneId=${personne_id}`;
  // A device that was cut off yesterday means yesterday's code.
  await direction.get(`${takeBack}&date=${day(-1).slice(0, 10)}`);
  assert.equal(today().horaires.length, 1);
  await direction.get(`${takeBack}&date=${day().slice(0, 10)}`);
  assert.deepEqual(today(), { codes: [], horaires: [] });
});

test('a child who comes after all is no longer absent', () => {
  addCode(240);
  backend.databases.cpe.save('presence_debuts', {
    ...enfant,
    date: day(),
    debut: day().replace('00:00:', '00:01:'),
  });
  assert.deepEqual(
    today().codes.map(({ statut }) => statut),
    [0],
  );
});

test('the parents of a child who has not come are asked by SMS until they answer: those who wish it, and nobody else of the family', async () => {
  const { cpe } = backend.databases;
  const phones = { tante: '4189990001', 'belle-mère': '4189990002', tuteur: '4189990003' };
  const add = (id: keyof typeof phones, type: number, sms_actif: number | null) => {
    cpe.save('personne', { id, personne_type_id: 1, telephone3: phones[id], sms_actif });
    cpe.save('personne_lien', { personne_id: enfant.personne_id, personne_liee_id: id, type });
  };
  add('tante', -113, 1);
  add('belle-mère', -120, null);
  add('tuteur', -108, 0);
  const ask = () => direction.get(`/api/presence/sendSMS?personneId=${enfant.personne_id}`);
  await assert.rejects(ask(), { Message: 'Léa Tremblay est déjà arrivée.' });
  cpe.remove('presence_debuts', { ...enfant, date: day() });
  // The arrival was a mistake: what was noted before holds again.
  await assert.rejects(ask(), { Message: "L'absence de Léa Tremblay est déjà inscrite." });
  cpe.remove('horaire', { personne_id: enfant.personne_id, start_time: day() });
  await ask();
  await ask();
  const sent = backend.outbox.all('sms');
  assert.match(String(sent[0]?.content), /Léa/);
  const added = sent.map(({ recipient }) => recipient).filter((to) => to.startsWith('418999'));
  assert.deepEqual(added, [phones['belle-mère'], phones['belle-mère']]);
  const { id } = cpe.all('message_destinataire', { to: phones['belle-mère'] }).at(-1)!;
  cpe.save('message_destinataire', { id, answer: 'Non, elle arrive', date_answered: now() });
  await assert.rejects(ask(), { Message: /déjà répondu aujourd'hui : « Non, elle arrive »/ });
});

test('whoever keeps attendance takes a planned day back: a provider at her own home alone, and nobody without the role', async () => {
  const { bureau, cpe } = backend.databases;
  const provider = bureau.one('personne', { usager: 'rsg@demo.example' })!;
  const children = bureau.all('personne', { personne_type_id: -1 });
  const own = children.find(({ mf_id }) => mf_id === provider.mf_id)!;
  const other = children.find(({ mf_id }) => mf_id !== provider.mf_id)!;
  const takeBack = (who: Visitor, { id }: { id: string | null }) =>
    who.get(`/api/horaires/deleteHoraireToday?personneId=${id}`);

  bureau.remove('role_personne', { role_id: 7, personne_id: provider.id });
  await assert.rejects(takeBack(await signIn('rsg'), own), { status: 400 });
  bureau.save('role_personne', { role_id: 7, personne_id: provider.id });
  const rsg = await signIn('rsg');
  const absence = { horairecode_id: 240, start_time: day(), end_time: day(1), mod: 1, type: 0 };
  for (const { id: personne_id, installation_id } of [own, other])
    bureau.save('horaire', { ...absence, personne_id, installation_id });
  const isPlanned = ({ id }: { id: string | null }) =>
    bureau.all('horaire', { personne_id: id, start_time: day() }).length > 0;
  await takeBack(rsg, own);
  await assert.rejects(takeBack(rsg, other), { status: 400 });
  assert.deepEqual([isPlanned(own), isPlanned(other)], [false, true]);

  const educatrice = cpe.one('personne', { usager: 'educatrice@demo.example' })!;
  cpe.remove('role_personne', sql`personne_id = ${educatrice.id} AND role_id IN (7, 23)`);
  await assert.rejects(takeBack(await signIn('educatrice'), lea), { status: 400 });
});

test('a provider sees how full her own home is, whoever else is in care elsewhere', async () => {
  const { bureau } = backend.databases;
  const { mf_id } = bureau.one('personne', { usager: 'rsg@demo.example' })!;
  const children = bureau.all('personne', { personne_type_id: -1 });
  const [own, other] = [true, false].map((isOwn) => children.find((one) => (one.mf_id === mf_id) === isOwn)!);
  bureau.save('milieu_familial', { id: mf_id, place_total: 6 });
  bureau.remove('presence_histo', sql`TRUE`);
  for (const { id: personne_id } of [own!, other!])
    bureau.save('presence_histo', { personne_id, start_time: now(), statut: 0 });
  const figures = async (account: string, place = '') => {
    const path = `/api/presence/occupation_stat${place}`;
    return (await (await signIn(account)).get<{ value: string }[]>(path)).map(({ value }) => value);
  };
  assert.deepEqual(await figures('rsg'), ['17 %', '5']);
  bureau.save('presence_lieu', { personne_id: own!.id, mf_id: other!.mf_id, date: day(), debut: now() });
  assert.deepEqual(await figures('rsg'), ['0 %', '6']);

  const { id } = bureau.all('installation')[0]!;
  bureau.save('presence_histo', { personne_id: own!.id, start_time: now(), statut: 0, installation_id: id });
  const places = bureau.all('milieu_familial').reduce((sum, home) => sum + home.place_total!, 0);
  assert.equal((await figures('bureau', `?installationId=${id}`))[1], String(places - 1));
});
