import { Component, computed, inject, signal } from '@angular/core';
import { MatAutocomplete, MatOption } from '@angular/material/autocomplete';
import { readStored, writeStored } from '#bridge/storage';
import type { Entity } from '#domain/entities/index';
import { Avatar } from '#kit/avatar/avatar';
import { live } from '#kit/entities/live';
import { SearchBox } from '#kit/fields/searchBox';
import { writeDate } from '#kit/fields/write';
import { Tools } from '#kit/grid/tools';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { media } from '#kit/media/media';
import { mark, matches } from '#kit/text/fold';
import { today } from '#kit/timing/house';
import { Common } from '../../../common/common.ts';
import { getPersonneInitiales } from '../../../common/names.ts';
import { routeParams } from '../../../common/navigation.ts';
import { color } from '../../../common/texts.ts';
import { activate } from '../../../layout/activate.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { WeekFilter } from '../../../services/filters/weekFilter.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';
import { couleursDe } from '../../horaire/service/couleurs.ts';
import type { Plage } from '../horaire/calendrier.ts';
import { HoraireEnfantService } from '../horaire/horaireEnfantService.ts';
import { jourSuivi } from '../horaire/jourSuivi.ts';
import {
  type EnfantEcole,
  type EntenteEcole,
  type JourEcole,
  type LigneEcole,
  type ServiceDuJour,
  joursEcole,
  lignesDe,
  nommer,
  plageOf,
} from './semaine.ts';

type Horaire = Entity<'horaire'>;
interface Groupe {
  readonly id: string;
  readonly nom: string;
}
interface Cherche {
  readonly id: string;
  readonly nom: string | null;
  readonly prenom: string | null;
  readonly mf_id: string | null;
  readonly couleurPhoto: string | null;
}
interface Donnees {
  readonly plage: Plage;
  readonly groupe: string;
  readonly enfants: readonly EnfantEcole[];
  readonly ententes: readonly { readonly personne_id: string; readonly ententes: readonly EntenteEcole[] }[];
}

const options = {
  code: true,
  heures: true,
  groupe: true,
  installation: true,
  note: true,
  photo: true,
  ordre: 0,
  lr: false,
  selectedGroupId: '',
};

function readOptions(): typeof options {
  try {
    return { ...options, ...JSON.parse(readStored('optionsAffNameHoraireEnfant') ?? '{}') };
  } catch {
    return options;
  }
}

