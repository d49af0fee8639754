import { Injectable, inject } from '@angular/core';
import { timeNow } from '#kit/timing/clock';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import type { Suite } from '../../../services/unsent/unsent.ts';
import type { Reponse } from './annonces.ts';
import type { Notice } from './avis.ts';
import { Enregistrement } from '../saisie/enregistrement.ts';
import { Gestes } from '../saisie/gestes.ts';
import { Jour } from '../jour/jour.ts';

const [handled, cleared] = [2, 3];
const [pretArrivee, pretDepart] = [6, 7];

/** What educators answer to parents' notices. */
@Injectable()
export class ReponsesAvis {
  private readonly datacontext = inject(Datacontext);
  private readonly enregistrement = inject(Enregistrement);
  private readonly gestes = inject(Gestes);
  private readonly jour = inject(Jour);
  private readonly security = inject(Security);

  async answer(avis: Notice, reponse: Reponse): Promise<void> {
    const personne = avis.personne!;
    const { present } = this.jour.etat(personne);
    switch (reponse) {
      case 'effacer':
        return this.clear([avis]);
      case 'pret': {
        const isArrivee = avis.presence_arrivee_depart_action?.name === 'Notification arrivée';
        avis.presence_arrivee_depart_action_id = isArrivee ? pretArrivee : pretDepart;
        return this.save([avis]);
      }
      case 'present':
      case 'depart': {
        const read = () => this.read([avis], handled);
        // Somebody may have recorded it already; where boards do it, there is only the notice to close.
        if (present !== (reponse === 'depart') || !this.jour.allowEdit()) return this.save(read());
        if (reponse === 'present' && this.jour.etat(personne).isRemplacement) {
          await this.gestes.arriverSansRemplacement(personne, read);
        } else await this.gestes.notePresencePersonne(personne, read);
        return;
      }
      default:
        return this.nextStep(avis, reponse);
    }
  }

  clear(avis: readonly Notice[]): Promise<void> {
    return this.save(this.read(avis, cleared));
  }

  /** The pick-up app hears of the answer, and says by a new notice what comes next. */
  private async nextStep(avis: Notice, action: 'preparing' | 'ready' | 'pickup'): Promise<void> {
    const personne = avis.personne!;
    const close = () => {
      avis.presence_arrivee_depart_status_id = handled;
      return [avis];
    };
    const installationId = this.security.getInstallationId();
    const params = { padId: avis.id, action, installationId };
    const puis = { path: 'presence/checkouthophop', params, isAwaited: true };
    const leaves = action === 'pickup' && this.jour.allowEdit() && this.jour.etat(personne).present;
    // Nobody is told that the child has left when her educator keeps her from leaving with the wrong person.
    if (leaves) await this.gestes.notePresencePersonne(personne, close, puis);
    else await this.save(close(), puis);
  }

  private read(avis: readonly Notice[], status: number): object[] {
    const personne_id = this.security.getUserId();
    return avis.flatMap((one) => {
      one.presence_arrivee_depart_status_id = status;
      const mark = { presence_arrivee_depart_id: one.id, personne_id, date_read: new Date(timeNow()) };
      return [one, this.datacontext.presence_histo.createPresenceArriveeDepartNotification(mark)];
    });
  }

  private async save(rows: readonly object[], puis?: Suite): Promise<void> {
    await this.enregistrement.savePresence('Réponse aux avis des parents', rows, puis);
  }
}
