import { droit, typeDocument as type } from '#domain/entities/codes';
import type { Row } from '#domain/entities/index';
import { dayNumber } from '#domain/rules/cycle';
import { rentree } from '#domain/rules/anneeScolaire';
import { at, day, demo, type Demo } from '../demo.ts';
import { isWorkday, workday } from './figures/jours.ts';
import { signature, signatureDirection } from './figures/signature.ts';

const systeme = [
  'Acétaminophène (Tempra)',
  'Amoxicilline',
  'Budésonide (Pulmicort)',
  'Hydrocortisone 1 %',
  'Méthylphénidate (Ritalin)',
  'Salbutamol (Ventolin)',
];
const notes = [
  'Belle journée! Grande construction en blocs avec les amis.',
  'Sortie au parc ce matin, sieste de deux heures.',
  'Un peu de fatigue après le dîner, mais beaucoup de plaisir au bricolage.',
  'A chanté toutes les chansons du cercle par cœur.',
];
const incidents = [
  ['Cour', 'Éraflure au genou gauche', 'A trébuché en courant vers la balançoire.', 'Nettoyage, pansement.'],
  [
    'Local',
    'Petite bosse au front',
    "S'est cogné contre le coin de l'étagère.",
    'Compresse froide 10 minutes.',
  ],
  ['Vestiaire', 'Doigt coincé', "La porte du casier s'est refermée.", 'Eau froide, aucune enflure.'],
] as const;

/** The documents of the children's files: what parents have signed, and what still waits. */
export default demo(410_000, (d) => {
  for (const description of systeme) d.add('medicament', { description, systeme: true });
  if (d.client !== 'cpe') return;
  const signatures = Array.from({ length: 6 }, () => signature(d));
  const responsable_id = d.one('role_personne', { role_id: droit.administration })!.personne_id!;
  for (const child of d.all('personne', { personne_type_id: -1, statut: 208 })) {
    const parent_id = d.one('contrat', { personne_id: child.id })?.parent_id ?? null;
    addFile({ d, child, parent_id, sign: () => (d.random() < 0.8 ? d.pick(signatures) : null) });
    addJournals(d, child, responsable_id);
  }
});

interface File {
  readonly d: Demo;
  readonly child: Row<'personne'>;
  readonly parent_id: string | null;
  /** Most parents have signed. */
  readonly sign: () => string | null;
}

/** Days since the child has come for the first time. */
const daysOf = ({ date_embauche }: Row<'personne'>) => dayNumber(day()) - dayNumber(date_embauche!);

/** In kilograms, for an age in months. */
const weightAt = (months: number) => (months < 12 ? 5.2 + 0.4 * months : 7.9 + 0.175 * months);

function addFile({ d, child, parent_id, sign }: File) {
  const here = daysOf(child);
  const add = (enfant_document_type_id: number, ago: number, signed: string | null = null) =>
    d.add('enfant_document', {
      personne_id: child.id,
      parent_id,
      date: day(-Math.floor(Math.min(ago, here))),
      enfant_document_type_id,
      poids: 0,
      signature: signed,
    }).id!;
  for (const [protocole, element_autorise] of [
    [type.acetaminophene, 'Tempra'],
    [type.insectifuge, 'OFF! Enfants'],
    [type.solaire, 'Ombrelle FPS 50'],
  ] as const) {
    const signed = sign();
    // Parents sign anew each school year.
    const ago = Math.min(30 + d.random() * 200, dayNumber(day()) - dayNumber(rentree(new Date())));
    const enfant_document_id = add(protocole, ago, signed);
    d.add('enfant_document_detail', {
      enfant_document_id,
      nom_autorise: 'CPE La Ribambelle des Érables',
      element_autorise,
      duree_autorisation: 'Durée de la fréquentation',
    });
    if (protocole !== type.acetaminophene || !signed) continue;
    const build = 0.9 + d.random() * 0.2;
    for (const ago of [120, 25].filter((days) => days <= here)) {
      const months = (dayNumber(day(-ago)) - dayNumber(child.date_naissance!)) / 30.44;
      const kilos = Math.round(weightAt(months) * build * 10) / 10;
      d.add('enfant_document_poids', {
        enfant_document_id,
        date: at(day(-ago), '07:40'),
        parent_id,
        poids: kilos,
        poidsCalc: kilos,
        signature: signed,
      });
    }
  }
  for (const weeks of [8, 4].filter((past) => past * 7 <= here)) {
    const signed = sign();
    d.add('enfant_document_fiche', {
      enfant_document_id: add(type.assiduite, weeks * 7 - 28, signatureDirection),
      installation_id: child.installation_id,
      date_debut: day(-weeks * 7),
      date_fin: day(-weeks * 7 + 27),
      date_signature: signed && day(Math.min(-weeks * 7 + 29, 0)),
      signature: signed,
    });
  }
  if (d.random() < 0.12) {
    const [lieu, description_blessure, comment, soins] = d.pick(incidents);
    const ago = Math.min(2 + d.random() * 60, here);
    const date = at(workday(d, -ago), '10:20');
    const signed = sign();
    d.add('enfant_document_incident', {
      enfant_document_id: add(type.incident, ago),
      date,
      installation_id: child.installation_id,
      lieu,
      description_blessure,
      comment,
      soins,
      employe_id: d.one('role_personne', { role_id: droit.administration })!.personne_id,
      signature_employe: signature(d),
      signature: signed,
      date_signature: signed && day(1, date),
    });
  }
  if (d.random() < 0.08) {
    const medicament = d.pick(d.all('medicament', { systeme: true }));
    d.add('medicament_personne', { personne_id: child.id, medicament_id: medicament.id });
    const signed = sign();
    d.add('enfant_document_autorisation_medicament', {
      enfant_document_id: add(type.medicament, 3),
      medicament_description: medicament.description,
      instructions: 'Une dose après le dîner.',
      autorisation_debut: day(-3),
      autorisation_fin: day(7),
      autorisation_fin_frequentation: false,
      signature: signed,
      signature_date: signed && day(-3),
    });
  }
}

/** Some children have a journal on most days of the last two weeks. */
function addJournals(d: Demo, child: Row<'personne'>, responsable_id: string) {
  if (d.random() > 0.3) return;
  const stars = () => 2 + Math.floor(d.random() * 3);
  for (let ago = Math.min(14, daysOf(child)); ago > 0; ago--) {
    if (!isWorkday(d, day(-ago)) || d.random() < 0.2) continue;
    d.add('journal', {
      personne_id: child.id,
      responsable_id,
      date_journal: at(day(-ago), '15:30'),
      fait: 1,
      note: d.pick(notes),
      activite_exterieur: stars(),
      alimentation: stars(),
      humeur: stars(),
      interaction: stars(),
      participation: stars(),
      selle: 0,
      sommeil: stars(),
    });
  }
}
