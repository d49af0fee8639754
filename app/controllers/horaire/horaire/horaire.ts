import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { dayNumber, plusMonths } from '#domain/rules/cycle';
import { Avatar } from '#kit/avatar/avatar';
import { Calendar } from '#kit/calendar/calendar';
import { CalendarEntryLook, type CalendarView } from '#kit/calendar/entry';
import { live } from '#kit/entities/live';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { today } from '#kit/timing/house';
import { lookAgain } from '#kit/timing/lookAgain';
import { onNewDay } from '#kit/timing/newDay';
import { Common } from '../../../common/common.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { working } from '../../../common/working.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { faceOf } from '../../../services/grids.ts';
import { Security } from '../../../services/security.ts';
import { entreHeures } from '../horaires/semaine.ts';
import { horairesEmployes, plage } from '../service/temps.ts';
import { EditHoraireDialog } from './editHoraireDialog.ts';
import { EmployeDialog } from './employeDialog.ts';
import { type Evenement, evenementsDe } from './evenement.ts';

/** The shifts of one employee: her own, or of anybody for who sees all schedules. */
@Component({
  selector: 'app-horaire',
  templateUrl: './horaire.html',
  styleUrl: './horaire.scss',
  imports: [Avatar, Calendar, CalendarEntryLook, EmptyIcon, Icon, MatButton],
})
export class Horaire {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly personneId = routeParams()['personneId'] ?? inject(Security).getUserId();

  protected readonly view = signal<CalendarView>('agenda');
  protected readonly views = ['agenda', 'month', 'day'] as const;
  protected readonly date = signal(today());
  protected readonly limits = { start: plusMonths(today(), -1), end: plusMonths(today(), 12) };
  protected readonly showAllEmploye = signal(false);
  protected readonly hasListeRappel = signal(false);
  protected readonly showCadreCouleur = signal(true);
  private readonly selectedId = signal<string | null>(null);
  private readonly edition = working();

  protected readonly employes = live(() => this.datacontext.personne.getAllEmployeSync());
  protected readonly selected = computed(
    () => this.employes().find(({ id }) => id === this.selectedId()) ?? null,
  );
  protected readonly entries = live(() =>
    evenementsDe(this.datacontext.horaire.getAllLocalSync(), this.selectedId()),
  );
  protected readonly faceOf = faceOf;
  protected readonly entreHeures = entreHeures;
  protected readonly plage = plage;

  protected readonly activation = activate({
    title: 'Horaire',
    autosave: true,
    loadingTitle: "Chargement de l'horaire",
    load: async (forceRemote) => {
      const { personne, role_personne, user_option } = this.datacontext;
      const [all, listeRappel] = await Promise.all([
        role_personne.hasHoraireAllEmploye(),
        role_personne.hasListeRappel(),
        user_option.getAll({ forceRemote: true }),
        personne.getEmployeListe({ forceRemote }),
      ]);
      this.showAllEmploye.set(all);
      this.hasListeRappel.set(listeRappel);
      const options = user_option.getLocal();
      this.showCadreCouleur.set(!options || options.presence_cadre_couleur === 1);
      const id = this.selectedId() ?? this.personneId;
      await this.getHoraire(this.employes().some((employe) => employe.id === id) ? id : null);
    },
  });

  constructor() {
    let jour = today();
    onNewDay(() => {
      // Who looks at other days goes on with them.
      if (dayNumber(this.date()) === dayNumber(jour)) this.date.set(today());
      jour = today();
    });
    // Phones keep a page for days, and people go to work by what it shows.
    lookAgain(async () => {
      // What a dialog changes must not be replaced under it.
      if (!this.edition.busy()) await this.loadHoraire(this.selectedId(), true);
    });
  }

  protected async showEmploye(): Promise<void> {
    const params = { employes: this.employes(), showCadreCouleur: this.showCadreCouleur() };
    const id = await this.common.showUibModal(EmployeDialog, params, { popover: true });
    if (!id) return;
    this.selectedId.set(id);
    this.date.set(today());
    await this.activation.reload();
  }

  protected async editEvent(evenement: Evenement): Promise<void> {
    if (!this.hasListeRappel()) return;
    const choix = await this.edition(() =>
      this.common.showUibModal(EditHoraireDialog, evenement, { popover: true }),
    );
    if (choix?.remplacer) this.navigation.go(`/liste_rappel/${choix.remplacer}`);
    else if (choix) await this.activation.reload();
  }

  private async getHoraire(personneId: string | null): Promise<void> {
    await this.loadHoraire(personneId);
    this.selectedId.set(personneId);
  }

  private async loadHoraire(personneId: string | null, inBackground = false): Promise<void> {
    if (!personneId) return;
    const parameters = { personneId };
    const query = { forceRemote: true, parameters, covers: horairesEmployes, inBackground };
    await this.datacontext.horaire.getAll(query);
  }
}
