import type { Provider } from '@angular/core';
import { MAT_DATE_LOCALE, provideNativeDateAdapter } from '@angular/material/core';
import { MatDatepickerIntl } from '@angular/material/datepicker';

/** What a component needs to show Material's calendar in French. */
export const frenchCalendar: Provider[] = [
  provideNativeDateAdapter(),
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
        switchToMultiYearViewLabel: 'Choisir le mois et l’année',
      }),
  },
];
