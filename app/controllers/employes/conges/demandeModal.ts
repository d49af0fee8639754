import { DatePipe } from '@angular/common';
import { Component, ErrorHandler, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import type { Entity } from '#domain/entities/index';
import { getStatutDesc } from '#domain/rules/conges';
import { prenomNom } from '#domain/rules/noms';
import { live } from '#kit/entities/live';
import { takeOver } from '#kit/entities/saves';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Logger } from '../../../common/logger.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { NetworkManager } from '../../../services/networkManager.ts';
import { Security } from '../../../services/security.ts';
import { type Demande, etatDemande, isComplete, statut } from './statuts.ts';

interface Params {
  /** Without one, a new one begins. */
  readonly demande?: Demande;
  readonly isManager: boolean;
}

const [fromEmploye, fromManager] = [0, 1] as const;

/** One leave request: its days and reasons, and what both sides wrote. Gives true when the list has changed. */
@Component({
  selector: 'app-demande-modal',
  templateUrl: './demandeModal.html',
  styleUrl: './demandeModal.scss',
  imports: [ChoiceField, DatePipe, Field, Icon, MatButton, ModalFrame],
})
export class DemandeModal {
  readonly modal = inject<Modal<Params, true>>(Modal);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly datacontext = inject(Datacontext);
  private readonly errors = inject(ErrorHandler);
  private readonly networkManager = inject(NetworkManager);
  private readonly security = inject(Security);
  private readonly tell = inject(Logger).getLogFn('demandeConges', 'success');
  private readonly edition = this.datacontext.edit();

  protected readonly isManager = this.modal.params.isManager;
  protected readonly isNew = !this.modal.params.demande;
  /** An employee changes nothing of what she has sent. */
  protected readonly isEditable = this.isNew || this.isManager;
  protected readonly demande = this.modal.params.demande ?? this.create();
  protected readonly employes = this.datacontext.personne
    .getAllEmployeSync()
    .map(({ id, nomcomplet }) => ({ value: id, text: nomcomplet }));
  protected readonly types = live(() =>
    this.datacontext.demande_employe.types
      .getAllLocalSync({ order: 'description' })
      .map(({ id, description }) => ({ value: id, text: description ?? '' })),
  );
  protected readonly dates = live(() =>
    [...this.demande.demande_employe_date].sort((a, b) => Number(a.date) - Number(b.date)),
  );
  protected readonly messages = live(() =>
    [...this.demande.demande_employe_conversation].sort((a, b) => Number(b.date) - Number(a.date)),
  );

  protected readonly onMessages = signal(false);
  protected readonly composing = signal(false);
  protected readonly stopComposing = (): void => this.composing.set(false);
  protected readonly texte = signal<string | null>(null);
  protected readonly work = working();
  /** Perhaps somebody else has answered: the list is to be read again. */
  private readonly wasRefused = signal(false);
  protected readonly canSave = live(() => !this.work.busy() && isComplete(this.demande));
  protected readonly canStart = computed(() => this.demande.statut === statut.recue);
  protected readonly canArchive = live(() => this.isDone() && this.demande.etat === etatDemande.actif);

  protected addDate(date: Date | null): void {
    const isKnown = this.dates().some((one) => Number(one.date) === Number(date));
    if (date && !isKnown) this.datacontext.demande_employe.createDate(this.demande, date);
  }

  protected removeDate(date: Entity<'demande_employe_date'>): void {
    this.datacontext.demande_employe.removeDate(date);
  }

  protected readonly start = () =>
    this.answer(statut.traitement, 'Votre demande est en cours de traitement.');
  protected readonly accept = () => this.answer(statut.accepte, 'Votre demande a été acceptée.');
  protected readonly reject = () => this.answer(statut.refuse, 'Votre demande a été rejetée.');

  protected async save(): Promise<void> {
    await this.work(async () => {
      const texte = this.composing() && this.texte()?.trim();
      const added = texte ? [this.write(texte)] : [];
      if (this.isNew) added.push(this.write('Une nouvelle demande a été saisie.', true));
      await this.send(added);
    });
  }

  protected async archiver(): Promise<void> {
    const question =
      "La demande sera archivée. Toutes les demandes archivées sont accessibles par le filtre 'Archivée'.";
    if (await this.confirmDialog.agrees(question, 'OK')) await this.move(etatDemande.archiver);
  }

  protected async supprimer(): Promise<void> {
    const more = this.canArchive()
      ? '\n\nSi vous désirez la conserver, cliquez sur annuler puis archiver, sinon, elle sera supprimée définitivement.'
      : '';
    const question = `Voulez-vous vraiment supprimer cette demande?${more}`;
    if (await this.confirmDialog.agrees(question, 'OK')) {
      await this.move(etatDemande.supprimer);
    }
  }

