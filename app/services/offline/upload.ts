import { inject } from '@angular/core';
import { type Entity, type EntityError, type EntityManager, SaveOptions } from 'breeze-client';
import { capitalized } from '#kit/text/capitalized';
import { Common } from '../../common/common.ts';
import { config } from '../../common/config.ts';
import { events } from '../../common/events.ts';
import { Logger } from '../../common/logger.ts';
import { Database } from '../database.ts';
import { type Subject, nameOf, subjectOf } from '../deletedRows.ts';
import { EntityManagerFactory } from '../entityManagerFactory.ts';
import { NetworkManager } from '../networkManager.ts';
import { quietly } from '../networkRules.ts';
import { type StoredRow, exportOf, isOfOthers, merged, typeOf } from '../store/text.ts';
import { changesOf, formerOf, statementOf, statementsOf } from './statements.ts';
import { updatedLocalTableNames } from './tables.ts';

/** Sends the changes that were made without a connection. What is not sent for certain stays on the device. */
export class Upload {
  private readonly common = inject(Common);
  private readonly database = inject(Database);
  private readonly logger = inject(Logger);
  private readonly warn = this.logger.getLogFn('datacontext', 'warning');
  private readonly manager = inject(EntityManagerFactory).manager;
  private readonly networkManager = inject(NetworkManager);

  /** As one save bundle. Where the network goes meanwhile, it fails: the user needs her cards more. */
  async asBundle(): Promise<void> {
    const rest = this.newRest();
    const kept = await this.send(
      ({ problem }) => !problem,
      (sets) => this.sendBundle(sets, rest),
    );
    await this.reviewRefusals(rest, kept);
  }

  private newRest(): Rest {
    return { manager: this.manager.createEmptyCopy(), refusals: new Map() };
  }

  /**
   * From a cache of its own: a refusal leaves nothing behind that a later save would send again. Rows that the server
   * refuses by themselves don't hold up the others: they are the rest.
   */
  private async sendBundle(sets: readonly StoredRow[], rest: Rest): Promise<EntityManager> {
    const manager = this.manager.createEmptyCopy();
    manager.importEntities(merged(sets));
    for (;;) {
      const tag = tagOf(sets, rest.manager.getChanges().length);
      manager.setProperties({ saveOptions: new SaveOptions({ tag }) });
      try {
        await this.networkManager.saveChanges(manager, { noRetryDialog: true });
        return rest.manager;
      } catch (error) {
        const refused = refusedBy(error);
        if (!refused.length) throw error;
        for (const row of refused) rest.refusals.set(keyOf(row), this.refusal(row, error as Refused));
        rest.manager.importEntities(exportOf(manager, refused));
        for (const entity of refused) manager.detachEntity(entity);
        if (!manager.hasChanges()) return rest.manager;
      }
    }
  }

  /** The user reads what the server refuses, and drops what she needs no more. The others wait for the next try. */
  private async reviewRefusals({ manager, refusals }: Rest, kept: readonly string[]): Promise<void> {
    if (!refusals.size) return;
    const { SelectMultipleItems } = await import('../../common/modal/selectMultipleItems.ts');
    const items = manager
      .getChanges()
      .map((row) => ({ id: keyOf(row), row, description: refusals.get(keyOf(row)) ?? '' }));
    const dropped = await this.common.showUibModal(SelectMultipleItems<(typeof items)[number]>, {
      title: 'Modifications refusées',
      message:
        "Elles restent sur l'appareil jusqu'à la prochaine mise à jour. Cochez celles dont vous n'avez plus besoin.",
      gridName: 'Toutes',
      items,
      action: 'Effacer',
      missing: 'Cochez les modifications à effacer, ou fermez cette fenêtre pour toutes les garder.',
    });
    if (!dropped?.length) return;
    for (const { row } of dropped) manager.detachEntity(row);
    await this.database.deleteLocalData(kept, manager);
  }

  /** Whom the changes that wait on the device are about, in words: the first names, and how many more there are. */
  async persons(): Promise<string> {
    const sets = await this.database.readAll('save');
    const subjects = sets
      .filter((set) => !isOfOthers(set))
      .flatMap(({ data }) => Object.values(data.entityGroupMap).flatMap(({ entities }) => entities))
      .filter(({ entityAspect }) => entityAspect.entityState !== 'Unchanged')
      .map(subjectOf)
      .flatMap(([type, id]) => (id ? [[id, type] as const] : []));
    const personnes = [...new Map(subjects)].map(([id, type]) => this.nameOf([type, id]));
    const known = personnes.filter((nom) => !!nom);
    // The office may have closed a child's file while she was being received.
    const gone = personnes.length - known.length;
    const rest = known.length - mostNames;
    return list.format([
      ...(rest > 1 ? [...known.slice(0, mostNames), `${rest} autres`] : known),
      ...(gone ? [`${gone} ${gone > 1 ? 'personnes' : 'personne'} dont le dossier n'est plus actif`] : []),
    ]);
  }

  private nameOf([type, id]: Subject): string {
    const subject = id && this.manager.getEntityByKey(type, id);
    return subject ? nameOf(subject) : '';
  }

