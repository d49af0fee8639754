import { etat } from '#domain/entities/codes';

/** Someone who can get an e-mail. */
export interface Contact {
  readonly id: string;
  readonly name: string;
  readonly email: string | null;
  /** "Envoi de courriel" is unticked in her file: she gets nothing that goes to a whole list. */
  readonly declines?: boolean;
}

interface Named {
  readonly id: string | number;
  readonly name: string;
}

interface Employe extends Contact {
  readonly statut: number;
  readonly installations: readonly Named[];
}

/** Chosen through the parents: no e-mail goes to a child. */
export interface Child extends Named {
  readonly id: string;
  /** -1 ended, 0 current, 1 upcoming; several at once. */
  readonly status: readonly number[];
  readonly groups: readonly string[];
  readonly parents: readonly Contact[];
}

export interface Recipients {
  readonly employes: readonly Employe[];
  readonly users: readonly Contact[];
  readonly children: readonly Child[];
  readonly groupContacts: readonly (Contact & { readonly groupContact: Named })[];
  readonly installations: readonly (Named & { readonly groups: readonly Named[] })[];
}

/** Who was chosen before; `personneId` is "-1" for an address typed by hand. */
export interface ChosenBefore extends Contact {
  readonly personneId: string;
}

export const sections = { employe: 1, user: 2, child: 3, groupContacts: 4 } as const;
type Section = (typeof sections)[keyof typeof sections];

/** A place of the tree: a section, a site or contact group in it, or a group of a site. */
export interface Place {
  readonly section: Section;
  readonly sub?: string | number;
  readonly subSub?: string | number;
  readonly text: string;
}

interface Statuts {
  readonly employe: number;
  readonly child: number;
}

export type Row = Contact | Child;

/** The chosen records themselves. A parent of two children has a record under each. */
export type Chosen = ReadonlySet<Contact>;

export const statuts = [
  { id: etat.actif, description: 'Actif' },
  { id: etat.inactif, description: 'Inactif' },
  { id: etat.archive, description: 'Archivé' },
];
export const statutsChildren = [
  { id: -1, description: "Terminé depuis moins d'un an" },
  { id: 0, description: 'En cours' },
  { id: 1, description: 'À venir' },
];

const typedByHand = '-1';
export const typedContact = (email: string): Contact => ({ id: typedByHand, name: email, email });

export const isChild = (row: Row): row is Child => 'parents' in row;
const distinct = <T extends Named>(list: readonly T[]) => [
  ...new Map(list.map((one) => [one.id, one])).values(),
];
const parentsOf = ({ children }: Recipients) => children.flatMap(({ parents }) => parents);

export function placesOf(recipients: Recipients, isSchool: boolean): Place[] {
  const under = (section: Section, items: readonly Named[]): Place[] =>
    items.map(({ id, name }) => ({ section, sub: id, text: name }));
  const { employes, groupContacts, installations } = recipients;
  return [
    ...(isSchool ? [] : [{ section: sections.employe, text: 'Employé' }]),
    ...(isSchool ? [] : under(sections.employe, distinct(employes.flatMap((one) => one.installations)))),
    { section: sections.user, text: 'Utilisateur' },
    { section: sections.child, text: 'Enfant' },
    ...distinct(installations).flatMap((site) => [
      ...under(sections.child, [site]),
      ...groupsOf(recipients, site.id).map(({ id, name }) => ({
        section: sections.child,
        sub: site.id,
        subSub: id,
        text: name,
      })),
    ]),
    { section: sections.groupContacts, text: 'Groupe de contacts' },
    ...under(sections.groupContacts, distinct(groupContacts.map(({ groupContact }) => groupContact))),
  ];
}

/** One site may come in several entries. */
const groupsOf = ({ installations }: Recipients, site: string | number) =>
  distinct(installations.filter(({ id }) => id === site).flatMap(({ groups }) => groups));

