/*
 * Changes settings on screen as the direction and checks that they reach the database and take
 * effect elsewhere, such as in an e-mail or on the attendance screen. A save runs on after the tap
 * that starts it, so the tests wait with `until` for the row before they go on. They share one set
 * of tables and don't put their changes back: once the group is renamed, a later test here can't
 * look for Les Poussins.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { play } from '../server/presences/parentsPorte.ts';
import { backend, signIn, until } from './app.ts';

const { cpe } = backend.databases;

test('an alert is set up, and tells by e-mail that a parent has answered an SMS', async () => {
  const direction = await signIn('direction');
  await direction.open('Paramètres', 'Réglages');
  await direction.sees('Service de garde');
  await direction.isAccessible();
  await direction.tap('Alertes');
  await direction.tap("Réception d'une réponse par SMS");
  await direction.fill('Sujet', 'À lire : ?{parent}');
  await direction.isAccessible();
  await direction.tap('Enregistrer');
  // The `?.` covers the time before the alert has a row.
  await until(() => cpe.one('rappel_bc', { rappel_id: 7 })?.sujet === 'À lire : ?{parent}');

  play(cpe, 'reponse', null);
  // The scene has just been played, so the last recipient who answered OUI is the one the e-mail
  // must be about; earlier ones with the same answer are passed over.
  const sms = cpe.all('message_destinataire').findLast(({ answer }) => answer === 'OUI')!;
  const parent = cpe.one('personne', { id: sms.personne_id })!;
  const letter = backend.outbox.all('email').at(-1)!;
  assert.equal(letter.recipient, 'direction@demo.example');
  // The placeholder `?{parent}` typed above must come out as the first name followed by the last
  // name.
  assert.equal((letter.content as { subject: string }).subject, `À lire : ${parent.prenom} ${parent.nom}`);
});

test('a group that is renamed has its new name on the attendance screen', async () => {
  const direction = await signIn('direction');
  await direction.open('Présence');
  await direction.sees('Les Poussins');
  await direction.open('Listes', 'Réglages');
  await direction.tap('Groupes');
  await direction.tap('Les Poussins');
  await direction.work.getByRole('textbox', { name: 'Nom', exact: true }).fill('Les Canetons');
  await direction.isAccessible();
  await direction.tap('Enregistrer');
  await until(() => !!cpe.one('milieu_familial', { nom: 'Les Canetons' }));
  await direction.tap('Retour');
  await direction.open('Présence');
  await direction.sees('Les Canetons');
  await direction.seesNo('Les Poussins');
});

test('places are offered by SMS alone, to the children of a list in their order', async () => {
  const direction = await signIn('direction');
  const group = cpe.one('milieu_familial', { nom: 'Les Oursons' })!;
  // Reads the table afresh at each call, so the same function shows the order before and after a
  // move or a deletion.
  const list = () =>
    cpe
      .all('groupe_remplacement', { mf_id: group.id })
      .sort((a, b) => a.ordre! - b.ordre!)
      .map(({ personne_id }) => cpe.one('personne', { id: personne_id })!);
  const [first, second] = list();

  await direction.goTo('/smsParametres');
  await direction.tap('Proposition de remplacement par SMS');
  await direction.tap(/^SMS aux parents pour offrir/);
  await until(() => !!cpe.one('rappel_bc', { rappel_id: 10 }));
  await direction.tap("Confirmation d'absence");
  await direction.tap(/avec le Norvise$/);
  await direction.sees(/Les propositions de places ne sont disponibles que via SMS/);
  await direction.tap('OK');
  // The choice is refused, not just commented on: after OK the box is unticked again.
  await direction.work.getByRole('checkbox', { name: /avec le Norvise$/, checked: false }).waitFor();

  await direction.tap('Remplacements de groupes par SMS');
  await direction.sees(`${first!.nom} ${first!.prenom}`);
  await direction.isAccessible();
  await direction.tap(`Monter ${second!.nom} ${second!.prenom}`);
  await until(() => list()[0]!.id === second!.id);
  await direction.tap(`Supprimer le remplacement de ${second!.nom} ${second!.prenom}`);
  await direction.tap('Supprimer');
  await until(() => list().length === 1);
  // There were two children, and the one moved up to first place has been deleted. The one left
  // had dropped to second and must be numbered 1 again, without a gap.
  assert.equal(cpe.one('groupe_remplacement', { mf_id: group.id })!.ordre, 1);
});

test('a rule for everybody is changed whole or not at all', async () => {
  const direction = await signIn('direction');
  const param = () => cpe.all('liste_rappel_param')[0]!;
  const { date_debut_cycle_paie, pay_week } = param();
  const write = async (label: string, text: string) => {
    await direction.fill(label, text);
    // No save button is tapped for these fields: leaving the field is what stores its value.
    await direction.page.keyboard.press('Tab');
  };
  const field = (name: string) => direction.work.getByRole('textbox', { name });

  await direction.goTo('/smsParametres');
  await write("Délai global avant l'envoi de la confirmation", '');
  // An emptied delay is stored as midnight, a delay of zero, and `1:30` as `T01:30:00`. The `??
  // false` keeps the wait going while the column is null.
  await until(() => param().presence_delai?.endsWith('T00:00:00') ?? false);
  await write("Délai global avant l'envoi de la confirmation", '1:30');
  await until(() => param().presence_delai?.endsWith('T01:30:00') ?? false);

  await direction.goTo('/parametre');
  await direction.tap('Feuilles de temps');
  const stored = await field('Début du cycle de paie').inputValue();
  await write('Début du cycle de paie', '');
  // The start of the pay cycle can't be empty: the field takes its stored value back.
  assert.equal(await field('Début du cycle de paie').inputValue(), stored);
  // Filled without Tab, so the field still has the focus when `1` is tapped. The unreadable date
  // and the new choice are then judged together, and one bad value holds back both: after Escape
  // the choice is 2 again and neither column has changed.
  await direction.fill('Début du cycle de paie', 'bientôt');
  await direction.tap('1');
  await direction.sees('Validations');
  await direction.page.keyboard.press('Escape');
  await direction.work.getByRole('radio', { name: '2', checked: true }).waitFor();
  assert.deepEqual([param().date_debut_cycle_paie, param().pay_week], [date_debut_cycle_paie, pay_week]);
});