  /** Whom the row is about, and why the server does not take it. */
  private refusal(row: Entity, { entityErrors = [], message }: Refused): string {
    const nom = this.nameOf(subjectOf(row));
    const own = entityErrors.filter(({ entity }) => entity === row).map(({ errorMessage }) => errorMessage);
    const what = sections[row.entityType.shortName as keyof typeof sections] ?? 'Modification';
    // Of a child whose file is gone, the server alone knows the name.
    const about = nom ? `${nom}, ${what}` : capitalized(what);
    return `${about} : ${own.join(' ') || message}`;
  }

  /**
   * As text statements, which the server applies; those of earlier versions can be read too. Where it refuses some, the
   * changes leave as a bundle, which holds back only these.
   */
  async asStatements(): Promise<void> {
    const rest = this.newRest();
    const isReadable = ({ problem }: StoredRow) => !problem || problem.kind === 'version';
    const kept = await this.send(isReadable, async (sets) => {
      const { metadataStore } = this.manager;
      const changes = sets.flatMap((set) => changesOf(set, metadataStore));
      const data = {
        statements: changes.map((change) => statementOf(change, metadataStore)),
        // What they replace: where somebody else has written meanwhile, the user chooses.
        former: changes.map((change) => JSON.stringify(formerOf(change, metadataStore))),
        tag: tagOf(sets),
      };
      const url = `${config.hostName}/api/inspection/save`;
      try {
        if (changes.length)
          await this.networkManager.http({ method: 'POST', url, data, noRetryDialog: true });
        return rest.manager;
      } catch (error) {
        const { data } = error as { readonly data?: { readonly EntityErrors?: unknown } | null };
        if (!data?.EntityErrors || sets.some(({ problem }) => problem)) throw error;
        return this.sendBundle(sets, rest);
      }
    });
    await this.reviewRefusals(rest, kept);
  }

  /** Gives the support staff a copy; the changes still wait to be sent. */
  async trace(personneId: string | null): Promise<void> {
    const statements = await this.covered(async () => (await this.read()).flatMap(this.statements));
    if (!statements.length) return;
    const url = `${config.hostName}/api/inspection/trace`;
    const data = { statements, traceOnly: true, personneId };
    try {
      // Attendance goes on meanwhile.
      await this.networkManager.http({ ...quietly, method: 'POST', url, data, raiseErrorIfOffline: true });
      this.logger.getLogFn('datacontext', 'success')('Vos modifications ont été envoyées à Tolvanex.');
    } catch {
      const text = "L'envoi à Tolvanex a échoué. Vos modifications sont toujours sur l'appareil.";
      this.logger.getLogFn('datacontext', 'error')(text);
    }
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

  /**
   * `work` sends the change sets that `fits` lets through, and gives back what the server did not take. The result names
   * the others, which stay.
   */
  private async send(
    fits: (set: StoredRow) => boolean,
    work: (sets: readonly StoredRow[]) => Promise<EntityManager>,
  ): Promise<string[]> {
    return this.covered(async () => {
      const sets = await this.read();
      // A type that the model no longer has can't be sent either.
      const sent = sets.filter(
        (set) => fits(set) && this.manager.metadataStore.getAsEntityType(typeOf(set.row), true),
      );
      let rest: EntityManager;
      try {
        rest = await work(sent);
      } catch (error) {
        const text = `${config.appErrorPrefix}Erreur enregistrement: ${explain(error)}`;
        this.logger.getLogFn('datacontext', 'error')(text, error);
        throw new Error(text, { cause: error });
      }
      const kept = sets.filter((set) => !sent.includes(set));
      const ids = kept.map(({ row }) => row.id);
      await this.database.deleteLocalData(ids, rest);
      if (kept.some((set) => !isOfOthers(set))) {
        this.warn(
          "Des modifications d'une autre version restent sur l'appareil. Choisissez « Envoyer à Tolvanex » pour ne pas les perdre.",
        );
      }
      return ids;
    });
  }

  /** The change sets in the order in which they are sent. */
  private async read(): Promise<StoredRow[]> {
    const place = ({ row }: StoredRow) => (updatedLocalTableNames as readonly string[]).indexOf(typeOf(row));
    return (await this.database.readAll('save')).sort((a, b) => place(a) - place(b));
  }

  private readonly statements = (set: StoredRow) => statementsOf(set, this.manager.metadataStore);

  private async covered<T>(work: () => Promise<T>): Promise<T> {
    this.common.broadcast(events.refreshStart, { steps: 2, title: 'Envoi des modifications' });
    try {
      return await work();
    } finally {
      this.common.broadcast(events.refreshEnd);
    }
  }
}

/**
 * It belongs to the content: the server knows that again, also from another screen, when the answer or the application
 * was lost. Change sets of earlier versions may have none.
 */
const tagOf = (sets: readonly StoredRow[], refused = 0): string | undefined =>
  sets.every(({ tag }) => tag) ? [...sets.map(({ tag }) => tag), refused].join(' ') : undefined;

const keyOf = ({ entityAspect }: Entity): string => entityAspect.getKey().toString();

const list = new Intl.ListFormat('fr-CA');
const mostNames = 5;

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

/** What the server does not take, and why, by key. */
interface Rest {
  readonly manager: EntityManager;
  readonly refusals: Map<string, string>;
}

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
  '* sélectionner encodage Windows-1252 (Menu Encodage -> Codage de caractères -> Langues d Europe occidentale -> Windows-1252)',
  '* Coller le document ci dessous',
  "* Changer de nouveau l'encodage pour UTF-8",
  '*/',
];
