import type { Entity as Cached } from 'breeze-client';
import { namespace } from '#domain/entities/index';
import type { Datacontext } from '../datacontext.ts';
import { TestServer, startApplication } from '../testing.ts';

let server: TestServer;
let datacontext: Datacontext;

beforeEach(async () => {
  server = new TestServer();
  server.rows['allergie'] = [
    { id: 1, description: 'Œufs' },
    { id: 2, description: 'Arachides' },
    { id: 3, description: 'Élan' },
  ];
  datacontext = await startApplication();
});
afterEach(() => vi.unstubAllGlobals());

const names = () => datacontext.allergie.getAllLocalSync().map(({ description }) => description);
const stateOf = (row: object) => (row as Cached).entityAspect.entityState.name;

test('a type is asked of the server once, then comes from the cache in French order', async () => {
  await datacontext.allergie.getAll();
  const again = await datacontext.allergie.getAll();
  expect(server.of('allergie')).toHaveLength(1);
  expect(again.map(({ description }) => description)).toEqual(['Arachides', 'Élan', 'Œufs']);
});

test('a forced load keeps pending changes and the objects in use, and drops what the server no longer has', async () => {
  const [oeufs, arachides] = await datacontext.allergie.getAll();
  const added = datacontext.allergie.create({ description: 'Kiwi' });
  oeufs!.description = 'Œufs crus';
  datacontext.allergie.remove(arachides!);
  server.rows['allergie'] = [
    { id: 1, description: 'Œufs' },
    { id: 2, description: 'Arachides' },
    { id: 4, description: 'Soya' },
  ];
  await datacontext.allergie.getAll({ forceRemote: true });
  expect(names()).toEqual(['Kiwi', 'Œufs crus', 'Soya']);
  expect([oeufs, arachides, added].map((row) => stateOf(row!))).toEqual(['Modified', 'Deleted', 'Added']);
  expect(datacontext.allergie.getLocalById(1)).toBe(oeufs);
});

test('rows that come with their lists also lose what the server no longer has of these', async () => {
  const banque = { id: 7, description: 'Temps accumulé' };
  const regle = (id: number) => ({
    $type: `${namespace}.banque_calcul`,
    id,
    banque_id: 7,
    horairecode_id: 3,
  });
  server.rows['banque'] = [{ ...banque, banque_calcul: [regle(1), regle(2), regle(3)] }];
  const [loaded] = await datacontext.banque.getAll();
  const edited = loaded!.banque_calcul[2]!;
  edited.type = -1;
  server.rows['banque'] = [{ ...banque, banque_calcul: [regle(2)] }];
  await datacontext.banque.getAll({ forceRemote: true });
  expect(loaded!.banque_calcul.map(({ id }) => id)).toEqual([2, 3]);
});

test('after a failed forced load the rows are still there, and the next read asks again', async () => {
  await datacontext.allergie.getAll();
  server.rows['allergie'] = new Error("Unknown column 'x'");
  await expect(datacontext.allergie.getAll({ forceRemote: true })).rejects.toThrow(
    /^\[Erreur\] Error retrieving data\. Unknown column 'x'\n-Table: allergie$/,
  );
  expect(names()).toHaveLength(3);
  server.rows['allergie'] = [{ id: 9, description: 'Blé' }];
  expect(await datacontext.allergie.getAll()).toHaveLength(1);
});

test.each([true, false])(
  'what the server lost before a failed load leaves with the next answer (forced: %s)',
  async (forceRemote) => {
    await datacontext.allergie.getAll();
    server.rows['allergie'] = new Error("Unknown column 'x'");
    await datacontext.allergie.getAll({ forceRemote: true }).catch(() => undefined);
    server.rows['allergie'] = [{ id: 1, description: 'Œufs' }];
    await datacontext.allergie.getAll({ forceRemote });
    expect(names()).toEqual(['Œufs']);
  },
);

