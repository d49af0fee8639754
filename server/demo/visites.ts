import { droit } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { at, day, demo, type Demo } from '../demo.ts';
import { choixDeReponses, modeles, reglements, type Modele } from './figures/rapports.ts';
import { workday } from './figures/jours.ts';
import { signature } from './figures/signature.ts';

const archived = 1;
const remarques = [
  'Corrigé pendant la visite.',
  'À revoir à la prochaine visite.',
  'La responsable envoie une photo cette semaine.',
  'Affiche remise sur place.',
];
const phrases = [
  'Accueil chaleureux, routine bien établie.',
  'Aménager un coin lecture près de la fenêtre.',
  'Ajouter la date du dernier exercice au registre.',
  'Sorties quotidiennes, même par temps frais.',
];

/** Templates of visit and inspection reports, the reports made from them, and the client's regulations. */
export default demo(400_000, (d) => {
  const templates = modeles[d.client].map((modele) => addTemplate(d, modele));
  if (d.client !== 'bureau') {
    const direction = d.one('role_personne', { role_id: droit.administration })!.personne_id!;
    for (const { id } of d.all('installation')) {
      for (const ago of [370, 160, 40]) {
        addReport(d, templates[0]!, { installation_id: id!, personne_id: direction, ago });
      }
    }
    return;
  }
  addRegulations(d);
  for (const { id: mf_id, agente_ped_id: personne_id } of d.all('milieu_familial', { statut: 208 })) {
    const [conformite, soutien] = templates as [Template, Template];
    for (const ago of [380, 130 + d.random() * 30]) {
      addReport(d, conformite, { mf_id: mf_id!, personne_id: personne_id!, ago });
    }
    if (d.random() < 0.7)
      addReport(d, soutien, { mf_id: mf_id!, personne_id: personne_id!, ago: d.random() * 50 });
  }
});

interface Template {
  readonly id: number;
  readonly description: string;
  /** What every answer copies of its question. */
  readonly questions: readonly Partial<Row<'rapport_visite_resultat_detail'>>[];
}

function addTemplate(d: Demo, { description, categories }: Modele): Template {
  const rapport_visite_id = d.add('rapport_visite', { description }).id!;
  const types = Object.values(categories).flat();
  const rapport_visite_choix_id = types.some(([type]) => type === 8) ? addChoice(d) : null;
  const questions = Object.entries(categories).flatMap(([titre, liste], i) => {
    const categorie = d.add('rapport_visite_categorie', {
      rapport_visite_id,
      ordre: i + 1,
      description: titre,
    });
    return liste.map(([type, question], j) => {
      const detail = d.add('rapport_visite_detail', {
        rapport_visite_id,
        rapport_visite_categorie_id: categorie.id,
        rapport_visite_choix_id: type === 8 ? rapport_visite_choix_id : null,
        code: `${i + 1}.${j + 1}`,
        description: question,
        ordre: j + 1,
        type,
        include_note: type === 0 ? 0 : 1,
      });
      return {
        rapport_visite_detail_id: detail.id,
        categorie_ordre: i + 1,
        categorie_description: titre,
        detail_code: detail.code,
        detail_description: question,
        detail_ordre: detail.ordre,
        detail_type: type,
        detail_include_note: detail.include_note,
      };
    });
  });
  return { id: rapport_visite_id, description, questions };
}

function addChoice(d: Demo): number {
  const { id } = d.add('rapport_visite_choix', { description: 'Niveau observé' });
  for (const reponse of choixDeReponses.niveau)
    d.add('rapport_visite_reponse', { rapport_visite_choix_id: id, reponse });
  return id!;
}

interface Visit {
  readonly mf_id?: string;
  readonly installation_id?: number;
  readonly personne_id: string;
  readonly ago: number;
}

/** Those of last year are archived; one of the last days is still being filled in. */
function addReport(d: Demo, template: Template, { ago, ...visit }: Visit) {
  const date = at(workday(d, -ago), d.pick(['09:10', '10:30', '13:45', '15:20']));
  const isDone = ago > 12;
  const signed = isDone ? { signature: signature(d), signature2: signature(d) } : {};
  const provider = visit.mf_id && d.one('personne', { mf_id: visit.mf_id, personne_type_id: 2 });
  // The PDF itself is drawn when somebody opens it.
  const document = isDone
    ? d.add('documents', {
        personne_id: provider ? provider.id : visit.personne_id,
        categorie_id: 2,
        type: 'PDF',
        file_name: `${template.description} ${date.slice(0, 10)}`,
        description: template.description,
        date,
        usager_id: visit.personne_id,
        mf_id: visit.mf_id ?? '-1',
      }).id
    : null;
  const { id } = d.add('rapport_visite_resultat', {
    ...visit,
    ...signed,
    id: `${visit.mf_id ?? visit.installation_id}${new Date(date).getTime()}`,
    rapport_visite_id: template.id,
    rapport_description: template.description,
    date_rapport: date,
    date_visite: isDone ? date : null,
    archived: ago > 365 ? archived : 0,
    document_id: document,
  });
  for (const [i, image] of [signed.signature, signed.signature2].entries()) {
    if (image)
      d.add('rapport_visite_resultat_signature', {
        rapport_visite_resultat_id: id,
        signature: image,
        type: i + 1,
      });
  }
  for (const [i, question] of template.questions.entries()) {
    const isAnswered = isDone || i < template.questions.length / 2;
    d.add('rapport_visite_resultat_detail', {
      rapport_visite_resultat_id: id,
      ...question,
      ...(isAnswered ? answer(d, question.detail_type!, date) : { text_value: '' }),
    });
  }
}

/** Most things are in order. */
function answer(d: Demo, type: number, date: string): { text_value: string; note?: string } {
  const usually = (good: string, others: string[]) =>
    d.random() < 0.88 ? { text_value: good } : { text_value: d.pick(others), note: d.pick(remarques) };
  if (type === 1) return usually('Ok', ['Note', 'Suivi', 'N/A']);
  if (type === 2) return { text_value: String(d.random() < 0.7) };
  if (type === 3) return { text_value: day(-Math.floor(d.random() * 80), date).slice(0, 10) };
  if (type === 4) return { text_value: String(3 + Math.floor(d.random() * 4)) };
  if (type === 5) return usually('Conforme', ['Non-Conforme', 'RE', 'N/A']);
  if (type === 7) return { text_value: d.pick(['Oui', 'N/A', 'N/A']) };
  return { text_value: d.pick(type === 8 ? choixDeReponses.niveau : phrases) };
}

function addRegulations({ add }: Demo) {
  for (const [description, chapitres] of Object.entries(reglements)) {
    const reglement_id = add('reglement', { code: description.split(' ')[0], description }).id;
    for (const [i, [chapitre, sections]] of Object.entries(chapitres).entries()) {
      const code = `${i + 1}. ${chapitre}`;
      const reglement_chapitre_id = add('reglement_chapitre', { reglement_id, code }).id;
      for (const [j, [section, articles]] of Object.entries(sections).entries()) {
        const number = `${i + 1}.${j + 1}`;
        const reglement_section_id = add('reglement_section', {
          reglement_chapitre_id,
          code: `${number} ${section}`,
        }).id;
        for (const [k, text] of articles.entries()) {
          add('reglement_detail', {
            reglement_section_id,
            code: `${number}.${k + 1}`,
            description: `<p>${text}</p>`,
          });
        }
      }
    }
  }
}
