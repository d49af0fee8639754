import {
  DataService,
  DataType,
  EntityManager,
  type EntityQuery,
  JsonResultsAdapter,
  type MetadataStore,
  MetadataStore as Store,
  NamingConvention,
  QueryOptions,
  MergeStrategy,
  ValidationOptions,
} from 'breeze-client';
import { UriBuilderODataAdapter } from 'breeze-client/adapter-uri-builder-odata';
import { HttpAjax, type Send } from './ajax.ts';
import { sendDaysInQueries, sendTimesOfDay } from './days.ts';
import { cachedRow, isOutdated } from './lastSaves.ts';
import { knownRow } from './knownRow.ts';
import { SavingAdapter } from './saves.ts';
import { TrackedModelLibrary, watch } from './tracked.ts';

/**
 * Prepares the entity client, once for the page: its requests leave through `send`. `timesOfDay` names for each type the
 * fields that hold what a clock shows, in whatever zone the device is.
 */
export function setUpEntityClient(
  send: Send,
  timesOfDay: Readonly<Record<string, readonly string[]>> = {},
): void {
  TrackedModelLibrary.register();
  UriBuilderODataAdapter.register();
  HttpAjax.register(send);
  SavingAdapter.register();
  sendDaysInQueries();
  sendTimesOfDay(timesOfDay);
  // The client would take times with a fraction for UTC; the back-end sends local times.
  DataType.parseDateFromServer = (text: string) => new Date(text);
}

/** Property names are the server's own. */
export const newMetadataStore = (): MetadataStore => new Store({ namingConvention: NamingConvention.none });

/** A cache on one entity service, whose changes the views follow. */
export function newEntityManager(serviceName: string, metadataStore: MetadataStore): EntityManager {
  const manager = new EntityManager({
    dataService: new DataService({ serviceName, jsonResultsAdapter: results }),
    metadataStore,
    // Whatever comes from the server, pending changes stay.
    queryOptions: new QueryOptions({ mergeStrategy: MergeStrategy.PreserveChanges }),
    validationOptions: new ValidationOptions({ validateOnAttach: false }),
  });
  watch(manager);
  return manager;
}

/** Rows that answers have brought so far. */
let answered = 0;

/** A row's type: as it says itself, else that of the resource asked for or of the relation it came with. */
const results = new JsonResultsAdapter({
  name: 'tolvanex',
  visitNode: (node, context, place) => {
    if (node == null) return {};
    const store = context!.entityManager.metadataStore;
    const query = context!.query as EntityQuery | undefined;
    const resource = place!.nodeType === 'root' && !query?.selectClause ? query?.resourceName : undefined;
    const name =
      Store.normalizeTypeName(node.$type) ?? (resource && store.getEntityTypeNameForResourceName(resource));
    const entityType = (name && store.getAsEntityType(name, true)) || place!.navigationProperty?.entityType;
    const isOld = entityType && !node.$ref && isOutdated(context!, entityType, node);
    const cached = isOld ? cachedRow(context!, entityType, node) : undefined;
    // By it the client tells which entities an answer has brought; selected fields are plain values.
    const nodeId = (node.$id ?? (entityType && `#${++answered}`)) as string | undefined;
    const known = query && entityType && !node.$ref && !isOld && knownRow(context!, entityType, node);
    if (known) {
      context!.refMap[nodeId!] = known;
      return { nodeRefId: nodeId };
    }
    return {
      entityType,
      nodeId,
      nodeRefId: node.$ref,
      node: cached ? { ...node, ...cached } : undefined,
      ignore: cached === null || (place!.propertyName?.startsWith('$') ?? false),
    };
  },
});
