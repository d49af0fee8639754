import assert from 'node:assert/strict';
import { after, mock, test } from 'node:test';
import { codeJour, etat, typePersonne } from '#domain/entities/codes';
import { backend } from '../testing.ts';
import { at, day, now } from '../time.ts';
import { demanderAttendus, offrirPlaces } from './absencesSms.ts';

const { outbox } = backend;
const { cpe } = backend.databases;
const groupe = 'groupe-sms';
const installation_id = cpe.save('installation', { heure_ouverture: 'PT7H', heure_fermeture: 'PT18H' }).id;
const delai = cpe.all('liste_rappel_param')[0]!;
cpe.save('liste_rappel_param', { id: delai.id, presence_delai: '2000-02-01T00:30:00' });
const rappel = cpe.one('rappel', { id: 10 })!;
cpe.save('rappel_bc', { rappel_id: 10, statut: 3, send_type: 1, template: rappel.message });

mock.timers.enable({ apis: ['Date'] });
after(() => mock.timers.reset());
/** 9 March 2027 is a Tuesday. */
const clock = (time: string, date = '2027-03-09') =>
  mock.timers.setTime(new Date(`${date}T${time}`).getTime());

/** A child with her parents' telephones; she comes on the days of her agreement. */
function child(
  prenom: string,
  phones: readonly string[],
  week: object | null,
  heure?: string,
  mf_id = groupe,
) {
  const common = { nom: 'Essai', statut: etat.actif };
  const { id } = cpe.save('personne', { ...common, prenom, personne_type_id: typePersonne.enfant });
  cpe.save('enfant', { personne_id: id, heure_arrivee_prevue: heure ?? null });
  for (const phone of phones) {
    const telephone3 = `41877700${phone}`;
    const parent = cpe.save('personne', { ...common, personne_type_id: typePersonne.parent, telephone3 });
    cpe.save('personne_lien', { personne_id: id, personne_liee_id: parent.id });
  }
  if (week) {
    const contrat = cpe.save('contrat', {
      personne_id: id,
      date_debut: '2027-01-04T00:00:00',
      mf_id,
      installation_id,
    });
    cpe.save('contrat_detail', { contrat_id: contrat.id, semaine: 1, ...week });
  }
  return id!;
}
const tuesday = { mardi: 1 };

/** To whom this minute writes, and of whom. */
function minute(time: string, { start = '2027-03-08T20:00:00', date = '2027-03-09' } = {}): string[] {
  clock(time, date);
  const before = outbox.all('sms').length;
  cpe.atomic(() => demanderAttendus(cpe, outbox, start));
  cpe.atomic(() => offrirPlaces(cpe, outbox));
  return outbox
    .all('sms')
    .slice(before)
    .filter(({ recipient }) => recipient.startsWith('41877700'))
    .map(
      ({ recipient, content }) =>
        `${recipient.slice(-2)} ${String(content)
          .match(/\p{L}+(?= Essai)/gu)
          ?.join()}`,
    )
    .sort();
}
const answer = (phone: string, text: string) => {
  const sms = cpe.all('message_destinataire', { to: `41877700${phone}` }).at(-1)!;
  cpe.save('message_destinataire', { id: sms.id, answer: text, date_answered: now() });
};

