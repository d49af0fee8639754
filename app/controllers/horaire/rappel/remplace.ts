import { Component, computed, inject, signal } from '@angular/core';
import { plusDays } from '#domain/rules/cycle';
import { live } from '#kit/entities/live';
import { writeDate } from '#kit/fields/write';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { today } from '#kit/timing/house';
import { onNewDay } from '#kit/timing/newDay';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { couleursDe } from '../service/couleurs.ts';
import { type Horaire, horairesEmployes, plage } from '../service/temps.ts';

/** Who is planned today: the one who needs a replacement is chosen here. */
@Component({
  selector: 'app-remplace',
  templateUrl: './remplace.html',
  styleUrl: './remplace.scss',
  host: { class: 'list-page' },
  imports: [EmptyIcon],
})
export class Remplace {
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);

  private readonly jour = signal(today());
  /** Empty: everybody. */
  protected readonly lettre = signal('');
  private readonly horaires = live(() =>
    this.datacontext.horaire.getAllLocalSync({
      predicate: {
        type: 0,
        installation_id: this.security.getInstallationId(),
        start_time: { ge: this.jour(), lt: plusDays(this.jour(), 1) },
        // Attendance keeps the children's days in the same place.
        ...horairesEmployes,
      },
      order: 'personne.nomcomplet',
    }),
  );
  protected readonly lettres = computed(() =>
    [...new Set(this.horaires().flatMap(lettresDe))].sort((a, b) => a.localeCompare(b, 'fr')),
  );
  protected readonly affiches = computed(() => {
    const lettre = this.lettre();
    return this.horaires().filter((row) => !lettre || lettresDe(row).includes(lettre));
  });
  protected readonly couleursDe = couleursDe;
  protected readonly plage = plage;

  protected readonly activation = activate({
    title: 'Liste de rappel',
    autosave: true,
    load: () => {
      this.jour.set(today());
      const predicate = { type: 0, installation_id: this.security.getInstallationId() };
      const parameters = { personneId: '', paramDate: writeDate(today()) };
      const covers = horairesEmployes;
      return this.datacontext.horaire.getAll({ forceRemote: true, predicate, parameters, covers });
    },
  });

  constructor() {
    // Left open overnight it would have people called for the shifts of yesterday.
    onNewDay(() => void this.activation.reload());
  }

  protected select({ id }: Horaire): void {
    this.navigation.go(`/liste_rappel/${id}`);
  }
}

const lettresDe = ({ personne }: Horaire): string[] =>
  [personne?.nom, personne?.prenom].flatMap((name) => name?.trim()[0]?.toUpperCase() ?? []);
