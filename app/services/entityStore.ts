import { type DestroyRef, Injector, inject, runInInjectionContext } from '@angular/core';
import { roles } from '#domain/rules/roles';
import { Common } from '../common/common.ts';
import { events } from '../common/events.ts';
import { type Edition, OpenEdition } from './edition.ts';
import { EntityManagerFactory } from './entityManagerFactory.ts';
import { EntityModel } from './entityModel.ts';
import { LocalWork } from './offline/localWork.ts';
import { Leftovers } from './unsent/leftovers.ts';
import { openRepositories } from './repositories/index.ts';
import { Saving } from './saving.ts';
import { Security } from './security.ts';

/** Who may work without a connection. */
const travellers = [roles.presence, roles.presence_employe, roles.rapport_visite, roles.inspection];

/** What the data context loads after the first screen: the entity cache, its repositories and the work on them. */
export class EntityStore {
  private readonly injector = inject(Injector);
  private readonly common = inject(Common);
  private readonly factory = inject(EntityManagerFactory);
  private readonly security = inject(Security);
  readonly manager = this.factory.manager;
  readonly repositories = openRepositories((make) => runInInjectionContext(this.injector, make));
  readonly saving = new Saving();
  readonly local = new LocalWork(this.saving, this.repositories.offline_param);
  readonly leftovers = inject(Leftovers);
  readonly model = new EntityModel();
  private primed?: Promise<void>;
  /** The first part of the lists, when it came before the others. */
  private cards?: Promise<unknown>;

  constructor() {
    this.manager.hasChangesChanged.subscribe(({ hasChanges }: { hasChanges: boolean }) =>
      this.common.broadcast(events.hasChangesChanged, { hasChanges }),
    );
  }

  edit(owner: DestroyRef): Edition {
    const edition = new OpenEdition(this.saving);
    owner.onDestroy(() => edition.end());
    return edition;
  }

  prime(forceRefresh: boolean): Promise<void> {
    if (this.primed && !forceRefresh) return this.primed;
    const primed = this.loadLists(forceRefresh ? undefined : this.cards);
    this.primed = primed;
    // After a failure the next screen tries again.
    primed.catch(() => this.primed === primed && this.resetPrime());
    return primed;
  }

  async primeCards(): Promise<void> {
    if (this.primed) return this.primed;
    const cards = (this.cards ??= Promise.all([this.repositories.personne.getAllPresence(), this.loadFew()]));
    cards.catch(() => this.cards === cards && this.resetPrime());
    await cards;
  }

  /** What screens of the menus ask for and seldom change: their first visit then finds it, or only brings it up to date. */
  async readAhead(screens: readonly string[]): Promise<void> {
    const query = { inBackground: true } as const;
    const { dispo, horaires, presence_debuts, presence_fins, presence_histo, puce } = this.repositories;
    // One after the other: no tap waits for all of them.
    if (screens.includes('presence')) {
      await presence_histo.getAllContrat(query);
      await presence_histo.getAllContratDetail(query);
      await puce.getAll(query);
      await puce.getAllEducatricePuce(query);
      await dispo.getAllEducatriceInstallation(query);
      await presence_histo.getAll(query);
      await presence_debuts.getAll(query);
      await presence_fins.getAll(query);
    }
    // Nothing can be asked of the timesheets before it is known how long their periods are.
    if (screens.includes('ft')) await horaires.getParam(false, true);
  }

  resetPrime(): void {
    this.primed = undefined;
    this.cards = undefined;
  }

  /** A few rows each. */
  private loadFew(): Promise<unknown> {
    const forceRemote = true;
    const all = this.repositories;
    return Promise.all([
      all.bureau_coord.getAll({ forceRemote }),
      all.installation.getAll({ forceRemote }),
      all.milieu_familial.getAll({ forceRemote }),
      all.horairecode.getAll({ forceRemote }),
      all.bc_switch.getAll({ forceRemote }),
    ]);
  }

  private async loadLists(cards?: Promise<unknown>): Promise<void> {
    // Behind the cards of attendance nothing may cover them: children arrive.
    const query = { forceRemote: true, inBackground: cards && 'onCards' } as const;
    const start = performance.now();
    const all = this.repositories;
    await cards;
    await Promise.all([
      ...(cards ? [all.personne.getAllOthers(query)] : [all.personne.getAll(query), this.loadFew()]),
      all.personne.getAllPersonneMf(query),
      all.role.getAll(query),
      all.fonction.getAll(query),
      all.role_personne.getAll(query),
      all.allergie.getAll(query),
      all.allergie_personne.getAll(query),
      all.enfant.getAll(query),
      all.groupe_age.getAll(query),
      all.service.getAll({ ...query, all: true }),
      all.user_option.getAll(query),
    ]);
    performance.measure('shared lists', { start });
    // Only the choice of what to take along reads these, and it loads them anew: nobody is asked about a lost network.
    const unasked = { forceRemote: true, inBackground: true } as const;
    if (this.security.isUserInRoles(travellers)) all.offline_param.get(unasked).catch(() => undefined);
    // Photos take their time; until they come, initials stand in for them.
    if (['CPE', 'ECOLE'].includes(this.security.getType())) void all.documents.loadAllPhotos();
  }
}
