/*
 * Draws the status notices of the attendance screen from signals owned by other services; nearly
 * all of its state is read, not kept. Each block of the template stands alone, so several notices
 * can show at once. The one state it owns is isLate, which a timer raises when saves have been
 * pending for longer than usual. The buttons hand the user's answer back to the service that holds
 * the matter, and the notice goes when that service's signal changes.
 */
import { DatePipe } from '@angular/common';
import { Component, computed, effect, inject, signal } from '@angular/core';
import { momentOf, silence } from '#kit/hubs/silence';
import { Icon } from '#kit/icons/icon';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Database } from '../../../services/database.ts';
import { Leftovers } from '../../../services/unsent/leftovers.ts';
import { Reload } from '../../../services/unsent/reload.ts';
import { Unsent } from '../../../services/unsent/unsent.ts';
import { Direct } from '../jour/direct.ts';
import { Jour } from '../jour/jour.ts';
import { Enregistrement } from '../saisie/enregistrement.ts';
import { HorsConnexion } from './horsConnexion.ts';

/** Saves are this fast while the network is well, and nobody needs to hear of them. */
const usual = 3000;

/** Tells what the server does not have yet, and what the cards cannot know. Nobody has to do anything about it. */
@Component({
  selector: 'app-envois',
  template: `
    @if (isLost()) {
      <p>
        Cet appareil n'arrive pas à garder les dernières présences notées. Ne fermez pas l'application : il
        essaiera encore. Si ce message reste, libérez de l'espace sur l'appareil.
      </p>
    }
    @if (horsConnexion.personnes(); as personnes) {
      <div>
        Noté hors-connexion et pas encore envoyé, donc absent des cartes : {{ personnes }}.
        <button type="button" (click)="horsConnexion.askAgain()">Mettre à jour</button>
      </div>
    }
    @if (silentSince(); as since) {
      <p>
        <app-icon name="fa-exclamation-triangle" />
        @if (isOnline()) {
          Sans nouvelles des autres appareils depuis
          {{ momentOf(since) }}. Ce qui y est noté n'apparaît pas encore ici.
        } @else {
          Sans nouvelles du serveur depuis {{ momentOf(since) }}. Ce qui a été noté depuis avec une connexion,
          même sur cet appareil, n'apparaît pas ici.
        }
        @if (isOfEarlierDay()) {
          <b>La liste des enfants attendus est aussi celle de ce jour-là.</b>
        }
      </p>
    }
    @if (direct.departsTardifs(); as departs) {
      @if (departs.length) {
        <div>
          Un appareil sans connexion vient seulement d'envoyer ces départs. Vérifiez que personne n'est revenu
          depuis :
          <ul>
            @for (depart of departs; track depart) {
              <li>
                {{ depart.personne.prenom }} {{ depart.personne.nom }}, à {{ depart.heure | date: 'HH:mm' }}
              </li>
            }
          </ul>
          <button type="button" (click)="direct.dropDepartsTardifs()">C'est vérifié</button>
        </div>
      }
    }
    @if (isLate()) {
      <p>
        <app-icon name="fa-wifi" />
        Pas encore enregistré : {{ enAttente() }}. L'envoi se fera de lui-même<span class="long"
          >; vous pouvez continuer</span
        >.
        @if (unsent.isKept()) {
          <span class="long">
            Si la page se ferme, il reprendra à la prochaine connexion de votre équipe sur cet appareil.
          </span>
        } @else {
          Ne fermez pas la page : cet appareil ne peut rien garder.
        }
        @if (leftovers.gestes().length) {
          Déjà noté avant l'ouverture de la page, donc à ne pas refaire :
          {{ leftovers.gestes().join('; ') }}.
        }
        @if (leftovers.anciens().length) {
          <button type="button" (click)="dropAnciens()">Ne plus envoyer les jours passés</button>
        }
      </p>
    }
    @if (unsent.refus().length) {
      <div>
        À refaire, car ce n'est pas enregistré :
        <ul>
          @for (refus of unsent.refus(); track $index) {
            <li>{{ refus }}</li>
          }
        </ul>
        <button type="button" (click)="unsent.dropRefus()">J'ai compris</button>
      </div>
    }
    @if (obstacle() === 'changes') {
      <p>La page se rechargera d'elle-même dès que tout sera enregistré.</p>
    } @else if (obstacle() === 'connection') {
      <p>La page se rechargera d'elle-même dès que la connexion sera rétablie.</p>
    }
  `,
  styles: `
    /* Over the cards: they must not move under the finger when the network comes and goes. */
    :host {
      display: grid;
      position: sticky;
      bottom: 0;
      z-index: 2;
      /* They end the page, as the line below it does: no card looks out from behind them. */
      margin: 0 -12px -12px;
    }

    p,
    div {
      margin: 0;
      padding: 8px 12px;
      border-top: 1px solid var(--app-line);
      background: var(--app-warning-ground);
      color: var(--app-warning);
    }

    /* A whole group may have left: the cards stay within reach. */
    ul {
      max-height: 30vh;
      margin: 4px 0 0;
      overflow: auto;
      padding-inline-start: 20px;
    }

    /* The less it says there, the more cards are seen. */
    @media (width < 600px), (height < 500px) {
      .long {
        display: none;
      }

      p {
        font: var(--mat-sys-body-small);
      }
    }

    button {
      display: block;
      min-height: 44px;
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-decoration: underline;
      cursor: pointer;
    }
  `,
  host: { role: 'status' },
  imports: [DatePipe, Icon],
})
export class Envois {
  /**
   * Late departures are listed until the user confirms them, which calls dropDepartsTardifs() on
   * this same service.
   */
  protected readonly direct = inject(Direct);
  /**
   * Only 'changes' and 'connection' have a text in the template; any other value shows nothing.
   */
  protected readonly obstacle = inject(Reload).obstacle;
  /**
   * This service is not provided in root, so an injector above must supply it. Its personnes() is
   * an empty string when nothing waits, which the template takes as false and so draws no block.
   */
  protected readonly horsConnexion = inject(HorsConnexion);
  /**
   * Chooses the wording of the silence notice: online, it is the other devices that are not heard;
   * offline, it is the server.
   */
  protected readonly isOnline = inject(Database).isOnline;
  private readonly enregistrement = inject(Enregistrement);
  protected readonly enAttente = this.enregistrement.enAttente;
  /**
   * Shown at once, unlike the pending saves: the user must not close the application while this is
   * true.
   */
  protected readonly isLost = this.enregistrement.isLost;
  /**
   * isKept() decides whether the late notice lets the user close the page. The refusals have a
   * block of their own, which doesn't depend on isLate.
   */
  protected readonly unsent = inject(Unsent);
  /**
   * Its gestes and anciens appear only inside the late notice, so neither they nor the button that
   * drops the old days show while isLate is false.
   */
  protected readonly leftovers = inject(Leftovers);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly jour = inject(Jour);
  /**
   * Reduces the count to yes or no, so that the effect below runs again only when waiting begins
   * or ends. A count going from 1 to 2 leaves the running timer alone.
   */
  private readonly isWaiting = computed(() => this.enAttente() > 0);
  protected readonly isLate = signal(false);
  /**
   * Can be empty, in which case the template says nothing. The comparison in isOfEarlierDay then
   * takes Infinity, which is never below the start of the day, so the warning about an earlier day
   * stays off as well.
   */
  protected readonly silentSince = silence(this.direct.knownUntil);
  /**
   * A template reaches only members of its class, so the imported function is exposed here.
   */
  protected readonly momentOf = momentOf;
  /** Nobody has told yet who comes today. */
  protected readonly isOfEarlierDay = computed(
    () => (this.silentSince() ?? Infinity) < this.jour.debut().getTime(),
  );

  constructor() {
    // Saves pending from 0 s to 2.5 s never raise the notice, because the cleanup cancels the
    // timer before its 3000 ms are over. Saves still pending at 3 s raise it, and it stays until
    // the count is back to 0.
    effect((end) => {
      // Comes before the test, so that the notice also goes away when nothing waits any more. The
      // effect writes isLate but doesn't read it, and so can't trigger itself.
      this.isLate.set(false);
      if (!this.isWaiting()) return;
      const timer = setTimeout(() => this.isLate.set(true), usual);
      // Runs before the effect's next run and when the component is destroyed, so no timer
      // outlives the wait it was started for.
      end(() => clearTimeout(timer));
    });
  }

  /** The server may never take them: their user decides when they have waited long enough. */
  protected async dropAnciens(): Promise<void> {
    // The old entries are listed one per line, so the user sees what will be lost before agreeing.
    // Without agreement nothing is dropped.
    const message = `Ce qui suit ne sera plus envoyé, et donc pas enregistré. Ce qui compte encore sera à saisir à la main.\n\n${this.leftovers.anciens().join('\n')}`;
    if (await this.confirmDialog.agrees(message, 'Ne plus envoyer')) await this.leftovers.dropAnciens();
  }
}
