import { getStatutEntente, responsablesOf } from './responsables.ts';
import { getDescRetour, logsOf } from './transferts.ts';

const now = new Date('2026-06-10T15:00');
const day = (text: string | null) => (text ? new Date(`2026-${text}T00:00`) : null);

test.each([
  ['06-01', null, 'courante'],
  ['06-01', '06-10', 'courante'],
  ['06-01', '06-09', 'archivée'],
  ['06-11', null, 'future'],
])('an agreement from %s to %s is %s on 10 June', (debut, fin, expected) =>
  expect(getStatutEntente({ date_debut: day(debut), date_fin: day(fin) }, now)).toBe(expected),
);

test('who answers for a child, and her other parent', () => {
  const personne = (id: string) => ({ id });
  const lien = (type: number, id: string) => ({ type, personne_liee_id: id, personne_liee: personne(id) });
  const liens = [lien(-106, 'mere'), lien(-107, 'pere'), lien(-120, 'belle'), lien(-119, 'bio')];
  const contrat = (debut: string, fin: string | null, parent: string | null, ...others: string[]) => ({
    date_debut: day(debut),
    date_fin: day(fin),
    parent: parent && personne(parent),
    contrat_parent: others.map((id) => ({ personne_id: id, personne: personne(id) })),
  });
  const found = (...contrats: object[]) => {
    const { responsable, autreResponsable, autreParent } = responsablesOf(
      contrats as never,
      liens as never,
      now,
    );
    return [responsable, autreResponsable, autreParent].map(
      (one) => one && `${one.personne.id} ${one.lien?.type}`,
    );
  };
  expect(found(contrat('01-01', '05-01', 'pere'), contrat('05-02', null, 'mere', 'mere', 'belle'))).toEqual([
    'mere -106',
    'belle -120',
    'bio -119',
  ]);
  expect(found(contrat('05-02', null, 'mere'))).toEqual(['mere -106', undefined, 'bio -119']);
  expect(found(contrat('01-01', '05-01', 'pere', 'mere'))).toEqual([undefined, undefined, undefined]);
});

test('a transaction keeps its own codes, and is known by its child or her agreement', () => {
  const transaction = (id_transaction: string | null, date: string, more: object) => ({
    id_transaction,
    date_transaction: day(date),
    personne_id: null,
    ...more,
  });
  const details = [
    { id_transaction: 'T1', code: 'B' },
    { id_transaction: 'T1', code: 'A' },
    { id_transaction: null, code: 'C' },
  ];
  const logs = logsOf(
    [
      transaction('T1', '01-01', { personne_id: 'lea' }),
      transaction(null, '02-01', { contrat: { personne_id: 'tom' } }),
    ] as never,
    details as never,
  );
  expect(
    logs.map(({ personneId, details }) => [personneId, details.map(({ code }) => code).join('')]),
  ).toEqual([
    ['tom', ''],
    ['lea', 'AB'],
  ]);
  expect([0, 7].map(getDescRetour)).toEqual(['Succès', 'Erreur inconnue (7)']);
});
