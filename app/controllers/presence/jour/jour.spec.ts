import { EnvironmentInjector, Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { typePersonne } from '#domain/entities/codes';
import { house } from '#kit/timing/house';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { TestServer, startApplication } from '../../../services/testing.ts';
import { Jour } from './jour.ts';

const date = '2026-03-02T00:00:00';
const lea = { personne_id: 'lea', installation_id: 1, service_id: null };

beforeEach(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T17:00') }));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function open(rows: TestServer['rows'] = {}): Promise<Jour> {
  new TestServer().rows = {
    bureau_coord: [{ id: 1, type: 1 }],
    personne: [{ id: 'lea', personne_type_id: -1, installation_id: 1, mf_id: 'lapins' }],
    milieu_familial: [
      { id: 'lapins', nom: 'Lapins', statut: 208 },
      { id: 'renards', nom: 'Renards', statut: 208 },
    ],
    C_current_contrat_service: [{ id: 1, ...lea, mf_id: 'lapins' }],
    ...rows,
  };
  await startApplication();
  vi.spyOn(TestBed.inject(Security), 'getInstallationId').mockReturnValue(1);
  return openAgain();
}

async function openAgain(): Promise<Jour> {
  const jour = Injector.create({ parent: TestBed.inject(EnvironmentInjector), providers: [Jour] }).get(Jour);
  await jour.load(false);
  jour.filteredPersonneType.set(-1);
  return jour;
}
const groupesOf = (jour: Jour) =>
  jour.groupes().flatMap(({ nom, personnes }) => (personnes.length ? [nom] : []));

test('a device whose clock is ahead of the house shows who is there', async () => {
  vi.setSystemTime('2026-03-02T23:00Z');
  house.zone = 'Pacific/Pago_Pago';
  try {
    const arrival = { id: 1, ...lea, start_time: '2026-03-02T08:00:00', statut: 0 };
    const jour = await open({ presence_histo: [arrival] });
    expect(jour.totaux()).toMatchObject({ totalPresent: 1 });
  } finally {
    delete house.zone;
  }
});

const moved = (mf_id: string | null, time: string) => ({
  id: Number(time),
  ...lea,
  mf_id,
  debut: `2026-03-02T${time}:00:00`,
});
test.each<[string, TestServer['rows'], string]>([
  ['her own', {}, 'Lapins'],
  [
    'that of her agreement',
    { C_current_contrat_detail_service: [{ id: 1, ...lea, mf_id: 'renards' }] },
    'Renards',
  ],
  [
    'her own, when her agreement names a closed one',
    { C_current_contrat_detail_service: [{ id: 1, ...lea, mf_id: 'fermé' }] },
    'Lapins',
  ],
  ['the one to which she was moved', { presence_lieu: [moved('renards', '10')] }, 'Renards'],
  ['her own again', { presence_lieu: [moved(null, '11'), moved('renards', '10')] }, 'Lapins'],
  ['none, when hers is closed, and she still counts', { milieu_familial: [] }, 'Sans groupe'],
])('the group of a child is %s', async (_, rows, expected) => {
  const jour = await open(rows);
  expect(groupesOf(jour)).toEqual([expected]);
  expect(jour.totaux()).toMatchObject({ total: 1, totalAttente: 1 });
});

test.each([
  ['while she is there', [{ id: 1, ...lea, date, debut: '2026-03-02T08:00:00' }], 1],
  ['and who has not come', [], 0],
])('a child whose file the office closes %s counts as present: %s', async (_, presence_debuts, present) => {
  const personne = [{ id: 'lea', personne_type_id: -1, installation_id: 1, mf_id: 'lapins', statut: 209 }];
  const jour = await open({ personne, presence_debuts });
  expect(jour.totaux()).toMatchObject({ total: present, totalPresent: present });
});

test('a child of another installation has a card here from the load that knows her arrival', async () => {
  const personne = [{ id: 'lea', personne_type_id: -1, installation_id: 2, mf_id: 'lapins' }];
  const enfant = () => TestBed.inject(Datacontext).personne.getByIdSync('lea')!;
  const jour = await open({ personne });
  expect(jour.hasCard(enfant())).toBe(false);
  const arrival = { id: 1, ...lea, start_time: '2026-03-02T08:00:00', statut: 0 };
  new TestServer().rows = { personne, presence_histo: [arrival] };
  await jour.load(false);
  expect(jour.hasCard(enfant())).toBe(true);
});

test.each<[string, TestServer['rows']]>([
  ['the office has brought to another home', { presence_lieu: [moved('ailleurs', '08')] }],
  [
    'another home has today by agreement',
    { C_current_contrat_detail_service: [{ id: 1, ...lea, mf_id: 'ailleurs' }] },
  ],
])('a provider does not await whom %s; an agent does', async (_, rows) => {
  const jour = await open(rows);
  const security = TestBed.inject(Security);
  vi.spyOn(security, 'isBC').mockReturnValue(true);
  const type = vi.spyOn(security, 'getPersonneType').mockReturnValue(typePersonne.utilisateur);
  expect(groupesOf(jour)).toEqual(['Lapins']);
  type.mockReturnValue(typePersonne.employe);
  await jour.load(false);
  jour.filteredPersonneType.set(-1);
  expect(groupesOf(jour)).toEqual([]);
  expect(jour.totaux()).toMatchObject({ total: 0 });
  // Agents may be employees of the office.
  vi.spyOn(security, 'isUserInRole').mockReturnValue(true);
  await jour.load(false);
  expect(groupesOf(jour)).toEqual(['Lapins']);
});

test('a child whose group has changed since the lists were loaded finds her card there', async () => {
  const enfant = { id: 'lea', personne_type_id: -1, installation_id: 1, mf_id: 'lapins' };
  const jour = await open({ personne: [enfant] });
  expect(groupesOf(jour)).toEqual(['Lapins']);
  enfant.mf_id = 'renards';
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 120_000);
  await jour.addNew();
  expect(groupesOf(jour)).toEqual(['Renards']);
});

