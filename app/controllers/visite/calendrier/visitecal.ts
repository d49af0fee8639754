import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { plusMonths } from '#domain/rules/cycle';
import { typePersonne } from '#domain/entities/codes';
import { Calendar } from '#kit/calendar/calendar';
import { CalendarEntryLook, type CalendarTime, type CalendarView } from '#kit/calendar/entry';
import { live } from '#kit/entities/live';
import { phonenumber, writeTime } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { today } from '#kit/timing/house';
import { Common } from '../../../common/common.ts';
import { getUrlGoogleMaps } from '../../../common/maps.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { type Rendezvous, rendezvous } from './visites.ts';
import { VisiteModal } from './visiteModal.ts';

/** Where agents plan and record their visits to home daycares. Without a connection it is there to read. */
@Component({
  selector: 'app-visitecal',
  templateUrl: './visitecal.html',
  styleUrl: './visitecal.scss',
  imports: [Calendar, CalendarEntryLook, Icon, MatButton],
})
export class Visitecal {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly edition = this.datacontext.edit();

  protected readonly view = signal<CalendarView>('agenda');
  protected readonly limits = { start: plusMonths(today(), -1), end: plusMonths(today(), 3) };
  protected readonly isOnline = this.datacontext.database.isOnline;
  private readonly telephones = live(() => {
    // The one who runs the home now comes after those before her, and is the one to be called.
    const rsgs = this.datacontext.personne.getAllLocalSync({
      predicate: { personne_type_id: typePersonne.employe },
      order: 'statut desc',
    });
    return new Map(rsgs.map(({ mf_id, telephone1 }) => [mf_id, (telephone1 ?? '').trim()]));
  });
  private readonly visites = live(() => this.datacontext.visitemf.getAllLocalSync());
  protected readonly entries = computed(() =>
    this.visites().map((visite) => rendezvous(visite, this.telephones())),
  );
  protected readonly mapsOf = getUrlGoogleMaps;
  protected readonly phonenumber = phonenumber;

  protected readonly activation = activate({
    title: 'Calendrier',
    loadingTitle: 'Chargement des visites',
    autosave: true,
    load: async (forceRemote) => {
      const { domainevaleur, milieu_familial, visitemf } = this.datacontext;
      const [visites] = await Promise.all([
        visitemf.getAll({ forceRemote }),
        domainevaleur.getAll({ forceRemote }),
      ]);
      await milieu_familial.getNamed(visites.map(({ mf_id }) => mf_id));
    },
  });

  protected heures({ start, end, noEnd }: Rendezvous): string {
    return noEnd ? writeTime(start) : `${writeTime(start)} - ${writeTime(end)}`;
  }

  protected add(time: CalendarTime = { start: today(), end: today(1), allDay: true }): void {
    void this.common.showUibModal(VisiteModal, { time }, { popover: true });
  }

  protected open({ visite }: Rendezvous): void {
    if (this.isOnline()) void this.common.showUibModal(VisiteModal, { visite }, { popover: true });
  }

  /** A refused move goes back to where the visit was. */
  protected async move({
    start,
    end,
    allDay,
    entry,
  }: CalendarTime & { readonly entry: Rendezvous }): Promise<void> {
    this.datacontext.visitemf.setTime(entry.visite, { start, end: allDay ? null : end, allDay });
    await this.edition.saveOrGiveUp();
  }
}