test('a forced load of some rows leaves the others alone', async () => {
  server.rows['personne'] = [
    { id: 'a', nom: 'Roy', statut: 208 },
    { id: 'b', nom: 'Cyr', statut: 209 },
    { id: 'c', nom: 'Lee', statut: 208 },
  ];
  await datacontext.personne.getAll();
  server.rows['personne'] = [{ id: 'a', nom: 'Roy', statut: 208 }];
  await datacontext.personne.getAll({ forceRemote: true, predicate: { statut: 208 } });
  expect(datacontext.personne.getAllLocalSync().map(({ id }) => id)).toEqual(['b', 'a']);
});

test('what the server selects by parameters takes the place of the rows that it is about', async () => {
  server.rows['horaire'] = [
    { id: 1, personne_id: 'a' },
    { id: 2, personne_id: 'a' },
    { id: 3, personne_id: 'b' },
  ];
  const { horaire } = datacontext;
  await horaire.getAll();
  server.rows['horaire'] = [{ id: 2, personne_id: 'a' }];
  const parameters = { personneId: 'a' };
  await horaire.getAll({ forceRemote: true, parameters, covers: { personne_id: 'a' } });
  expect(horaire.getAllLocalSync().map(({ id }) => id)).toEqual([2, 3]);
});

test('a part of the rows never stands for all of them', async () => {
  const { personne } = datacontext;
  const actives = { predicate: { statut: 208 } };
  const asked = async (...questions: Parameters<typeof personne.getAll>) => {
    const before = server.of('personne').length;
    await personne.getAll(...questions);
    return server.of('personne').length - before;
  };
  server.rows['personne'] = [{ id: 'a', statut: 208 }];
  expect([await asked(actives), await asked(actives)]).toEqual([1, 0]);
  server.rows['personne'] = [{ id: 'b', statut: 209 }];
  expect([await asked({ predicate: { statut: 209 } }), await asked()]).toEqual([1, 1]);
  expect([await asked({ predicate: { statut: 210 } }), await asked()]).toEqual([0, 0]);
  // What the server selects by itself takes the place of the rest.
  const selection = { parameters: { groupeId: 'g' } };
  expect([await asked({ ...selection, forceRemote: true }), await asked(selection)]).toEqual([1, 0]);
  expect([await asked({ parameters: { groupeId: 'h' } }), await asked()]).toEqual([1, 1]);
});

/** Asks, and gives the answer back only after what happens in `meanwhile`. */
async function during(ask: () => Promise<unknown>, meanwhile: () => Promise<unknown>): Promise<void> {
  const held = Promise.withResolvers<void>();
  server.held = held.promise;
  const before = server.asked.length;
  const answered = ask();
  await vi.waitFor(() => expect(server.asked.length).toBeGreaterThan(before));
  await meanwhile();
  held.resolve();
  await answered;
}

test('an answer from before a save does not bring back what the save has changed', async () => {
  const [oeufs, arachides, elan] = await datacontext.allergie.getAll();
  await during(
    () => datacontext.allergie.getAll({ forceRemote: true }),
    async () => {
      oeufs!.description = 'Œufs crus';
      datacontext.allergie.remove(arachides!);
      await datacontext.save();
    },
  );
  expect(names()).toEqual(['Élan', 'Œufs crus']);
  expect(datacontext.allergie.getLocalById(3)).toBe(elan);
  await datacontext.allergie.getAll({ forceRemote: true });
  expect(names()).toEqual(['Arachides', 'Élan', 'Œufs']);
});

test('what the server has told of a row is what comes back, and what the next save replaces', async () => {
  const [oeufs] = await datacontext.allergie.getAll();
  datacontext.allergie.receive({ id: oeufs!.id, description: 'Noix' });
  oeufs!.description = 'Noix de coco';
  datacontext.cancel();
  expect(oeufs!.description).toBe('Noix');
  datacontext.allergie.receive({ id: oeufs!.id, description: 'Kiwi' });
  oeufs!.description = 'Kiwis';
  await datacontext.save();
  expect(server.bundles[0]!.entities[0]!.entityAspect).toMatchObject({
    originalValuesMap: { description: 'Kiwi' },
  });
});

