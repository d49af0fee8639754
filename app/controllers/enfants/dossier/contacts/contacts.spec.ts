import { contactsOf } from './contacts.ts';

type Liens = Parameters<typeof contactsOf>[1];

const personne = (id: string, nom: string | null, prenom: string | null, personne_type_id = 1) => ({
  id,
  nom,
  prenom,
  personne_type_id,
});
const lea = personne('lea', 'Roy', 'Léa', -1);
type Personne = typeof lea;
const lien = (type: number | null, personne_liee: Personne | null, holder = lea) => ({
  type,
  personne: holder,
  personne_id: holder.id,
  personne_liee,
  personne_liee_id: personne_liee?.id ?? 'inconnu',
});
const shown = (liens: readonly ReturnType<typeof lien>[]) =>
  contactsOf('lea', liens as unknown as Liens).map(({ personne, relation }) => `${relation} ${personne.id}`);

test('parents come first, then relatives, then brothers and sisters, each by name', () => {
  const liens = [
    lien(-109, personne('soeur', 'Aubin', 'Zoé', -1)),
    lien(-111, personne('mamie', 'Aubin', 'Rose')),
    lien(-100, personne('nouveau', null, null)),
    lien(-107, personne('pere', 'Roy', 'Marc')),
    lien(-120, personne('belle', 'Élie', 'Ève')),
    lien(-106, personne('mere', 'Aubin', null)),
    lien(null, personne('parent', 'Zola', 'Anne')),
    lien(null, personne('educ', 'Zola', 'Anne', 2)),
    lien(-106, null),
  ];
  expect(shown(liens)).toEqual([
    'Belle-mère belle',
    'Père pere',
    'Parent parent',
    'Mère mere',
    'Grand-mère mamie',
    'Autre educ',
    'Sœur soeur',
    'Autre nouveau',
  ]);
});

test('a brother who holds a tie to the child shows once; one who alone holds it shows too', () => {
  const [tom, max] = [personne('tom', 'Roy', 'Tom', -1), personne('max', 'Roy', 'Max', -1)];
  expect(shown([lien(-109, lea, tom), lien(-110, tom), lien(-109, lea, max)])).toEqual([
    'Enfant max',
    'Frère tom',
  ]);
});
