import { Injectable, inject } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { prioriteLien } from '#domain/rules/liens';
import { prenomNom } from '#domain/rules/noms';
import { live } from '#kit/entities/live';
import { Common } from '../../../common/common.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { wait } from '#kit/timing/wait';
import type { Personne } from '../jour/etat.ts';
import { Jour } from '../jour/jour.ts';
import type { Pickup } from './selectPickup.ts';

/** Periods of preschool: a child who leaves them goes home, whatever the hour. */
const preschool = 'PED';
/** Milliseconds. */
const patience = 1000;

type Contact = Pick<Entity<'v_personne_lien'>, 'aut_venir_chercher' | 'type'>;

/**
 * Whether the person may fetch the child; nothing where the child's file has never told it: of anybody, or of a parent,
 * who needs no authorisation.
 */
export function isAutorise(
  { aut_venir_chercher, type }: Contact,
  contacts: readonly Contact[],
): boolean | undefined {
  const isParent = prioriteLien(type, null) === 1;
  const isTold = !isParent && contacts.some((other) => other.aut_venir_chercher);
  return aut_venir_chercher ?? (isTold ? false : undefined);
}

/** Schools ask who leaves with a child at the end of the day. */
@Injectable()
export class Ramassage {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly jour = inject(Jour);

  /** By the first departure the network may be gone: who fetches the children is known before. */
  async load(forceRemote: boolean): Promise<void> {
    if (!this.isActive()) return;
    const query = { forceRemote, inBackground: true };
    await this.datacontext.personne_lien.getAllV(query).catch(console.error);
  }

  /** Gives what to record beside the departure; nothing when the user changed her mind. */
  async selectPickup(enfant: Personne): Promise<((depart: Entity<'presence_fins'>) => object[]) | undefined> {
    const service = this.jour.currentService();
    if (!service || !this.isAsked()) return () => [];
    const { personne_lien, presence_histo } = this.datacontext;
    const [{ SelectPickup }] = await Promise.all([import('./selectPickup.ts'), this.loadNow(enfant)]);
    const liens = live(() => {
      const contacts = personne_lien.getAllVLocalSync({
        predicate: { personne_id: enfant.id },
        order: 'nom',
      });
      return contacts.map((contact) => ({
        id: contact.id,
        type: contact.type,
        nom: prenomNom(contact),
        lien: personne_lien.getPersonneLienTypeAsString(contact.type),
        // Everybody tied to the child is listed, also who may not fetch her.
        autorise: isAutorise(contact, contacts),
      }));
    });
    const pickup = await this.common.showUibModal<unknown, Pickup>(
      SelectPickup,
      { liens },
      { popover: true },
    );
    if (!pickup) return undefined;
    return ({ geste }) => [
      presence_histo.createPresenceDepartPersonne(enfant, {
        ...pickup,
        geste,
        service_id: service.id,
        mf_id: this.jour.getCurrentPresenceLieu(enfant),
      }),
    ];
  }

  /** Somebody may have lost the right to fetch her since this morning. Nobody waits long for a slow network. */
  private async loadNow({ id }: Personne): Promise<void> {
    const query = { forceRemote: true, inBackground: true, predicate: { personne_id: id } };
    const loaded = this.datacontext.personne_lien.getAllV(query).catch(console.error);
    await Promise.race([loaded, wait(patience)]);
  }

  /** A departure asks now who fetches the child. */
  isAsked(): boolean {
    const service = this.jour.currentService();
    return !!service && this.lastServiceOfDay(service) && this.isActive();
  }

  private isActive(): boolean {
    return !!this.datacontext.bc_switch.getFirstLocal()?.show_pickup;
  }

  /** Special days have one period without hours, which is not the last one of ordinary days. */
  private lastServiceOfDay({ id, import_key, heure_debut }: Entity<'service'>): boolean {
    const last = this.jour.orderedService().findLast((service) => service.heure_debut);
    return import_key === preschool || !heure_debut || last?.id === id;
  }
}