/** The school service's planned attendance: a group's children, day by day and service by service. */
@Component({
  selector: 'app-horaire-enfant-ecole',
  templateUrl: './horaireEnfantEcole.html',
  styleUrl: './horaireEnfantEcole.scss',
  imports: [Avatar, EmptyIcon, MatAutocomplete, MatOption, SearchBox, Tools, WeekFilter],
})
export class HoraireEnfantEcole {
  private readonly common = inject(Common);
  private readonly datacontext = inject(Datacontext);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);
  private readonly service = inject(HoraireEnfantService);
  /** A child whom another screen has asked for. */
  private readonly askedId = signal(routeParams()['id'] ?? null);

  private readonly isWide = media('(min-width: 992px)');
  protected readonly oneDayMode = computed(() => !this.isWide());
  private readonly plage = signal(plageOf(today(), this.oneDayMode()), {
    equal: (a, b) => a.debut === b.debut && a.fin === b.fin,
  });
  protected readonly jour = jourSuivi(today(), this.plage);
  protected readonly options = signal(readOptions());
  protected readonly groupes = signal<readonly Groupe[]>([]);
  private readonly donnees = signal<Donnees | null>(null);

  private readonly userOption = live(() => this.datacontext.user_option.getLocal());
  private readonly prenomFirst = live(() => {
    const option = this.userOption();
    return !!option && option.presence_affichage_nom !== 'NOM_PRENOM';
  });
  private readonly showCadreCouleur = live(() => (this.userOption()?.presence_cadre_couleur ?? 1) === 1);

  private readonly periodes = live(() =>
    this.datacontext.horaire_periode.base.getAllLocalSync({
      predicate: { type: 1 },
      order: 'date_fin_periode desc',
    }),
  );
  /** Why nobody is expected on a day, by its date. */
  protected readonly feries = live(() => this.datacontext.ferie.getByDaySync());
  protected readonly jours = computed(() => joursEcole(this.donnees()?.plage ?? this.plage()));
  /** That of the first school day that is shown, else of the last one. */
  private readonly periode = computed(() => {
    const jours = joursEcole(this.plage());
    return [jours[0], jours.at(-1)]
      .map((jour) => this.periodes().find((periode) => jour && isWithin(periode, jour.date)))
      .find(Boolean);
  });
  /** A weekend day, on a phone. */
  protected readonly isClosed = computed(() => !joursEcole(this.plage()).length);
  protected readonly hasNoPeriode = computed(
    () => !this.activation.loading() && !this.activation.failed() && !this.periode(),
  );

  /** Other days or another group in their place would be taken for them. */
  protected readonly hasFailed = computed(() => {
    const donnees = this.donnees();
    const isThere = donnees?.plage === this.plage() && donnees.groupe === this.options().selectedGroupId;
    return !this.activation.loading() && !isThere;
  });

  private readonly lignes = live(() => {
    const donnees = this.donnees();
    if (!donnees) return [];
    const exceptions = this.datacontext.horaire.base.getAllLocalSync().filter(({ type }) => type === 0);
    return lignesDe<Horaire>({ ...donnees, jours: this.jours(), exceptions });
  });
  protected readonly selectedPersonne = signal<Cherche | null>(null);
  protected readonly rangees = computed(() => {
    const chosen = this.selectedPersonne();
    const lignes = new Map(this.lignes().map((ligne) => [ligne.enfant.id, ligne]));
    return nommer(this.donnees()?.enfants ?? [], this.prenomFirst())
      .filter(({ personne }) => !chosen || personne.id === chosen.id)
      .map(({ personne, nomcomplet }) => ({ nomcomplet, ligne: lignes.get(personne.id)! }));
  });

  private readonly searchEnfantList = signal<readonly Cherche[]>([]);
  protected readonly searchText = signal('');
  protected readonly suggestions = computed(() => {
    const text = this.searchText().trim();
    if (!text) return [];
    return nommer(this.searchEnfantList(), this.prenomFirst())
      .filter(({ nomcomplet }) => matches(nomcomplet, text))
      .slice(0, 8);
  });
  protected readonly mark = mark;

  private readonly codes = live(
    () => new Map(this.datacontext.horairecode.base.getAllLocalSync().map((code) => [code.id, code])),
  );
  private readonly couleurs = computed(
    () => new Map([...this.codes()].map(([id, code]) => [id, couleursDe(code)])),
  );

  protected readonly activation = activate({
    title: 'Horaire des enfants',
    autosave: true,
    load: (force) => this.load(force),
  });

  protected codeOf({ horairecode_id }: Horaire) {
    return { lettre: this.codes().get(horairecode_id)?.code, couleurs: this.couleurs().get(horairecode_id) };
  }

  protected faceOf(enfant: EnfantEcole | Cherche) {
    const couleur = 'couleurPhoto' in enfant ? enfant.couleurPhoto : enfant.couleur_photo;
    return {
      photo: this.datacontext.personne.base.getLocalById(enfant.id)?.documentPhoto?.photo,
      initials: getPersonneInitiales(enfant),
      colour: couleur && this.showCadreCouleur() ? color(couleur) : undefined,
    };
  }

  protected isShown(date: string): boolean {
    const periode = this.periode();
    return !!periode && isWithin(periode, date);
  }

  protected loadData({ start }: { readonly start: Date }): void {
    const before = this.plage();
    this.plage.set(plageOf(start, this.oneDayMode()));
    if (this.plage() !== before) void this.activation.reload();
  }

  /** All of its children: the one who was looked for is in another group. */
  protected selectGroupe(selectedGroupId: string): void {
    this.type('');
    this.saveOptions(selectedGroupId);
    void this.activation.reload();
  }

  protected type(text: string): void {
    this.searchText.set(text);
    if (!text) this.selectedPersonne.set(null);
  }

  protected search(enfant: Cherche): void {
    this.choose(enfant);
    void this.activation.reload();
  }

  protected async editHoraire(
    ligne: LigneEcole<Horaire>,
    jour: JourEcole<Horaire>,
    entente: ServiceDuJour<Horaire>,
  ): Promise<void> {
    const { role_personne } = this.datacontext;
    const [{ EditHoraire }, ...corrections] = await Promise.all([
      import('./editHoraire.ts'),
      role_personne.hasAdmin(),
      role_personne.hasBureau(),
      role_personne.hasPresenceEnfantEdit(),
    ]);
    const dernier = this.donnees()!.plage.fin;
    const isCorrected = await this.common.showUibModal<unknown, boolean>(EditHoraire, {
      ligne,
      jour,
      entente,
      dernier,
      mayCorrect: corrections.includes(true),
    });
    if (isCorrected) await this.activation.reload(true);
  }

  /** Her group comes along. */
  private choose(enfant: Cherche): void {
    this.selectedPersonne.set(enfant);
    this.searchText.set(nommer([enfant], this.prenomFirst())[0]!.nomcomplet);
    if (enfant.mf_id && enfant.mf_id !== this.options().selectedGroupId) this.saveOptions(enfant.mf_id);
  }

  private saveOptions(selectedGroupId: string): void {
    this.options.update((before) => ({ ...before, selectedGroupId }));
    try {
      writeStored('optionsAffNameHoraireEnfant', JSON.stringify(this.options()));
    } catch {
      // The choice holds for as long as the screen is open.
    }
  }

  private async load(force: boolean): Promise<void> {
    const plage = this.plage();
    if (force || !this.donnees()) await this.loadLists(plage);
    const groupe = this.options().selectedGroupId;
    const before = this.donnees();
    const isSame = before?.plage === plage && before.groupe === groupe;
    // The user may have gone on meanwhile: the next load brings those days.
    if (!this.periode() || plage !== this.plage() || (!force && isSame)) return;
    const asked = this.ask<Donnees['enfants']>('horaire_enfants', plage, groupe);
    const [enfants, ententes] = await Promise.all([
      asked,
      this.ask<Donnees['ententes']>('ententes', plage, groupe),
      asked.then((enfants) => this.service.getAllHoraireEnfant(plage, groupe, enfants)),
    ]);
    this.donnees.set({ plage, groupe, enfants, ententes });
  }

  private async loadLists(plage: Plage): Promise<void> {
    const [groupes, enfants] = await Promise.all([
      this.ask<readonly Groupe[]>('groupes', plage),
      this.ask<readonly Cherche[]>('searchEnfantList', plage),
      this.service.getHorairePeriode(true),
      this.datacontext.user_option.base.getAll(),
      this.datacontext.ferie.base.getAll({ forceRemote: true }),
    ]);
    this.groupes.set(groupes);
    this.searchEnfantList.set(enfants.filter(({ mf_id }) => mf_id));
    if (!this.options().selectedGroupId && groupes[0]) this.saveOptions(groupes[0].id);
    const asked = this.searchEnfantList().find(({ id }) => id === this.askedId());
    this.askedId.set(null);
    if (asked) this.choose(asked);
  }

  private ask<T>(path: string, { debut, fin }: Plage, mfId?: string): Promise<T> {
    const installationId = this.security.getInstallationId();
    const params = { installationId, mfId, paramDateDebut: debut, paramDateFin: fin };
    return this.networkManager.ask(`horairesEcole/${path}`, { params });
  }
}

const isWithin = ({ date_debut, date_fin_periode }: Entity<'horaire_periode'>, date: string): boolean =>
  !!date_debut && !!date_fin_periode && writeDate(date_debut) <= date && date <= writeDate(date_fin_periode);
