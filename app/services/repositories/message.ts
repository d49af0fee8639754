import type { Entity } from '#domain/entities/index';
import { wireText } from '#kit/timing/wire';
import { NetworkManager } from '../networkManager.ts';
import { inject } from '@angular/core';
import { AbstractRepository } from './abstract.ts';

export interface SmsSummary {
  readonly total: number;
  readonly totalSortant: number;
  readonly totalReponse: number;
  readonly messages: readonly {
    readonly id: number;
    readonly date_sent: string;
    /** The phone number. */
    readonly to: string;
    readonly nom_complet: string;
    readonly body_final: string;
    readonly date_answered: string | null;
    readonly answer: string | null;
  }[];
}

/** Messages sent, and what became of them. */
export class MessageRepository {
  readonly base = new AbstractRepository('message_destinataire', { order: 'date_sent desc' });
  private readonly networkManager = inject(NetworkManager);

  /** Who was sent something between two moments, as the server knows it now. */
  getAll(debut: Date, fin: Date): Promise<Entity<'message_destinataire'>[]> {
    return this.base.getAll({
      forceRemote: true,
      predicate: { date_sent: { ge: debut, le: fin } },
      expands: 'message,personne',
    });
  }

  /** The SMS of a period and their answers; nothing after a failure. */
  async getSummary(debut: Date, fin: Date): Promise<SmsSummary | null> {
    // Months are those of the house, on any device.
    const params = { dateDebut: wireText(debut, true), dateFin: wireText(fin, true) };
    try {
      return await this.networkManager.ask<SmsSummary>('messages/messages', { params, timeout: 60_000 });
    } catch {
      return null;
    }
  }
}
