import { inject, signal, untracked } from '@angular/core';
import { type Entity, EntityAction, type EntityError, type ValidationError } from 'breeze-client';
import { takeBack, takeOver } from '#kit/entities/saves';
import { forgetUnread, unreadFields } from '#kit/fields/unread';
import { Common } from '../common/common.ts';
import { ConfirmDialog } from '../common/confirmDialog.ts';
import { Logger } from '../common/logger.ts';
import { Database } from './database.ts';
import { deletedRows, nameOf, tellDeleted, withNewParts } from './deletedRows.ts';
import { EntityManagerFactory } from './entityManagerFactory.ts';
import { fieldLabel, knownLabel } from './fieldDictionary.ts';
import { KeptSaves } from './unsent/keptSaves.ts';
import { NetworkManager, type SaveOptions } from './networkManager.ts';
import { updatedLocalTableNames } from './offline/tables.ts';

/** What a rule or the server refuses. */
export interface ValidationErrorRow {
  readonly propertyLabel: string;
  readonly errorMessage: string;
  readonly value: unknown;
}

const noConnection = `Erreur lors de l'enregistrement.
Veuillez vérifier votre accès internet.
Si vous êtes sur un réseau sans fil (wifi), rapprochez-vous du point d'accès internet (routeur) et essayez de nouveau.`;

/** A row on its way out may be incomplete; nobody could complete it any more. */
const isWritten = ({ entityAspect }: Entity): boolean => entityAspect.entityState.isAddedOrModified();

/** Checks the pending changes, sends them or takes them back. Whatever is not saved stays pending. */
export class Saving {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly database = inject(Database);
  private readonly keptSaves = inject(KeptSaves);
  private readonly logger = inject(Logger);
  readonly manager = inject(EntityManagerFactory).manager;
  private readonly networkManager = inject(NetworkManager);

  /** Rows that leave alone: nobody else saves them or takes them back while they wait for the network. */
  private readonly leaving = new Set<ReadonlySet<Entity>>();
  /** What somebody else has deleted stays in sight until its user has given up what she wrote there. */
  private readonly gone = new WeakSet<Entity>();
  /** What somebody else has written there shows once its user has given up her own. */
  private readonly meanwhile = new WeakMap<Entity, Readonly<Record<string, unknown>>>();
  /** New rows as their screen made them, before anybody wrote in them. */
  private readonly untouched = new WeakMap<Entity, string>();
  /** What the dialog "Validations" shows; empty while it is closed. */
  private readonly refusals = signal<readonly ValidationErrorRow[]>([]);

  constructor() {
    // What a screen or dialog fills in itself, it does at once.
    this.manager.entityChanged.subscribe(({ entity, entityAction }) => {
      if (entity && entityAction === EntityAction.Attach && entity.entityAspect.entityState.isAdded())
        setTimeout(() => this.untouched.set(entity, textOf(entity)));
      // The server has brought the row as it is by now.
      if (entity && [EntityAction.MergeOnSave, EntityAction.MergeOnQuery].includes(entityAction))
        this.meanwhile.delete(entity);
    });
  }

  async save(options: SaveOptions = {}): Promise<boolean> {
    const only = options.only && withNamed(options.only as readonly Entity[]);
    if (only) this.leaving.add(only);
    try {
      if (!only || !options.geste || !untracked(this.database.isOnline))
        return await this.send(options, only);
      const { geste, puis } = options;
      return await this.keptSaves.during({ geste, puis }, [...only], (kept) =>
        this.send({ ...options, ...kept }, only),
      );
    } finally {
      if (only) this.leaving.delete(only);
    }
  }

  isLeaving(row: Entity): boolean {
    return [...this.leaving].some((rows) => rows.has(row));
  }

  private async send(options: SaveOptions, only: ReadonlySet<Entity> | undefined): Promise<boolean> {
    const isValid = only
      ? this.accept([...only].filter(isWritten), options.inBackground ? [] : notUnderstood())
      : this.validate();
    if (!isValid) return false;
    if (!untracked(this.database.isOnline)) return this.saveLocally();
    try {
      await this.networkManager.saveChanges(this.manager, { ...options, only: only && [...only] });
    } catch (error) {
      const { status, entityErrors } = error as { status?: number; entityErrors?: readonly EntityError[] };
      if (entityErrors?.length) return this.refused(entityErrors, options, only);
      throw status === 0 ? new Error(noConnection, { cause: error }) : error;
    }
    if (!options.inBackground) this.logger.getLogFn('datacontext', 'save')('');
    return true;
  }

  /** The server names the rows that it does not take. True: it has taken the others, which is all that was asked. */
  private async refused(
    errors: readonly EntityError[],
    options: SaveOptions,
    only: ReadonlySet<Entity> = new Set(),
  ): Promise<boolean> {
    // She has seen what somebody else wrote, and goes back to her own.
    if (errors.every(({ errorName }) => errorName === 'changed')) {
      for (const { entity, propertyName, custom } of errors) {
        const { stored } = (custom ?? {}) as { stored?: unknown };
        if (entity && propertyName)
          this.meanwhile.set(entity, { ...this.meanwhile.get(entity), [propertyName]: stored });
      }
      return false;
    }
    const deleted = withNewParts(options.withoutDeleted ? deletedRows(errors) : [], only);
    const rest = new Set([...only].filter((row) => !deleted.has(row)));
    if (deleted.size && rest.size) return this.sendWithout(deleted, options, rest);
    for (const { entity, errorName } of errors) if (entity && errorName === 'deleted') this.gone.add(entity);
    void this.show(errors.map(refusalOf));
    return false;
  }

