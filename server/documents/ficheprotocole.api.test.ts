import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { typeDocument } from '#domain/entities/codes';
import { signature } from '../demo/figures/signature.ts';
import { anneeScolaireDe } from '#domain/rules/anneeScolaire';
import { createBackend } from '../backend.ts';
import { day } from '../time.ts';
import { signIn } from '../visitor.ts';
import { signable, termesDe } from './documentsEnfant.ts';

const backend = await createBackend();
after(() => backend.close());
const { cpe } = backend.databases;
const direction = await signIn(backend, 'direction');
const enfant = cpe.all('personne', { personne_type_id: -1, statut: 208 })[0]!;
const installationId = enfant.installation_id!;
const drawing = signature({ random: () => 0.5 });
const api = '/api/ficheprotocole';
const range = { dateDebut: day(-365).slice(0, 10), dateFin: day().slice(0, 10) };
const lot = { installationId, ...range };

const incident = (changes: object = {}) => ({
  personneId: enfant.id,
  installationId,
  date: `${day().slice(0, 10)} 10:20`,
  lieu: 'Cour',
  blessure: 'Éraflure au genou',
  signature: drawing,
  ...changes,
});
const addIncident = () =>
  direction.post(`${api}/add`, {
    enfantDocumentTypeId: 5,
    personneId: enfant.id,
    sign: false,
    incident: incident(),
  });
const lastIncident = () => cpe.all('enfant_document_incident').at(-1)!;

/** Signs on the page that the parents get. */
async function signOn(
  address: string,
  fields: Record<string, string> = {},
  between: () => unknown = () => undefined,
) {
  const { pathname, search } = new URL(address);
  const url = pathname + search;
  const { body } = await backend.app.inject(url);
  assert.match(body, /Signez ici/);
  const [lu, requestId] = ['lu', 'requestId'].map(
    (name) => new RegExp(`name="${name}" value="([^"]*)"`).exec(body)![1]!,
  );
  await between();
  const payload = new URLSearchParams({ signature: drawing, lu: lu!, requestId: requestId!, ...fields });
  const headers = { 'content-type': 'application/x-www-form-urlencoded' };
  const call = { method: 'POST', url, headers, payload: payload.toString() } as const;
  const answer = (await backend.app.inject(call)).body;
  // A browser may send it again by itself: the parent isn't told to sign once more.
  if (answer.includes('Merci')) assert.equal((await backend.app.inject(call)).body, answer);
  return answer;
}

test('a parent signs an incident report on its page; then nobody changes it any more', async () => {
  await addIncident();
  const { id, enfant_document_id: enfantDocumentId } = lastIncident();
  const address = await direction.post(`${api}/sign`, { enfantDocumentId, personneId: enfant.id });
  const changed = () =>
    direction.post(`${api}/edit`, { incident: incident({ id, blessure: 'Bosse au front' }) });
  assert.match(await signOn(address, {}, changed), /Relisez-le/);
  assert.equal(lastIncident().signature, null);
  assert.match(await signOn(address), /Merci/);
  assert.equal(lastIncident().signature, drawing);
  await assert.rejects(direction.post(`${api}/edit`, { incident: incident({ id }) }), { status: 400 });
  const body = { ...lot, enfantDocumentTypeId: 5, enfantDocumentIncidentIds: [id], clear: true };
  await assert.rejects(direction.post(`${api}/deleteallincident`, body), { status: 400 });
});

test('a colleague who has signed a report meanwhile loses her signature to nobody unasked', async () => {
  await addIncident();
  const { id } = lastIncident();
  const edit = (estSigne: boolean) =>
    direction.post(`${api}/edit`, { incident: incident({ id, signature: undefined, former: { estSigne } }) });
  await assert.rejects(edit(false), { status: 400 });
  assert.equal(lastIncident().signature_employe, drawing);
  // She has seen the signature, and said that it goes.
  await edit(true);
  assert.equal(lastIncident().signature_employe, null);
});

