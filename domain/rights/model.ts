import { droit } from '../entities/codes.ts';

/** Somebody who asks: her kind of profile, and the numbered roles that she holds. */
export interface Holder {
  readonly isParent: boolean;
  /** She runs a home daycare of a coordinating office. */
  readonly isProvider?: boolean;
  readonly roles: ReadonlySet<number>;
}

interface Terms {
  /** `roles`: employees who hold one of these; administrators always do. */
  readonly to:
    | 'everyone'
    | 'parents'
    | 'providers'
    | 'employees'
    | { readonly roles: readonly number[]; readonly all?: boolean };
  /**
   * Rows about herself, her family, its contacts, children and their contacts, colleagues, these or nobody yet, providers of
   * home daycares, children with open files, their contacts.
   */
  readonly rows?:
    | 'own'
    | 'family'
    | 'relatives'
    | 'children'
    | 'colleagues'
    | 'shifts'
    | 'visited'
    | 'open'
    | 'openContacts';
  /** Of these, the rows that hold a value, */
  readonly holding?: readonly [field: string, value: number];
  /** and those of these days: today, and the weeks before it. */
  readonly lately?: string;
  readonly only?: readonly string[];
  readonly except?: readonly string[];
  readonly adding?: boolean;
  readonly correcting?: boolean;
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

  /** Today, or told late by a device that had no connection: nobody takes attendance ahead, or of last year. */
  lately(field: string): Grant {
    return new Grant({ ...this.terms, lately: field });
  }

  /** Who holds all of the roles, where one alone does not do. */
  get together(): Grant {
    const { to } = this.terms;
    return new Grant({ ...this.terms, to: typeof to === 'object' ? { ...to, all: true } : to });
  }

  /** New rows alone: what stands is not hers to change. */
  get adding(): Grant {
    return new Grant({ ...this.terms, adding: true });
  }

  /** What stands alone: she neither adds a row nor deletes one. */
  get correcting(): Grant {
    return new Grant({ ...this.terms, correcting: true });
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
    if (to === 'providers') return !!isProvider;
    if (to === 'employees' || roles.has(droit.administration)) return true;
    return to.all ? to.roles.every((role) => roles.has(role)) : to.roles.some((role) => roles.has(role));
  }

  covers(field: string): boolean {
    const { only, except } = this.terms;
    return only ? only.includes(field) : !except?.includes(field);
  }
}

/** Whoever is signed in, parents included: for what every page needs before it knows who looks at it. */
export const everyone = new Grant({ to: 'everyone' });
/** Every employee, whatever she holds. Rights begin with nobody: what belongs to a screen is for the roles that open it. */
export const everyEmployee = new Grant({ to: 'employees' });
/** The same, for rows about employees and users. */
export const everyColleague = new Grant({ to: 'employees', rows: 'colleagues' });
/** The providers of home daycares, for their own homes. */
export const providers = new Grant({ to: 'providers' });
/** Parents, for what concerns all families. */
export const parents = new Grant({ to: 'parents' });
/** Parents, for rows about themselves and the children whose parents they are. */
export const family = new Grant({ to: 'parents', rows: 'family' });
/** Parents, also for rows about whoever is tied to their children: the other parent, those who pick them up, brothers and sisters elsewhere. */
export const relatives = new Grant({ to: 'parents', rows: 'relatives' });

type Roles = readonly [number, ...number[]];
/** Employees who hold one of the roles. */
export const staff = (...roles: Roles): Grant => new Grant({ to: { roles } });
/** The same, for rows about children and their contacts. */
export const children = (...roles: Roles): Grant => new Grant({ to: { roles }, rows: 'children' });
/** The same, for rows about employees and users. */
export const colleagues = (...roles: Roles): Grant => new Grant({ to: { roles }, rows: 'colleagues' });
/** The same, and shifts that nobody has yet. */
export const shifts = (...roles: Roles): Grant => new Grant({ to: { roles }, rows: 'shifts' });
/** The same, for rows about those who run the home daycares of a coordinating office. */
export const visited = (...roles: Roles): Grant => new Grant({ to: { roles }, rows: 'visited' });
/** Rows about herself, for everyone or for those who hold one of the roles. */
export const own = (...roles: readonly number[]): Grant =>
  new Grant({ to: roles.length ? { roles } : 'everyone', rows: 'own' });
/** Files whose number contains "-19" stay open to whoever keeps files, */
export const openFiles = new Grant({ to: { roles: [droit.enfants] }, rows: 'open' });
/** and to the family. */
export const ownOpenFiles = new Grant({ to: 'parents', rows: 'open' });
/** Who belongs to the children of such files is for the staff to write: the ties, and the contacts themselves. */
export const openContacts = new Grant({ to: { roles: [droit.enfants] }, rows: 'openContacts' });
/** Who looks after everybody's timesheets holds both roles. */
export const timesheetManagers = staff(droit.feuillesTemps, droit.gererFeuillesTemps).together;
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

/** What a list, a code or a place is called: it tells nothing of anybody, and all screens write it. Administrators keep it. */
export const list: Right = { read: [everyone], change: [administrators] };
/** Lists and settings that the screens of some roles read, and administrators keep. */
export const setting = (...roles: readonly number[]): Right => ({
  read: [staff(droit.administration, ...roles)],
  change: [administrators],
});
/** Seen by the holders of some roles, made by the server alone. */
export const made = (...roles: Roles): Right => ({ read: [staff(...roles)], change: [] });
/** Another back-end knows these types; here nothing stands in them, and no screen asks for them. */
export const unused: Right = { read: [], change: [] };
