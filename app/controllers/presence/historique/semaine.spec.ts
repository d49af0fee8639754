import type { JourSemaine, SemaineEnfant } from '#domain/rules/semaineEnfant';
import { aFinDeSemaine, joursDe, joursPasses, occupationDe, preparer } from './semaine.ts';

const lundi = new Date(2026, 2, 2);
/** Planned and recorded codes from Monday on, as "P/P A/P". */
function semaine(jours: string, more: Partial<SemaineEnfant> = {}): SemaineEnfant {
  const ententes = jours.split(' ').map((codes, i): JourSemaine => {
    const [code = '', code_histo = ''] = codes.split('/');
    const date = `2026-03-0${2 + i}T00:00:00`;
    return { date, code, code_histo, installation_id: 1, mf_id: 'g', errors: [], heures: '', count: 0 };
  });
  return {
    id: 'a',
    personneId: 'a',
    nom: 'Roy',
    prenom: 'Zoé',
    couleur_photo: null,
    groupes: [],
    ententes,
    total10h: 0,
    totalApresFermeture: 0,
    totalNotGroup: 0,
    totalNotInstallation: 0,
    totalNotPlanned: 0,
    transfert: false,
    transfertInProgress: false,
    ...more,
  };
}

test.each([
  ['as planned', semaine('P/P R/R'), { planned: true, unplanned: false, absence: false }],
  ['an absence', semaine('P/M'), { planned: false, unplanned: false, absence: true }],
  [
    'another group',
    semaine('P/P', { totalNotGroup: 1 }),
    { planned: false, unplanned: true, absence: false },
  ],
  ['an export under way', semaine('P/P', { transfert: true, transfertInProgress: true }), { planned: true }],
])('the kinds of a week: %s', (_, given, expected) => {
  expect(preparer(given)).toMatchObject(expected);
});

test('an export that runs counts more than one that is done', () => {
  const both = { transfert: true, transfertInProgress: true };
  expect(preparer(semaine('P/P', both)).drapeau?.code).toBe('C');
});

test('only days that are over can be gone through, weekends where the house is open', () => {
  const ids = (aujourdhui: string, weekend: boolean) =>
    joursPasses(lundi, aujourdhui, weekend).map(({ id }) => id);
  expect(ids('2026-03-02', true)).toEqual([]);
  expect(ids('2026-03-04', false)).toEqual([1, 2]);
  expect(ids('2026-03-20', false)).toEqual([1, 2, 3, 4, 5]);
  expect(ids('2026-03-20', true)).toHaveLength(7);
  expect(aFinDeSemaine([semaine('P/ P/ P/ P/ P/ /P')])).toBe(true);
});

test('a column on a saved file says its whole date, in a week of two years too', () => {
  const titres = joursDe(new Date(2026, 11, 28)).map(({ titre }) => titre);
  expect(titres.slice(3, 5)).toEqual(['jeu. 2026-12-31', 'ven. 2027-01-01']);
});

test('in a running week, days to come make nobody look absent', () => {
  const semaines = [semaine('P/P P/P P/ P/ P/'), semaine('P/P P/A P/ P/ P/')];
  const jours = joursPasses(lundi, '2026-03-04', false);
  expect(occupationDe(semaines, 1, jours)).toEqual({ total: 2, presence: 2, cible: 2 });
  expect(occupationDe(semaines, 2, jours)).toBeNull();
  expect(occupationDe(semaines, 1, [])).toBeNull();
});
