import type { ContactAttente, EnfantAttente } from './place05.ts';
import { day } from '../time.ts';

const [erables, riviere] = ['Installation des Érables', 'Installation de la Rivière'];

/** Name, age in days, days on the list, place, born elsewhere, applicant and her tie, second parent. */
const lignes = [
  [
    'Arsenault',
    'Adèle',
    'F',
    290,
    410,
    erables,
    false,
    ['Arsenault', 'Noémie', 'Mère'],
    ['Huard', 'Rémi', 'Père'],
  ],
  [
    'Vaillancourt',
    'Mathis',
    'M',
    520,
    365,
    erables,
    false,
    ['Vaillancourt', 'Joël', 'Père'],
    ['Sirois', 'Maude', 'Mère'],
  ],
  ['Okafor', 'Chidi', 'M', 610, 300, riviere, true, ['Okafor', 'Ngozi', 'Mère'], null],
  [
    'Théberge',
    'Constance',
    'F',
    140,
    270,
    erables,
    false,
    ['Théberge', 'Ariane', 'Mère'],
    ['Plante', 'Justine', 'Mère'],
  ],
  ['Nguyen', 'Linh', 'F', 880, 240, riviere, false, ['Nguyen', 'Van Minh', 'Père'], ['Tran', 'Thu', 'Mère']],
  ['Desrochers', 'Elliot', 'M', 95, 190, erables, false, ['Desrochers', 'Camille', 'Mère'], null],
  [
    'Salazar',
    'Mateo',
    'M',
    760,
    150,
    erables,
    true,
    ['Salazar', 'Lucía', 'Mère'],
    ['Salazar', 'Andrés', 'Père'],
  ],
  [
    'Brisebois',
    'Ophélie',
    'F',
    430,
    80,
    riviere,
    false,
    ['Brisebois', 'Kevin', 'Père'],
    ['Roussel', 'Marianne', 'Mère'],
  ],
  ['Kanapé', 'Shipu', 'M', 330, 21, erables, false, ['Kanapé', 'Uapukun', 'Tutrice'], null],
  [
    'Lauzon',
    'Gaëlle',
    'F',
    60,
    6,
    riviere,
    false,
    ['Lauzon', 'Frédérique', 'Mère'],
    ['Bernier', 'Yan', 'Père'],
  ],
] as const;

/** Who waits for a place at the demonstration's centre, on the provincial list. */
export const listeAttente = (): EnfantAttente[] =>
  lignes.map(([nom, prenom, sexe, age, attente, site, ailleurs, demandeur, second], i) => {
    const numero = String(7_204_118 + i * 3_571);
    const contact = ([nom, prenom, lien]: readonly [string, string, string], second = 0): ContactAttente => ({
      id: i * 2 + second + 1,
      nom,
      prenom,
      lien,
      noTelephone: second ? null : `41855501${String(40 + i)}`,
      noTravail: i % 3 ? null : `41855502${String(40 + i)}`,
      noCellulaire: `41855503${String(40 + i * 2 + second)}`,
      noAutre: null,
      courriel: `${plain(prenom)}.${plain(nom)}@exemple.example`,
      adresse: `${120 + i * 34}, rue des Bouleaux`,
      ville: 'Québec',
      codePostal: i === 2 ? null : `G1K ${i}H${i}`,
    });
    return {
      nom,
      prenom,
      sexe: sexe === 'F' ? 'Fille' : 'Garçon',
      dateNaissance: day(-age),
      inscription: day(-attente),
      installationSouhaite: site,
      neeHorsQuebec: ailleurs ? 1 : 0,
      nirec: ailleurs ? null : numero,
      necsg: ailleurs ? `E${numero}` : null,
      demandeur: contact(demandeur),
      secondParent: second && contact(second, 1),
    };
  });

const plain = (name: string) =>
  name
    .normalize('NFD')
    .replace(/[^a-z]/gi, '')
    .toLowerCase();
