/*
 * Holds today's persons, contracts and display choices, and derives from them the groups, the
 * visible groups and the totals. `load` fills the cache and then the signals; the rest is computed
 * when read. The state of a person comes from `etat`, which keeps one signal per person, so that a
 * punch touches one card. Group membership and order deliberately read those states without
 * tracking, while the totals do track them.
 */
import { Injectable, type Signal, computed, inject, signal, untracked } from '@angular/core';
import type { Entity } from '../../../domain/entities/index.ts';
import { live } from '../../../kit/entities/live.ts';
import { config } from '../../common/config.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { Security } from '../../services/security.ts';
import { type Contexte, type Etat, type Personne, etatPersonne, isThisCurrentService } from './etat.ts';
import {
  type Groupe,
  type Lieu,
  type PersonneType,
  calculTotaux,
  filtrerPersonneInstallation,
  isPersonneActive,
  placerPersonnes,
  sortPersonnes,
} from './groupes.ts';
import { instSrcOf, optionsOf } from './options.ts';

/** Today on the attendance screen: who is in which group, and how everybody is doing. One lives with each screen. */
@Injectable()
export class Jour {
  private readonly datacontext = inject(Datacontext);
  private readonly security = inject(Security);

  /**
   * Defaults, until `load` finds the user's own options.
   */
  readonly options = signal(optionsOf(null));
  /** Punches with a time; else only day codes are recorded here, and badge boards make the punches. */
  readonly allowEdit = signal(false);
  readonly isSchool = signal(config.isSchool);
  /**
   * -1 selects children and 2 employees, the two types that `load` takes from the cache.
   */
  readonly filteredPersonneType = signal<PersonneType>(-1);
  /** Empty: the whole day. */
  readonly currentService = signal<Entity<'service'> | null>(null);
  /**
   * Either a group id or `All`, which switches off the narrowing by group.
   */
  readonly currentGroupe = signal('All');

  private readonly instSrc = signal<'dossier' | 'puce'>('dossier');
  private readonly personnes = signal<readonly Personne[]>([]);
  private readonly puces = signal<readonly Entity<'puce'>[]>([]);
  private readonly contrats = signal<readonly Entity<'C_current_contrat_service'>[]>([]);
  private readonly contratDetails = signal<readonly Entity<'C_current_contrat_detail_service'>[]>([]);

  /**
   * `codes` is declared further down; that works because a computed runs on its first read, after
   * the fields are set. Contracts are grouped by person so that a state needn't search the whole
   * list.
   */
  private readonly contexte = computed<Contexte>(() => ({
    isSchool: this.isSchool(),
    serviceId: this.currentService()?.id ?? null,
    installationId: this.security.getInstallationId(),
    codes: this.codes(),
    contrats: Map.groupBy(this.contrats(), ({ personne_id }) => personne_id),
    contratDetails: Map.groupBy(this.contratDetails(), ({ personne_id }) => personne_id),
  }));
  private readonly codes = live(() =>
    this.datacontext.horairecode.getAllLocalSync({ predicate: { bc_id: -1 } }),
  );
  /**
   * Keyed by the person object, not the id: another object for the same person gets a signal of
   * its own, and an entry can be collected along with its person.
   */
  private readonly etats = new WeakMap<Personne, Signal<Etat>>();

  /** How the person is doing now; a view that reads it follows that person alone. */
  etat(personne: Personne): Etat {
    let etat = this.etats.get(personne);
    if (!etat) {
      // Creating the computed once per person is what keeps results cached between reads; a new
      // context, such as another period, still makes it run again.
      etat = computed(() => etatPersonne(personne, this.contexte()));
      this.etats.set(personne, etat);
    }
    return etat();
  }

