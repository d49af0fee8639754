/*
 * Tests attendance sheets from the creation of a period to the parent's signature, its withdrawal
 * and the reminders. Periods are made through the routes as the director, while agreements,
 * attendance and most signatures are written straight into the database. Before each test, two new
 * houses and a child with a mother are saved, and the helpers read those shared variables when
 * called. The database and the outbox are not emptied in between, so tests tell their rows and
 * letters apart by the new ids.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { statutPresence, typeDocument } from '#domain/entities/codes';
import { signature } from '../demo/figures/signature.ts';
import { backend, signIn } from '../testing.ts';
import { at, day } from '../time.ts';
import { joursDe } from './fichesAssiduite.ts';

const { cpe } = backend.databases;
const direction = await signIn('direction');
/**
 * A fixed random source gives the same drawing on each run.
 */
const drawing = signature({ random: () => 0.5 });
const api = '/api/ficheprotocole';

/** A house without other children or periods. */
let [ici, ailleurs] = [0, 0];
let enfant = '';
beforeEach(() => {
  [ici, ailleurs] = [
    cpe.save('installation', { nom: 'Ici' }).id!,
    cpe.save('installation', { nom: 'Ailleurs' }).id!,
  ];
  enfant = cpe.save('personne', {
    personne_type_id: -1,
    statut: 208,
    nom: 'Roy',
    prenom: 'Zoé',
    installation_id: ici,
  }).id!;
  // The house's id in the address lets lettres pick out this test's letters from a shared outbox.
  const mere = cpe.save('personne', {
    personne_type_id: 1,
    statut: 208,
    usager: `mere-${ici}@example.org`,
  }).id!;
  cpe.save('personne_lien', { personne_id: enfant, personne_liee_id: mere, type: -106 });
  // Ana has an agreement here but no linked parent. Thanks to her a period can be created before
  // the main child has an agreement, and the reminder test has someone it cannot reach.
  const voisine = cpe.save('personne', { personne_type_id: -1, statut: 208, nom: 'Li', prenom: 'Ana' }).id!;
  cpe.save('contrat', { personne_id: voisine, installation_id: ici, date_debut: day(-60), periodicite: 1 });
});

/**
 * Offsets count days from today, negative ones in the past; without an end the agreement stays
 * open.
 */
const entente = (installation_id: number, debut: number, fin: number | null = null) =>
  cpe.save('contrat', {
    personne_id: enfant,
    installation_id,
    date_debut: day(debut),
    date_fin: fin === null ? null : day(fin),
    periodicite: 1,
  });
/**
 * The default house is read at each call, so it is the one saved for the running test.
 */
const sejour = (offset: number, installation_id = ici) =>
  cpe.save('presence_histo', {
    personne_id: enfant,
    installation_id,
    start_time: at(day(offset), '08:00'),
    end_time: at(day(offset), '16:00'),
    statut: statutPresence.sejour,
  });
const periode = (installationId: number, debut: number, fin: number, name = 'createFaDatesSignature') =>
  direction.post(`${api}/${name}`, { installationId, debut: day(debut), fin: day(fin), signature: drawing });
/**
 * Gives the main child's sheets only, each with its document: the director's signature is on the
 * document, the parent's on the sheet.
 */
const fiches = () =>
  cpe
    .all('enfant_document', { personne_id: enfant, enfant_document_type_id: typeDocument.assiduite })
    .map((document) => ({
      document,
      fiche: cpe.one('enfant_document_fiche', { enfant_document_id: document.id })!,
    }));
/**
 * Signs for the parent without passing the route, so no check of the period applies. The date
 * matters too: tells compares it with the moment at which other sheets were made.
 */
const signer = ({ fiche }: ReturnType<typeof fiches>[number]) =>
  cpe.save('enfant_document_fiche', { id: fiche.id, signature: drawing, date_signature: day() });
const lettres = () =>
  backend.outbox.all('email').filter(({ recipient }) => recipient === `mere-${ici}@example.org`);

