import { computed, inject, signal } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { Datacontext } from '../../../../services/datacontext.ts';

/** The documents of a child with the titles of their types, for the two sections that list them. */
export class DocumentsEnfant {
  private readonly datacontext = inject(Datacontext);
  private readonly enfantId: string;
  readonly types = signal<readonly Entity<'enfant_document_type'>[]>([]);
  readonly details = signal<readonly Entity<'enfant_document_detail'>[]>([]);
  readonly titleOf = computed(() => {
    const titles = new Map(this.types().map(({ id, description }) => [id, description]));
    return (type: number | null) => titles.get(type) ?? '';
  });

  constructor(enfantId: string) {
    this.enfantId = enfantId;
  }

  async load(): Promise<void> {
    const { enfant } = this.datacontext;
    const { enfantId } = this;
    const [types, details] = await Promise.all([
      enfant.getAllDocumentType({ forceRemote: true }),
      enfant.getAllDocumentDetails({ forceRemote: true, parameters: { enfantId } }),
      enfant.getAllDocuments({ forceRemote: true, predicate: { personne_id: enfantId } }),
    ]);
    this.types.set(types);
    this.details.set(details);
  }
}