  protected readonly leave = (): void => {
    this.edition.cancel();
    this.modal.close(this.wasRefused() || undefined);
  };

  private isDone(): boolean {
    return this.demande.statut === statut.accepte || this.demande.statut === statut.refuse;
  }

  private create(): Demande {
    const { demande_employe, personne } = this.datacontext;
    const own = this.isManager ? null : personne.getByIdSync(this.security.getUserId()!);
    return demande_employe.create(own ?? undefined);
  }

  private async answer(code: number, message: string): Promise<void> {
    await this.work(async () => {
      if (!(await this.isOpenTo(code))) return;
      const before = this.demande.statut;
      this.demande.statut = code;
      if (!(await this.send([this.write(message)], code))) this.demande.statut = before;
    });
  }

  /** Another manager may have answered since this was read: nobody gets two answers unless that is wanted. */
  private async isOpenTo(code: number): Promise<boolean> {
    const { demande } = this;
    const { base } = this.datacontext.demande_employe;
    const [now] = await base.getFromSelect<Pick<Demande, 'statut' | 'etat'>>({
      predicate: { id: demande.id },
      select: 'statut,etat',
    });
    if (!now || (now.statut === demande.statut && now.etat !== etatDemande.supprimer)) return true;
    this.wasRefused.set(true);
    if (now.etat === etatDemande.supprimer) {
      await this.confirmDialog.show("Quelqu'un d'autre a supprimé cette demande entre-temps.");
      return false;
    }
    takeOver(demande, { statut: now.statut });
    const found = `Quelqu'un d'autre a changé le statut de cette demande entre-temps\u00a0: « ${getStatutDesc(now.statut, true)} ».`;
    if (now.statut !== code) {
      const question = `${found}\n\nVoulez-vous le remplacer par « ${getStatutDesc(code, true)} »?`;
      return this.confirmDialog.agrees(question, 'Remplacer');
    }
    await this.confirmDialog.show(found);
    return false;
  }

  /** Without a writer, the system tells of it. */
  private write(message: string, isSystem = false): Entity<'demande_employe_conversation'> {
    const own = this.datacontext.personne.getByIdSync(this.security.getUserId()!);
    const de = isSystem ? '' : prenomNom(own);
    const type = this.isManager ? fromManager : fromEmploye;
    return this.datacontext.demande_employe.createConversation(this.demande, type, de, message);
  }

  /**
   * Saves the request with these messages, then has the other side told of them. A refused one takes them back. `answer`
   * is told only where it holds: of two that arrive together, the other one may have been kept.
   */
  private async send(
    messages: readonly Entity<'demande_employe_conversation'>[],
    answer?: number,
  ): Promise<boolean> {
    const { demande } = this;
    if (this.isEditable) {
      const employe = this.datacontext.personne.getByIdSync(demande.personne_id!);
      demande.bc_id = employe?.bc_id ?? demande.bc_id;
      // A manager has chosen her only now; the answer goes there.
      demande.courriel_employe = employe?.usager ?? demande.courriel_employe;
      // A manager of another installation may write in it too.
      if (this.isNew) demande.installation_id = this.security.getInstallationId();
    }
    if (!(await this.store())) {
      for (const message of messages) this.datacontext.demande_employe.forgetConversation(message);
      return false;
    }
    if (messages.length && (answer ?? demande.statut) === demande.statut) await this.sendEmail();
    this.modal.close(true);
    return true;
  }

  /** False also without an answer: what was to go with this save must not go with the next one. */
  private async store(): Promise<boolean> {
    try {
      const isSaved = await this.edition.save();
      this.wasRefused.set(!isSaved);
      return isSaved;
    } catch (error) {
      this.wasRefused.set(true);
      this.errors.handleError(error);
      return false;
    }
  }

  private async sendEmail(): Promise<void> {
    this.tell('Courriel en cours');
    try {
      const params = { demandeEmployeId: this.demande.id };
      await this.networkManager.ask('demande/send', { params, timeout: 60_000 });
      this.tell('Courriel envoyé');
    } catch (error) {
      const { status, message } = error as { status?: number; message: string };
      const reason = status === 400 ? `\n${message}` : '';
      await this.confirmDialog.show({ message: `Problème lors de l'envoi.${reason}`, okLabel: 'OK' });
    }
  }

  private async move(etat: number): Promise<void> {
    await this.work(async () => {
      const before = this.demande.etat;
      this.demande.etat = etat;
      if (await this.store()) this.modal.close(true);
      else this.demande.etat = before;
    });
  }
}
