import type { Row } from '#domain/entities/index';
import { day, demo, type Demo } from '../demo.ts';
import { availableOn, workdays } from './figures/jours.ts';
import { emails, family } from './figures/names.ts';
import { addPersonne, addPhoto } from './figures/personne.ts';

/** Who takes over: each with her own limits, so that the recall list has something to say. */
const substitutes: readonly {
  semaine: Partial<Row<'educatrice'>>;
  hours: number;
  sites: number;
  dec: 0 | 1;
}[] = [
  { semaine: availableOn(workdays), hours: 5200, sites: 2, dec: 1 },
  { semaine: availableOn(workdays, 'PT6H30M', 'PT14H'), hours: 3100, sites: 2, dec: 1 },
  { semaine: availableOn(['lundi', 'mercredi', 'vendredi']), hours: 2400, sites: 1, dec: 0 },
  { semaine: availableOn(workdays), hours: 900, sites: 2, dec: 0 },
  { semaine: availableOn(['mardi', 'jeudi']), hours: 260, sites: 2, dec: 1 },
];

/** Replacements: employees on call, what is noted of calls, and children who are offered a place that falls free. */
export default demo(25_000, (d) => {
  for (const description of [
    'Boîte vocale',
    'Déjà engagée ailleurs',
    'Études',
    'Maladie',
    'Obligations familiales',
  ]) {
    d.add('appel_raison', { description });
  }
  if (d.client !== 'cpe') return;
  const emailOf = emails('remplacement.example');
  const fonction = d.one('fonction', { description: 'Remplaçante occasionnelle' })!;
  const persons = substitutes.map((substitute) => addSubstitute(d, substitute, emailOf, fonction.id));

  // One studies every Monday until the summer; another is away for some days next week.
  const [, , student, away] = persons;
  d.add('dispo_long_terme', {
    personne_id: student!,
    debut: day(-60),
    fin: day(150),
    note: "Cours à l'université",
    ...Object.fromEntries(
      [...workdays, 'samedi', 'dimanche'].map((name) => [name, name === 'lundi' ? 1 : 0]),
    ),
  });
  for (const offset of [5, 6, 7]) {
    d.add('dispo', { personne_id: away!, start_time: day(offset), type: 1, note: 'En voyage' });
  }

  for (const { id: mf_id } of d.all('milieu_familial', { statut: 208 })) {
    // Those who don't come every day are glad of another one.
    const children = d
      .all('personne', { personne_type_id: -1, mf_id })
      .toSorted((a, b) => joursDe(d, a) - joursDe(d, b))
      .slice(0, 2);
    for (const [i, { id: personne_id }] of children.entries())
      d.add('groupe_remplacement', { mf_id, personne_id, ordre: i + 1, type_envoi: i === 0 ? 0 : 2 });
  }
});

function joursDe(d: Demo, { id: personne_id }: Row<'personne'>): number {
  const contrat = d.one('contrat', { personne_id });
  const semaine = contrat && d.one('contrat_detail', { contrat_id: contrat.id });
  return workdays.filter((jour) => semaine?.[jour]).length;
}

export function addSubstitute(
  d: Demo,
  { semaine, hours, sites, dec }: (typeof substitutes)[number],
  emailOf: ReturnType<typeof emails>,
  fonction_id: number | null,
): string {
  const { nom, teint, prenom: pick } = family(d);
  const prenom = pick('femmes');
  const installations = d.all('installation').slice(0, sites);
  const installation_id = installations[0]!.id;
  const personne_id = addPersonne(d, {
    nom,
    prenom,
    sexe: 'F',
    usager: emailOf(prenom, nom),
    personne_type_id: 2,
    import_key: String(4000 + hours),
    installation_id,
    dec,
    date_naissance: day(-Math.floor(365 * (22 + d.random() * 40))),
    date_embauche: day(-Math.ceil(hours / 3)),
  });
  addPhoto(d, personne_id, { sexe: 'F', teint, adult: true });
  for (const { id } of installations)
    d.add('educatrice_installation', { personne_id, installation_id: id, demande_conge: false });
  d.add('educatrice_fonction', { personne_id, fonction_id });
  d.add('educatrice_anciennete', { personne_id, cumul: hours });
  d.add('educatrice', { personne_id, liste_rappel: 1, ...semaine });
  return personne_id;
}
