import { inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { ConfirmDialog } from '../../../../common/confirmDialog.ts';
import type { Porteur } from '../../../puces/service/puceAcces.ts';
import { Puces } from '../../../puces/service/puces.ts';

/** A contact's access badge. Who is not stored yet can't have one. */
export function porteurContact(personne: Entity<'personne'>): Porteur {
  const confirmDialog = inject(ConfirmDialog);
  const puces = inject(Puces);
  return {
    personne,
    isEmploye: false,
    current: async () => (personne.puce_id ? puces.ofPerson(personne.id!) : null),
    mayHave: async () => {
      if (!personne.isNew) return true;
      await confirmDialog.show({
        message: "Le contact doit être créé et enregistré avant d'y associer une puce.",
        okLabel: 'OK',
      });
      return false;
    },
    give: (puce) => puces.giveAccess(personne, puce),
    exchange: (old, puce) => puces.exchange(personne, old.id, puce),
    take: () => puces.takeAccess(personne),
    addModele: (puce, modele) => puces.addModele(personne, puce.id, modele),
  };
}
