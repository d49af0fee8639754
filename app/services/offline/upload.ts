import { inject } from '@angular/core';
import { type Entity, type EntityError, type EntityManager, SaveOptions } from 'breeze-client';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { Logger } from '../../common/logger.ts';
import { Database } from '../database.ts';
import { EntityManagerFactory } from '../entityManagerFactory.ts';
import { NetworkManager } from '../networkManager.ts';
import { type StoredRow, exportOf, merged, typeOf } from '../store/text.ts';
import { statementsOf } from './statements.ts';
import { updatedLocalTableNames } from './tables.ts';

/** Sends the changes that were made without a connection. What is not sent for certain stays on the device. */
export class Upload {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly logger = inject(Logger);
  private readonly warn = this.logger.getLogFn('datacontext', 'warning');
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly manager = inject(EntityManagerFactory).manager;
  private readonly networkManager = inject(NetworkManager);

  /**
   * As one save bundle, from a cache of its own: a refusal leaves nothing behind that a later save would send again.
   * Its tag belongs to the content, so that the server knows it when the answer or the application was lost.
   * Rows that the server refuses by themselves stay on the device and don't hold up the others.
   */
  async asBundle(): Promise<void> {
    const isCurrent = ({ problem }: StoredRow) => !problem;
    const refusals: string[] = [];
    await this.send(isCurrent, async (sets) => {
      const manager = this.manager.createEmptyCopy();
      const rest = this.manager.createEmptyCopy();
      manager.importEntities(merged(sets));
      for (;;) {
        const tag = [...sets.map((set) => set.tag), rest.getChanges().length].join(' ');
        manager.setProperties({ saveOptions: new SaveOptions({ tag }) });
        try {
          await this.networkManager.saveChanges(manager);
          return rest;
        } catch (error) {
          const refused = refusedBy(error);
          if (!refused.length || refused.length === manager.getChanges().length) throw error;
          refusals.push(...refused.map((row) => this.refusal(row, error as Refused)));
          rest.importEntities(exportOf(manager, refused));
          for (const entity of refused) manager.detachEntity(entity);
        }
      }
    });
    if (refusals.length) await this.tellRefusals(refusals);
  }

  /** It stays until its user has read it: she has to do something about each. */
  private async tellRefusals(refusals: readonly string[]): Promise<void> {
    await this.confirmDialog.show({
      title: 'Modifications refusées',
      message: ["Elles restent sur l'appareil :", ...new Set(refusals)].join('\n'),
      okLabel: "J'ai compris",
    });
  }

  /** Whom the row is about, and why the server does not take it. */
  private refusal(row: Entity, { entityErrors = [], message }: Refused): string {
    const { personne_id } = row as { personne_id?: string | null };
    const personne = personne_id && (this.manager.getEntityByKey('personne', personne_id) as Personne | null);
    const own = entityErrors.filter(({ entity }) => entity === row).map(({ errorMessage }) => errorMessage);
    const what = sections[row.entityType.shortName as keyof typeof sections] ?? 'Modification';
    return `${[personne && personne.nomcomplet, what].filter(Boolean).join(', ')} : ${own.join(' ') || message}`;
  }

  /** As text statements, which the server applies; those of earlier versions can be read too. */
  async asStatements(): Promise<void> {
    const isReadable = ({ problem }: StoredRow) => !problem || problem.kind === 'version';
    await this.send(isReadable, async (sets) => {
      const statements = sets.flatMap(this.statements);
      const url = `${config.hostName}/api/inspection/save`;
      if (statements.length) await this.networkManager.http({ method: 'POST', url, data: { statements } });
    });
  }

