import { TestBed } from '@angular/core/testing';
import { etat, typeDocument } from '#domain/entities/codes';
import { anneesScolaires } from '#domain/rules/anneeScolaire';
import { plusDays } from '#domain/rules/cycle';
import { writeDate } from '#kit/fields/write';
import { today } from '#kit/timing/house';
import { Common } from '../common/common.ts';
import { ActionsDocuments } from '../controllers/enfants/documents/actions.ts';
import { ListeDocuments } from '../controllers/enfants/documents/liste.ts';
import { DocumentSignatureService } from '../controllers/enfants/service/documentSignatureService.ts';
import { startBackend } from './backend.ts';

const { cpe, messages, outbox, signIn } = await startBackend();
const anneeDu = (jour: Date) => ({ ...anneesScolaires(jour)[0]!, statut: etat.actif });
// Sheets are signed once their period is over.
const hier = `${writeDate(today(-1))}T00:00:00`;
const annee = anneeDu(today(-1));

/** The list of a type, and what its tools do with the chosen rows. */
async function open(enfantDocumentTypeId: number, annee = anneeDu(today())) {
  await signIn('direction');
  const demande = { ...annee, title: '', filter: 'all', canDelete: true, enfantDocumentTypeId } as const;
  const opened = TestBed.runInInjectionContext(() => {
    const liste = new ListeDocuments(demande);
    return { liste, actions: new ActionsDocuments(liste, () => liste.selection()) };
  });
  await opened.liste.load();
  return { ...opened, service: TestBed.inject(DocumentSignatureService) };
}

const { id: personne_id, installation_id } = cpe.one('personne', { prenom: 'Léa', nom: 'Tremblay' })!;

test.each([
  [
    'an attendance sheet',
    typeDocument.assiduite,
    'enfant_document_fiche',
    { installation_id, date_debut: hier, date_fin: hier },
  ],
  ['an incident report', typeDocument.incident, 'enfant_document_incident', { installation_id, date: hier }],
  ['a form', typeDocument.solaire, 'enfant_document_detail', {}],
] as const)(
  '%s is asked for, signed on paper, unsigned, printed and deleted',
  async (_, type, table, detail) => {
    // There is one form of a type for each child and year.
    if (table === 'enfant_document_detail')
      cpe.remove('enfant_document', { personne_id, enfant_document_type_id: type });
    const document = { personne_id, enfant_document_type_id: type, date: hier, annee_scolaire: annee.id };
    const { id: enfant_document_id } = cpe.save('enfant_document', document);
    cpe.save(table, { enfant_document_id, ...detail });
    const { liste, actions, service } = await open(type, annee);
    const shown = () => liste.lignes().find(({ documentId }) => documentId === enfant_document_id);
    const { unsigned } = liste.totaux();
    liste.selection.set([shown()!]);
    const letters = outbox.all('email').length;
    await actions.sendAll();
    expect(messages()).toEqual([expect.stringMatching(/rappels? envoyé/)]);
    expect(outbox.all('email').length).toBeGreaterThan(letters);

    await actions.signPaperAll();
    expect([shown()!.etat, liste.totaux().unsigned]).toEqual(['signed', unsigned - 1]);
    await actions.deleteSignature(shown()!);
    expect([shown()!.etat, liste.totaux().unsigned]).toEqual(['unsigned', unsigned]);

    const opened = vi.spyOn(TestBed.inject(Common), 'openAsked');
    opened.mockImplementation((asked) => asked);
    await actions.printAll();
    const paper = await fetch((await opened.mock.lastCall![0])!);
    expect(paper.headers.get('content-type')).toBe('application/pdf');

    if (type !== typeDocument.incident) await actions.deleteAll();
    else await service.deleteAllIncident({ ...annee, enfantDocumentTypeId: type, ids: [shown()!.id] });
    await liste.load();
    expect(shown()).toBeUndefined();
  },
);

test('a new period gives a sheet to each child, also to one who lacks it later', async () => {
  const { service } = await open(typeDocument.assiduite);
  const [last] = await service.getFaDates(annee);
  const [debut, fin] = [1, 28].map((days) => writeDate(plusDays(new Date(last!.date_fin), days)));
  const sheets = () => cpe.all('enfant_document_fiche', { date_debut: `${debut}T00:00:00` });
  const signature = 'data:image/png;base64,AAAA';
  await service.createFaDates(debut!, fin!, signature);
  const { length } = sheets();
  expect(length).toBeGreaterThan(1);
  cpe.remove('enfant_document_fiche', { id: sheets()[0]!.id });
  vi.spyOn(service, 'askSignature').mockResolvedValue(signature);
  expect(await service.refreshAllFiche({ dateDebut: debut!, dateFin: fin! })).toBe(true);
  expect(sheets()).toHaveLength(length);
});

test('a form that a child lacks is added; initials are taken back', async () => {
  const { liste, actions, service } = await open(typeDocument.insectifuge);
  await actions.refreshAll();
  const { length } = liste.lignes();
  cpe.remove('enfant_document', { id: liste.lignes()[0]!.documentId });
  await liste.load();
  await actions.refreshAll();
  expect(liste.lignes()).toHaveLength(length);

  const { id } = cpe.all('enfant_document_poids').find(({ signature }) => signature)!;
  await service.deleteInitiales([id!]);
  expect(cpe.one('enfant_document_poids', { id })?.signature).toBeFalsy();
});

test('authorisations of drugs are given up, and begun anew', async () => {
  const { service } = await open(typeDocument.medicament);
  const type = { enfant_document_type_id: typeDocument.medicament };
  const stored = () => [cpe.all('enfant_document_type_defaut', type), cpe.all('enfant_document', type)];
  await service.desactivateDoc(typeDocument.medicament, true);
  expect(stored()).toEqual([[], []]);
  await service.activateDoc(typeDocument.medicament);
  expect(stored().map(({ length }) => length > 0)).toEqual([true, true]);
});
