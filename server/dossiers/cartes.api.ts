import type { jsPDF } from 'jspdf';
import { droit, typePersonne } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { prenomNom } from '#domain/rules/noms';
import { api, check, refuse, type Call } from '../api.ts';
import { acquaintance } from '../entity-service/sight.ts';
import { employesOf, fonctionsOf, seesAllEmployes } from '../personnes/employes.ts';
import { sendFile } from '../files/sendFile.ts';
import { bytesOf, drawPhoto, linesOf, newPdf, photoOf, sizeThatFits } from '../paper/pdf.ts';

/** As bank cards, ten on a sheet. */
const card = { width: 3.375, height: 2, left: 0.75, top: 0.5, columns: 2, perPage: 10 };

/** Identity cards to print and cut out. */
export default api((app) => {
  app.forFamilies(droit.enfants).post('/api/enfant/carte', (call) => {
    const { enfantIds } = check(call.body, { enfantIds: ['text'] });
    // A colleague's birthday is not for everybody.
    const children = new Set(
      call.db.all('personne', { id: enfantIds, personne_type_id: typePersonne.enfant }).map(({ id }) => id!),
    );
    const asked = enfantIds.filter((id) => children.has(id));
    return cards(call, asked, ({ db }, enfant) => [
      db.one('milieu_familial', { id: enfant.mf_id })?.nom,
      enfant.date_naissance && `Naissance : ${enfant.date_naissance.slice(0, 10)}`,
      enfant.import_key && `Dossier : ${enfant.import_key}`,
      db.one('installation', { id: enfant.installation_id })?.nom,
    ]);
  });

  /** Without a list, those of everybody in the installation. */
  app.for(droit.employes).get('/api/presence/carteEmploye', (call) => {
    const { installationId, 'empId[]': ids } = check(call.query, {
      installationId: 'integer',
      'empId[]': ['text'],
    });
    // Cards of colleagues are for those who see all of them, also when the request names others.
    const asked = ids.length ? ids : employesOf(call.db, installationId).map(({ id }) => id!);
    const shown = asked.filter((id) => id === call.user.personneId || seesAllEmployes(call.user));
    return cards(call, shown, ({ db }, employe) => [
      ...fonctionsOf(db, employe.id!),
      employe.import_key && `Dossier : ${employe.import_key}`,
      db.one('installation', { id: employe.installation_id })?.nom,
    ]);
  });

  app
    .for(droit.visites)
    .post('/api/rsg/carte', (call) =>
      cards(call, check(call.body, { rsgIds: ['text'] }).rsgIds, (_, rsg) => [
        "Responsable d'un service de garde",
        rsg.adresse,
        [rsg.ville, rsg.code_postal].filter(Boolean).join(' '),
        rsg.telephone1?.replace(/^(\d{3})(\d{3})(\d{4})$/, '$1 $2-$3'),
      ]),
    );
});

type Lines = (call: Call, personne: Row<'personne'>) => readonly (string | null | undefined)[];

/** One card a person, in the order of the list. */
function cards(call: Call, ids: readonly string[], linesOf: Lines): Buffer {
  const { db, reply, user } = call;
  const persons = new Map(db.all('personne', { id: ids }).map((personne) => [personne.id, personne]));
  const shown = [...new Set(ids)].filter(acquaintance(db, user)).flatMap((id) => persons.get(id) ?? []);
  if (!shown.length) return refuse('Choisissez au moins une personne.');
  const client = db.one('bureau_coord', {})?.nom ?? '';
  const pdf = newPdf();
  for (const [i, personne] of shown.entries()) {
    const place = i % card.perPage;
    if (i && !place) pdf.addPage();
    const x = card.left + (place % card.columns) * (card.width + 0.25);
    const y = card.top + Math.floor(place / card.columns) * card.height;
    draw(pdf, { x, y, client, personne, lines: linesOf(call, personne) });
    drawPhoto(pdf, photoOf(db, personne.id), x + 0.15, y + 0.4);
  }
  return sendFile(reply, 'Cartes.pdf', 'pdf', bytesOf(pdf));
}

interface Card {
  readonly x: number;
  readonly y: number;
  readonly client: string;
  readonly personne: Row<'personne'>;
  readonly lines: readonly (string | null | undefined)[];
}

function draw(pdf: jsPDF, { x, y, client, personne, lines }: Card): void {
  pdf.setDrawColor('#9fb3b0').setLineWidth(0.01).rect(x, y, card.width, card.height);
  pdf
    .setFontSize(sizeThatFits(pdf, client, 8, card.width - 0.3))
    .setTextColor('#0b6163')
    .text(client, x + 0.15, y + 0.25)
    .setTextColor('#1f2a29');
  const width = card.width - 1.45;
  const texts = [prenomNom(personne), lines.filter((line) => !!line).join('\n')];
  // Long names take smaller letters: what runs over the edge is cut off with the scissors.
  for (let scale = 1; ; scale -= 0.05) {
    const parts = [13 * scale, 9 * scale].map((size, i) => {
      const lines = linesOf(pdf, texts[i]!, size, width);
      return { size, lines, height: (lines.length * size * 1.15) / 72 };
    });
    if (scale > 0.5 && parts.reduce((sum, { height }) => sum + height, 0.45) > card.height) continue;
    let top = y + 0.55;
    for (const { size, lines, height } of parts) {
      pdf.setFontSize(size).text(lines, x + 1.3, top);
      top += height;
    }
    return;
  }
}
