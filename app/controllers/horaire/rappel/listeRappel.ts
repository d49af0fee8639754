import { DatePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { plusDays } from '#domain/rules/cycle';
import { de, prenomNom } from '#domain/rules/noms';
import { roles } from '#domain/rules/roles';
import { live } from '#kit/entities/live';
import { writeTime } from '#kit/fields/write';
import { Icon } from '#kit/icons/icon';
import { Choices } from '../../../common/choices.ts';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Logger } from '../../../common/logger.ts';
import { Navigation, routeParams } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Progress } from '../../../layout/progress.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import type { Candidat } from '../../../services/repositories/liste_rappel.ts';
import { Security } from '../../../services/security.ts';
import { presence } from '../horaires/listes.ts';
import { type Horaire } from '../service/temps.ts';
import { AppelDialog, type Issue } from './appelDialog.ts';
import { genreDe } from './appels.ts';
import { ParametresDialog } from './parametresDialog.ts';
import { parametresInitiaux } from './parametres.ts';

/** Who can take a shift: the manager calls one after the other, until somebody accepts. */
@Component({
  selector: 'app-liste-rappel',
  templateUrl: './listeRappel.html',
  styleUrl: './listeRappel.scss',
  host: { class: 'list-page' },
  imports: [DatePipe, Icon, MatButton],
})
export class ListeRappel {
  protected readonly de = de;
  protected readonly prenomNom = prenomNom;
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly networkManager = inject(NetworkManager);
  private readonly progress = inject(Progress);
  private readonly security = inject(Security);
  private readonly tell = inject(Logger).getLogFn('listeRappel', 'error');
  private readonly id = Number(routeParams()['id']);
  /** Who had the shift when the list was made; nobody where it waits for somebody. */
  private readonly absenteId = signal<string | null>(null);

  protected readonly horaire = signal<Horaire | null>(null);
  /** Somebody may have taken a part of the absence: whoever is called hears the hours that are left. */
  protected readonly aCombler = live(
    () =>
      this.datacontext.horaire.getRemplacements(this.id).find(({ personne_id }) => !personne_id) ??
      this.horaire(),
  );
  protected readonly statuts = signal<readonly Entity<'statut_emploi'>[]>([]);
  protected readonly statut = signal<Entity<'statut_emploi'> | null>(null);
  protected readonly candidats = signal<readonly Candidat[]>([]);
  private readonly raisons = signal<readonly Entity<'appel_raison'>[]>([]);
  private readonly parametres = signal(parametresInitiaux);
  /** What the candidates that are there were asked by. */
  private readonly asked = signal<object | null>(null);
  /** The day of the shift; its end is not part of it. */
  private readonly jour = computed(() => {
    const start = new Date(this.horaire()?.start_time ?? 0);
    start.setHours(0, 0, 0, 0);
    return { start, end: plusDays(start, 1) };
  });

  protected readonly presence = presence;
  protected readonly canShowHoraire = this.security.isUserInRoles([roles.horaire]);
  protected readonly writeTime = writeTime;
  protected readonly genreDe = genreDe;
  protected readonly activation = activate({
    title: 'Liste de rappel',
    autosave: true,
    load: () => this.load(),
  });

  protected async selectStatut(statut: Entity<'statut_emploi'> | null): Promise<void> {
    this.statut.set(statut);
    await this.build();
  }

  protected async showParametres(): Promise<void> {
    const { parametres } = this;
    if (await this.common.showUibModal(ParametresDialog, { parametres }, { popover: true })) {
      await this.build(true);
    }
  }

  protected showRemarques({ personne_nomcomplet, details = [] }: Candidat): Promise<void> {
    const remarques = details.toSorted((a, b) =>
      (a.description ?? '').localeCompare(b.description ?? '', 'fr'),
    );
    return this.choices.showList(personne_nomcomplet ?? 'Message', remarques, 'description');
  }