test('whoever corrects a word of a report takes away neither the drawing nor the time that a colleague has added', async () => {
  await addIncident();
  const { id } = lastIncident();
  const { date, installationId } = incident();
  const croquis = 'data:image/png;base64,A';
  const former = { date, installationId, blessure_image: null, lieu: 'Cour' };
  const edit = (changes: object) =>
    direction.post(`${api}/edit`, { incident: incident({ id, blessure_image: '', former, ...changes }) });
  await edit({ blessure_image: croquis, date: date.replace('10:20', '14:05') });
  await edit({ lieu: 'Gymnase' });
  const { image_emplacement, lieu, date: kept } = lastIncident();
  assert.deepEqual([image_emplacement, lieu, kept?.slice(11, 16)], [croquis, 'Gymnase', '14:05']);
  // Her own correction holds, also where it takes the drawing away.
  await edit({ former: { ...former, blessure_image: croquis, lieu: 'Gymnase' } });
  assert.equal(lastIncident().image_emplacement, null);
});

test("a parent writes her child's weight with a comma, and no weight that can't be", async () => {
  const enfantDocumentTypeId = typeDocument.acetaminophene;
  const document = cpe.one('enfant_document', {
    personne_id: enfant.id,
    enfant_document_type_id: enfantDocumentTypeId,
  })!;
  const address = () =>
    direction.post<string>(`${api}/sign`, { enfantDocumentId: document.id, personneId: enfant.id });
  const last = () => cpe.all('enfant_document_poids', { enfant_document_id: document.id }).at(-1)?.poids;
  assert.match(await signOn(await address(), { poids: '8,5' }), /Merci/);
  assert.equal(last(), 8.5);
  for (const poids of ['850', 'huit'])
    assert.match(await signOn(await address(), { poids }), /de 2 à 120 kg/);
  assert.equal(last(), 8.5);
});

test('a form says what the settings do until it is signed, and then keeps its words', async () => {
  const enfant_document_type_id = typeDocument.solaire;
  const reglage = cpe.one('enfant_document_type_defaut', { enfant_document_type_id })!;
  const name = (element_autorise: string) =>
    cpe.save('enfant_document_type_defaut', { id: reglage.id, element_autorise });
  const document = cpe.one('enfant_document', { personne_id: enfant.id, enfant_document_type_id })!;
  cpe.save('enfant_document', { id: document.id, signature: null });
  const address = await direction.post<string>(`${api}/sign`, { enfantDocumentId: document.id });
  const termes = () => termesDe(cpe, signable(cpe, document.id!)!).element_autorise;

  assert.match(await signOn(address, {}, () => name('Soleil doux')), /Relisez-le/);
  assert.equal(termes(), 'Soleil doux');
  assert.match(await signOn(address), /Merci/);
  name('Autre crème');
  assert.equal(termes(), 'Soleil doux');
});

test('the documents that are missing are added once, and to this school year alone', async () => {
  const enfantDocumentTypeId = typeDocument.insectifuge;
  const count = () => cpe.all('enfant_document', { enfant_document_type_id: enfantDocumentTypeId }).length;
  const gone = cpe.one('enfant_document', { enfant_document_type_id: enfantDocumentTypeId })!;
  cpe.remove('enfant_document', { id: gone.id });
  const before = count();
  const past = { dateDebut: day(-800).slice(0, 10), dateFin: day(-436).slice(0, 10) };
  const refresh = (dates: object = {}) =>
    direction.post(`${api}/refreshalldoc`, { ...lot, enfantDocumentTypeId, ...dates });
  await assert.rejects(refresh(past), { status: 400 });
  await refresh();
  await refresh();
  assert.equal(count(), before + 1);
});

test('a drug authorised last year still counts, and its child needs no new document', async () => {
  const enfantDocumentTypeId = typeDocument.medicament;
  const documents = () => cpe.all('enfant_document', { enfant_document_type_id: enfantDocumentTypeId });
  const autorisation = cpe.all('enfant_document_autorisation_medicament', {}).at(0)!;
  const before = documents().length;
  const annee_scolaire = anneeScolaireDe(day()) - 1;
  cpe.save('enfant_document', { id: autorisation.enfant_document_id, annee_scolaire });
  await direction.post(`${api}/refreshalldoc`, { ...lot, enfantDocumentTypeId });
  assert.equal(documents().length, before);
});

