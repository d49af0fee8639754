import { droit } from '../entities/codes.ts';

/** Somebody who asks: her kind of profile, and the numbered roles that she holds. */
export interface Holder {
  readonly isParent: boolean;
  /** She runs a home daycare of a coordinating office. */
  readonly isProvider?: boolean;
  readonly roles: ReadonlySet<number>;
}

interface Terms {
  /** `roles`: staff who hold one of these; administrators always do. */
  readonly to:
    'everyone' | 'parents' | 'staff' | { readonly roles: readonly number[]; readonly all?: boolean };
  /** Rows about herself, her family, its contacts, children and their contacts, colleagues, children with open files, their contacts. */
  readonly rows?: 'own' | 'family' | 'relatives' | 'children' | 'colleagues' | 'open' | 'openContacts';
  /** Of these, the rows that hold a value. */
  readonly holding?: readonly [field: string, value: number];
  readonly only?: readonly string[];
  readonly except?: readonly string[];
  readonly adding?: boolean;
  readonly office?: boolean;
}

/** Whom a right is given to, for which rows and fields. */
export class Grant {
  readonly terms: Terms;

  constructor(terms: Terms) {
    this.terms = terms;
  }

  /** These fields alone, and no deletion. */
  only(...fields: string[]): Grant {
    return new Grant({ ...this.terms, only: fields });
  }

  /** All fields but these. */
  except(...fields: string[]): Grant {
    return new Grant({ ...this.terms, except: fields });
  }

  /** Rows with this value alone. */
  holding(field: string, value: number): Grant {
    return new Grant({ ...this.terms, holding: [field, value] });
  }

  /** New rows alone: what stands is not hers to change. */
  get adding(): Grant {
    return new Grant({ ...this.terms, adding: true });
  }

  /** Not for the providers of home daycares, though it be about them. */
  get office(): Grant {
    return new Grant({ ...this.terms, office: true });
  }

  isHeldBy({ isParent, isProvider, roles }: Holder): boolean {
    const { to, office } = this.terms;
    if (office && isProvider) return false;
    if (to === 'everyone') return true;
    if (isParent || to === 'parents') return isParent && to === 'parents';
    if (to === 'staff' || roles.has(droit.administration)) return true;
    return to.all ? to.roles.every((role) => roles.has(role)) : to.roles.some((role) => roles.has(role));
  }

  covers(field: string): boolean {
    const { only, except } = this.terms;
    return only ? only.includes(field) : !except?.includes(field);
  }
}

const to = (roles: readonly number[]) => (roles.length ? { roles } : ('staff' as const));

/** Whoever is signed in, parents included. */
export const everyone = new Grant({ to: 'everyone' });
/** Parents, for rows about themselves and the children whose parents they are. */
export const family = new Grant({ to: 'parents', rows: 'family' });
/** Parents, also for rows about whoever is tied to their children: the other parent, those who pick them up, brothers and sisters elsewhere. */
export const relatives = new Grant({ to: 'parents', rows: 'relatives' });
/** Every member of the staff, or those who hold one of the roles. */
export const staff = (...roles: number[]): Grant => new Grant({ to: to(roles) });
/** Rows about herself. */
export const own = (...roles: number[]): Grant =>
  new Grant({ to: roles.length ? { roles } : 'everyone', rows: 'own' });
/** Staff, for rows about children and their contacts. */
export const children = (...roles: number[]): Grant => new Grant({ to: to(roles), rows: 'children' });
/** Staff, for rows about employees and users. */
export const colleagues = (...roles: number[]): Grant => new Grant({ to: to(roles), rows: 'colleagues' });
/** Members of the staff, for rows about themselves. */
export const ownAtWork = new Grant({ to: 'staff', rows: 'own' });
/** Files whose number contains "-19" stay open to whoever sees them, the family included. */
export const openFiles = new Grant({ to: 'everyone', rows: 'open' });
/** Who belongs to the children of such files is for the staff that keeps files to write: the ties, and the contacts themselves. */
export const openTies = new Grant({ to: { roles: [droit.enfants] }, rows: 'open' });
export const openContacts = new Grant({ to: { roles: [droit.enfants] }, rows: 'openContacts' });
/** Who looks after everybody's timesheets holds both roles. */
export const timesheetManagers = new Grant({
  to: { roles: [droit.feuillesTemps, droit.gererFeuillesTemps], all: true },
});
export const administrators = staff(droit.administration);

/** Any one of the grants is enough. What is not named is refused. */
export interface Right {
  readonly read: readonly Grant[];
  readonly change: readonly Grant[];
  /** Fields that fewer people read: the others find them empty. */
  readonly hidden?: Readonly<Record<string, readonly Grant[]>>;
}

/** The rights of a family of types: one line each. */
export const rights = <F>(lines: { readonly [T in keyof F]: Right }): typeof lines => lines;

/** Lists that everybody sees and administrators keep. */
export const list: Right = { read: [everyone], change: [administrators] };
/** What the staff sees and administrators keep. */
export const setting: Right = { read: [staff()], change: [administrators] };
/** Seen by the staff, made by the server alone. */
export const made: Right = { read: [staff()], change: [] };
