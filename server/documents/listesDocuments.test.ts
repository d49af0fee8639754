import assert from 'node:assert/strict';
import { test } from 'node:test';
import { etat, typeDocument } from '#domain/entities/codes';
import { anneeScolaireDe } from '#domain/rules/anneeScolaire';
import { backend, signIn } from '../testing.ts';
import { day } from '../time.ts';
import { addDocument, addIncident, sign } from './documentsEnfant.ts';
import { listed } from './listesDocuments.ts';

const { cpe } = backend.databases;
const ailleurs = cpe.save('installation', { nom: 'Ailleurs' }).id!;
const { id: installation_id } = cpe.all('installation')[0]!;
const nouvelEnfant = () =>
  cpe.save('personne', { personne_type_id: -1, statut: etat.actif, installation_id }).id!;

test('who has left stands under the archived, and a report where the incident was', () => {
  const enfant = nouvelEnfant();
  addDocument(cpe, enfant, typeDocument.photos);
  addIncident(cpe, enfant, { installation_id: ailleurs, date: day() });
  cpe.save('personne', { id: enfant, statut: etat.inactif });
  const count = (type: 'enfant_document_detail' | 'enfant_document_incident', parameters: object) =>
    listed(cpe, type, { enfantId: enfant, ...parameters }).length;
  const statuts = [etat.actif, etat.archive].map((statut) =>
    count('enfant_document_detail', { statut: String(statut) }),
  );
  assert.deepEqual(statuts, [0, 1]);
  const installations = [installation_id, ailleurs].map((id) =>
    count('enfant_document_incident', { installationId: String(id) }),
  );
  assert.deepEqual(installations, [0, 1]);
});

test('a paper counts for its school year, whenever it is signed; who registers in spring signs once', async (t) => {
  const annee = anneeScolaireDe(day()) + 1;
  const goTo = (date: string) => {
    t.mock.timers.reset();
    t.mock.timers.enable({ apis: ['Date'], now: new Date(`${date}T10:00`) });
  };
  const yearOf = (year: number) => ({ dateDebut: `${year}-09-01`, dateFin: `${year + 1}-08-31` });
  const entente = { installation_id, periodicite: 1 };
  const photosDe = (personne_id: string) =>
    cpe.all('enfant_document', { personne_id, enfant_document_type_id: typeDocument.photos });

  goTo(`${annee}-06-10`);
  const [ancien, nouveau] = [nouvelEnfant(), nouvelEnfant()];
  const earlier = cpe.save('contrat', { ...entente, personne_id: ancien, date_debut: day(-90) });
  cpe.save('presence_histo', { personne_id: ancien, start_time: day(-80), statut: 0 });
  // Her file proposes today, which the office then corrects.
  const { id } = cpe.save('contrat', { ...entente, personne_id: nouveau, date_debut: day() });
  for (const [year, date_debut] of [
    [annee, `${annee}-09-01T00:00:00`],
    [annee - 1, day()],
    [annee, `${annee}-09-01T00:00:00`],
  ] as const) {
    cpe.save('contrat', { id, date_debut });
    assert.equal(photosDe(nouveau)[0]!.annee_scolaire, year);
  }
  // The office writes the next year's dates onto the agreement of somebody who has been there for long.
  cpe.save('contrat', { id: earlier.id, date_debut: `${annee}-09-01T00:00:00` });
  const photos = { enfantId: nouveau, enfantDocumentTypeId: String(typeDocument.photos) };
  const listes = () =>
    [annee - 1, annee].map(
      (year) => listed(cpe, 'enfant_document_detail', { ...yearOf(year), ...photos }).length,
    );
  assert.deepEqual(listes(), [1, 0]);

  goTo(`${annee}-09-10`);
  assert.deepEqual(listes(), [0, 1]);
  sign(cpe, { document: photosDe(ancien)[0]! }, 'data:');
  const direction = await signIn('direction');
  await direction.post('/api/ficheprotocole/refreshalldoc', {
    installationId: installation_id,
    enfantDocumentTypeId: typeDocument.photos,
    ...yearOf(annee),
  });
  assert.deepEqual([photosDe(ancien).length, photosDe(nouveau).length], [2, 1]);
});
