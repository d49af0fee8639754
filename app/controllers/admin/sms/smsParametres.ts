import { Component, computed, inject, signal } from '@angular/core';
import { alerte } from '#domain/entities/codes';
import { timeOfDay } from '#domain/entities/timesOfDay';
import { Field } from '#kit/fields/field';
import { Switch } from '#kit/fields/switch';
import { timeOf } from '#kit/fields/write';
import { html } from '#kit/markup/markup';
import { media } from '#kit/media/media';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Volet, Volets } from '../../../layout/volets.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { AlerteService } from '../service/alerteService.ts';
import { parametresClient } from '../service/parametresClient.ts';
import { bascule } from './bascule.ts';
import { type Canal, CanauxService, type ReglagesCanal } from './canaux.ts';
import { Remplacements } from './remplacements.ts';

const longestDelay = 10 * 60;

const onlySms = (product: string) =>
  html`Cette fonctionnalité ne peut pas être utilisée lorsque les propositions de places automatisées sont
    activées. <br /><br />Les propositions de places ne sont disponibles que via SMS. <br /><br />Les
    propositions de places via ${product} seront disponibles dans une prochaine version.`;
const notBesideOthers = html`Cette fonctionnalité ne peut pas être utilisée lorsque les confirmations
  d'absences sont effectuées via le Norvise ou le journal de bord Tolvanex. <br /><br />Les propositions de
  places ne sont disponibles que via SMS. <br /><br />Les propositions de places via le journal de bord
  Tolvanex seront disponibles dans une prochaine version.`;

/** How parents confirm that a child is absent, and to whom a place that falls free is offered. */
@Component({
  selector: 'app-sms-parametres',
  templateUrl: './smsParametres.html',
  imports: [Field, Remplacements, Switch, Volet, Volets],
})
export class SmsParametres {
  private readonly alerteService = inject(AlerteService);
  private readonly canauxService = inject(CanauxService);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly isWide = media('(min-width: 600px)');

  protected readonly absences = this.alerte(alerte.confirmerAbsences);
  protected readonly reponses = this.alerte(alerte.reponseSms);
  protected readonly places = this.alerte(alerte.proposerPlaces);
  protected readonly ribambo = this.canal('ribambo', 'le journal de bord À Ribambo');
  protected readonly norvise = this.canal('norvise', 'le Norvise');

  /** Until then nobody knows what is on. */
  protected readonly isLoaded = signal(false);
  private readonly parametres = parametresClient();
  protected readonly param = this.parametres.param;
  protected readonly delai = () => timeOf(this.param()?.presence_delai);

  protected readonly activation = activate({
    title: () =>
      this.isWide()
        ? "Confirmation d'absence et proposition de place automatisée"
        : 'Confirmation et proposition',
    autosave: true,
    showOfflineMode: false,
    editMode: true,
    load: () => this.load(),
    back: () => this.navigation.go('/settingsMenu'),
  });

  private async load(): Promise<void> {
    const { datacontext } = this;
    const [switches] = await Promise.all([
      this.alerteService.switches(),
      this.parametres.load(),
      this.ribambo.load(),
      this.norvise.load(),
      datacontext.user_option.base.getAll({ forceRemote: true }),
      datacontext.groupe_remplacement.base.getAll({ forceRemote: true }),
    ]);
    this.absences.on.set(!!switches.get(alerte.confirmerAbsences));
    this.reponses.on.set(!!switches.get(alerte.reponseSms));
    this.places.on.set(!!switches.get(alerte.proposerPlaces));
    this.isLoaded.set(true);
  }

  /** Places are offered by SMS alone, so not while other products ask about absences. */
  protected async togglePlaces(): Promise<void> {
    const { places, ribambo, norvise } = this;
    if (!places.on() && (ribambo.on() || norvise.on())) await this.confirmDialog.show(notBesideOthers);
    else await places.toggle();
  }

  /** Without a delay, or with one that is too long, the server asks at once. */
  protected async setDelai(duration: string | null): Promise<void> {
    const time = timeOfDay(duration ?? 'P');
    const minutes = time.getHours() * 60 + time.getMinutes();
    await this.parametres.set({ presence_delai: minutes > longestDelay ? timeOfDay('P') : time });
  }

  private alerte(rappelId: number) {
    return bascule((on) => this.alerteService.switch(rappelId, on));
  }

  private canal(canal: Canal, product: string) {
    const reglages = signal<ReglagesCanal | null>(null);
    const { on, toggle } = bascule((ConfirmationAbsence) =>
      this.canauxService.update(canal, { ...reglages()!, ConfirmationAbsence }),
    );
    return {
      on,
      isClosed: computed(() => !reglages()),
      load: async () => {
        reglages.set(await this.canauxService.get(canal));
        on.set(!!reglages()?.ConfirmationAbsence);
      },
      toggle: async () => {
        if (!on() && this.places.on()) await this.confirmDialog.show(onlySms(product));
        else await toggle();
      },
    };
  }
}
