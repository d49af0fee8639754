import { type EntenteEcole, joursEcole, lignesDe, plageOf } from './semaine.ts';

const [matin, midi] = [1, 2];
const enfant = { id: 'l', nom: 'Roy', prenom: 'Léa', couleur_photo: null, bc_id: 9, mf_id: 'a' };
const entente = (service_id: number): EntenteEcole => ({
  date: '2026-03-03T00:00:00',
  service_id,
  service_nom: service_id === matin ? 'Matin' : 'Midi',
  code: 'P',
});

test.each([
  ['a week from Sunday to Saturday', false, ['2026-03-01', '2026-03-07'], 5],
  ['one day', true, ['2026-03-04', '2026-03-04'], 1],
])('the days of %s', (_, oneDayMode, [debut, fin], jours) => {
  const plage = plageOf(new Date(2026, 2, 4, 15), oneDayMode);
  expect(plage).toEqual({ debut, fin });
  expect(joursEcole(plage)).toHaveLength(jours);
});

test('an exception belongs to its own service of the day', () => {
  const exception = {
    personne_id: 'l',
    service_id: midi,
    start_time: new Date(2026, 2, 3),
    horairecode_id: 243,
    description: 'Fièvre',
    note_employe: null,
  };
  const [ligne] = lignesDe({
    jours: joursEcole({ debut: '2026-03-01', fin: '2026-03-07' }),
    enfants: [enfant],
    ententes: [{ personne_id: 'l', ententes: [entente(matin), entente(midi)] }],
    exceptions: [exception],
  });
  const services = ligne!.jours.map(({ ententes }) =>
    ententes.map(({ horaires, noteCPE }) => [horaires, noteCPE]),
  );
  expect(services).toEqual([
    [],
    [
      [[], ''],
      [[exception], 'Fièvre'],
    ],
    [],
    [],
    [],
  ]);
});
