/*
 * Shows the messaging inbox and keeps at most one connection for it in a signal, beside the list
 * of conversations last read. Buttons and inbox actions run through `work`, ask what they need in
 * a dialog, call the service and then refresh. A refresh is either a reload of the activation,
 * which goes through `start()` and reads the account again, or a direct `connect()` when a given
 * conversation must be selected afterwards. Without an account the connection is ended and only
 * the activation button is left.
 */
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ChatConnection } from '#kit/chat/connection';
import { type ChatActionCall, ChatInbox } from '#kit/chat/inbox';
import { Icon } from '#kit/icons/icon';
import { Common } from '../../../common/common.ts';
import { config } from '../../../common/config.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { working } from '../../../common/working.ts';
import { activate } from '../../../layout/activate.ts';
import { type Conversation, ChatService, type ParticipantsType } from './chatService.ts';
import { ChatUsersModal } from './chatUsersModal.ts';

/**
 * The inbox hands the `name` back in its call, and `run()` compares it as text, so a name changed
 * here must change there too.
 */
const actions = [
  { name: 'add_participant', label: 'Ajouter des participants' },
  { name: 'del_participant', label: 'Retirer des participants' },
  { name: 'delete_conversation', label: 'Supprimer la conversation' },
] as const;

/**
 * The prefix of the key alone tells a group from a private conversation: "grp_12" is a group, "12"
 * is not.
 */
const isGroup = ({ id }: Conversation): boolean => id.startsWith('grp_');

/** The staff's messaging: between two persons or in groups, also with other organisations. */
@Component({
  selector: 'app-chat',
  template: `
    <div class="tools">
      @if (activated()) {
        <button matButton="filled" type="button" [disabled]="work.busy()" (click)="work(addConversation)">
          <app-icon name="fa-plus" />
          Conversation
        </button>
        <button matButton="outlined" type="button" [disabled]="work.busy()" (click)="work(addOneOnOne)">
          <app-icon name="fa-user" />
          Privée
        </button>
        <button matButton="outlined" type="button" [disabled]="work.busy()" (click)="work(sendInvitation)">
          <app-icon name="fa-envelope" />
          Inviter
        </button>
        <button class="end" matButton type="button" [disabled]="work.busy()" (click)="work(deleteAccount)">
          Désactiver
        </button>
      } @else {
        <button
          matButton="filled"
          type="button"
          [disabled]="activation.loading()"
          (click)="activation.reload()"
        >
          Activer
        </button>
      }
    </div>
    @if (activated() && connection(); as link) {
      <app-chat-inbox
        [connection]="link"
        [selected]="selected()"
        [theme]="theme"
        [actions]="actions"
        (called)="run($event)"
      />
    }
  `,
  styles: `
    :host {
      grid-template-rows: auto minmax(0, 1fr);
      height: 100%;
      box-sizing: border-box;
    }
    .end {
      margin-inline-start: auto;
    }
  `,
  host: { class: 'list-page' },
  imports: [ChatInbox, Icon, MatButton],
})
export class Chat {
  private readonly common = inject(Common);
  private readonly confirmDialog = inject(ConfirmDialog);
  private readonly service = inject(ChatService);

  protected readonly actions = actions;
  /**
   * Read once, when the component is created: a later change of `isMobile()` does not change the
   * theme.
   */
  protected readonly theme = this.common.isMobile() ? 'Mobile_for_mobile' : undefined;
  /**
   * False until `start()` has found or made an account, so the page first shows "Activer" rather
   * than the tools.
   */
  protected readonly activated = signal(false);
  /**
   * Null while there is no account or before the first connection; the template shows the inbox
   * only when this and `activated` both hold.
   */
  protected readonly connection = signal<ChatConnection | null>(null);
  /**
   * The key of the conversation that the inbox is to show with a new connection; null selects
   * none.
   */
  protected readonly selected = signal<string | null>(null);
  /**
   * As last read by `connect()`. It serves `addConversation`, which compares it before and after
   * to find the new conversation.
   */
  private readonly conversations = signal<readonly Conversation[]>([]);
  protected readonly work = working();

  /**
   * Each load runs `start()`, so a reload after a change renews the account, the list and the
   * connection together.
   */
  protected readonly activation = activate({
    title: 'Messagerie',
    autosave: true,
    showOfflineMode: false,
    prime: false,
    load: () => this.start(),
  });

  constructor() {
    // The signal is read at the time of destruction, so the connection that is ended is the latest
    // one, not one of those it replaced.
    inject(DestroyRef).onDestroy(() => this.connection()?.end());
  }

  protected readonly addConversation = async (): Promise<void> => {
    const name = await this.confirmDialog.prompt({
      message:
        "Saisir le titre de la nouvelle conversation. Vous pourrez ajouter des participants en cliquant sur le bouton d'actions dans le coin supérieur droit de la conversation lorsqu'elle aura été créée.",
      defaultValue: 'Nouvelle conversation',
    });
    // Undefined is taken as a cancelled question: nothing has been closed or sent yet.
    if (name === undefined) return;
    // The answer to the request is not used, so the new conversation is found by difference: with
    // a and b before, and a, b and c after the reload, c is the one to open. The keys must be
    // taken before the reload, which replaces the list.
    const before = new Set(this.conversations().map(({ id }) => id));
    this.closeConversation();
    await this.service.addConversation(name);
    await this.activation.reload();
    const added = this.conversations().find(({ id }) => !before.has(id));
    // The reload has put another connection in place with nothing selected, so the signal is read
    // again here and the conversation opened on that one.
    if (added) this.connection()?.open(added.id);
  };

