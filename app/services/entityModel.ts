import { inject } from '@angular/core';
import { config } from '../common/config.ts';
import { EntityManagerFactory } from './entityManagerFactory.ts';
import { NetworkManager } from './networkManager.ts';
import { quietly } from './networkRules.ts';

/**
 * What the entity service says of its types. The device keeps it for the next start, when it is there before the session
 * is. It says nothing of anybody, and so outlives every sign-out.
 */
export class EntityModel {
  private readonly factory = inject(EntityManagerFactory);
  private readonly networkManager = inject(NetworkManager);
  private readonly manager = this.factory.manager;
  private readonly url = this.manager.dataService.qualifyUrl('Metadata');
  private reading?: Promise<boolean>;
  private isInUse = false;

  /** From the device; false when it has none, or none is missing. */
  read(): Promise<boolean> {
    return (this.reading ??= this.readKept());
  }

  /** True the first time, unless work without a connection has brought it. */
  async load(): Promise<boolean> {
    const isFirst = !this.isThere() || (!!this.reading && !this.isInUse);
    if (isFirst && (await this.read())) setTimeout(() => void this.renew(), 10_000);
    else if (!this.isThere()) void keep(this.url, JSON.stringify(await this.manager.fetchMetadata()));
    this.isInUse = true;
    this.factory.extendMetadata();
    return isFirst;
  }

  private isThere(): boolean {
    return this.manager.metadataStore.hasMetadataFor(this.manager.serviceName);
  }

  private async readKept(): Promise<boolean> {
    const model = await kept(this.url);
    if (!model || this.isThere()) return false;
    const { metadataStore, dataService } = this.manager;
    try {
      metadataStore.importMetadata(model);
    } catch (error) {
      console.warn('The kept entity model makes no sense.', error);
    }
    if (metadataStore.isEmpty()) return false;
    metadataStore.addDataService(dataService);
    this.factory.extendMetadata();
    return true;
  }

  /** For the next start. */
  private async renew(): Promise<void> {
    try {
      const request = { ...quietly, url: this.url, responseType: 'text' } as const;
      const { data } = await this.networkManager.http<string>(request);
      // A gateway may answer with a page of its own.
      if ((JSON.parse(data) as { structuralTypes?: object[] }).structuralTypes?.length)
        await keep(this.url, data);
    } catch {
      // The kept one serves once more.
    }
  }
}

/** Browsers offer it at safe addresses alone. */
const open = async () => ('caches' in window ? caches.open('entity-model') : undefined);
/** Another version of the application may know other types. */
const address = (url: string) =>
  new URL(`${url}?v=${encodeURIComponent(config.version)}`, location.href).href;

async function kept(url: string): Promise<string | undefined> {
  try {
    return await (await (await open())?.match(address(url)))?.text();
  } catch (error) {
    console.warn('The kept entity model cannot be read.', error);
    return undefined;
  }
}

async function keep(url: string, model: string): Promise<void> {
  try {
    const cache = await open();
    for (const { url: other } of (await cache?.keys()) ?? []) {
      if (other !== address(url)) await cache?.delete(other);
    }
    await cache?.put(address(url), new Response(model));
  } catch (error) {
    console.warn('The entity model is not kept.', error);
  }
}