test('a move between other groups leaves the cards of a group where they are', async () => {
  const enfant = (id: string, mf_id: string) => ({
    id,
    nom: id,
    personne_type_id: -1,
    installation_id: 1,
    mf_id,
  });
  const jour = await open({
    personne: [enfant('lea', 'lapins'), enfant('zoe', 'lapins'), enfant('noe', 'renards')],
    milieu_familial: ['lapins', 'ours', 'renards'].map((id) => ({ id, nom: id, statut: 208 })),
  });
  const cards = () => jour.groupes().map(({ personnes }) => personnes.map(({ id }) => id).join());
  expect(cards()).toEqual(['lea,zoe', '', 'noe', '']);
  const { presence_debuts, presence_histo } = TestBed.inject(Datacontext);
  presence_debuts.receive({ ...lea, id: 1, personne_id: 'zoe', date: new Date(date), debut: new Date() });
  const move = (id: number, mf_id: string) =>
    presence_histo.lieux.receive({ id, personne_id: 'noe', mf_id, debut: new Date() });
  move(1, 'ours');
  expect(cards()).toEqual(['lea,zoe', 'noe', '', '']);
  // Whom the move brings among them finds them in a new order.
  move(2, 'lapins');
  expect(cards()).toEqual(['zoe,lea,noe', '', '', '']);
});

test('a screen that stays open overnight does not show yesterday', async () => {
  const jour = await open({
    presence_debuts: [{ id: 1, ...lea, date, debut: '2026-03-02T08:00:00' }],
  });
  expect([jour.beginNewDay(), jour.totaux().totalPresent]).toEqual([false, 1]);
  vi.setSystemTime(new Date('2026-03-03T07:00'));
  expect([jour.beginNewDay(), jour.totaux().totalPresent]).toEqual([true, 0]);
  expect(jour.beginNewDay()).toBe(false);
});

test('a screen that stays open goes on with the next period of the school day, unless somebody has chosen another', async () => {
  vi.setSystemTime('2026-03-02T07:30');
  const period = (id: number, description: string, from: number, to: number) => ({
    id,
    description,
    heure_debut: `PT${from}H`,
    heure_fin: `PT${to}H`,
  });
  const jour = await open({
    bureau_coord: [{ id: 1, type: 3 }],
    service: [period(1, 'Matin', 7, 8), period(2, 'Midi', 11, 13), period(3, 'Après-midi', 15, 18)],
  });
  const at = (time: string) => {
    vi.setSystemTime(`2026-03-02T${time}`);
    jour.followPeriods();
    return jour.currentService()?.description;
  };
  expect([at('10:00'), at('11:00')]).toEqual(['Matin', 'Midi']);
  jour.selectCurrentService(jour.orderedService()[0]!);
  expect([at('12:00'), at('16:00')]).toEqual(['Matin', 'Matin']);
});

test('a special day of a school is chosen once, and ends in the evening', async () => {
  await open({
    bureau_coord: [{ id: 1, type: 3 }],
    service: [
      { id: 1, description: 'Matin', heure_debut: 'PT7H', heure_fin: 'PT8H' },
      { id: 2, description: 'Journée pédagogique' },
    ],
  });
  const reopened = async () => (await openAgain()).currentService()?.description;
  const jour = await openAgain();
  const [matin, speciale] = jour.orderedService();
  jour.selectCurrentService(speciale!);
  expect(await reopened()).toBe('Journée pédagogique');
  vi.setSystemTime('2026-03-03T07:30');
  expect(await reopened()).toBe('Matin');
  jour.selectCurrentService(speciale!);
  jour.selectCurrentService(matin!);
  expect(await reopened()).toBe('Matin');
});
