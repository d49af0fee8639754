import type { Entity } from '#domain/entities/index';

export type Alerte = Entity<'rappel_bc'>;

const none = 212;

/** A new alert begins as its definition says. */
export function choisir(alerte: Alerte, rappel: Entity<'rappel'>): void {
  const { id, description, sujet, type, message, message2, send_type } = rappel;
  Object.assign(alerte, {
    rappel_id: id,
    rappel_description: description,
    sujet,
    statut: type,
    template: message,
    template2: message2,
    send_type,
    frequence_rappel: none,
    unite_rappel: 1,
  });
}