test('the insurer gets one e-mail with all reports, and the list says so', async () => {
  await addIncident();
  const { id } = lastIncident();
  const body = { ...lot, enfantDocumentTypeId: 5, enfantDocumentIncidentIds: [id], statut: 208 };
  await direction.post(`${api}/sendallincidentinsurance`, body);
  const [sent] = backend.outbox.all('email').slice(-1);
  assert.equal(sent!.recipient, 'sinistres@assureur.example');
  const { attachments } = sent!.content as { attachments: { content: string }[] };
  assert.match(Buffer.from(attachments[0]!.content, 'base64').toString('latin1'), /^%PDF-/);
  const query = new URLSearchParams({ ...range, installationId: String(installationId) });
  const statusNow = async () => {
    const address = `${api}/incidentSentStatus?${query}`;
    const statuses = await direction.get<{ id: number; insurance: number }[]>(address);
    return statuses.find((one) => one.id === id)!.insurance;
  };
  assert.equal(await statusNow(), 2);
  // What is corrected after that has to leave too; a parent's signature corrects nothing.
  await direction.post(`${api}/edit`, { incident: incident({ id, blessure: 'Fracture du poignet' }) });
  assert.equal(await statusNow(), 0);
  await direction.post(`${api}/sendallincidentinsurance`, body);
  cpe.save('enfant_document_incident', { id, signature: drawing, date_signature: day() });
  assert.equal(await statusNow(), 2);
});

interface Letter {
  readonly subject: string;
  readonly message: string;
  readonly links: readonly { readonly adresse: string }[];
}
const lastLetter = () => backend.outbox.all('email').at(-1)!.content as Letter;

test('a reminder goes to parents of what is unsigned, once a day for each type; what is new leaves at once', async ({
  mock,
}) => {
  const count = () => backend.outbox.all('email').length;
  const sends = async (name: string, body: object) => {
    const before = count();
    await direction.post(`${api}/${name}`, { ...lot, statut: 208, ...body });
    return count() - before;
  };
  const type = typeDocument.photos;
  const { id } = cpe.one('enfant_document', { personne_id: enfant.id, enfant_document_type_id: type })!;
  cpe.save('enfant_document', { id, signature: null });
  const remindOfPhotos = () => sends('sendalldoc', { enfantDocumentTypeId: type, enfantDocumentIds: [id] });
  mock.timers.enable({ apis: ['Date'], now: new Date(day(-1)) });
  assert.ok((await remindOfPhotos()) > 0);
  mock.timers.reset();

  const ids: number[] = [];
  const remind = () => sends('sendallincident', { enfantDocumentTypeId: 5, enfantDocumentIncidentIds: ids });
  for (const accident of ['the first of the day', 'the second']) {
    await addIncident();
    ids.push(lastIncident().id!);
    assert.ok((await remind()) > 0, accident);
    assert.equal(lastLetter().links.length, 1);
    assert.equal(await remind(), 0);
  }
  // Nobody has read what was corrected since.
  await direction.post(`${api}/edit`, { incident: incident({ id: ids.at(-1), blessure: 'Genou gauche' }) });
  assert.ok((await remind()) > 0);
  assert.equal(lastLetter().links.length, 1);
  assert.equal(await remind(), 0);
  assert.ok((await remindOfPhotos()) > 0);
  assert.equal(await remindOfPhotos(), 0);

  await addIncident();
  ids.push(lastIncident().id!);
  await remind();
  const { subject, message } = lastLetter();
  const { prenom } = cpe.one('personne', {
    id: cpe.one('enfant_document', { id: lastIncident().enfant_document_id })!.personne_id,
  })!;
  assert.ok(subject!.includes(prenom!) && message!.includes(cpe.one('bureau_coord', {})!.nom!), message);
});

test('a mother who stands in the file of each of her children can sign for all of them', async () => {
  const mine = ['aînée', 'cadet'].map((personne_id) => {
    cpe.save('personne', { id: personne_id, prenom: personne_id, personne_type_id: -1, statut: 208 });
    const usager = 'mere@deux.example';
    const { id: personne_liee_id } = cpe.save('personne', { personne_type_id: 1, statut: 208, usager });
    cpe.save('personne_lien', { personne_id, personne_liee_id, type: -106 });
    return cpe.save('enfant_document', { personne_id, enfant_document_type_id: typeDocument.photos }).id;
  });
  const body = { ...lot, enfantDocumentTypeId: typeDocument.photos, enfantDocumentIds: mine, statut: 208 };
  await direction.post(`${api}/sendalldoc`, body);
  const { links } = lastLetter();
  assert.equal(links.length, 2);
  for (const { adresse } of links) assert.match(await signOn(adresse), /Merci/);
});