  /**
   * The groups with who is in them now, in order. Taps do not change the order: nobody should find another child under
   * the finger. It is made anew after a load, a move, or the choice of another period.
   */
  readonly groupes = computed<readonly Groupe[]>(() => {
    // Each signal meant to trigger a regrouping is read here or in `lieu`, outside `untracked`.
    // One read only further down would leave the groups stale.
    const [personnes, options, milieux, contexte] = [
      this.personnes(),
      this.options(),
      this.datacontext.milieu_familial.getAllLocalSync(),
      this.contexte(),
    ];
    const lieu: Lieu = {
      installationId: contexte.installationId,
      instSrc: this.instSrc(),
      puces: new Map(this.puces().map((puce) => [puce.id, puce])),
    };
    // Filtering and sorting call `etat`. Tracked, each punch would rebuild the groups and move
    // cards about.
    return untracked(() => {
      // Taken once per computation, so a person who stops being active stays listed until
      // something else causes a regrouping.
      const now = new Date();
      const here = personnes.filter(
        (personne) =>
          isPersonneActive(personne, now) &&
          filtrerPersonneInstallation(personne, this.etat(personne).presenceCourrante.presenceHisto, lieu),
      );
      const sort = (list: readonly Personne[]) =>
        sortPersonnes(list, { ...options, etat: (personne) => this.etat(personne) });
      return placerPersonnes({
        groupes: milieux,
        enfants: here.filter(({ personne_type_id }) => personne_type_id === -1),
        employes: here.filter(({ personne_type_id }) => personne_type_id === 2),
        // Tracks nothing itself, but the contract details it depends on belong to the context read
        // above.
        placeOf: (enfant) => this.getCurrentPresenceLieu(enfant),
      }).map((groupe) => ({ ...groupe, personnes: sort(groupe.personnes) }));
    });
  });

  /**
   * Empty groups disappear. The chosen group narrows children only: with a child group selected,
   * employees are still shown in each of their groups.
   */
  readonly groupesAffiches = computed(() =>
    this.groupes().filter(
      ({ id, personne_type_id, personnes }) =>
        personne_type_id === this.filteredPersonneType() &&
        personnes.length > 0 &&
        (personne_type_id === 2 || this.currentGroupe() === 'All' || this.currentGroupe() === id),
    ),
  );

  /**
   * Counts from `groupes`, not from the visible groups, so choosing one group leaves the totals
   * unchanged.
   */
  readonly totaux = computed(() =>
    calculTotaux(
      this.groupes()
        .filter(({ personne_type_id }) => personne_type_id === this.filteredPersonneType())
        .flatMap(({ personnes }) => personnes),
      (personne) => this.etat(personne),
    ),
  );

  /** The group in which the child is now. */
  getCurrentPresenceLieu(enfant: Personne): string | null {
    const details = this.contexte().contratDetails.get(enfant.id) ?? [];
    const isOfService = isThisCurrentService(this.contexte());
    // The first contract detail of the current service that names a group wins; without one the
    // child's own group counts.
    return details.find((detail) => isOfService(detail) && detail.mf_id)?.mf_id ?? enfant.mf_id;
  }

  async load(forceRemote: boolean): Promise<void> {
    const { datacontext } = this;
    // Awaited before the other requests start.
    await datacontext.prime(forceRemote);
    // Used for data that must come from the server even when the caller doesn't force a reload.
    const forced = { forceRemote: true };
    // Only the first five results are named. The others are requested for the cache, which the
    // states and the groups read.
    const [[bc], contrats, contratDetails, puces, options] = await Promise.all([
      datacontext.bureau_coord.getAll(),
      datacontext.presence_histo.getAllContrat(forced),
      datacontext.presence_histo.getAllContratDetail(forced),
      datacontext.puce.getAll({ forceRemote }),
      datacontext.user_option.getAll(forced),
      datacontext.presence_histo.getAll(forced),
      datacontext.presence_debuts.getAll(forced),
      datacontext.presence_fins.getAll(forced),
      datacontext.horaire.getAll({ ...forced, parameters: { aujourdhui: true } }),
    ]);
    const own = options.find(({ id }) => id === this.security.getUserId());
    this.options.set(optionsOf(own));
    this.instSrc.set(instSrcOf(own));
    this.isSchool.set(bc?.type === 3);
    this.allowEdit.set(bc?.presence_allow_edit === 1);
    this.contrats.set(contrats);
    this.contratDetails.set(contratDetails);
    this.puces.set(puces);
    // Persons are read from the cache, not requested in this method, so they must be there by now.
    // No `await` separates these assignments, so no view sees half of a load.
    this.personnes.set(
      datacontext.personne.getAllLocalSync({ predicate: { personne_type_id: { in: [-1, 2] } } }),
    );
  }
}
