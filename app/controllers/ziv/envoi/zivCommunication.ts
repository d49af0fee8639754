import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggleModule } from '@angular/material/button-toggle';
import { Editor, noteTools } from '#kit/editor/editor';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { holdPage } from '#kit/page/hold';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { groups } from '../../../common/routes.ts';
import { working } from '../../../common/working.ts';
import { activate } from '../../../layout/activate.ts';
import { Menus } from '../../../layout/menus.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { FilterCommunicationModal } from './filterCommunicationModal.ts';
import { type Groupe, type Selection, parents, withInstallations } from './recipients.ts';
import { type TypeCommunication, ZivCommunicationService } from './zivCommunicationService.ts';

const nobody: Selection = { types: [parents], installations: [], groupes: [] };

/** One SMS or e-mail to the parents or employees of whole installations and groups. */
@Component({
  selector: 'app-ziv-communication',
  templateUrl: './zivCommunication.html',
  styleUrl: './zivCommunication.scss',
  host: { class: 'list-page' },
  imports: [Editor, Field, Icon, MatButton, MatButtonToggleModule],
})
export class ZivCommunication {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly menus = inject(Menus);
  private readonly navigation = inject(Navigation);
  private readonly security = inject(Security);
  private readonly service = inject(ZivCommunicationService);

  protected readonly means = [
    { value: 'sms', text: 'SMS' },
    { value: 'email', text: 'Courriel' },
  ] as const;
  protected readonly type = signal<TypeCommunication>('sms');
  /** A longer text would leave as two messages. */
  protected readonly longest = 153;
  protected readonly noteTools = noteTools;

  protected readonly sms = signal<string | null>('');
  /** The client's name, with which an SMS begins: alone it says nothing. */
  private readonly opening = signal('');
  protected readonly subject = signal<string | null>('');
  protected readonly email = signal<string | null>('');
  /** The letter that has left. Another one is kept nowhere: nobody leaves it behind unasked. */
  private readonly sent = signal<string | null>('');
  private readonly isUnsent = computed(() => !!this.email() && this.email() !== this.sent());

  private readonly groupes = signal<readonly Groupe[]>([]);
  private readonly selection = signal(nobody);
  protected readonly filterOpened = signal(false);
  /** Where the recipients were chosen: in another installation they are others. */
  private readonly chosenIn = signal<number | null>(null);
  protected readonly work = working();

  protected readonly activation = activate({
    title: computed(() => (this.type() === 'sms' ? 'Envoi de SMS' : 'Envoi de courriels')),
    autosave: true,
    load: () => this.load(),
    back: () => this.menus.openFirst(groups.ziv),
  });

  constructor() {
    effect((end) => {
      if (!this.isUnsent()) return;
      end(holdPage());
      const askFirst = async (leave: () => void) => {
        if (!(await this.givesUp())) return;
        release();
        leave();
      };
      const release = untracked(() => this.navigation.hold((leave) => void askFirst(leave)));
      end(release);
    });
  }

  protected async filter(): Promise<void> {
    this.filterOpened.set(true);
    const { selection } = this;
    const params = { selection, groupes: this.groupes(), installations: this.security.getInstallations() };
    await this.common.showUibModal(FilterCommunicationModal, params, { forceFullscreen: true });
  }

  protected readonly send = async (): Promise<void> => {
    const selection = this.selection();
    const question = this.filterOpened()
      ? 'Le message sera envoyé aux destinataires sélectionnés. Voulez-vous poursuivre ?'
      : `Le message sera envoyé à tous les parents de l'installation ${selection.installations[0]?.nom ?? ''}. Voulez-vous poursuivre ?`;
    if (!(await this.confirmDialog.agrees(question, 'Envoyer'))) return;
    const type = this.type();
    const message = (type === 'sms' ? this.sms() : this.email()) ?? '';
    const isSent = await this.service.send(type, {
      ...selection,
      offered: this.groupes(),
      subject: (type === 'email' && this.subject()) || '',
      message: message.trim() === this.opening().trim() ? '' : message,
    });
    if (isSent && type === 'email') this.sent.set(message);
  };

  private givesUp(): Promise<boolean> {
    const message =
      "Votre courriel n'est pas envoyé, et n'est gardé nulle part. Voulez-vous quitter cette page?";
    return this.confirmDialog.agrees(message, 'Quitter');
  }

  private async load(): Promise<void> {
    const installations = this.security.getInstallations();
    const ids = installations.map(({ id }) => id);
    const groupes = (await this.service.getGroupes()).filter((one) => ids.includes(one.installationId));
    this.groupes.set(groupes);
    const installationId = this.security.getInstallationId();
    if (installationId !== this.chosenIn()) this.filterOpened.set(false);
    this.chosenIn.set(installationId);
    if (this.filterOpened()) {
      // What was chosen stays, in the records that have just come.
      const chosen = new Set(this.selection().groupes.map(({ id }) => id));
      this.selection.update((now) => ({ ...now, groupes: groupes.filter(({ id }) => chosen.has(id)) }));
    } else {
      const here = installations.filter(({ id }) => id === installationId);
      this.selection.set(withInstallations(nobody, here, true, groupes));
    }
    const nom = this.datacontext.bureau_coord.base.getAllLocalSync()[0]?.nom;
    this.opening.set(nom ? `${nom}. ` : '');
    if (!this.sms()) this.sms.set(this.opening());
  }
}