test('a save whose answer got lost says again that it has taken a signature away', async () => {
  entente(ici, -60);
  const { id, start_time, end_time } = sejour(-10);
  await periode(ici, -20, -1);
  signer(fiches()[0]!);
  const entityAspect = {
    entityTypeName: 'presence_histo:#TolvanexAppWeb',
    entityState: 'Modified',
    originalValuesMap: { end_time },
  };
  // Only the departure changes, from 16:00 to 14:10; the start lends its date. motsDe compares
  // hours and minutes, so the sheet now reads differently.
  const entities = [{ id, end_time: start_time!.replace(/T.*/, 'T14:10:00'), entityAspect }];
  // The first round clears the signature. In the second, the row is already corrected and nothing
  // is left to withdraw, yet the same notice must come back.
  for (let i = 0; i < 2; i++) {
    await direction.post('/breeze/Breeze/SaveChanges', { entities, saveOptions: { tag: 'fiche' } });
    assert.match(direction.notice, /signature du parent est retirée/);
  }
  // It is read once: the next save has none.
  await direction.save(['personne', 'Modified', { id: enfant, note: 'Dort peu' }]);
  assert.equal(direction.notice, '');
});

test('a departure corrected after the signature takes it away, says so, and asks for it again', async () => {
  entente(ici, -60);
  // The last day of the sheet.
  const jour = sejour(-1);
  await periode(ici, -20, -1);
  signer(fiches()[0]!);

  // This field is not among the words that motsDe puts on a sheet, so the signature has to
  // survive.
  cpe.save('presence_histo', { id: jour.id, imported: 1 });
  // Taken away and written anew within one transaction, the day reads the same before and after,
  // and hasChanged finds no difference.
  cpe.atomic(() => {
    cpe.remove('presence_histo', { id: jour.id });
    cpe.save('presence_histo', jour);
  });
  assert.equal(fiches()[0]!.fiche.signature, drawing);

  const correction = { action: 'absence', enfantIds: [enfant], startDate: day(-1), days: [1] };
  // The second time because the first answer got lost.
  for (let i = 0; i < 2; i++) {
    await direction.post('/api/presence/batchUpdate?requestId=correction', correction);
    assert.match(direction.notice, /signature du parent est retirée.*\nZoé Roy$/);
  }
  assert.equal(fiches()[0]!.fiche.signature, null);
  // Only the parent's signature goes; the director's on the document stays.
  assert.equal(fiches()[0]!.document.signature, drawing);
  const [lettre] = lettres();
  assert.match((lettre!.content as { subject: string }).subject, /^À signer de nouveau/);

  signer(fiches()[0]!);
  const active = cpe.one('enfant_document_type_defaut', { enfant_document_type_id: typeDocument.assiduite })!;
  // Without an active type, retirerSignatures stops at once, so even the loss of all the child's
  // attendance leaves the signature alone.
  cpe.remove('enfant_document_type_defaut', { id: active.id });
  cpe.remove('presence_histo', { personne_id: enfant });
  assert.equal(fiches()[0]!.fiche.signature, drawing);
  // The default is put back because the tests that follow use the same database.
  cpe.save('enfant_document_type_defaut', active);
});

test('parents sign a sheet once its period is over, and are not asked before', async () => {
  entente(ici, -60);
  // The period ends today, and a sheet counts as finished only when its end lies before today.
  await periode(ici, -5, 0);
  const [{ document, fiche }] = fiches() as [ReturnType<typeof fiches>[number]];
  const address = new URL(await direction.post(`${api}/sign`, { enfantDocumentId: document.id }));
  // The injected request takes a path, so the host is cut off.
  const url = address.pathname + address.search;
  const { body } = await backend.app.inject(url);
  assert.match(body, new RegExp(`à partir du ${day(1).slice(0, 10)}`));
  assert.doesNotMatch(body, /Signez ici/);
  const payload = new URLSearchParams({ signature: drawing }).toString();
  const headers = { 'content-type': 'application/x-www-form-urlencoded' };
  // The answer is not looked at here; the signature that is still null at the end shows that the
  // post had no effect.
  await backend.app.inject({ method: 'POST', url, headers, payload });
  const lot = { installationId: ici, enfantDocumentTypeId: 4, enfantDocumentFicheIds: [fiche.id] };
  for (const action of ['sendallfiche', 'signPaper'])
    await assert.rejects(direction.post(`${api}/${action}`, lot), /400/);
  assert.equal(fiches()[0]!.fiche.signature, null);
  assert.equal(lettres().length, 0);
});

