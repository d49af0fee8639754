/*
 * Offers the printed reports of one side of the application, chosen by the url of the current
 * route, and opens the picked one through ReportService. The route is read once and untracked, so
 * the menu stays the same for the life of the component.
 */
import { Component, inject, untracked } from '@angular/core';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { Navigation } from '../../common/navigation.ts';
import { activate } from '../../layout/activate.ts';
import { Security } from '../../services/security.ts';
import { ReportService } from './service/reportService.ts';

/**
 * The keys are route urls. The cast on `side` checks nothing at run time, so another route to this
 * component needs its own key here.
 */
const menus = {
  '/r_enfant': {
    title: 'Enfants',
    reports: [{ title: 'Sommaire des présences', report: 'PresenceGroupe', icon: 'fa-file-alt' }],
  },
  '/r_employe': {
    title: 'Employés',
    reports: [{ title: "Liste d'ancienneté", report: 'Anciennete', icon: 'fa-users' }],
  },
};

/** The printed reports about children, or about employees. */
@Component({
  selector: 'app-report',
  templateUrl: './report.html',
  styleUrl: './report.scss',
  imports: [EmptyIcon, Icon],
})
export class Report {
  private readonly reportService = inject(ReportService);
  private readonly side = untracked(inject(Navigation).current).route.url as keyof typeof menus;

  /**
   * A school gets null in place of the children's menu; the employees' menu does not depend on
   * this check.
   */
  protected readonly menu =
    this.side === '/r_enfant' && inject(Security).isSchool() ? null : menus[this.side];
  protected readonly activation = activate({ title: 'Rapport', autosave: true, showOfflineMode: false });

  protected open({ title, report }: { readonly title: string; readonly report: string }): void {
    void this.reportService.open({ title, report, params: {} });
  }
}