test('two loads at once both keep their rows', async () => {
  const all = server.rows['allergie'] as readonly { id: number }[];
  await datacontext.allergie.getAll();
  server.rows['allergie'] = all.slice(0, 1);
  await during(
    () => datacontext.allergie.getAll({ forceRemote: true, parameters: { part: 1 } }),
    async () => {
      server.held = undefined;
      server.rows['allergie'] = all.slice(1);
      await datacontext.allergie.getAll({ forceRemote: true, parameters: { part: 2 } });
    },
  );
  expect(names()).toEqual(['Arachides', 'Élan', 'Œufs']);
});

test('the agreements of each child are asked for once', async () => {
  const { base } = datacontext.contrat;
  const of = (filterValue: string) => base.getAllByFilter({ filterField: 'personne_id', filterValue });
  await of('a');
  await of('b');
  await of('a');
  expect(server.of('contrat')).toEqual([
    "contrat?$filter=personne_id eq 'a'",
    "contrat?$filter=personne_id eq 'b'",
  ]);
});

test.each([
  [{ nom: 'ville' }, "nom eq 'ville'"],
  [
    { nom: "L'Heureux", statut: { in: [208, 209] } },
    "(nom eq 'L''Heureux') and ((statut eq 208) or (statut eq 209))",
  ],
  [
    { mf_id: { ne: null }, or: [{ nom: 'A' }, { prenom: { startswith: 'B' } }] },
    "(mf_id ne null) and ((nom eq 'A') or (startswith(prenom,'B') eq true))",
  ],
  [{ milieu_familial: { agente_ped_id: 'x' } }, "milieu_familial/agente_ped_id eq 'x'"],
  [{ documents: { any: { categorie_id: 1 } } }, 'documents/any(x1: x1/categorie_id eq 1)'],
  [
    { not: { date_naissance: { lt: new Date(2024, 0, 1) } } },
    "not (date_naissance lt datetime'2024-01-01T00:00:00')",
  ],
] as const)('condition %j', async (predicate, expected) => {
  await datacontext.personne.getAll({ predicate });
  expect(server.of('personne')).toEqual([`personne?$filter=${expected}`]);
});

test('look-ups by key: deleted rows are absent, partial ones are asked of the server', async () => {
  const [oeufs, arachides] = await datacontext.allergie.getAll();
  datacontext.allergie.remove(oeufs!);
  arachides!.isPartial = true;
  expect(datacontext.allergie.getLocalById(1)).toBeNull();
  expect(datacontext.allergie.getLocalById(1, true)).toBe(oeufs);
  expect(await datacontext.allergie.getById(1)).toBeNull();
  expect(server.of('allergie')).toHaveLength(1);
  expect(datacontext.allergie.getLocalById(2)).toBeNull();
  await datacontext.allergie.getById(2);
  expect(server.of('allergie')[1]).toBe('allergie?$filter=id eq 2');
});

test('parameters: lists, dates and what is left out', async () => {
  const debut = new Date(Date.UTC(2026, 2, 5, 13));
  await datacontext.allergie.getAll({ parameters: { debut, ids: [4, 5], groupeId: null, all: false } });
  expect(server.of('allergie')).toEqual([
    'allergie?debut=2026-03-05T13:00:00.000Z&ids[0]=4&ids[1]=5&all=false',
  ]);
});

test('a condition that is too long for an address leaves as a form', async () => {
  const ids = Array.from({ length: 500 }, () => crypto.randomUUID());
  await datacontext.personne.getAll({ predicate: { id: { in: ids } } });
  expect(server.of('personne')).toEqual(['personne']);
  expect(server.forms[0]!.get('$filter')).toContain(ids[499]);
});

test('selected fields come as plain rows, which the cache does not keep', async () => {
  const rows = await datacontext.allergie.getFromSelect({ select: 'id, description' });
  expect(rows[0]).toEqual({ id: 1, description: 'Œufs' });
  expect(names()).toEqual([]);
});
