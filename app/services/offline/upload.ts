import { inject } from '@angular/core';
import { type EntityError, SaveOptions } from 'breeze-client';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { Logger } from '../../common/logger.ts';
import { Database, type StoredRow } from '../database.ts';
import { EntityManagerFactory } from '../entityManagerFactory.ts';
import { NetworkManager } from '../networkManager.ts';
import type { DataRow } from '../store/localStore.ts';
import { merged } from '../store/text.ts';
import { statementsOf } from './statements.ts';
import { updatedLocalTableNames } from './tables.ts';

/** Sends the changes that were made without a connection. What is not sent for certain stays on the device. */
export class Upload {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly logger = inject(Logger);
  private readonly manager = inject(EntityManagerFactory).manager;
  private readonly networkManager = inject(NetworkManager);

  /**
   * As one save bundle, from a cache of its own: a refusal leaves nothing behind that a later save would send again.
   * Its tag belongs to the content, so that the server knows it when the answer or the application was lost.
   */
  async asBundle(): Promise<void> {
    await this.send(async (sets) => {
      const manager = this.manager.createEmptyCopy();
      manager.importEntities(merged(sets));
      const tag = sets.map((set) => set.tag).join(' ');
      manager.setProperties({ saveOptions: new SaveOptions({ tag }) });
      await this.networkManager.saveChanges(manager);
    });
  }

  /** As text statements, which the server applies. */
  async asStatements(): Promise<void> {
    await this.send(async (sets) => {
      const statements = this.statements(sets);
      if (!statements.length) return;
      const url = `${config.hostName}/api/inspection/save`;
      await this.networkManager.http({ method: 'POST', url, data: { statements } });
    });
  }

  /** Gives the support staff a copy; the changes still wait to be sent. */
  async trace(personneId: string | null): Promise<void> {
    const log = (level: 'success' | 'error', text: string) =>
      this.logger.getLogFn('datacontext', level)(text);
    await this.covered(async () => {
      const { readable, unreadable } = await this.read();
      const statements = [...this.statements(readable), ...unreadable.map(({ value }) => value)];
      if (!statements.length) return;
      const url = `${config.hostName}/api/inspection/trace`;
      const data = { statements, traceOnly: true, personneId };
      try {
        await this.networkManager.http({ method: 'POST', url, data, noRetryDialog: true });
        log('success', 'Vos modifications ont été envoyées à Tolvanex.');
      } catch {
        log('error', "L'envoi à Tolvanex a échoué. Vos modifications sont toujours sur l'appareil.");
      }
    });
  }

  /** The same copy as a text for a backup document. */
  async backup(): Promise<string> {
    const { readable, unreadable } = await this.read();
    const statements = readable.flatMap((set) => {
      const own = statementsOf(set, this.manager.metadataStore);
      return own.length ? [`/****${set.row.id}****/`, ...own] : [];
    });
    const raw = [...readable.map(({ row }) => row), ...unreadable].flatMap(({ value }) => [
      '',
      '/*------rawData (Base 64)------ */',
      '',
      value,
    ]);
    return [...howToRead, ...statements, ...raw].join('\n');
  }

  private async send(work: (sets: readonly StoredRow[]) => Promise<void>): Promise<void> {
    await this.covered(async () => {
      const { readable, unreadable } = await this.read();
      try {
        await work(readable);
      } catch (error) {
        const text = `${config.appErrorPrefix}Erreur enregistrement: ${explain(error)}`;
        this.logger.getLogFn('datacontext', 'error')(text, error);
        throw new Error(text, { cause: error });
      }
      await this.database.deleteLocalData(unreadable.map(({ id }) => id));
      if (!unreadable.length) return;
      this.logger.getLogFn(
        'datacontext',
        'warning',
      )(
        "Des modifications n'ont pas pu être lues et restent sur l'appareil. Choisissez « Envoyer à Tolvanex » pour ne pas les perdre.",
      );
    });
  }

  /** The change sets in the order in which they are sent. Those of types that the model no longer has can't be read. */
  private async read(): Promise<{ readable: StoredRow[]; unreadable: DataRow[] }> {
    const { readable, unreadable } = await this.database.readData('save');
    const place = ({ row }: StoredRow) => (updatedLocalTableNames as readonly string[]).indexOf(row.id);
    const isKnown = ({ row }: StoredRow) => !!this.manager.metadataStore.getAsEntityType(row.id, true);
    return {
      readable: readable.filter(isKnown).sort((a, b) => place(a) - place(b)),
      unreadable: [...unreadable, ...readable.filter((set) => !isKnown(set)).map(({ row }) => row)],
    };
  }

  private readonly statements = (sets: readonly StoredRow[]) =>
    sets.flatMap((set) => statementsOf(set, this.manager.metadataStore));

  private async covered(work: () => Promise<void>): Promise<void> {
    this.common.broadcast(config.events.refreshStart, { steps: 2, title: 'Envoi des modifications' });
    try {
      await work();
    } finally {
      this.common.broadcast(config.events.refreshEnd);
    }
  }
}

/** What the server refuses at each entity, else its message. */
function explain(error: unknown): string {
  const { message, entityErrors } = error as Error & { entityErrors?: readonly EntityError[] };
  return entityErrors?.map(({ errorMessage }) => errorMessage).join(' ') || message;
}

const howToRead = [
  '/*',
  'Pour lire:',
  '* Ouvrir Notepad++',
  '* Créer un nouveau document',
  '* sélectionner encodage Windows-1252 (Menu Encodage -> Codagte de caractères -> Langues d Europe occidentale -> Windows-1252)',
  '* Coller le document ci dessous',
  "* Changer de nouveau l'encodage pour UTF-8",
  '*/',
];