  protected async call(candidat: Candidat): Promise<void> {
    const personne = this.datacontext.personne.getByIdSync(candidat.personne_id ?? '');
    if (!personne) return this.tell("Le dossier de cet employé n'est pas disponible. Actualisez la liste.");
    const { appelStatut } = this.datacontext.liste_rappel;
    const record = async (issue: Issue) =>
      (issue.statut !== appelStatut.Accepte || (await this.accepte(candidat))) &&
      this.record(personne, issue);
    const params = { personne, raisons: this.raisons(), jour: this.jour(), record };
    const statut = await this.common.showUibModal(AppelDialog, params, { popover: true });
    if (statut === this.datacontext.liste_rappel.appelStatut.Accepte) {
      const { start } = this.jour();
      const day = [start.getFullYear(), start.getMonth(), start.getDate()].join('/');
      // Who plans the week may not have the calendars.
      this.navigation.go(
        this.canShowHoraire ? `/horaire/${personne.id}` : `/listeRappel/${personne.id}/${day}`,
      );
    } else if (statut !== undefined) await this.build();
  }

  /** Whoever is on the list in spite of something gets the shift on purpose only. */
  private async accepte({
    personne_nomcomplet,
    remplacement_possible,
    details = [],
  }: Candidat): Promise<boolean> {
    if (remplacement_possible || !details.length) return true;
    const why = details.map(({ description }) => description).join(', ');
    const message = `${personne_nomcomplet} : ${why}. Voulez-vous lui donner ce quart quand même?`;
    return this.confirmDialog.agrees(message);
  }

  /** Her hours would be paid beside those of her replacement. */
  protected showHoraire(personneId: string): void {
    this.navigation.go(`/horaire/${personneId}`);
  }

  private async load(): Promise<void> {
    const { horaire, liste_rappel } = this.datacontext;
    this.horaire.set(await horaire.getHoraireById(this.id, true));
    if (!this.horaire()) return;
    this.absenteId.set(this.horaire()!.personne_id);
    const { start, end } = this.jour();
    const [statuts, raisons] = await Promise.all([
      liste_rappel.getAllStatut(true),
      liste_rappel.getAllAppelRaison(true),
      liste_rappel.getAllAppelRemplacement(start, end, true),
      horaire.loadReplacements(this.horaire()!),
    ]);
    this.statuts.set(statuts);
    this.raisons.set(raisons);
    this.statut.set(statuts[0] ?? null);
    await this.build(true);
  }

  /** Those who are there already, unless other ones were asked for. */
  private async build(forceRemote = false): Promise<void> {
    const { inclus, excludeRefus, excludeNonRejoint } = this.parametres();
    const candidats = await this.datacontext.liste_rappel.getAll({
      forceRemote: forceRemote || this.asked() !== inclus,
      horaireId: this.id,
      statut: this.statut(),
      ...this.jour(),
      parameters: inclus,
      excludeRefus,
      excludeNonRejoint,
    });
    this.asked.set(inclus);
    this.candidats.set(candidats.toSorted((a, b) => (b.cumul_heure ?? 0) - (a.cumul_heure ?? 0)));
  }

  /** Notes a call. Who accepts has the shift first: a call that stands as accepted without it would mislead. */
  private async record(personne: Entity<'personne'>, issue: Issue): Promise<boolean> {
    const { liste_rappel } = this.datacontext;
    const isAccepted = issue.statut === liste_rappel.appelStatut.Accepte;
    const title = 'Création du remplacement';
    if (isAccepted && !(await this.progress.during(this.remplacer(personne.id!), title))) {
      this.tell("Le remplacement n'a pas été créé : l'horaire a peut-être déjà été comblé.");
      return false;
    }
    const appel = liste_rappel.addAppelRemplacement({ ...issue, personne, horaire: this.horaire()! });
    return this.datacontext.saveOrGiveUp([appel]);
  }

  /** The server answers with this very text once the shift is hers; asking again changes nothing more. */
  private async remplacer(personneId: string): Promise<boolean> {
    const url = `${this.security.getHostName()}/api/liste_rappel/remplace`;
    const params = { horaireId: this.id, personneId };
    try {
      // Another manager may have given it to somebody meanwhile.
      const now = await this.datacontext.horaire.getHoraireById(this.id, true);
      if (!now || ![this.absenteId(), personneId].includes(now.personne_id)) return false;
      return (await this.networkManager.http<unknown>({ url, params })).data === 'true';
    } catch (error) {
      console.error(error);
      return false;
    }
  }
}