test('parents are asked once when the delay after the arrival hour is over: of who is awaited on an open day alone', () => {
  clock('06:00');
  const [mother, father] = ['01', '02'];
  child('Ana', [mother, father], tuesday, 'PT8H');
  child('Zoé', [mother], tuesday, 'PT8H');
  child('Mia', ['03'], tuesday);
  child('Jeudi', ['04'], { jeudi: 1 }, 'PT8H');
  const here = child('Arrivée', ['05'], tuesday, 'PT8H');
  const away = child('Absente', ['06'], tuesday, 'PT8H');
  cpe.save('presence_debuts', { personne_id: here, installation_id, date: day(), debut: at(day(), '07:50') });
  const absence = { horairecode_id: codeJour.absence, start_time: day(), end_time: day(1), mod: 1, type: 0 };
  cpe.save('horaire', { ...absence, personne_id: away, installation_id });

  assert.deepEqual(minute('07:20'), []);
  assert.deepEqual(minute('07:31'), ['03 Mia']);
  // A server that has begun late leaves time to note who has come.
  assert.deepEqual(minute('08:31', { start: at(day(), '08:10') }), []);
  assert.deepEqual(minute('08:31'), ['01 Ana', '01 Zoé', '02 Ana']);
  assert.deepEqual(minute('08:32'), []);

  cpe.save('ferie', { date_ferie: '2027-03-16T00:00:00', description: 'Fermé' });
  assert.deepEqual(minute('10:00', { date: '2027-03-16' }), []);
  assert.deepEqual(minute('18:30', { date: '2027-03-23' }), []);
  assert.equal(minute('10:00', { date: '2027-03-23' }).length, 6);
  // Whoever answers the day after says nothing of that day.
  clock('07:00', '2027-03-24');
  answer('03', 'OUI');
  assert.deepEqual(cpe.all('horaire', { start_time: day(), horairecode_id: codeJour.absence, mod: 0 }), []);
});

test('a place that parents give up is offered to one family after the other, in the order of the list and on its days', () => {
  const on = (time: string) => minute(time, { date: '2027-03-30' });
  clock('06:00', '2027-03-30');
  child('Léo', ['10', '11'], tuesday, 'PT7H');
  const [always, agreed, free] = [0, 1, 2];
  const liste: [number, string][] = [
    [always, child('Attendue', ['20'], tuesday, 'PT17H')],
    [agreed, child('Libre', ['21'], null)],
    [free, child('Ailleurs', ['22'], tuesday, 'PT17H', 'autre groupe')],
    [free, child('Sans téléphone', [], null)],
    [free, child('Première', ['23', '24'], { jeudi: 1 })],
    [agreed, child('Deuxième', ['25'], tuesday, 'PT17H', 'autre groupe')],
    [always, child('Troisième', ['26'], null)],
    [always, child('Quatrième', ['27'], null)],
  ];
  for (const [ordre, [type_envoi, personne_id]] of liste.entries())
    cpe.save('groupe_remplacement', { mf_id: groupe, personne_id, ordre, type_envoi });

  const asked = on('07:31');
  assert.ok(asked.includes('10 Léo') && asked.includes('11 Léo'));
  answer('10', 'NON, on arrive');
  assert.deepEqual(on('07:32'), []);
  const [attendu] = cpe.all('personne', { prenom: 'Léo', nom: 'Essai' });
  const codes = () =>
    cpe.all('presence_histo', { personne_id: attendu!.id }).map(({ horairecode_id }) => horairecode_id);
  assert.deepEqual(codes(), []);
  answer('11', 'Oui, il est malade');
  assert.deepEqual(codes(), [codeJour.absence]);
  // Her parents live apart: the last word counts.
  clock('07:32:20', '2027-03-30');
  answer('10', 'Non, elle arrive');
  assert.deepEqual([codes(), on('07:32:40')], [[], []]);
  answer('11', 'OUI');
  assert.deepEqual(codes(), [codeJour.absence]);
  assert.deepEqual(on('07:33'), ['23 Première', '24 Première']);
  assert.deepEqual(on('07:47'), []);
  // Silence passes it on, and so does a refusal.
  assert.deepEqual(on('07:49'), ['25 Deuxième']);
  answer('25', 'Non merci');
  assert.deepEqual(on('07:50'), ['26 Troisième']);
  answer('26', 'OUI');
  assert.deepEqual(
    on('10:00').filter((line) => line > '20'),
    [],
  );
  // The family that was silent answers after all.
  answer('23', 'OUI');
  const { recipient, content } = outbox.all('sms').at(-1)!;
  assert.deepEqual([recipient, /autre famille/.test(String(content))], ['4187770023', true]);
});
