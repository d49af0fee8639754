import {
  Injectable,
  type Signal,
  type WritableSignal,
  computed,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { statutPresence, typePersonne } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { plusDays } from '#domain/rules/cycle';
import { live } from '#kit/entities/live';
import { config } from '../../../common/config.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { aucunDroit, getUserRoles, ifUserThenNoPresence } from './droits.ts';
import {
  type Contexte,
  type Etat,
  type Personne,
  etatPersonne,
  isThisCurrentService,
  presenceIci,
} from './etat.ts';
import {
  type Groupe,
  type PersonneType,
  calculTotaux,
  filtrerPersonneInstallation,
  isPersonneActive,
  placerPersonnes,
  sortPersonnes,
} from './groupes.ts';
import { instSrcOf, optionsOf } from './options.ts';
import { getServiceNow, orderedService, rememberSpeciale, specialeOf } from './periodesScolaires.ts';
import { timeNow } from '#kit/timing/clock';
import { houseTime, today } from '#kit/timing/house';

/** The day as this page has loaded it last: without a network, the next attendance screen goes on with it. */
@Injectable({ providedIn: 'root' })
class DernierJour {
  jour?: Jour;
}

/** Today on the attendance screen: who is in which group, and how everybody is doing. One lives with each screen. */
@Injectable()
export class Jour {
  private readonly datacontext = inject(Datacontext);
  private readonly dernier = inject(DernierJour);
  private readonly security = inject(Security);

  /** The day was loaded once; from then on it is only brought up to date. */
  readonly isLoaded = signal(false);
  readonly options = signal(optionsOf(null));
  readonly droits = signal(aucunDroit);
  /** Arrivals and departures are recorded with their time; else only day codes are, and badge boards do the rest. */
  readonly allowEdit = signal(false);
  readonly isSchool = signal(config.isSchool);
  /** Children or employees. */
  readonly filteredPersonneType = signal<PersonneType>(-1);

  /** The periods of a school's day, in order. */
  readonly orderedService = signal<readonly Entity<'service'>[]>([]);
  private readonly chosenService = signal<Entity<'service'> | null>(null);
  /** The period that the clock told last. */
  private readonly serviceNow = signal<Entity<'service'> | null>(null);
  /** Empty: the whole day. */
  readonly currentService = computed(() => (this.filteredPersonneType() === 2 ? null : this.chosenService()));

  private readonly jour = signal(today(), { equal: (a, b) => a.getTime() === b.getTime() });
  /** Midnight of the day that the cards show. */
  readonly debut = this.jour.asReadonly();
  private readonly instSrc = signal<'dossier' | 'puce'>('dossier');
  private readonly personnes = signal<readonly Personne[]>([]);
  private readonly puces = signal<readonly Entity<'puce'>[]>([]);
  private readonly contrats = signal<readonly Entity<'C_current_contrat_service'>[]>([]);
  private readonly contratDetails = signal<readonly Entity<'C_current_contrat_detail_service'>[]>([]);

  /** The codes that every client has: P, R, A, M, V, B, C… */
  readonly horaireCodes = live(() =>
    this.datacontext.horairecode.getAllLocalSync({ predicate: { bc_id: -1 } }),
  );

  private readonly contexte = computed<Contexte>(() => ({
    jour: this.jour(),
    demain: plusDays(this.jour(), 1),
    isSchool: this.isSchool(),
    serviceId: this.currentService()?.id ?? null,
    installationId: this.security.getInstallationId(),
    codes: this.horaireCodes(),
    contrats: Map.groupBy(this.contrats(), ({ personne_id }) => personne_id),
    contratDetails: Map.groupBy(this.contratDetails(), ({ personne_id }) => personne_id),
  }));
  private readonly etats = new WeakMap<Personne, Signal<Etat>>();

  /** How the person is doing now; a view that reads it follows that person alone. */
  readonly etat = (personne: Personne): Etat => {
    let etat = this.etats.get(personne);
    if (!etat) {
      etat = computed(() => etatPersonne(personne, this.contexte()));
      this.etats.set(personne, etat);
    }
    return etat();
  };

  /** Where moves have brought the children, in the current period. An empty group is the child's own. */
  private readonly deplacements = computed(
    () => {
      const { jour } = this.contexte();
      const isOfService = isThisCurrentService(this.contexte());
      const lieux = this.datacontext.presence_histo.lieux
        // Of two moves in one second, all devices take the same one.
        .getAllLocalSync({ order: 'debut, id' })
        .filter((lieu) => isOfService(lieu) && !!lieu.debut && lieu.debut >= jour);
      return new Map(lieux.map(({ personne_id, mf_id }) => [personne_id, mf_id]));
    },
    { equal: isSameMap },
  );

  /** The group in which the child is now. Where a move or an agreement names a closed one, it is the child's own. */
  getCurrentPresenceLieu(enfant: Personne): string | null {
    const moved = this.deplacements().get(enfant.id);
    const lieu = moved === undefined ? this.groupeOfEntente(enfant) : moved;
    return this.datacontext.milieu_familial.isActive(lieu) ? lieu : enfant.mf_id;
  }

  private groupeOfEntente({ id }: Personne): string | null {
    const isOfService = isThisCurrentService(this.contexte());
    const details = this.contexte().contratDetails.get(id) ?? [];
    return details.find((detail) => isOfService(detail) && detail.mf_id)?.mf_id ?? null;
  }

  /**
   * Puts people in order, who is there first. Taps leave the order alone, so that nobody finds another child under the
   * finger, and so do moves from and to other groups: the same people are put in a new one by a load or another period.
   */
  readonly trier = computed(() => {
    this.personnes();
    this.contexte();
    const order = { ...this.options(), etat: this.etat };
    const known = new Map<string, readonly Personne[]>();
    return (personnes: readonly Personne[]): readonly Personne[] => {
      const who = personnes
        .map(({ id }) => id)
        .sort()
        .join();
      const sorted = known.get(who) ?? untracked(() => sortPersonnes(personnes, order));
      known.set(who, sorted);
      return sorted;
    };
  });

  /** Everybody in her present group, in order. */
  readonly groupes = computed<readonly Groupe[]>(() => {
    const groupes = this.datacontext.milieu_familial.getActiveLocal();
    const personnes = this.personnes();
    const { hasPresenceEmployeAll } = this.droits();
    const trier = this.trier();
    const contexte = this.contexte();
    const lieu = {
      installationId: contexte.installationId,
      instSrc: this.instSrc(),
      puces: new Map(this.puces().map((puce) => [puce.id, puce])),
    };
    this.deplacements();
    return untracked(() => {
      const now = new Date(timeNow());
      const here = personnes.filter(
        (personne) =>
          (isPersonneActive(personne, now) || this.hasCome(personne)) &&
          !this.datacontext.presence_histo.isWithOthers(personne.id) &&
          filtrerPersonneInstallation(personne, presenceIci(personne, contexte), lieu),
      );
      const userId = this.security.getUserId();
      return placerPersonnes({
        groupes,
        enfants: here.filter(({ personne_type_id }) => personne_type_id === typePersonne.enfant),
        employes: here.filter(
          ({ personne_type_id, id }) =>
            personne_type_id === typePersonne.employe && (hasPresenceEmployeAll || id === userId),
        ),
        placeOf: (enfant) => this.getCurrentPresenceLieu(enfant),
        isExpected: (enfant) => !this.etat(enfant).sansHoraire,
      }).map((groupe) => ({ ...groupe, personnes: trier(groupe.personnes) }));
    });
  });

  /** Whoever is in the house has her card, also when the office closes her file meanwhile. */
  private hasCome(personne: Personne): boolean {
    return this.etat(personne).presenceCourrante.statut === statutPresence.sejour;
  }

  /** False: a child whom nobody awaits here, such as one of another installation. */
  hasCard(personne: Personne): boolean {
    return (
      !this.isLoaded() ||
      personne.personne_type_id !== typePersonne.enfant ||
      this.groupes().some(({ personnes }) => personnes.includes(personne))
    );
  }

  /** Of all groups, whichever are shown. */
  readonly totaux = computed(() =>
    calculTotaux(
      this.groupes()
        .filter(({ personne_type_id }) => personne_type_id === this.filteredPersonneType())
        .flatMap(({ personnes }) => personnes),
      this.etat,
    ),
  );

  /** Yesterday's arrivals count no more once the day is over. True: a new day has begun, and waits to be loaded. */
  beginNewDay(): boolean {
    const before = untracked(this.jour);
    this.jour.set(today());
    return untracked(this.jour) !== before;
  }

  /** An earlier screen has loaded this day. */
  isRemembered(): boolean {
    const { jour } = this.dernier;
    return !!jour && untracked(jour.jour).getTime() === today().getTime();
  }

  /** Takes up what the earlier screen knew; what was recorded since is in the cache. */
  recall(): void {
    const own = this.loaded();
    for (const [i, known] of this.dernier.jour!.loaded().entries()) own[i]!.set(untracked(known));
    this.isLoaded.set(true);
  }

  /** What `load` finds out. */
  private loaded(): readonly WritableSignal<unknown>[] {
    return [
      this.allowEdit,
      this.chosenService,
      this.contratDetails,
      this.contrats,
      this.droits,
      this.filteredPersonneType,
      this.instSrc,
      this.isSchool,
      this.jour,
      this.options,
      this.orderedService,
      this.personnes,
      this.puces,
      this.serviceNow,
    ] as WritableSignal<unknown>[];
  }

  /** A screen that stays open goes on with the next period when it begins; one that somebody has chosen instead stays. */
  followPeriods(): void {
    const before = untracked(this.serviceNow);
    this.serviceNow.set(getServiceNow(untracked(this.orderedService), houseTime()));
    if (untracked(this.chosenService) === before) this.chosenService.set(untracked(this.serviceNow));
  }

  selectCurrentService(service: Entity<'service'>): void {
    this.chosenService.set(service);
    rememberSpeciale(service);
  }

  /** Loads the day anew. Options, roles and period are taken over when the screen opens, not under the user's hands. */
  async load(forceRemote: boolean, inBackground = false): Promise<void> {
    const { datacontext } = this;
    const { presence_histo } = datacontext;
    const forced = { forceRemote: true, inBackground };
    const known = datacontext.bureau_coord.getFirstLocal();
    const [, droits, contrats, contratDetails, puces, services] = await Promise.all([
      forceRemote ? datacontext.prime(true) : datacontext.primeCards(),
      getUserRoles(datacontext),
      presence_histo.getAllContrat(forced),
      presence_histo.getAllContratDetail(forced),
      datacontext.puce.getAll({ forceRemote, order: '' }),
      // Schools alone have periods. The list that all screens share has those too that are no longer offered.
      !known || isSchool(known)
        ? datacontext.service.getFromSelect<Entity<'service'>>({ parameters: { all: false } })
        : [],
      // The office may have learnt of one since this device signed in.
      datacontext.allergie_personne.getAll({ ...forced, expands: 'allergie' }),
      datacontext.puce.getAllEducatricePuce({ forceRemote }),
      datacontext.dispo.getAllEducatriceInstallation(forced),
      datacontext.user_option.getAll(forced),
      presence_histo.getAll(forced),
      presence_histo.getPresenceLieu(forced),
      // Without the punches the day's records still tell who is there.
      datacontext.presence_debuts.getAll(forced).catch(console.error),
      datacontext.presence_fins.getAll(forced).catch(console.error),
      datacontext.horaire.getHoraireAujourdhui(forced),
    ]);
    const bc = datacontext.bureau_coord.getFirstLocal();
    const option = datacontext.user_option.getLocal();
    this.jour.set(today());
    this.isSchool.set(isSchool(bc));
    this.allowEdit.set(bc?.presence_allow_edit === 1);
    this.instSrc.set(instSrcOf(option));
    this.droits.set(
      ifUserThenNoPresence(droits, datacontext.personne.getLocalById(this.security.getUserId() ?? '')),
    );
    this.contrats.set(contrats);
    this.contratDetails.set(contratDetails);
    this.puces.set(puces);
    this.readPersonnes();
    // Pictures and documents may have changed too.
    config.generateNewRandom();
    this.dernier.jour = this;
    if (this.isLoaded()) return;
    this.isLoaded.set(true);
    const options = optionsOf(option);
    // In one home there is nowhere to move a child to.
    const presenceDeplacement = options.presenceDeplacement && !this.security.isProvider();
    this.options.set({ ...options, presenceDeplacement });
    this.filteredPersonneType.set(droits.hasPresenceEnfant ? -1 : 2);
    if (!this.isSchool()) return;
    this.orderedService.set(orderedService(services));
    this.followPeriods();
    this.chosenService.update((now) => specialeOf(this.orderedService()) ?? now);
  }

  /** Of the lists that all screens share, only who has a card: the user does not wait for it. */
  async loadBehind(): Promise<void> {
    await this.datacontext.personne.getNewPresence(true, true);
    await this.load(false, true);
  }

  /** A child whose file was made this morning has her card too. Without an answer, those who are known have theirs. */
  async addNew(): Promise<void> {
    if (await this.datacontext.personne.getNewPresence().catch(console.error)) this.readPersonnes();
  }

  private readPersonnes(): void {
    const predicate = { personne_type_id: { in: [-1, 2] } };
    // Each group puts its own in order.
    this.personnes.set(this.datacontext.personne.getAllLocalSync({ predicate, order: '' }));
  }
}

const isSchool = (bc: Entity<'bureau_coord'> | null): boolean => bc?.type === 3;

const isSameMap = <K, V>(a: ReadonlyMap<K, V>, b: ReadonlyMap<K, V>): boolean =>
  a.size === b.size && [...a].every(([key, value]) => b.has(key) && b.get(key) === value);
