import { Component, DestroyRef, ErrorHandler, computed, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { calm } from '#kit/timing/calm';
import { painted } from '#kit/timing/painted';
import { Common } from '../../../common/common.ts';
import { events } from '../../../common/events.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Progress } from '../../../layout/progress.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Alphabet } from './alphabet.ts';
import { Avis } from '../avis/avis.ts';
import { Barre } from './barre.ts';
import { fetchDialogs } from '../saisie/dialogues.ts';
import { Direct } from '../jour/direct.ts';
import { Envois } from './envois.ts';
import { GroupeAffiche } from '../carte/groupe.ts';
import { HorsConnexion } from './horsConnexion.ts';
import { Declarations } from '../carte/declarations.ts';
import { Occupation } from './occupation.ts';
import { Pannes } from './pannes.ts';
import { shieldMovedCards } from '../carte/places.ts';
import { Jour } from '../jour/jour.ts';
import { Ramassage } from '../saisie/ramassage.ts';
import { Rechargement } from './rechargement.ts';
import { saisie } from '../saisie/saisie.ts';
import { Selection } from '../jour/selection.ts';
import { Verifications } from './verifications.ts';

/** Cards of the first picture, which everybody waits for; */
const firstRow = 8;
/** those that fill the window of a tablet, in the second one; */
const inWindow = 24;
/** those below it that follow at a time. A tap waits for no more, and each portion lays out the whole page. */
const portion = 40;

/** Today's attendance: every group with its children, and one tap for an arrival or a departure. */
@Component({
  selector: 'app-presence',
  templateUrl: './presence.html',
  styleUrl: './presence.scss',
  imports: [Alphabet, Barre, EmptyIcon, Envois, GroupeAffiche, MatButton, Occupation, Pannes],
  providers: [Direct, Jour, Selection, Verifications, ...saisie],
})
export class Presence {
  protected readonly jour = inject(Jour);
  protected readonly selection = inject(Selection);
  private readonly common = inject(Common);
  private readonly avis = inject(Avis);
  private readonly datacontext = inject(Datacontext);
  private readonly declarations = inject(Declarations);
  private readonly direct = inject(Direct);
  private readonly errors = inject(ErrorHandler);
  private readonly horsConnexion = inject(HorsConnexion);
  private readonly owner = inject(DestroyRef);
  private readonly progress = inject(Progress);
  private readonly ramassage = inject(Ramassage);
  private readonly rechargement = inject(Rechargement);
  private readonly verifications = inject(Verifications);

  /** The day is there, and it is known which part of it. */
  protected readonly showPresence = signal(false);
  private readonly isAsked = signal(false);
  /** Cards that are drawn: the first ones can be tapped before the others are there. */
  private readonly cards = signal(firstRow);
  protected readonly drawn = computed(() => {
    let left = this.cards();
    return this.selection.groupes().flatMap((groupe) => {
      const { length } = groupe.personnes;
      const drawn = { groupe, cards: left < length ? left : Infinity };
      left -= length;
      return drawn.cards > 0 ? drawn : [];
    });
  });

  protected readonly activation = activate({
    title: 'Présence',
    autosave: true,
    showOfflineMode: true,
    showWhenRefreshing: true,
    prime: false,
    load: async (forceRemote) => {
      const isKnown = this.jour.isLoaded() || this.jour.isRemembered();
      if (isKnown && !(await this.rechargement.canLoad())) return this.goOn();
      await this.direct.during(() => this.jour.load(forceRemote));
      this.selection.initialize();
      void this.declarations.load();
      if (this.owner.destroyed) return;
      // Notices and other questions would cover this one.
      void Promise.all([this.show(), this.loadAvis()]).then(() => this.horsConnexion.start());
      void this.complete(forceRemote);
    },
  });

  constructor() {
    const navigation = inject(Navigation);
    this.common.on(events.goOffline, () => navigation.go('/download_locally'));
    shieldMovedCards(this.jour.groupes);
  }

  /** Without a network: children still arrive, also when the educator has looked something up elsewhere. */
  private goOn(): void {
    if (this.jour.isLoaded() || this.owner.destroyed) return;
    this.jour.recall();
    this.direct.listen();
    this.selection.initialize();
    this.cards.set(Infinity);
    void this.show();
  }

  /** Notices of parents show once the cards stand. */
  private async loadAvis(): Promise<void> {
    await painted();
    try {
      await this.direct.hold(this.avis.getAllPresenceArriveeDepart());
    } catch (error) {
      this.errors.handleError(error);
      if (!this.owner.destroyed) this.progress.retry.set(() => void this.activation.reload(true));
    }
  }

  /**
   * Once the first cards stand: the other cards, a few at a time, then what taps on them will ask for, which would hold
   * them up on a slow tablet, and the lists that other screens need.
   */
  private async complete(forceRemote: boolean): Promise<void> {
    await painted();
    const all = () => untracked(this.selection.groupes).flatMap(({ personnes }) => personnes).length;
    while (untracked(this.cards) < all()) {
      this.cards.update((count) => (count < inWindow ? inWindow : count + portion));
      await painted();
    }
    this.cards.set(Infinity);
    void this.jour.addNew();
    void this.verifications.load();
    void this.ramassage.load(forceRemote);
    void fetchDialogs();
    await calm();
    await this.datacontext.prime().catch(console.error);
  }

  /** Schools may ask first for which period; once, when the screen opens. */
  private async show(): Promise<void> {
    if (this.isAsked()) return;
    this.isAsked.set(true);
    const services = this.jour.orderedService();
    if (this.jour.isSchool() && this.jour.options().askService && services.length > 1) {
      const { Periodes } = await import('../jour/periodes.ts');
      const params = { services, current: this.jour.currentService() };
      const service = await this.common.showUibModal(Periodes, params, { box: true });
      if (service) this.jour.selectCurrentService(service);
    }
    this.showPresence.set(true);
  }
}