test('a new period gives a sheet to every child with an agreement, and may not overlap another', async () => {
  const debut = day(1).slice(0, 10);
  const fin = day(28).slice(0, 10);
  const body = { installationId, debut, fin, signature: drawing };
  await direction.post(`${api}/createFaDatesSignature`, body);
  const sheets = cpe.all('enfant_document_fiche', { date_debut: day(1) });
  assert.ok(sheets.length > 10);
  await assert.rejects(direction.post(`${api}/createFaDatesSignature`, body), { status: 400 });
  const query = new URLSearchParams({
    installationId: String(installationId),
    dateDebut: debut,
    dateFin: fin,
  });
  const summary = await direction.get<{ enfant_document_type_id: number; not_signed: number }[]>(
    `${api}/summary?${query}`,
  );
  assert.equal(
    summary.find((one) => one.enfant_document_type_id === typeDocument.assiduite)!.not_signed,
    sheets.length,
  );
});

test('a drug that a parent adds is signed, and keeps its signature when another one follows', async () => {
  const document = cpe.one('enfant_document', { personne_id: enfant.id, enfant_document_type_id: 7 })!;
  const sign = async (medicament: string) =>
    signOn(await direction.post(`${api}/sign`, { enfantDocumentId: document.id, personneId: enfant.id }), {
      medicament,
    });
  assert.match(await sign('Ventolin'), /Merci/);
  const former = { enfant_document_id: document.id, signature: 'data:,', signature_date: day(-3) };
  const { id } = cpe.one('enfant_document_autorisation_medicament', { medicament_description: 'Ventolin' })!;
  cpe.save('enfant_document_autorisation_medicament', { id, ...former });
  assert.match(await sign('Amoxicilline'), /Merci/);
  assert.equal(cpe.one('enfant_document_autorisation_medicament', former)?.id, id);
  assert.match(await sign(''), /Indiquez le médicament/);
  const drugs = cpe.all('enfant_document_autorisation_medicament', { enfant_document_id: document.id });
  assert.ok(drugs.length >= 2 && drugs.every(({ signature }) => signature));
  // The parent signed on the director's device.
  const witnessed = cpe.all('enfant_modif', { personne_id: enfant.id, usager: 'direction@demo.example' });
  assert.ok(witnessed.some(({ modifications }) => /^Signature donnée sur un appareil/.test(modifications!)));
});

test('a parent forbids again what she has allowed, and the file says so', async () => {
  const document = cpe.one('enfant_document', { personne_id: enfant.id, enfant_document_type_id: 7 })!;
  const drugs = () => cpe.all('enfant_document_autorisation_medicament', { enfant_document_id: document.id });
  const [drug] = drugs().filter(({ signature }) => signature);
  const sign = async (more: Record<string, string>) =>
    signOn(
      await direction.post(`${api}/sign`, { enfantDocumentId: document.id, personneId: enfant.id }),
      more,
    );
  const other = cpe.save('enfant_document_autorisation_medicament', {
    enfant_document_id: -1,
    signature: 'x',
  });
  assert.match(await sign({ revoquer: String(other.id) }), /Indiquez le médicament/);
  assert.match(await sign({ revoquer: String(drug!.id) }), /Merci/);
  const revoked = drugs().filter(({ revocated }) => revocated);
  assert.deepEqual(
    revoked.map(({ id, signature }) => [id, signature]),
    [[drug!.id, drug!.signature]],
  );
  assert.ok(
    cpe
      .all('enfant_modif', { personne_id: enfant.id })
      .some(({ modifications }) =>
        modifications!.includes(`révoquée par le parent : ${drug!.medicament_description}`),
      ),
  );
  assert.match(await sign({ medicament: 'Sirop', fin: day(-1).slice(0, 10) }), /déjà passée/);
});