test('who moves to another installation has a sheet of each, with the days spent there', async () => {
  // The agreements meet without overlap: here until eleven days ago, elsewhere from ten days ago.
  // Each house has one day of attendance.
  const first = entente(ici, -60, -11);
  entente(ailleurs, -10);
  sejour(-15);
  sejour(-1, ailleurs);
  await periode(ici, -20, -1);
  const tells = () =>
    fiches().map(({ document, fiche }) =>
      joursDe(cpe, document, fiche).map((jour) => jour.start_time!.slice(0, 10)),
    );
  const [before, after] = [day(-15).slice(0, 10), day(-1).slice(0, 10)];
  // The other house keeps no sheets yet: no day may be missing.
  assert.deepEqual(tells(), [[before, after]]);
  signer(fiches()[0]!);
  // This sheet is made after the mother's signature, so tells does not let it take over a day from
  // the one she signed.
  await periode(ailleurs, -20, -1);
  // What her mother has signed still tells of both days.
  assert.deepEqual(tells(), [[before, after], [after]]);
  // Without a signature date that protection ends, and the day spent elsewhere moves to the other
  // house's sheet.
  cpe.save('enfant_document_fiche', { id: fiches()[0]!.fiche.id, signature: null, date_signature: null });
  assert.deepEqual(tells(), [[before], [after]]);
  signer(fiches()[0]!);
  await periode(ailleurs, -20, -1, 'updateFaDates');
  // Her days here turn out to have been agreed by nobody: what her mother has signed stays.
  cpe.save('contrat', { id: first.id, date_fin: day(-30) });
  // With the agreement ending thirty days ago, fillPeriod no longer expects the child here. It
  // would remove an open sheet, but a signed one is not among those it considers.
  await periode(ici, -20, -1, 'updateFaDates');
  assert.deepEqual(
    fiches().map(({ fiche }) => !!fiche.signature),
    [true, false],
  );
});

test('a child who begins has her papers at once, the sheet of the current period among them', async () => {
  // Only Ana is under agreement at this point, so the main child has no sheet yet.
  await periode(ici, -10, 10);
  const { id } = entente(ici, 0);
  const types = () =>
    cpe.all('enfant_document', { personne_id: enfant }).map((row) => row.enfant_document_type_id);
  assert.deepEqual(types().sort(), [1, 2, 3, 4, 6, 7]);
  // The director signed before this child began: the drawing is copied from a sheet that the
  // period already had, here Ana's.
  assert.equal(fiches()[0]!.document.signature, drawing);
  // Moving the start by a day must not bring a second set of papers.
  cpe.save('contrat', { id, date_debut: day(1) });
  assert.equal(types().length, 6);
  // The agreement was saved without a parent; the one linked to the child has been filled in.
  assert.equal(
    cpe.one('contrat', { id })!.parent_id,
    cpe.one('personne_lien', { personne_id: enfant })!.personne_liee_id,
  );
});

test('a reminder tells how many have left, and whom it does not reach', async () => {
  // The parents share an address, as each of them writes it.
  const pere = cpe.save('personne', {
    personne_type_id: 1,
    statut: 208,
    usager: `Mere-${ici}@example.org`,
  }).id;
  cpe.save('personne_lien', { personne_id: enfant, personne_liee_id: pere, type: -106 });
  entente(ici, -60);
  await periode(ici, -20, -1);
  // The selection holds the sheets of both children, Ana's included.
  const ids = cpe.all('enfant_document_fiche', { installation_id: ici }).map(({ id }) => id);
  const remind = () =>
    direction.post(`${api}/sendallfiche`, {
      installationId: ici,
      enfantDocumentTypeId: 4,
      enfantDocumentFicheIds: ids,
    });
  assert.deepEqual(await remind(), { envoyes: 1, dejaEcrits: 0, sansCourriel: ['Ana Li'] });
  // Two parents whose addresses differ only in a capital letter get one letter, with a single
  // link.
  const letter = backend.outbox.all('email').at(-1)!.content as { links: object[] };
  assert.equal(letter.links.length, 1);
  // Asking again sends nothing: the letter counts as already written, while Ana is still named as
  // out of reach.
  assert.deepEqual(await remind(), { envoyes: 0, dejaEcrits: 1, sansCourriel: ['Ana Li'] });
});