  protected readonly addOneOnOne = async (): Promise<void> => {
    // A dialog closed without a choice gives no list; the empty one in its place leaves `person`
    // undefined, and the method stops.
    const [person] = (await this.common.showUibModal(ChatUsersModal, { type: 'add' })) ?? [];
    if (!person) return;
    this.closeConversation();
    // The service gives the key of the conversation, which is selected straight away. The account
    // has not changed, so the user of the present connection is kept.
    await this.connect(await this.service.addOneOnOne(person));
  };

  protected readonly sendInvitation = async (): Promise<void> => {
    const email = await this.confirmDialog.prompt({
      title: 'Invitation',
      message:
        "Veuillez saisir l'adresse courriel de la personne de votre organisation ou d'une autre organisation que vous désirez inviter.",
    });
    if (!email) return;
    await this.service.sendInvitation(email);
    // Reached even when the sending failed, as `sendInvitation` shows the error itself and does
    // not throw it.
    await this.activation.reload();
  };

  protected readonly deleteAccount = async (): Promise<void> => {
    const answer = await this.confirmDialog.prompt({
      message:
        "Les messages seront supprimés. Pour confirmer la désactivation de votre messagerie, saisir 'désactiver'.",
    });
    if (answer === undefined) return;
    // Upper case and a missing accent are accepted: "DESACTIVER" confirms as well as "désactiver".
    // Another answer deletes nothing and says so.
    if (!['désactiver', 'desactiver'].includes(answer.toLowerCase())) {
      void this.confirmDialog.show(
        "Vous n'avez pas confirmé la désactivation en inscrivant 'désactiver'. La désactivation n'a pas été effectuée.",
      );
      return;
    }
    await this.service.deleteAccount();
    // `start()` asks for the account again; if there is none left, it offers to activate one, and
    // on a refusal ends the connection.
    await this.activation.reload();
  };

  /**
   * Called by the inbox with the action and the conversation it concerns. What is neither a
   * deletion nor "add_participant" counts as a removal of participants, so a fourth action would
   * need its own case here.
   */
  protected run({ name, conversation }: ChatActionCall): void {
    void this.work(() => {
      if (name === 'delete_conversation') return this.deleteConversation(conversation);
      return this.changeParticipants(name === 'add_participant' ? 'add' : 'del', conversation);
    });
  }

  private async deleteConversation(conversation: Conversation): Promise<void> {
    // Only the warning differs between the two kinds; the request that follows is the same for
    // both.
    const message = isGroup(conversation)
      ? 'La conversation de groupe sera supprimée et tous les messages seront perdus. Si vous désirez reprendre la conversation avec ce groupe de participants, vous devrez en créer une nouvelle et sélectionner les participants de nouveau. Voulez-vous poursuivre ?'
      : 'Tous les messages de cette conversation privée seront supprimés. La conversation sera toujours accessible pour envoyer de nouveaux messages.  Voulez-vous poursuivre ?';
    if (!(await this.confirmDialog.agrees(message, 'Supprimer'))) return;
    await this.service.deleteConversation(conversation.id);
    await this.activation.reload();
  }

  private async changeParticipants(type: ParticipantsType, conversation: Conversation): Promise<void> {
    // The people of a private conversation are fixed, so the dialog that chooses users is not
    // opened for it.
    if (!isGroup(conversation)) {
      const message =
        type === 'add'
          ? 'Vous ne pouvez pas ajouter de participants à cette conversation privée.'
          : 'Vous ne pouvez pas retirer les participants de cette conversation privée.';
      await this.confirmDialog.show(message);
      return;
    }
    const users = await this.common.showUibModal(ChatUsersModal, { conversation, type });
    // Undefined also comes from a dialog closed before its people were read. An empty list is not
    // undefined and goes on to the service.
    if (!users) return;
    await this.service.changeParticipants(type, conversation.id, users);
    // A reload would pass through `start()`, which selects nothing; connecting directly keeps this
    // conversation in view.
    await this.connect(conversation.id);
  }

  /**
   * An empty identifier means no account, hence `||`: only then is the user asked to activate one.
   * A refusal gives an empty text again, which turns the tools off and ends the connection.
   */
  private async start(): Promise<void> {
    const user = (await this.service.activated()) || (await this.askToActivate());
    this.activated.set(!!user);
    // The user is passed explicitly, because on the first load there is no connection to take it
    // from.
    if (user) await this.connect(null, user);
    else this.leave();
  }

  private async askToActivate(): Promise<string> {
    const message = "Votre messagerie n'est pas activée. Voulez-vous l'activer ?";
    return (await this.confirmDialog.agrees(message, 'Activer')) ? this.service.activate() : '';
  }

  /** What she writes while the next one is on its way would reach the people of the one before. */
  private closeConversation(): void {
    this.connection()?.open(null);
  }

  /** A new connection, in place of the one before. */
  private async connect(selected: string | null, user = this.connection()!.user): Promise<void> {
    // Read before the old connection is ended: if this request fails, the method stops here and
    // the old connection and list stay in place.
    this.conversations.set(await this.service.conversations());
    this.leave();
    this.selected.set(selected);
    const address = `${config.getApiUrl}chatService/`;
    // `signature` is an arrow function held in a field, so it keeps its service when handed over
    // on its own; an ordinary method would lose `this`.
    const { signature: sign } = this.service;
    this.connection.set(new ChatConnection({ address, account: config.chatAccountId, user, sign }));
  }

  /**
   * Setting null also takes the inbox off the page, so it is not left with an ended connection.
   */
  private leave(): void {
    this.connection()?.end();
    this.connection.set(null);
  }
}