test('a drug that the office adds meanwhile is read before it is signed, and a page sent twice adds one drug', async () => {
  const { id: enfant_document_id } = cpe.one('enfant_document', {
    personne_id: enfant.id,
    enfant_document_type_id: 7,
  })!;
  const address = await direction.post(`${api}/sign`, {
    enfantDocumentId: enfant_document_id,
    personneId: enfant.id,
  });
  const added = cpe.all('enfant_document_autorisation_medicament').length;
  const drug = { enfant_document_id, medicament_description: 'Cortisone' };
  const again = await signOn(address, { medicament: 'Sirop' }, () =>
    cpe.save('enfant_document_autorisation_medicament', drug),
  );
  assert.match(again, /Relisez-le/);
  assert.match(again, /value="Sirop"/);
  assert.equal(cpe.one('enfant_document_autorisation_medicament', drug)!.signature, null);
  const merci = await signOn(address, { medicament: 'Sirop' }, () =>
    signOn(address, { medicament: 'Sirop' }),
  );
  assert.match(merci, /Relisez-le/);
  assert.equal(cpe.all('enfant_document_autorisation_medicament').length, added + 2);
});

test('a document is saved under its own name and that of the child', async () => {
  await addIncident();
  const address = `${api}/getDocument?enfDocId=${lastIncident().enfant_document_id}`;
  const { name, content } = await direction.file(address);
  assert.equal(name, `Rapport d'incident ou d'accident ${enfant.prenom} ${enfant.nom}`);
  assert.equal(content.subarray(0, 4).toString(), '%PDF');
});

test('a letter opens nothing more for somebody who is no longer the parent', async () => {
  await addIncident();
  const enfantDocumentId = lastIncident().enfant_document_id;
  const link = cpe.all('personne_lien', { personne_id: enfant.id })[0]!;
  const parentId = link.personne_liee_id;
  const address = new URL(await direction.post(`${api}/sign`, { enfantDocumentId, parentId }));
  const open = async (path: string) => (await backend.app.inject(path + address.search)).body;
  assert.match(await open('/signature'), /Signez ici/);
  cpe.save('personne_lien', { id: link.id, type: -117 });
  assert.match(await open('/signature'), /plus valide/);
  assert.match(await open('/signature/document'), /plus valide/);
  cpe.save('personne_lien', link);
});

test("a mother's letter opens the papers of each of her children, and ends with its address", async () => {
  const usager = 'sophie@essai.example';
  const parents: string[] = [];
  for (const prenom of ['Aline', 'Basile']) {
    const id = cpe.save('personne', { ...enfant, id: prenom, prenom, nom: 'Essai', usager: null }).id!;
    const mother = { nom: 'Essai', prenom: 'Sophie', personne_type_id: 1, statut: 208, usager };
    parents.push(cpe.save('personne', mother).id!);
    cpe.save('personne_lien', { personne_id: id, personne_liee_id: parents.at(-1), type: -106 });
    const report = { enfantDocumentTypeId: 5, sign: false, incident: incident({ personneId: id }) };
    await direction.post(`${api}/add`, { personneId: id, ...report });
  }
  const ids = cpe.all('enfant_document_incident').slice(-2);
  const enfantDocumentIncidentIds = ids.map(({ id }) => id);
  const asked = { ...lot, enfantDocumentTypeId: 5, enfantDocumentIncidentIds, statut: 208 };
  await direction.post(`${api}/sendallincident`, asked);
  const letter = backend.outbox.all('email').findLast(({ recipient }) => recipient === usager)!;
  const { links, message } = letter.content as { links: { adresse: string }[]; message: string };
  assert.match(message, /Ouvrez chaque lien/);
  const open = async () => {
    const pages = links.map(({ adresse }) =>
      backend.app.inject(adresse.slice(adresse.indexOf('/signature'))),
    );
    return (await Promise.all(pages)).map(({ body }) => body.includes('Signez ici'));
  };
  assert.deepEqual(await open(), [true, true]);
  await direction.save(['personne', 'Modified', { id: parents[1], usager: 'sophie.essai@essai.example' }]);
  assert.deepEqual(await open(), [true, false]);
});

test('educators without the role manage no documents; links that were made up open nothing', async () => {
  const educatrice = await signIn(backend, 'educatrice');
  const body = {
    ...lot,
    enfantDocumentTypeId: 5,
    enfantDocumentIncidentIds: [lastIncident().id],
    clear: true,
  };
  const count = cpe.all('enfant_document_incident').length;
  await educatrice
    .post(`${api}/deleteallfiche`, body)
    .then(assert.fail, ({ status }) => assert.equal(status, 400));
  assert.equal(cpe.all('enfant_document_incident').length, count);
  assert.match((await backend.app.inject('/signature?cle=abc')).body, /plus valide/);
});
