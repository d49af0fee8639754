/*
 * Edits one draft through two signals: `email` is what the user sees, `found` what the server last
 * had. They hold the same object while nothing is unsaved, and `save()` brings them together
 * again. Text is saved on closing, sending, deleting, hiding the page or leaving the address,
 * whereas recipients go to the server as soon as they are chosen. Sending saves first, reads the
 * files again and compares the result with what was on screen before it changes the status. The
 * dialog closes through `end()`, which also stops the save on destruction.
 */
import { Component, DestroyRef, computed, effect, inject, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { plusMonths } from '#domain/rules/cycle';
import { Editor } from '#kit/editor/editor';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { holdPage } from '#kit/page/hold';
import { houseTime } from '#kit/timing/house';
import { Choices } from '../../../common/choices.ts';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { isEmailValid } from '../../../common/texts.ts';
import { working } from '../../../common/working.ts';
import { ContactsModal } from '../../../services/contacts/contactsModal.ts';
import type { ChosenBefore } from '../../../services/contacts/recipients.ts';
import {
  EMAIL_STATUS_DELETE,
  EMAIL_STATUS_SEND,
  type EmailDetails,
  EmailService,
  type EmailTemplate,
} from '../../../services/emailService.ts';
import { Attachments } from '../../../services/files/attachments.ts';
import { quietly } from '../../../services/networkRules.ts';
import { distinctAddresses, isSameEmail, missingIn, withLater } from './brouillon.ts';

interface Params {
  /** 0 begins a new draft, which is on the server from then on. */
  readonly emailId: number;
}

/**
 * Said by `send` when the e-mail to go out is no longer the one that was on screen at the click.
 */
const changedMeanwhile = "Ce courriel a changé entre-temps. Relisez-le avant de l'envoyer.";

/** Writes an e-mail. What is written is saved when the dialog closes; recipients and files at once. */
@Component({
  selector: 'app-email-edit-modal',
  templateUrl: './emailEditModal.html',
  styleUrl: './emailEditModal.scss',
  imports: [Attachments, Dots, Editor, Field, Icon, MatButton, ModalFrame],
})
export class EmailEditModal {
  readonly modal = inject<Modal<Params, void>>(Modal);
  private readonly choices = inject(Choices);
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  protected readonly emailService = inject(EmailService);

  /**
   * Null until the first reading. It is replaced, not edited in place, because `isWritten()`
   * compares references.
   */
  protected readonly email = signal<EmailDetails | null>(null);
  /** As it was last read from the server or saved there. */
  private readonly found = signal<EmailDetails | null>(null);
  private readonly templates = signal<readonly EmailTemplate[]>([]);
  /**
   * At most the first four recipients, by name or, without one, by address. To be read only once
   * `email` is set.
   */
  protected readonly firstNames = computed(() =>
    this.email()!
      .destinataires.slice(0, 4)
      .map(({ name, email }) => name || email),
  );
  private readonly attachments = viewChild(Attachments);
  /**
   * Tells a finished dialog from one taken away by navigation. Without it, destruction could save
   * a text that was just sent, deleted or knowingly dropped.
   */
  private readonly ended = signal(false);
  protected readonly work = working();

  constructor() {
    const owner = inject(DestroyRef);
    // Reduces the e-mail to a yes or no, so the effect below does not run again at each change of
    // the text.
    const isOpen = computed(() => !!this.email());
    effect((end) => {
      // `holdPage()` gives back what releases the page; registered as cleanup, it runs when the
      // dialog is destroyed.
      if (isOpen()) end(holdPage());
    });
    // Another address was opened over it: what is written stays as a draft.
    owner.onDestroy(() => {
      // The dialog is gone, so a failure has nowhere to be shown and is dropped.
      if (this.isWritten() && !this.ended()) void this.save().catch(() => undefined);
    });
    // Devices close pages that nobody sees, without a word, and she may go on elsewhere.
    const keep = () => {
      // A failed save leaves `found` as it was, so the text still counts as written and the next
      // occasion tries again.
      if (document.hidden && this.isWritten())
        void this.work(() => this.save(quietly).catch(() => undefined));
    };
    document.addEventListener('visibilitychange', keep);
    // `document` outlives the dialog; without this, the listener would stay and go on saving for a
    // dialog that is gone.
    owner.onDestroy(() => document.removeEventListener('visibilitychange', keep));
    void this.work(async () => {
      // Both are read at the same time, and if one fails neither signal is set.
      const [templates, email] = await Promise.all([
        this.emailService.getAllEmailTemplatesToUse(),
        this.emailService.getEmailDetails(this.modal.params.emailId),
      ]);
      this.templates.set(templates);
      this.email.set(email);
      // The same object as in `email`, not a copy: a copy would make an untouched draft look
      // changed.
      this.found.set(email);
      // Nobody waited for the draft that the server has just made.
      const isUnwanted = owner.destroyed && !this.modal.params.emailId;
      if (isUnwanted) await this.emailService.changeStatut(email.id, EMAIL_STATUS_DELETE);
    });
  }

  /**
   * Makes a new object, so the e-mail counts as written even if the values are equal. Before the
   * first reading it does nothing.
   */
  protected set(changes: Partial<EmailDetails>): void {
    this.email.update((email) => email && { ...email, ...changes });
  }

  protected readonly owner = async () => this.email()!.id;

  protected readonly close = (): void => {
    // Nothing was read, so there is nothing to keep or ask about.
    if (!this.email()) return this.end();
    void this.work(async () => {
      if (await this.keep()) this.end();
    });
  };

  /**
   * The order matters. `shown` is taken before the save, because saving may bring a colleague's
   * changes into `email`. If the screen said "Sortie" and the colleague's subject is "Sortie au
   * verger", the two differ after the save and the e-mail is not sent until it is read again.
   */
  protected readonly send = async (): Promise<void> => {
    if (!(await this.canSend())) return;
    const shown = this.email()!;
    if (!(await this.store())) return;
    // The list that the service answers with replaces the shown one, so the comparison below
    // covers the recipients as stored.
    await this.saveRecipients(this.recipients());
    // A file whose answer was lost is attached too, though nobody sees it here.
    const { files } = await this.emailService.getEmailDetails(shown.id);
    this.set({ files });
    // What is sent is what she has read, whatever a colleague has made of the same draft.
    if (!isSameEmail(shown, this.email()!)) return void this.refuse(changedMeanwhile);
    try {
      await this.emailService.changeStatut(this.email()!.id, EMAIL_STATUS_SEND);
    } catch (error) {
      const { status, message } = error as { status?: number; message: string };
      // Status 400 is taken as a clear refusal: its message is shown and the dialog stays open.
      // After another failure the e-mail may have left, so the user is told to check and the
      // dialog closes.
      if (status === 400) return void this.confirmDialog.show(message);
      await this.confirmDialog.show(
        "Le serveur n'a pas confirmé l'envoi. Vérifiez si le courriel se trouve dans « Éléments envoyés » avant de l'envoyer de nouveau.",
      );
    }
    this.end();
  };

  protected readonly remove = async (): Promise<void> => {
    const message = 'Voulez-vous vraiment supprimer ce courriel ?';
    // The question comes first, so a refusal saves nothing. The text is then stored before the
    // status changes, so the deleted e-mail keeps the last words written.
    if (!(await this.confirmDialog.agrees(message, 'Supprimer')) || !(await this.store())) return;
    await this.emailService.changeStatut(this.email()!.id, EMAIL_STATUS_DELETE);
    this.end();
  };

  /** It still waits for "Envoyer". */
  protected async plan(): Promise<void> {
    // The time of the house, not of the computer, bounds the choice: from now to 120 months, or
    // ten years, ahead.
    const now = houseTime();
    const question = {
      title: "Planifier l'envoi",
      date: now,
      min: now,
      max: plusMonths(now, 120),
      time: true,
    };
    const date = await this.choices.selectDate(question);
    // A cancelled choice or an earlier time changes nothing. Seconds are dropped: 14:05:37 becomes
    // 14:05:00. `setSeconds` works on a copy and gives a number, hence the two `new Date`.
    if (date && date >= now) this.set({ date: new Date(new Date(date).setSeconds(0, 0)) });
  }

  protected async chooseTemplate(): Promise<void> {
    const template = await this.choices.selectItem('Modèles', this.templates());
    // Replaces the whole message; what was written before is not kept beside the template.
    if (template) this.set({ message: template.template });
  }

  protected async openRecipients(): Promise<void> {
    const recipients = this.recipients();
    const chosen = await this.common.showUibModal(ContactsModal, { recipients }, { forceFullscreen: true });
    if (!chosen) return;
    await this.work(async () => {
      // Of several people with one address only the first stays. The key from the picker becomes
      // `personneId`, which `recipients()` gives back to the picker next time.
      const kept = distinctAddresses(chosen).map((one) => ({ ...one, personneId: one.id }));
      await this.saveRecipients(kept);
    });
    // Taken from `chosen`, since `kept` no longer has them. Someone dropped for sharing an address
    // is not named, as the e-mail still reaches that address.
    const left = chosen.filter(({ email }) => !email?.trim()).map(({ name }) => name);
    if (left.length)
      this.refuse(`Ces personnes n'ont pas d'adresse courriel et ne recevront rien : ${left.join(', ')}.`);
  }

  private end(): void {
    this.ended.set(true);
    this.modal.close();
  }

  /** The picker knows members of a group of contacts by the key that it gave them. */
  private recipients(): ChosenBefore[] {
    return this.email()!.destinataires.map(({ personneId, name, email }) => ({
      id: personneId,
      personneId,
      name,
      email,
    }));
  }

  /**
   * Lack of a recipient, a file still under way or an invalid reply address stops the sending. A
   * missing subject or message is only a question, which the user may answer with yes.
   */
  private async canSend(): Promise<boolean> {
    const { destinataires, from } = this.email()!;
    // With no attachments on the page, there is no file to wait for.
    if (this.attachments()?.work.busy()) {
      return this.refuse(
        "Un fichier n'est pas encore joint. Attendez un moment avant d'envoyer le courriel.",
      );
    }
    if (!destinataires.length) return this.refuse('Veuillez entrer au moins un destinataire');
    const missing = missingIn(this.email()!);
    if (
      missing &&
      !(await this.confirmDialog.agrees(
        `Le courriel ne contient ${missing}. Voulez-vous poursuivre l'envoi ?`,
      ))
    ) {
      return false;
    }
    return (
      isEmailValid(from?.trim()) ||
      this.refuse(
        "Une adresse courriel valide doit être saisie dans le champ 'Répondre à' avant d'envoyer le courriel.",
      )
    );
  }

  /** True: the dialog may close. */
  private async keep(): Promise<boolean> {
    const { id, subject, files, destinataires } = this.email()!;
    // The message does not count: a draft with only a message still brings up the question.
    const isEmpty = !subject?.trim() && !files.length && !destinataires.length;
    const question =
      "Vous n'avez saisi aucun destinataire, aucun fichier attaché ni aucun sujet. Voulez-vous conserver le brouillon ?";
    // "Non" takes along what she has written: Escape must not say it.
    const choice = { title: 'Confirmation', message: question, okLabel: 'Oui', otherLabel: 'Non' };
    if (!isEmpty || (await this.confirmDialog.show(choice)) === 'ok')
      return !this.isWritten() || this.store(true);
    // Reached only for an empty draft that the user does not keep: it gets the deleted status, and
    // the dialog may close without a save.
    await this.emailService.changeStatut(id, EMAIL_STATUS_DELETE);
    return true;
  }

  private isWritten(): boolean {
    // Compares references, not contents. It holds because reading and saving put one object in
    // both signals, and each change makes another.
    return this.email() !== this.found();
  }

  /** False: nothing is saved; undefined: she goes back to what she was writing. */
  private async save(options?: typeof quietly): Promise<boolean | undefined> {
    // Kept aside, because the user may go on writing while the request is under way.
    const written = this.email()!;
    const stored = await this.emailService.saveEmail(written, this.found()!, options);
    if (!stored) return stored;
    const saved = { ...written, ...stored };
    this.found.set(saved);
    // If nothing was written meanwhile, both signals get the same object and nothing is unsaved.
    // Otherwise the later changes go on top of the saved version: sent "Bonjour", now "Bonjour à
    // tous", the longer text stays and still counts as unsaved.
    this.email.update((now) => (now === written ? saved : withLater(saved, written, now!)));
    return true;
  }

  private async saveRecipients(recipients: readonly ChosenBefore[]): Promise<void> {
    const { id, destinataires } = this.email()!;
    const stored = await this.emailService.updateRecipients(id, recipients, destinataires);
    // Without a list in the answer, the recipients on screen stay as they are.
    if (stored) this.set({ destinataires: stored });
  }

  /** False: it is not saved, and the dialog stays, unless the user leaves nevertheless. */
  private async store(isLeaving = false): Promise<boolean> {
    // A failed request becomes null, which makes four outcomes: true is saved, undefined returns
    // to the text without a message, false names the reason, and null says only that it was not
    // saved.
    const isSaved = await this.save().catch(() => null);
    if (isSaved || isSaved === undefined) return !!isSaved;
    const reason = isSaved === false ? ' : il a été envoyé ou supprimé entre-temps.' : '';
    const message = `Courriel non sauvegardé${reason}`;
    if (!isLeaving) return this.refuse(message);
    const choice = { message, okLabel: 'Revenir à mes modifications', otherLabel: 'Fermer sans enregistrer' };
    // Only "Fermer sans enregistrer" gives true. `close` then calls `end()`, so the dropped text
    // is not saved on destruction either.
    return (await this.confirmDialog.show(choice)) === 'other';
  }

  /**
   * Gives false so that a check can show its message and fail in one `return`. The message is not
   * waited for, so the work under way ends while it is still open.
   */
  private refuse(message: string): false {
    void this.confirmDialog.show(message);
    return false;
  }
}
