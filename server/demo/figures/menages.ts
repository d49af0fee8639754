import { parentRoles } from '../../accounts/roles.ts';
import type { Demo } from '../../demo.ts';
import type { Groupe } from './groupes.ts';
import { address, emails, family, phone, type Family } from './names.ts';
import { addPersonne } from './personne.ts';

/** What a grown-up is to the child, as the codes of `personne_lien` say it. */
const lien = { mere: -106, pere: -107, grandMere: -111, grandPere: -112, tante: -113, oncle: -114 };
const women = [lien.mere, lien.grandMere, lien.tante];

const couples: readonly (readonly [share: number, parents: readonly number[]])[] = [
  [78, [lien.mere, lien.pere]],
  [10, [lien.mere]],
  [5, [lien.mere, lien.mere]],
  [4, [lien.pere]],
  [3, [lien.pere, lien.pere]],
];

interface Adult {
  prenom: string;
  nom: string;
  lien: number;
  /** Parents have an e-mail address; aunts and grandparents are called. */
  usager?: string;
}

export interface Menage {
  /** Family name of the children. */
  nom: string;
  /** Where their first names and looks come from. */
  family: Family;
  home: ReturnType<typeof address>;
  adults: { id: string; lien: number; parent: boolean }[];
  groupes: Groupe[];
  /** Of the children, in months. */
  ages: number[];
}

/** Gives each new child its family: one child in six joins a brother or sister of another age. */
export function menagesOf(d: Demo): (groupe: Groupe) => Menage {
  const menages: Menage[] = [];
  const emailOf = emails();
  return (groupe) => {
    const others = menages.filter(
      ({ groupes }) => groupes.length === 1 && groupes[0]!.ages[0] !== groupe.ages[0],
    );
    const menage = others.length && d.random() < 0.17 ? d.pick(others) : add();
    menage.groupes.push(groupe);
    return menage;
  };

  function add(): Menage {
    const known = d.client === 'cpe' && !menages.length;
    const [one, two] = [family(d), family(d, known ? 'Tremblay' : undefined)];
    const parents: Adult[] = (known ? [lien.mere, lien.pere] : coupleOf(d)).map((code, i) => {
      const from = i ? two : one;
      const prenom = from.prenom(women.includes(code) ? 'femmes' : 'hommes');
      return { prenom, nom: from.nom, lien: code, usager: emailOf(prenom, from.nom) };
    });
    if (known) Object.assign(parents[1]!, { prenom: 'Marc-André', usager: 'parent@demo.example' });

    const names = [parents.at(-1)!.nom, parents[0]!.nom, `${one.nom}-${two.nom}`];
    const home = address(d);
    const adults = d.random() < 0.6 ? [...parents, relativeOf(d, one)] : parents;
    const menage: Menage = {
      nom: known ? names[0]! : d.pick(names.filter((name) => !/[- ].*-/.test(name))),
      family: d.pick([one, two]),
      home,
      adults: adults.map((adult) => ({
        id: addAdult(d, adult, home),
        lien: adult.lien,
        parent: !!adult.usager,
      })),
      groupes: [],
      ages: [],
    };
    for (const role_id of known ? parentRoles : [])
      d.add('role_personne', { role_id, personne_id: menage.adults[1]!.id });
    menages.push(menage);
    return menage;
  }
}

function coupleOf({ random }: Demo): readonly number[] {
  let left = random() * 100;
  return (couples.find(([share]) => (left -= share) < 0) ?? couples[0]!)[1];
}

function relativeOf(d: Demo, { nom, prenom }: Family): Adult {
  const code = d.pick([lien.grandMere, lien.grandPere, lien.tante, lien.oncle]);
  return { nom, prenom: prenom(women.includes(code) ? 'femmes' : 'hommes'), lien: code };
}

const addAdult = (d: Demo, { lien: code, ...names }: Adult, home: Menage['home']): string =>
  addPersonne(d, {
    ...names,
    ...(names.usager && home),
    sexe: women.includes(code) ? 'F' : 'M',
    personne_type_id: 1,
    telephone1: phone(d),
    telephone2: d.random() < 0.5 ? phone(d, 581) : null,
    couleur_photo: null,
  });
