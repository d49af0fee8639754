import { inject } from '@angular/core';
import { DataType, type Entity } from 'breeze-client';
import type { TypeName } from '#domain/entities/index';
import { writeDate } from '#kit/fields/write';
import { html } from '#kit/markup/markup';
import { TranslateService } from '@ngx-translate/core';
import { Subject } from 'rxjs';
import { AlertService } from '../alert.ts';
import { EventBus } from '../eventBus.ts';
import { NetworkManager } from '../networkManager.ts';
import type { EntityManagerProvider } from './providers.ts';
import { Repository } from './repository.ts';

/** A field that somebody else has changed since it was read here. */
interface Conflict {
  readonly errorName: string;
  readonly entity: Entity;
  readonly propertyName: string;
  readonly custom: { readonly stored: unknown };
}

/** How the pages call what two people may change at once, and its values. */
const shown: Readonly<
  Record<string, { readonly label: string; readonly values?: readonly string[]; readonly none?: string }>
> = {
  date_debut: { label: 'BEGIN' },
  date_fin: { label: 'END', none: 'N_D' },
  display_type: { label: 'DISPLAY', values: ['TODAY_MENU', 'THIS_WEEK'] },
  message: { label: 'MESSAGE' },
  dimanche: { label: 'SUNDAY' },
  lundi: { label: 'MONDAY' },
  mardi: { label: 'TUESDAY' },
  mercredi: { label: 'WEDNESDAY' },
  jeudi: { label: 'THURSDAY' },
  vendredi: { label: 'FRIDAY' },
  samedi: { label: 'SATURDAY' },
};

/**
 * The rows that a feature of the shell works on, in a cache of its own: what it saves or drops touches no other feature.
 * A sign-out empties it.
 */
export class UnitOfWork {
  private readonly alert = inject(AlertService);
  private readonly network = inject(NetworkManager);
  private readonly translate = inject(TranslateService);
  private readonly provider: EntityManagerProvider;
  private static readonly shelf = new Map<string, object>();
  /** What any unit has saved, or dropped. */
  static readonly savedOrRejected = new Subject<{
    readonly entities: readonly Entity[];
    readonly rejected: boolean;
  }>();
  readonly manager;

  constructor(provider: EntityManagerProvider) {
    this.provider = provider;
    this.manager = provider.newManager();
    inject(EventBus).subscribe('internal_logout', () => this.clear());
  }

  createRepository<N extends TypeName>(type: N): Repository<N> {
    return new Repository(type, this.manager, async (query) => {
      await this.provider.prepare();
      return (await this.network.executeQuery(query, this.manager)).results;
    });
  }

  /** Before the first query, rows can only be created after this. */
  prepare(): Promise<void> {
    return this.provider.prepare();
  }

  hasChanges(): boolean {
    return this.manager.hasChanges();
  }

  /** The pending changes, as a text that outlives the page. */
  exportChanges(): string {
    const format = { asString: true, includeMetadata: false };
    return this.manager.exportEntities(this.manager.getChanges(), format) as string;
  }

  /** Makes the changes of such a text again. */
  importChanges(text: string): void {
    this.manager.importEntities(text);
  }

  /**
   * Saves every pending change. When it fails, the changes stay pending. Where somebody else has written meanwhile, the
   * user sees both texts and says which one stays.
   */
  async commit(): Promise<Entity[]> {
    for (;;) {
      try {
        const { entities } = await this.network.saveChanges(this.manager);
        UnitOfWork.savedOrRejected.next({ entities, rejected: false });
        return entities;
      } catch (error) {
        const { entityErrors = [] } = error as { readonly entityErrors?: readonly Conflict[] };
        if (!entityErrors.length || entityErrors.some(({ errorName }) => errorName !== 'changed'))
          throw error;
        for (const conflict of entityErrors) await this.choose(conflict);
      }
    }
  }

  private async choose({ entity, propertyName, custom: { stored } }: Conflict): Promise<void> {
    const own = entity.getProperty!(propertyName);
    const { label = '', values, none } = shown[propertyName] ?? {};
    const isDate = entity.entityType.getDataProperty(propertyName).dataType === DataType.DateTime;
    const textOf = (value: unknown) => {
      if (value && isDate) return writeDate(new Date(value as string | Date));
      const key = values?.[Number(value)] ?? (value ? undefined : none);
      return key ? this.text(key) : String(value ?? '');
    };
    const answer = await this.alert.show({
      header: 'CHANGED_MEANWHILE',
      message: html`<p>${label && this.text(label)}</p>
        <p><b>${this.text('ALREADY_SAVED')}</b><br />${textOf(stored)}</p>
        <p><b>${this.text('MY_VERSION')}</b><br />${textOf(own)}</p>`,
      buttons: [
        { id: 'stored', text: 'KEEP_SAVED' },
        { id: 'own', text: 'KEEP_MINE' },
      ],
    });
    // It is a change of what stands there by now.
    const originals = entity.entityAspect.originalValues as Record<string, unknown>;
    originals[propertyName] = stored;
    if (answer?.button !== 'own') entity.setProperty!(propertyName, stored);
  }

  private text(key: string): string {
    return String(this.translate.instant(key));
  }

  /** A save that nobody waits for: a failure is shown here. True when everything is saved. */
  async commitInProcess(): Promise<boolean> {
    try {
      await this.commit();
      return true;
    } catch (error) {
      console.error('The save has failed:', error instanceof Error ? error.message : '');
      // The session has ended, and its user has been told.
      if (!this.hasChanges()) return false;
      await this.alert.messageConst(reasonOf(error));
      return false;
    }
  }

  rollback(): void {
    UnitOfWork.savedOrRejected.next({ entities: this.manager.rejectChanges(), rejected: true });
  }

  /** Puts all rows aside as they are, pending changes too; `clear` leaves none here. */
  shelve(key: string, clear = false): void {
    const rows = this.manager.exportEntities(undefined, { asString: false, includeMetadata: false });
    UnitOfWork.shelf.set(key, rows as object);
    if (clear) this.clear();
  }

  /** Brings back what was put aside, in place of the present rows unless they are to stay. False: nothing was. */
  unshelve(key: string, clear = true): boolean {
    const rows = UnitOfWork.shelf.get(key);
    if (!rows) return false;
    if (clear) this.clear();
    this.manager.importEntities(rows);
    UnitOfWork.deleteShelveSet(key);
    return true;
  }

  static deleteShelveSet(key: string): void {
    this.shelf.delete(key);
  }

  clear(): void {
    this.manager.clear();
  }
}

/** What the server has against a save, when it says so. */
export function reasonOf(error: unknown): string {
  const { entityErrors = [] } = error as { readonly entityErrors?: readonly { errorMessage: string }[] };
  return entityErrors.map(({ errorMessage }) => errorMessage).join(' ') || 'SAVE_ERROR';
}
