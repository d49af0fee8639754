import { Injectable, inject } from '@angular/core';
import { codeJour, planifieDans, statutPresence } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { sansCode } from '#domain/rules/notesDuJour';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { type Personne, getHoraireCodeByCode, isThisCurrentService } from '../jour/etat.ts';
import { Jour } from '../jour/jour.ts';
import { timeAfter } from '#kit/timing/clock';
import { today } from '#kit/timing/house';

type Horaire = Entity<'horaire'>;
type PresenceHisto = Entity<'presence_histo'>;

/** The rows of arrivals, departures and day codes. Making them changes the cards; saving them is the caller's. */
@Injectable()
export class Pointages {
  private readonly datacontext = inject(Datacontext);
  private readonly jour = inject(Jour);
  private readonly security = inject(Security);

  noterArriver(personne: Personne, geste?: string): Entity<'presence_debuts'> {
    const depart = this.jour.etat(personne).presenceCourrante.end_time;
    const debut = timeAfter(depart);
    return this.datacontext.presence_debuts.create({ ...this.punch(personne, geste), debut });
  }

  /** Who arrives here is no longer in the other installation, where nobody has recorded it. */
  noterArriverDe(personne: Personne, sejour: PresenceHisto): object[] {
    const { installation_id, service_id, start_time } = sejour;
    const here = this.punch(personne);
    const there = { ...here, installation_id, service_id, fin: timeAfter(start_time) };
    return [this.datacontext.presence_fins.create(there), this.noterArriver(personne, here.geste)];
  }

  noterDepart(personne: Personne): Entity<'presence_fins'> {
    const arrivee = this.jour.etat(personne).presenceCourrante.start_time;
    return this.datacontext.presence_fins.create({ ...this.punch(personne), fin: timeAfter(arrivee) });
  }

  /** Those by which the tap of this arrival has ended her stay in another installation. */
  departsAilleurs(
    { presence_fins }: Personne,
    { installation_id, debut, geste }: Entity<'presence_debuts'>,
  ): Entity<'presence_fins'>[] {
    // Rows that don't know their tap have its time, as long as nobody has corrected it.
    const isOfThisTap = (depart: Entity<'presence_fins'>) =>
      geste && depart.geste ? depart.geste === geste : isJustBefore(depart.fin, debut);
    return presence_fins.filter(
      (depart) => depart.installation_id !== installation_id && isOfThisTap(depart),
    );
  }

  /** The planned day that says why somebody is away, or that the day is a replacement. */
  createHoraire(personne: Personne, code: string): Horaire {
    return this.datacontext.horaire.create(personne, this.security.getInstallationId(), {
      service_id: this.serviceId(),
      start_time: today(),
      end_time: today(1),
      horairecode_id: this.codeId(code),
      mod: planifieDans.horaireEnfants,
      type: 0,
    });
  }

  /** A day code: the planned day and the day's record. */
  createPresenceHisto(personne: Personne, code: string): [Horaire, PresenceHisto] {
    const horaire = this.createHoraire(personne, code);
    const presence = this.datacontext.presence_histo.create(personne, this.security.getInstallationId());
    presence.horairecode_id = this.codeId(code);
    presence.service_id = this.serviceId();
    // Made without a connection, the two are sent in bundles that may not know each other's keys.
    if (this.datacontext.database.isOnline()) presence.horaire_id = horaire.id;
    return [horaire, presence];
  }

  /** Takes back what is planned for the person's period, but no note. */
  removeHoraires(personne: Personne): Horaire[] {
    const rows = personne.horaire.filter(this.isOfPeriod());
    for (const row of rows) {
      const rest = sansCode(row);
      if (rest) Object.assign(row, rest);
      else this.datacontext.horaire.remove(row);
    }
    return rows;
  }

  /** Takes back a replacement that the server was not told: it would await a child whom nobody expects. */
  removeRemplacements(personne: Personne): Horaire[] {
    const rows = personne.horaire
      .filter(this.isOfPeriod())
      .filter(({ id, horairecode_id }) => id! < 0 && horairecode_id === codeJour.remplacement);
    for (const row of rows) this.datacontext.horaire.remove(row);
    return rows;
  }

  /** Takes the day codes of the period away: the person is awaited again. */
  removePresenceHistos(personne: Personne): PresenceHisto[] {
    const rows = this.presencesOf(personne).filter(({ statut }) => statut === statutPresence.codeJour);
    for (const row of rows) this.datacontext.presence_histo.remove(row);
    return rows;
  }

  /** The day's records of the period. */
  presencesOf(personne: Personne): PresenceHisto[] {
    return personne.presence_histo.filter(this.isOfPeriod());
  }

  private punch({ id, bc_id }: Personne, geste: string = crypto.randomUUID()) {
    return {
      personne_id: id,
      bc_id,
      installation_id: this.security.getInstallationId(),
      service_id: this.serviceId(),
      date: today(),
      geste,
    };
  }

  private readonly serviceId = () => this.jour.currentService()?.id ?? null;
  /** Rows of today's present period. The cache holds other days too. */
  private isOfPeriod() {
    const [start, end] = [today(), today(1)];
    const isOfService = isThisCurrentService({ isSchool: this.jour.isSchool(), serviceId: this.serviceId() });
    return (row: Horaire | PresenceHisto): boolean =>
      isOfService(row) && !!row.start_time && row.start_time >= start && row.start_time < end;
  }
  private readonly codeId = (code: string) => getHoraireCodeByCode(this.jour.horaireCodes(), code)!.id;
}

const isJustBefore = (fin: Date | null, debut: Date | null): boolean =>
  !!fin && !!debut && fin <= debut && debut.getTime() - fin.getTime() <= 1000;
