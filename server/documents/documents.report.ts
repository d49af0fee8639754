import { statutPresence, typeDocument } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { accords } from '#domain/rules/protocoles';
import { prenomNom } from '#domain/rules/noms';
import type { Db } from '../db.ts';
import { autorisations, type Signable, surPapier, termesDe } from './documentsEnfant.ts';
import { joursDe } from './fichesAssiduite.ts';
import { Paper } from '../paper/paper.ts';
import { timeIn } from '../time.ts';
import { moment } from '../french.ts';

const dayOf = (date: string | null | undefined) => date?.slice(0, 10) ?? '';

/** What a file with one document is called: parents keep those of several children and years. */
export function documentName(db: Db, { document, fiche }: Signable): string {
  const type = db.one('enfant_document_type', { id: document.enfant_document_type_id });
  const enfant = prenomNom(db.one('personne', { id: document.personne_id }));
  return [type?.description ?? 'Document', enfant, dayOf(fiche?.date_debut)].filter(Boolean).join(' ');
}

/** Children's documents on paper, each on a page of its own. */
export function documentsPaper(db: Db, things: readonly Signable[]): Paper {
  const paper = new Paper();
  // Read once: hundreds are printed together, and others wait meanwhile.
  const codes = new Map(db.all('horairecode').map(({ id, description }) => [id, description]));
  for (const [i, thing] of things.entries()) {
    if (i) paper.nextPage();
    const { document, fiche, incident } = thing;
    const type = db.one('enfant_document_type', { id: document.enfant_document_type_id });
    paper
      .letterhead(db)
      .title(
        type?.description ?? 'Document',
        prenomNom(db.one('personne', { id: document.personne_id })),
        13,
      );
    if (fiche) drawFiche(paper, db, document, fiche, codes);
    else if (incident) drawIncident(paper, db, incident);
    else drawForm(paper, db, thing);
  }
  return paper;
}

function drawSignature(paper: Paper, who: string, signature: string | null, date?: string | null): void {
  paper.heading(who);
  if (signature === surPapier) paper.text('Signé sur papier');
  else if (!signature) paper.text('Pas encore signé');
  else {
    const image = signature.startsWith('data:image/') ? signature : `data:image/png;base64,${signature}`;
    paper.pictures([image], 2.4, 0.75);
  }
  if (signature && date) paper.text(`Signé le ${dayOf(date)}`, 9);
}

function drawFiche(
  paper: Paper,
  db: Db,
  document: Row<'enfant_document'>,
  fiche: Row<'enfant_document_fiche'>,
  codes: ReadonlyMap<number | null, string | null>,
): void {
  const installation = db.one('installation', { id: fiche.installation_id })?.nom;
  if (installation) paper.text(installation);
  paper.text(`Du ${dayOf(fiche.date_debut)} au ${dayOf(fiche.date_fin)}`).table(
    ['Date', 'Arrivée', 'Départ', 'Code'],
    joursDe(db, document, fiche).map(({ start_time, end_time, statut, horairecode_id }) => [
      dayOf(start_time),
      statut === statutPresence.sejour ? timeIn(start_time) : '',
      statut === statutPresence.sejour ? timeIn(end_time) : '',
      statut === statutPresence.sejour ? 'Présence' : codes.get(horairecode_id),
    ]),
  );
  drawSignature(paper, 'Direction', document.signature);
  drawSignature(paper, 'Parent', fiche.signature, fiche.date_signature);
}

function drawIncident(paper: Paper, db: Db, incident: Row<'enfant_document_incident'>): void {
  const place = [db.one('installation', { id: incident.installation_id })?.nom, incident.lieu];
  paper.text(`Le ${moment(incident.date)}, ${place.filter(Boolean).join(', ')}`);
  for (const [question, answer] of [
    ['Description de la blessure', incident.description_blessure],
    ["Comment l'enfant s'est-il blessé ?", incident.comment],
    ["Quels soins ont été administrés à l'enfant ?", incident.soins],
    ['Témoins', incident.temoins],
  ] as const) {
    if (answer) paper.heading(question).text(answer);
  }
  if (incident.image_emplacement?.startsWith('data:image/png')) {
    paper.heading('Endroit de la blessure', 3.6).body(incident.image_emplacement);
  }
  const employe = prenomNom(db.one('personne', { id: incident.employe_id }));
  drawSignature(paper, ['Employé', employe].filter(Boolean).join(' : '), incident.signature_employe);
  drawSignature(paper, 'Parent', incident.signature, incident.date_signature);
}

/** Of forms that name no product. */
const simples: Readonly<Record<number, string>> = {
  [typeDocument.photos]: 'à prendre des photos et des vidéos de mon enfant.',
  [typeDocument.medicament]: 'à administrer à mon enfant les médicaments suivants, selon les instructions.',
};

function drawForm(paper: Paper, db: Db, thing: Signable): void {
  const { document } = thing;
  const { nom_autorise, element_autorise, duree_autorisation } = termesDe(db, thing);
  const type = document.enfant_document_type_id!;
  const what = accords[type] ? `${accords[type]} ${element_autorise || '(à préciser)'}` : simples[type];
  if (what) paper.text(`J'autorise ${nom_autorise || 'le service de garde'} ${what}`);
  if (duree_autorisation) paper.text(`Pour une durée de : ${duree_autorisation}`);
  const weights = db.all('enfant_document_poids', { enfant_document_id: document.id });
  if (weights.length)
    paper.table(
      ['Date', 'Poids'],
      weights.map(({ date, poids }) => [dayOf(date), `${(poids ?? 0).toLocaleString('fr-CA')} kg`]),
    );
  const drugs = autorisations(db, thing);
  for (const drug of drugs) {
    const fin = drug.autorisation_fin_frequentation
      ? "jusqu'à la fin de fréquentation"
      : `au ${dayOf(drug.autorisation_fin)}`;
    paper
      .heading(drug.medicament_description ?? '')
      .text(drug.revocated ? 'Autorisation révoquée' : `Du ${dayOf(drug.autorisation_debut)} ${fin}`)
      .text(drug.instructions ?? '');
    drawSignature(paper, 'Parent', drug.signature, drug.signature_date);
  }
  if (!drugs.length) drawSignature(paper, 'Parent', document.signature, document.date);
}
