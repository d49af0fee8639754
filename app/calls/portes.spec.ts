import { TestBed } from '@angular/core/testing';
import { etat, typePersonne } from '#domain/entities/codes';
import { DoorService } from '../controllers/door/service/doorService.ts';
import { PucesEmploye } from '../controllers/employes/dossier/pucesEmploye.ts';
import { Puces } from '../controllers/puces/service/puces.ts';
import { startBackend } from './backend.ts';

const { cpe, signIn } = await startBackend();

/** Two new badges: 1 for attendance, 2 for doors. */
const badges = (type_puce: number) =>
  [1, 2].map((n) => {
    const { id, code } = cpe.save('puce', { code: `${type_puce}00${n}`, type_puce });
    return { id: id!, name: code, date: null, Type: type_puce, NomInstallation: null };
  }) as [Badge, Badge];
interface Badge {
  readonly id: number;
  readonly name: string | null;
  readonly date: null;
  readonly Type: number;
  readonly NomInstallation: null;
}

/** Somebody new, as the application has her in a file. */
async function newcomer(personne_type_id: number) {
  const datacontext = await signIn('direction');
  const id = crypto.randomUUID();
  cpe.save('personne', {
    id,
    nom: 'Nouvelle',
    prenom: 'Zoé',
    personne_type_id,
    statut: etat.actif,
    installation_id: 100,
  });
  await datacontext.personne.base.getAll({ forceRemote: true });
  const personne = datacontext.personne.base.getLocalById(id)!;
  return { personne, stored: () => cpe.one('personne', { id })!.puce_id };
}

test('the hours of a door are added, changed, and deleted while no badge carries them', async () => {
  await signIn('direction');
  const doors = TestBed.inject(DoorService);
  expect([await doors.isAvailable(), await doors.isActive()]).toEqual([1, true]);
  const [door] = await doors.getAllDoorAccessModel();
  const model = async () =>
    (await doors.getAllDoorAccessModel())
      .flatMap(({ access }) => access)
      .find(({ description }) => description === 'Ménage');
  const hours = { description: 'Ménage', debut: '18:00', fin: '20:00', isLundi: true, isMardi: false };
  await doors.addDoorAccessModel(door!, { ...door!.access[0]!, horaireInstallationId: 0, ...hours });
  const added = (await model())!;
  expect(added).toMatchObject(hours);
  expect(await doors.updateDoorAccessModel({ ...added, fin: '21:30', isMardi: true }, added)).toBe(true);
  expect(await model()).toEqual({ ...added, fin: '21:30', isMardi: true });
  expect(await doors.validateDeleteDoorAccessModel(added.horaireInstallationId)).toBe('ok');
  expect(await model()).toBeUndefined();
});

test('a child gets a badge, and gives it back', async () => {
  const { personne, stored } = await newcomer(typePersonne.enfant);
  const puces = TestBed.inject(Puces);
  const [badge] = badges(1);
  await puces.give(personne, badge);
  expect([stored(), personne.puce_id]).toEqual([badge.id, badge.id]);
  await puces.take(personne);
  expect([stored(), personne.puce_id]).toEqual([null, null]);
});

test("a parent's badge opens what every parent's does; the one that replaces it opens the same", async () => {
  const { personne, stored } = await newcomer(typePersonne.parent);
  const puces = TestBed.inject(Puces);
  const [first, second] = badges(2);
  const opened = async ({ id }: Badge) =>
    (await puces.modelesOf(id)).map(({ HoraireInstallationId }) => HoraireInstallationId).sort();
  const usual = cpe
    .all('horaire_installation', { defaut_parent: true })
    .map(({ id }) => id)
    .sort();
  await puces.giveAccess(personne, first);
  expect([stored(), await opened(first)]).toEqual([first.id, usual]);
  await puces.exchange(personne, first.id, second);
  expect([stored(), await opened(first), await opened(second)]).toEqual([second.id, [], usual]);
  const other = (await puces.modeles()).find(({ HoraireInstallationId: id }) => !usual.includes(id))!;
  await puces.addModele(personne, second.id, other);
  expect(await opened(second)).toHaveLength(usual.length + 1);
  await puces.removeModele(second.id, other);
  expect(await opened(second)).toEqual(usual);
  await puces.takeAccess(personne);
  expect([stored(), await opened(second)]).toEqual([null, []]);
});

test('an employee exchanges and gives back her badges, for attendance and for doors', async () => {
  const { personne, stored } = await newcomer(typePersonne.employe);
  const puces = TestBed.inject(PucesEmploye);
  const held = async () => (await puces.getPuce(personne)).map(({ id }) => id);
  const [first, second] = badges(1);
  await puces.setPuceEmploye(personne, first);
  expect([stored(), await held()]).toEqual([first.id, [first.id]]);
  await puces.echangePucePresenceEmploye(personne, first, second);
  expect([stored(), await held()]).toEqual([second.id, [second.id]]);

  const [key, other] = badges(2);
  await puces.setPuceAccesEmploye(personne, key);
  const modeles = await TestBed.inject(Puces).modeles();
  const carried = ({ id }: Badge) => cpe.all('horaire_installation_puce', { puce_id: id }).length;
  for (const modele of modeles) await puces.addModelePuceAccesEmploye(personne, key, modele);
  expect(carried(key)).toBe(modeles.length);
  await puces.echangePuceAcces(personne, key, other);
  expect([carried(key), carried(other)]).toEqual([0, modeles.length]);
  for (const badge of [second, other]) await puces.removePuce(personne, badge);
  expect([stored(), await held(), carried(other)]).toEqual([null, [], 0]);
});
