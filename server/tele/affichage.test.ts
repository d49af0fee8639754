import assert from 'node:assert/strict';
import test from 'node:test';
import { etat, typePersonne } from '#domain/entities/codes';
import { backend, signIn } from '../testing.ts';
import { day, now } from '../time.ts';
import { affichageOf } from './affichage.ts';

test('a screen shows what is meant for it today, and the weeks of a menu one after the other', () => {
  const db = backend.databases.cpe;
  const emplacement_meteo = db.one('weather_mm_current', { nameFr: 'Rimouski' })!.id;
  const screen = db.save('screen', { description: 'Cuisine', active: true, emplacement_meteo });
  const add = (source: string, values: object, isShown = true) => {
    const source_id = db.one('source', { description: source })!.id;
    const detail = db.save('source_detail', { source_id, date_debut: day(), ...values });
    if (isShown) db.save('source_detail_screen', { source_detail_id: detail.id, screen_id: screen.id });
    return detail.id;
  };
  add('Information', { message: 'Aujourd’hui', date_fin: day() });
  add('Information', { message: 'Hier', date_debut: day(-3), date_fin: day(-1) });
  add('Information', { message: 'Demain', date_debut: day(1) });
  add('Information', { message: 'Ailleurs' }, false);
  const menu = add('Menu', { date_debut: day(-21) });
  for (const semaine of [1, 2])
    db.save('source_detail_calendrier', { source_detail_id: menu, semaine, lundi: `Repas ${semaine}` });

  const { messages, menus, meteo } = affichageOf(db, screen);
  assert.deepEqual([messages, menus.map(({ texte }) => texte)], [['Aujourd’hui'], ['Repas 2']]);
  assert.equal(meteo?.ville, 'Rimouski');
});

test('a screen names the children whose parents are expected, until somebody has answered', () => {
  const db = backend.databases.cpe;
  const [child, other] = db.all('personne', { personne_type_id: typePersonne.enfant, statut: etat.actif });
  const announce = (personne_id: string | null, action: number, status = 1, date = now()) =>
    db.save('presence_arrivee_depart', {
      personne_id,
      date,
      presence_arrivee_depart_action_id: action,
      presence_arrivee_depart_status_id: status,
    });
  const onTheWay = announce(child!.id, 100);
  announce(other!.id, 4, 2);
  announce(other!.id, 4, 1, day(-1));
  announce(other!.id, 5);

  const shown = (values: object) => affichageOf(db, db.save('screen', { active: true, ...values })).arrivees;
  assert.deepEqual([shown({ arrivee: true }), shown({})], [[child!.prenom], []]);
  db.save('presence_arrivee_depart', { id: onTheWay.id, presence_arrivee_depart_status_id: 2 });
  assert.deepEqual(shown({ arrivee: true }), []);
});

test('who has left, or is still to come, is congratulated neither on a screen nor on the home page', async () => {
  const db = backend.databases.cpe;
  const direction = await signIn('direction');
  // A leap year has every day.
  const date_naissance = `2024${day().slice(4)}`;
  for (const [prenom, date_embauche, date_depart] of [
    ['Reste', day(), day()],
    ['Partie', null, day(-1)],
    ['Viendra', day(1), null],
  ] as const)
    db.save('personne', {
      ...{ prenom, date_embauche, date_depart, date_naissance },
      ...{ personne_type_id: typePersonne.enfant, statut: etat.actif },
    });
  const { anniversaires } = affichageOf(db, db.save('screen', { active: true, anniversaire: true }));
  const lists =
    await direction.get<{ description: string; detail: { destinataire: string }[] }[]>(
      '/api/accueil/alertes',
    );
  const accueil = lists.find(({ description }) => description === 'Anniversaires de la semaine')!.detail;
  for (const names of [anniversaires, accueil.map(({ destinataire }) => destinataire.trim())])
    assert.deepEqual(
      names.filter((name) => ['Reste', 'Partie', 'Viendra'].includes(name)),
      ['Reste'],
    );
});

test('an educator is congratulated in each installation where she works, and nowhere else', () => {
  const db = backend.databases.cpe;
  const [main, second, other] = [901, 902, 903];
  const { id: personne_id } = db.save('personne', {
    ...{ prenom: 'Deux-Maisons', installation_id: main, date_naissance: `1992${day().slice(4)}` },
    ...{ personne_type_id: typePersonne.employe, statut: etat.actif },
  });
  for (const installation_id of [main, second])
    db.save('educatrice_installation', { personne_id, installation_id });
  const isShownIn = (installation_id: number) => {
    const screen = db.save('screen', { active: true, birthday_employe: true });
    db.save('screen_installation', { screen_id: screen.id, installation_id });
    return affichageOf(db, screen).anniversaires.includes('Deux-Maisons');
  };
  assert.deepEqual([main, second, other].map(isShownIn), [true, true, false]);
});
