/*
 * Lets the user pick people and closes with their keys, in one of two ways. With a conversation,
 * people are ticked in a list and `save` works out which of them the change concerns; without one,
 * a tap on a person closes the dialog at once with that single key. The constructor reads the
 * people from the service, and until they arrive the template shows dots. The search only narrows
 * what is shown, not what is ticked or returned.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Avatar } from '#kit/avatar/avatar';
import { SearchBox } from '#kit/fields/searchBox';
import { Dots } from '#kit/loading/dots';
import { matches } from '#kit/text/fold';
import { toggled } from '#kit/values/toggled';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { initiales } from '../../../common/names.ts';
import { working } from '../../../common/working.ts';
import { ChatService, type ChatUser, type Conversation, type ParticipantsType } from './chatService.ts';

interface Params {
  /** Without one, a tap chooses the person to write to. */
  readonly conversation?: Conversation;
  /**
   * Decides three things: which people the service is asked for, whether they start out ticked,
   * and whether `save` returns the ticked or the cleared ones.
   */
  readonly type: ParticipantsType;
}

/** Who joins a conversation, or leaves it: gives their keys. */
@Component({
  selector: 'app-chat-users-modal',
  template: `
    <app-modal
      [title]="conversation ? 'Conversation - ' + conversation.subject : 'Conversation privée'"
      [leave]="conversation ? save : leave"
      [cancel]="conversation ? null : leave"
    >
      @if (users(); as all) {
        <app-search-box focused label="Recherche par nom et prénom" [(value)]="search" />
        <ul role="list">
          @for (user of found(); track user.id) {
            <li>
              @if (conversation) {
                <label>
                  <app-avatar [face]="{ initials: initiales(user.name) }" />
                  <span>{{ user.name }}</span>
                  <input type="checkbox" [checked]="ticked().has(user.id)" (change)="toggle(user)" />
                </label>
              } @else {
                <button type="button" (click)="modal.close([user.id])">
                  <app-avatar [face]="{ initials: initiales(user.name) }" />
                  <span>{{ user.name }}</span>
                </button>
              }
            </li>
          } @empty {
            <li class="none">{{ all.length ? 'Aucun résultat.' : nobody }}</li>
          }
        </ul>
      } @else {
        <app-dots />
      }
      @if (conversation) {
        <button modalActions matButton="filled" type="button" [disabled]="work.busy()" (click)="save()">
          Modifier
        </button>
      }
    </app-modal>
  `,
  styles: `
    ul {
      margin: 12px 0 0;
      padding: 0;
      list-style: none;
    }
    label,
    li button {
      display: flex;
      align-items: center;
      gap: 12px;
      min-height: 48px;
      border-bottom: 1px solid var(--app-line);
      cursor: pointer;
    }
    li button {
      width: 100%;
      border-width: 0 0 1px;
      background: none;
      font: inherit;
      text-align: start;
    }
    span {
      flex: 1;
    }
    input {
      width: 20px;
      height: 20px;
    }
    .none {
      padding: 12px 0;
      color: var(--app-quiet);
    }
  `,
  imports: [Avatar, Dots, MatButton, ModalFrame, SearchBox],
})
export class ChatUsersModal {
  /**
   * The result is a list of keys; closing without a value gives callers undefined, which they take
   * as no choice.
   */
  readonly modal = inject<Modal<Params, readonly string[]>>(Modal);
  private readonly service = inject(ChatService);

  protected readonly conversation = this.modal.params.conversation;
  protected readonly initiales = initiales;
  /**
   * Shown when the service gave nobody at all. A search that matches none of the people has its
   * own text in the template.
   */
  protected readonly nobody = this.conversation
    ? 'Personne à ajouter.'
    : "Personne d'autre n'a encore activé sa messagerie. « Inviter » envoie un courriel.";
  /**
   * Null means not read yet, which differs from an empty list: the first shows dots, the second
   * the `nobody` text.
   */
  protected readonly users = signal<readonly ChatUser[] | null>(null);
  /**
   * A signal notifies only when it gets a different set, so a tick must replace the set rather
   * than edit it.
   */
  protected readonly ticked = signal<ReadonlySet<string>>(new Set());
  protected readonly search = signal('');
  /**
   * Evaluated when the template reads it, which happens only once `users` is set, hence the `!`.
   * `filter` makes a new array, so the sort does not reorder the list held in the signal. With
   * French rules accents do not push names to the end: Elie, Élise, Eloi.
   */
  protected readonly found = computed(() =>
    this.users()!
      .filter(({ name }) => matches(name, this.search()))
      .sort((a, b) => a.name.localeCompare(b.name, 'fr')),
  );
  protected readonly work = working();

  /**
   * Starts the reading at once; the dialog opens without waiting for it. With no conversation, an
   * empty key is sent.
   */
  constructor() {
    const { type, conversation } = this.modal.params;
    void this.work(async () => {
      const users = await this.service.users(type, conversation?.id ?? '');
      // Those who take part are ticked: whoever is cleared leaves.
      if (type === 'del') this.ticked.set(new Set(users.map(({ id }) => id)));
      this.users.set(users);
    });
  }

  protected toggle({ id }: ChatUser): void {
    this.ticked.update((before) => toggled(before, id));
  }

  /**
   * Used when there is no conversation. With one, the template gives `save` to the frame in its
   * place, so leaving the dialog hands over the changes too.
   */
  protected readonly leave = (): void => this.modal.close();

  /**
   * Gives only the people to change. Take a, b and c: when adding with b ticked, `has` must be
   * true and the result is b; when removing with a and c still ticked, `has` must be false and the
   * result is b again. Untouched ticks give an empty list in both cases. It goes through all the
   * users, so a tick hidden by the search still counts; before they are read, it gives undefined.
   */
  protected readonly save = (): void => {
    const isAdding = this.modal.params.type === 'add';
    this.modal.close(
      this.users()
        ?.map(({ id }) => id)
        .filter((id) => this.ticked().has(id) === isAdding),
    );
  };
}
