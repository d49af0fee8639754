import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { optionsInitiales } from '#domain/rules/optionsUsager';
import { live } from '#kit/entities/live';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Switch } from '#kit/fields/switch';
import { html } from '#kit/markup/markup';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Logger } from '../../../common/logger.ts';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { once } from '../../../layout/once.ts';
import { Progress } from '../../../layout/progress.ts';
import { saveAtOnce } from '../../../layout/saveAtOnce.ts';
import { Volet, Volets } from '../../../layout/volets.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { parametresClient } from '../service/parametresClient.ts';
import {
  type Case,
  type Preference,
  cadres,
  cases,
  chosen,
  isTicked,
  preferences,
  turned,
} from './affichage.ts';
import { Choix } from './choix.ts';

const codeEmploye = 0;

/** How the user likes attendance, and the rules of timesheets for those who keep them. Every change is saved at once. */
@Component({
  selector: 'app-parametre',
  templateUrl: './parametre.html',
  styles: `
    .photos {
      display: flex;
      flex-wrap: wrap;
      gap: 6px 16px;
      align-items: center;
    }
    h4 {
      margin: 12px 0 0;
      font: var(--mat-sys-title-small);
    }
  `,
  imports: [ChoiceField, Choix, Field, MatButton, Switch, Volet, Volets],
})
export class Parametre {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly navigation = inject(Navigation);
  private readonly progress = inject(Progress);
  private readonly security = inject(Security);
  private readonly warn = inject(Logger).getLogFn('parametre', 'warning');
  private readonly change = saveAtOnce();

  protected readonly isSchool = this.security.isSchool();
  protected readonly preferences = preferences;
  protected readonly cases = cases.filter(({ schoolOnly }) => this.isSchool || !schoolOnly);
  protected readonly cadres = cadres;
  protected readonly semaines = [1, 2].map((value) => ({ value, text: String(value) }));
  protected readonly modes = [
    { value: 0, text: 'Standard' },
    { value: 1, text: 'Simplifiée' },
  ];

  protected readonly isOnline = this.datacontext.database.isOnline;
  protected readonly hasPresences = signal(false);
  protected readonly hasFeuilles = signal(false);
  private readonly isAdmin = signal(false);
  protected readonly bcSwitch = live(() => this.datacontext.bc_switch.base.getFirstLocal());
  private readonly parametres = parametresClient();
  protected readonly param = this.parametres.param;
  protected readonly setParam = this.parametres.set;
  private readonly options = live(() => this.datacontext.user_option.getLocal() ?? optionsInitiales);
  protected readonly codes = live(() =>
    this.datacontext.horairecode.base
      .getAllLocalSync({ predicate: { type: codeEmploye, transfert_ft: true }, order: 'description' })
      .map(({ id, description }) => ({ value: id!, text: description ?? '' })),
  );

  protected readonly activation = activate({
    title: 'Paramètres',
    autosave: true,
    showOfflineMode: false,
    editMode: true,
    load: () => this.load(),
    back: () => this.navigation.go('/settingsMenu'),
  });

  private async load(): Promise<void> {
    const { role_personne: roles, user_option, bc_switch, horairecode } = this.datacontext;
    const loaded = Promise.all([
      bc_switch.base.getAll(),
      user_option.base.getAll({ forceRemote: true }),
      horairecode.base.getAll(),
    ]);
    await roles.refreshAll();
    const presences = await Promise.all([
      roles.hasPresenceEnfant(),
      roles.hasPresenceEmploye(),
      roles.hasPresenceEmployeAll(),
    ]);
    this.hasPresences.set(presences.includes(true));
    const hasFeuilles = await roles.hasAccesGestionnaireFt();
    // Everybody has preferences here; the parameters of the service are for who looks after the timesheets.
    if (hasFeuilles) await this.parametres.load();
    this.hasFeuilles.set(hasFeuilles);
    this.isAdmin.set(await roles.hasAdmin());
    await loaded;
  }

  protected readonly chosen = (preference: Preference) => chosen(preference, this.options());
  protected readonly isTicked = (box: Case) => isTicked(box, this.options());

  protected choose({ field }: Preference, value: string | number): Promise<boolean> {
    return this.set({ [field]: value });
  }

  protected turn(box: Case): Promise<boolean> {
    return this.set({ [box.field]: turned(box, this.options()) });
  }

  private set(values: Partial<Entity<'user_option'>>): Promise<boolean> {
    return this.change(() => Object.assign(this.datacontext.user_option.getOwn(), values));
  }

  /** Holds for the whole service, so not everybody decides it. */
  protected async turnPickup(): Promise<void> {
    if (!this.isAdmin()) {
      await this.confirmDialog.show({
        title: 'Autorisation',
        message: html`Vous n'êtes pas autorisé à modifier ce paramètre. Communiquez avec la personne
          responsable pour plus de détails.<br /><br />Le rôle 'Administration' est nécessaire.`,
      });
      return;
    }
    await this.change(() => {
      const row = this.bcSwitch() ?? this.datacontext.bc_switch.base.create();
      row.show_pickup = !row.show_pickup;
    });
  }

  protected readonly refreshPhotos = once(async () => {
    const { documents } = this.datacontext;
    const load = async () => {
      // Each group of photos would be tried for half a minute.
      if (!(await this.security.hasInternetConnection())) return false;
      return this.common.isMobile() ? documents.saveAllPhotos() : documents.loadAllPhotos();
    };
    if (!(await this.progress.during(load(), 'Téléchargement des photos')))
      this.warn("Des photos n'ont pas pu être mises à jour : celles d'avant restent. Réessayez plus tard.");
  });
}