  /** Gives the support staff a copy; the changes still wait to be sent. */
  async trace(personneId: string | null): Promise<void> {
    await this.covered(async () => {
      const statements = (await this.read()).flatMap(this.statements);
      if (!statements.length) return;
      const url = `${config.hostName}/api/inspection/trace`;
      const data = { statements, traceOnly: true, personneId };
      try {
        await this.networkManager.http({ method: 'POST', url, data, noRetryDialog: true });
        this.logger.getLogFn('datacontext', 'success')('Vos modifications ont été envoyées à Tolvanex.');
      } catch {
        const text = "L'envoi à Tolvanex a échoué. Vos modifications sont toujours sur l'appareil.";
        this.logger.getLogFn('datacontext', 'error')(text);
      }
    });
  }

  /** The same copy as a text for a backup document, with the change sets as they are stored. */
  async backup(): Promise<string> {
    const sets = await this.read();
    const statements = sets.flatMap((set) => {
      const own = this.statements(set);
      return own.length ? [`/****${typeOf(set.row)}****/`, ...own] : [];
    });
    const raw = sets.flatMap(({ row }) => ['', '/*------rawData (Base 64)------ */', '', row.value]);
    return [...howToRead, ...statements, ...raw].join('\n');
  }

  /** `work` sends the change sets that `fits` lets through, and gives back what the server did not take. */
  private async send(
    fits: (set: StoredRow) => boolean,
    work: (sets: readonly StoredRow[]) => Promise<EntityManager | void>,
  ): Promise<void> {
    await this.covered(async () => {
      const sets = await this.read();
      // A type that the model no longer has can't be sent either.
      const sent = sets.filter(
        (set) => fits(set) && this.manager.metadataStore.getAsEntityType(typeOf(set.row), true),
      );
      let rest: EntityManager | void;
      try {
        rest = await work(sent);
      } catch (error) {
        const text = `${config.appErrorPrefix}Erreur enregistrement: ${explain(error)}`;
        this.logger.getLogFn('datacontext', 'error')(text, error);
        throw new Error(text, { cause: error });
      }
      const kept = sets.filter((set) => !sent.includes(set));
      await this.database.deleteLocalData(
        kept.map(({ row }) => row.id),
        rest ?? undefined,
      );
      if (kept.some(({ problem }) => problem?.kind !== 'settings')) {
        this.warn(
          "Des modifications d'un autre profil ou d'une autre version restent sur l'appareil. Choisissez « Envoyer à Tolvanex » pour ne pas les perdre.",
        );
      }
    });
  }

  /** The change sets in the order in which they are sent. */
  private async read(): Promise<StoredRow[]> {
    const place = ({ row }: StoredRow) => (updatedLocalTableNames as readonly string[]).indexOf(typeOf(row));
    return (await this.database.readAll('save')).sort((a, b) => place(a) - place(b));
  }

  private readonly statements = (set: StoredRow) => statementsOf(set, this.manager.metadataStore);

  private async covered(work: () => Promise<void>): Promise<void> {
    this.common.broadcast(config.events.refreshStart, { steps: 2, title: 'Envoi des modifications' });
    try {
      await work();
    } finally {
      this.common.broadcast(config.events.refreshEnd);
    }
  }
}

type Personne = Entity & { readonly nomcomplet: string };
/** Rows in the words of those who made them. */
const sections = {
  presence_debuts: 'arrivée',
  presence_fins: 'départ',
  presence_histo: 'code du jour',
  presence_lieu: 'déplacement',
  presence_depart_personne: 'personne venue chercher',
  horaire: 'journée prévue',
  rapport_visite_resultat: 'rapport de visite',
  rapport_visite_resultat_detail: 'réponse du rapport de visite',
  rapport_visite_resultat_signature: 'signature du rapport de visite',
} as const;

type Refused = Error & { readonly entityErrors?: readonly EntityError[] };

const refusedBy = (error: unknown): Entity[] => [
  ...new Set(((error as Refused).entityErrors ?? []).flatMap(({ entity }) => entity ?? [])),
];

/** What the server refuses at each entity, else its message. */
const explain = (error: unknown): string => {
  const { message, entityErrors } = error as Refused;
  return entityErrors?.map(({ errorMessage }) => errorMessage).join(' ') || message;
};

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