/** Who can still be chosen at a place, by name. A child stays as long as one of its parents can be. */
export function available(recipients: Recipients, place: Place, statuts: Statuts, chosen: Chosen): Row[] {
  const isFree = (contact: Contact) => !chosen.has(contact);
  const { section, sub, subSub } = place;
  switch (section) {
    case sections.employe:
      return byName(
        recipients.employes.filter(
          (one) =>
            isFree(one) &&
            one.statut === statuts.employe &&
            (sub === undefined || one.installations.some(({ id }) => id === sub)),
        ),
      );
    case sections.user:
      return byName(recipients.users.filter(isFree));
    case sections.child: {
      const groups = subSub === undefined ? groupsOf(recipients, sub!).map(({ id }) => id) : [subSub];
      return byName(
        recipients.children.filter(
          (child) =>
            child.parents.some(isFree) &&
            child.status.includes(statuts.child) &&
            (sub === undefined || child.groups.some((id) => groups.includes(id))),
        ),
      );
    }
    case sections.groupContacts:
      return byName(
        recipients.groupContacts.filter(
          (one) => isFree(one) && (sub === undefined || one.groupContact.id === sub),
        ),
      );
  }
}

/** Everybody chosen, by name; a child stands for those of its parents who are. */
export function chosenRows(recipients: Recipients, chosen: Chosen): Row[] {
  const children = recipients.children.filter(({ parents }) => parents.some((one) => chosen.has(one)));
  const parents = new Set(parentsOf(recipients));
  return byName([...[...chosen].filter((one) => !parents.has(one)), ...children]);
}

const collator = new Intl.Collator('fr', { numeric: true });
const byName = (rows: readonly Row[]) => rows.toSorted((a, b) => collator.compare(a.name, b.name));

/** Brothers and sisters share their parents, whose records may differ but for the address. */
const isSame = (a: Contact, b: Contact): boolean =>
  a.id === b.id || (!!a.email && a.email.toLowerCase() === b.email?.toLowerCase());

const parentsUnder = (recipients: Recipients, { parents }: Child): Contact[] =>
  parentsOf(recipients).filter((one) => parents.some((parent) => isSame(parent, one)));

export function choose(recipients: Recipients, chosen: Chosen, rows: readonly Row[]): Chosen {
  return new Set([
    ...chosen,
    ...rows.flatMap((row) => (isChild(row) ? parentsUnder(recipients, row) : [row])),
  ]);
}

/** Who declines what goes to many is chosen by hand alone. */
export const chooseAll: typeof choose = (recipients, chosen, rows) =>
  new Set([...choose(recipients, chosen, rows)].filter((one) => chosen.has(one) || !one.declines));

/** Why "Choisir toute la liste" passes over a contact, or over some of a child's parents. */
export function declined(row: Row): string {
  const text = '«\u00a0Envoi de courriel\u00a0» décoché';
  if (!isChild(row)) return row.declines ? text : '';
  const names = row.parents.filter(({ declines }) => declines).map(({ name }) => name);
  return names.length ? `${text}\u00a0: ${names.join(', ')}` : '';
}

/** Whoever was chosen as an employee and as a user leaves both lists. */
export function unchoose(recipients: Recipients, chosen: Chosen, rows: readonly Row[]): Chosen {
  const parents = new Set(rows.filter(isChild).flatMap((child) => parentsUnder(recipients, child)));
  const typed = new Set(rows.filter(({ id }) => id === typedByHand));
  const ids = new Set(rows.filter((row) => !isChild(row) && !typed.has(row)).map(({ id }) => id));
  const persons = new Set(parentsOf(recipients));
  return new Set(
    [...chosen].filter((one) => !(persons.has(one) ? parents.has(one) : typed.has(one) || ids.has(one.id))),
  );
}

/** The records of those who were chosen before. */
export function chosenBefore(recipients: Recipients, before: readonly ChosenBefore[]): Chosen {
  const { employes, users, groupContacts } = recipients;
  const parents = parentsOf(recipients);
  return new Set(
    before.flatMap(({ id, personneId, name, email }) => {
      if (String(personneId) === typedByHand) return { id: typedByHand, name, email };
      const lists = [users, employes, parents].map((list) => list.filter((one) => one.id === personneId));
      const found = lists.find(({ length }) => length) ?? groupContacts.filter((one) => one.id === id);
      // Who is in no list any more is still written to, at her address.
      return found.length || !email ? found : { id: typedByHand, name, email };
    }),
  );
}

/** Every recipient once: employees, users, members of groups, parents, addresses typed by hand. */
export function result(recipients: Recipients, chosen: Chosen): Contact[] {
  const { employes, users, groupContacts } = recipients;
  const isChosen = (one: Contact) => chosen.has(one);
  return [
    ...[...employes, ...users, ...groupContacts].filter(isChosen),
    ...distinct(parentsOf(recipients).filter(isChosen)),
    ...[...chosen].filter(({ id }) => id === typedByHand),
  ];
}
