import { droit, typeDocument as type } from '#domain/entities/codes';
import { dayNumber } from '#domain/rules/cycle';
import { rentree } from '#domain/rules/anneeScolaire';
import { at, day, demo, type Demo } from '../demo.ts';
import { workday } from './figures/jours.ts';
import { signature, signatureDirection } from './figures/signature.ts';

const tout = 'Toute la fréquentation';

const drogues = ['Salbutamol (Ventolin)', 'Hydrocortisone 1 %', 'Cétirizine'];

/** What the client has set for each type: product or address, and duration. */
const reglages: Readonly<Record<number, readonly [element: string, duree: string]>> = {
  [type.acetaminophene]: ['Tempra', tout],
  [type.insectifuge]: ['OFF! Enfants', tout],
  [type.solaire]: ['Ombrelle FPS 50', tout],
  [type.incident]: ['sinistres@assureur.example', tout],
};

/** The signatures of the school year: what the client has activated, older attendance sheets, photos and drugs. */
export default demo(415_000, (d) => {
  const office = d.one('bureau_coord', {})!;
  const active = d.client === 'cpe' ? Object.values(type) : [type.conditions, type.incident];
  for (const enfant_document_type_id of active) {
    const [element_autorise, duree_autorisation] = reglages[enfant_document_type_id] ?? ['', tout];
    const isAcceptance = enfant_document_type_id === type.conditions;
    d.add('enfant_document_type_defaut', {
      enfant_document_type_id,
      bc_id: office.id,
      nom_autorise: isAcceptance ? 'direction@demo.example' : office.nom,
      element_autorise: isAcceptance ? `${day(-400).slice(0, 10)} 09:12:30` : element_autorise,
      duree_autorisation: isAcceptance ? '' : duree_autorisation,
    });
  }
  const signatures = Array.from({ length: 5 }, () => signature(d));
  const sign = (share: number) => (d.random() < share ? d.pick(signatures) : null);
  if (d.client === 'cpe') addYear(d, office.nom, sign);
  if (d.client === 'ecole') addIncidents(d, sign);
});

type Sign = (share: number) => string | null;

function addYear(d: Demo, nom_autorise: string | null, sign: Sign) {
  const sinceSeptember = dayNumber(day()) - dayNumber(rentree(new Date()));
  for (const { id: personne_id, date_embauche, installation_id } of d.all('personne', {
    personne_type_id: -1,
    statut: 208,
  })) {
    const here = Math.min(sinceSeptember, dayNumber(day()) - dayNumber(date_embauche!));
    const date = day(-Math.floor(here * d.random()));
    const photos = d.add('enfant_document', {
      personne_id,
      enfant_document_type_id: type.photos,
      date,
      poids: 0,
      signature: sign(0.85),
    });
    const form = { nom_autorise, element_autorise: '', duree_autorisation: tout };
    d.add('enfant_document_detail', { enfant_document_id: photos.id, ...form });
    const [
      medicaments = d.add('enfant_document', {
        personne_id,
        enfant_document_type_id: type.medicament,
        date,
        poids: 0,
      }),
    ] = d.all('enfant_document', { personne_id, enfant_document_type_id: type.medicament });
    d.add('enfant_document_detail', { enfant_document_id: medicaments.id, ...form });
    for (const description of drogues.filter(() => d.random() < 0.1)) {
      const signed = sign(0.7);
      d.add('enfant_document_autorisation_medicament', {
        enfant_document_id: medicaments.id,
        medicament_description: description,
        instructions: 'Au besoin, selon la prescription.',
        autorisation_debut: date,
        autorisation_fin_frequentation: true,
        signature: signed,
        signature_date: signed && date,
      });
    }

    for (const weeks of [16, 12].filter((past) => past * 7 <= here)) {
      const signed = sign(0.95);
      const date_fin = day(-weeks * 7 + 27);
      const fiche = d.add('enfant_document', {
        personne_id,
        enfant_document_type_id: type.assiduite,
        date: date_fin,
        poids: 0,
        signature: signatureDirection,
      });
      d.add('enfant_document_fiche', {
        enfant_document_id: fiche.id,
        installation_id,
        date_debut: day(-weeks * 7),
        date_fin,
        date_signature: signed && day(2, date_fin),
        signature: signed,
      });
    }
  }
}

/** The school service writes incident reports only. */
function addIncidents(d: Demo, sign: Sign) {
  const employe_id = d.one('role_personne', { role_id: droit.administration })?.personne_id ?? null;
  for (const enfant of d.all('personne', { personne_type_id: -1, statut: 208 })) {
    if (d.random() > 0.08) continue;
    const date = at(workday(d, -2 - Math.floor(d.random() * 40)), '15:50');
    const signed = sign(0.6);
    const document = d.add('enfant_document', {
      personne_id: enfant.id,
      enfant_document_type_id: type.incident,
      date,
      poids: 0,
    });
    d.add('enfant_document_incident', {
      enfant_document_id: document.id,
      date,
      installation_id: enfant.installation_id,
      lieu: 'Cour de récréation',
      description_blessure: 'Éraflure au coude droit',
      comment: 'A glissé en jouant au ballon.',
      soins: "Nettoyage à l'eau et pansement.",
      employe_id,
      signature_employe: signature(d),
      signature: signed,
      date_signature: signed && day(1, date),
    });
  }
}
