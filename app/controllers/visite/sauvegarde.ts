import { Injectable, computed, inject, signal, untracked } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { wait } from '#kit/timing/wait';
import { Logger } from '../../common/logger.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { hasLostSession } from '../../services/networkRules.ts';
import { brouillons } from './brouillons.ts';

type Rapport = Entity<'rapport_visite_resultat'>;
type Issue = 'saved' | 'refused' | 'underway';

/** Milliseconds within which a connection that is there has saved or brought a report. */
export const patience = 5000;

/** Saves what is entered in reports: at the server, or on the device while it works without a connection. */
@Injectable({ providedIn: 'root' })
export class Sauvegarde {
  private readonly datacontext = inject(Datacontext);
  private readonly logError = inject(Logger).getLogFn('rapport_visite', 'error');
  private readonly running = signal(0);
  /** Something entered has not arrived yet. */
  readonly isSaving = computed(() => this.running() > 0);
  /** The last save failed: what was entered is still there, and the next one takes it along. */
  readonly hasFailed = signal(false);

  /**
   * Saves all that is pending of a report. False: it isn't saved, a message says why, and it stays pending.
   * `inBackground`: the user goes on meanwhile.
   */
  async enregistrer(rapport: Rapport, inBackground = false): Promise<boolean> {
    const { database, rapport_visite } = this.datacontext;
    this.running.update((count) => count + 1);
    const arrived = brouillons.partir(rapport.id);
    let isSaved = false;
    try {
      if (untracked(database.isOnline)) {
        const only = rapport_visite.getChangesOf(rapport.id);
        const geste = gesteDe(rapport);
        isSaved = !only.length || (await this.datacontext.save({ only, geste, inBackground }));
        // She has read what the signed report does not hold, and goes on with the report as it was signed.
        if (!isSaved && (await rapport_visite.closeIfSigned(rapport.id))) arrived();
      } else {
        await rapport_visite.saveLocal();
        isSaved = true;
      }
      if (isSaved) arrived();
    } catch (error) {
      // Whoever signs in again finds it: the device keeps it until then.
      if (!hasLostSession(error)) this.logError((error as Error).message, error);
    } finally {
      this.running.update((count) => count - 1);
      this.hasFailed.set(!isSaved && rapport_visite.getChangesOf(rapport.id).length > 0);
    }
    return isSaved;
  }

  /**
   * Saves while the user waits, but nobody waits for a network that is gone: the save goes on by itself until it
   * arrives, and the visit goes on too. `arrival` ends with the save.
   */
  async avantDeContinuer(rapport: Rapport): Promise<{ issue: Issue; arrival: Promise<Issue> }> {
    const arrival = this.enregistrer(rapport, true).then((isSaved): Issue => (isSaved ? 'saved' : 'refused'));
    return { issue: await Promise.race([arrival, wait(patience).then((): Issue => 'underway')]), arrival };
  }
}

/** The home daycare or installation that a report is about. */
export const nomProprietaire = ({ milieu_familial, installation }: Rapport): string =>
  (milieu_familial ?? installation)?.nom ?? '';

/** A save of the report, in its user's words. */
export const gesteDe = (rapport: Rapport): string =>
  `${rapport.rapport_description ?? 'Rapport'} (${nomProprietaire(rapport)})`;
