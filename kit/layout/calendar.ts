import { Injectable, type Provider } from '@angular/core';
import {
  DateAdapter,
  MAT_DATE_LOCALE,
  NativeDateAdapter,
  provideNativeDateAdapter,
} from '@angular/material/core';
import { MatDatepickerIntl } from '@angular/material/datepicker';
import { today } from '../timing/house.ts';

/** Weeks begin on Monday, as schedules do, and not on Sunday, as the locale says. */
@Injectable()
class Calendar extends NativeDateAdapter {
  /** The house's, also on a device whose date is wrong. */
  override today(): Date {
    return today();
  }

  override getFirstDayOfWeek(): number {
    return 1;
  }
}

/** What a component needs to show Material's calendar in French. */
export const frenchCalendar: Provider[] = [
  provideNativeDateAdapter(),
  { provide: DateAdapter, useClass: Calendar },
  { provide: MAT_DATE_LOCALE, useValue: 'fr-CA' },
  {
    provide: MatDatepickerIntl,
    useFactory: () =>
      Object.assign(new MatDatepickerIntl(), {
        calendarLabel: 'Calendrier',
        openCalendarLabel: 'Ouvrir le calendrier',
        closeCalendarLabel: 'Fermer le calendrier',
        prevMonthLabel: 'Mois précédent',
        nextMonthLabel: 'Mois suivant',
        prevYearLabel: 'Année précédente',
        nextYearLabel: 'Année suivante',
        prevMultiYearLabel: '24 années précédentes',
        nextMultiYearLabel: '24 années suivantes',
        switchToMonthViewLabel: 'Choisir un jour',
        switchToMultiYearViewLabel: "Choisir le mois et l'année",
      }),
  },
];