  /** What somebody else has deleted goes once the rest is saved, and its user is told. */
  private async sendWithout(
    deleted: ReadonlySet<Entity>,
    options: SaveOptions,
    rest: ReadonlySet<Entity>,
  ): Promise<boolean> {
    if (!(await this.send(options, rest))) return false;
    void this.confirmDialog.show(tellDeleted(deleted));
    for (const row of deleted) this.manager.detachEntity(row);
    return true;
  }

  /** The device keeps the changes of some types only. */
  private async saveLocally(): Promise<boolean> {
    await this.database.saveAllEntityOfTypes(updatedLocalTableNames, this.manager);
    const kept: readonly string[] = updatedLocalTableNames;
    const isLeft = this.manager.getChanges().some(({ entityType }) => !kept.includes(entityType.shortName));
    if (isLeft) {
      this.logger.getLogFn(
        'datacontext',
        'error',
      )("Une partie des modifications n'est pas enregistrée : elle demande une connexion.");
    }
    return !isLeft;
  }

  /** Only the changes of these types, when there is a list. */
  validate(types?: readonly string[]): boolean {
    return this.accept(
      this.manager
        .getChanges()
        .filter((row) => isWritten(row) && (!types || types.includes(row.entityType.shortName))),
      notUnderstood(),
    );
  }

  private accept(changes: readonly Entity[], unread: readonly ValidationErrorRow[] = []): boolean {
    for (const { entityAspect } of changes) {
      // What the server refused before may be right now: only it can tell.
      for (const error of entityAspect.getValidationErrors()) {
        if (error.isServerError) entityAspect.removeValidationError(error);
      }
      entityAspect.validateEntity();
    }
    const rows = [
      ...unread,
      ...changes.flatMap((entity) =>
        entity.entityAspect.getValidationErrors().map((error) => rowOf(entity, error)),
      ),
    ];
    if (rows.length) void this.show(rows);
    return !rows.length;
  }

  cancel(silent: boolean): void {
    this.takeBack(
      this.manager.getChanges().filter((row) => !this.isLeaving(row)),
      silent,
    );
  }

  /** Takes back what is not saved of these rows. */
  takeBack(rows: readonly Entity[], silent: boolean): void {
    forgetUnread();
    if (!rows.length || !untracked(this.database.isOnline)) return;
    const isTouched = rows.some((row) => this.untouched.get(row) !== textOf(row));
    this.undo(rows);
    if (!silent && isTouched) this.logger.getLogFn('datacontext', 'success')('Modifications annulées');
  }

  /** After a refusal. Where a later save of the same rows is to leave, or is on its way, that one decides. */
  giveUp(rows: readonly object[]): void {
    this.undo((rows as readonly Entity[]).filter((row) => !this.isLeaving(row)));
  }

  private undo(rows: readonly Entity[]): void {
    takeBack(rows);
    for (const row of rows) {
      const stored = this.meanwhile.get(row);
      this.meanwhile.delete(row);
      if (this.gone.has(row)) row.entityAspect.setDetached();
      else if (stored && !row.entityAspect.entityState.isDetached()) takeOver(row as object, stored);
    }
  }

  /** What is refused while the dialog is open, as the departure after a refused arrival, joins what it says. */
  private async show(rows: readonly ValidationErrorRow[]): Promise<void> {
    const said = untracked(this.refusals).map((row) => JSON.stringify(row));
    this.refusals.update((before) => [
      ...before,
      ...rows.filter((row) => !said.includes(JSON.stringify(row))),
    ]);
    if (said.length) return;
    try {
      const { Validations } = await import('./modal/validations.ts');
      await this.common.showUibModal(Validations, this.refusals.asReadonly());
    } finally {
      this.refusals.set([]);
    }
  }
}

/** Their values are still the old ones: saving now would lose what was typed. */
const notUnderstood = (): readonly ValidationErrorRow[] =>
  untracked(unreadFields).map(({ label, text, message }) => ({
    propertyLabel: label,
    errorMessage: message,
    value: text,
  }));

const textOf = (row: Entity): string =>
  JSON.stringify(row.entityType.dataProperties.map(({ name }) => row.getProperty!(name) as unknown));

/** The rows, with the new ones that they name: the server does not know these by their temporary keys. */
function withNamed(rows: readonly Entity[]): Set<Entity> {
  const all = new Set(rows);
  for (const row of all) {
    for (const { name, foreignKeyNames } of row.entityType.navigationProperties) {
      const named = foreignKeyNames?.length ? (row.getProperty!(name) as Entity | null) : null;
      if (named?.entityAspect.entityState.isAdded()) all.add(named);
    }
  }
  return all;
}

const rowOf = ({ entityType }: Entity, { propertyName, errorMessage, context }: ValidationError) => ({
  propertyLabel: propertyName ? fieldLabel(entityType.name, propertyName) : '',
  errorMessage,
  value: (context as { value?: unknown } | null)?.value,
});

/** What the server says of a row, or of the whole. Of many changes, the user must know which one it is. */
const refusalOf = ({ entity, propertyName, errorMessage }: EntityError): ValidationErrorRow => ({
  propertyLabel: entity ? (knownLabel(entity.entityType.name, propertyName ?? '') ?? nameOf(entity)) : '',
  errorMessage,
  value: entity && propertyName ? readable(entity, propertyName) : undefined,
});

/** Another row is known by its name, not by its key. */
function readable(entity: Entity, field: string): unknown {
  const relation = entity.entityType.getDataProperty(field)?.relatedNavigationProperty;
  if (!relation) return entity.getProperty!(field);
  const named = entity.getProperty!(relation.name) as Entity | null;
  return named && nameOf(named);
}
