import {
  Component,
  type ElementRef,
  afterRenderEffect,
  computed,
  effect,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { writeDay } from '../fields/write.ts';
import { EmptyIcon } from '../icons/emptyIcon.ts';
import { Icon } from '../icons/icon.ts';
import { Dots } from '../loading/dots.ts';
import { media } from '../media/media.ts';
import type { ChatConnection, ChatConversation, ChatMessage } from './connection.ts';

/** An entry that the application adds to the menu of each conversation. */
interface ChatAction {
  readonly name: string;
  readonly label: string;
}

export interface ChatActionCall {
  readonly name: string;
  readonly conversation: { readonly id: string; readonly subject: string };
}

const longest = 4000;

/** The conversations of one user: `<app-chat-inbox [connection]="connection" [actions]="actions" (called)="…" />`. */
@Component({
  selector: 'app-chat-inbox',
  templateUrl: './inbox.html',
  styleUrl: './inbox.scss',
  host: { '[class.single]': 'isSingle()' },
  imports: [Dots, EmptyIcon, Icon, MatButton, MatIconButton, MatMenu, MatMenuItem, MatMenuTrigger],
})
export class ChatInbox {
  readonly connection = input.required<ChatConnection>();
  /** The conversation to begin with. */
  readonly selected = input<string | null>(null);
  /** `Mobile_for_mobile`: one thing at a time, whatever the width. */
  readonly theme = input<string>();
  readonly actions = input<readonly ChatAction[]>([]);
  readonly called = output<ChatActionCall>();

  private readonly isNarrow = media('(max-width: 767px)');
  protected readonly isSingle = computed(() => this.isNarrow() || this.theme() === 'Mobile_for_mobile');
  protected readonly current = computed(() =>
    this.connection()
      .conversations()
      ?.find(({ id }) => id === this.connection().selected()),
  );
  protected readonly longest = longest;
  protected readonly states = { waiting: "en cours d'envoi", refused: 'non envoyé' };
  /** What is being written, by conversation. */
  private readonly drafts = signal<Readonly<Record<string, string>>>({});
  protected readonly draft = computed(() => this.drafts()[this.connection().selected() ?? ''] ?? '');
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');

  constructor() {
    effect(() => {
      const [connection, selected] = [this.connection(), this.selected()];
      if (selected) untracked(() => connection.open(selected));
    });
    afterRenderEffect(() => {
      this.connection().messages();
      const list = this.list()?.nativeElement;
      list?.scrollTo({ top: list.scrollHeight });
    });
  }

  protected readonly momentOf = (date: string): string =>
    writeDay(new Date(date), { dateStyle: 'medium', timeStyle: 'short' });

  protected authorOf({ author }: ChatMessage, { participants }: ChatConversation): string {
    return participants.find(({ id }) => id === author)?.name ?? 'Ancien participant';
  }

  protected namesOf(conversation: ChatConversation): string {
    return this.readersOf(conversation)
      .map(({ name }) => name)
      .join(', ');
  }

  protected readersOf({ participants }: ChatConversation): ChatConversation['participants'] {
    return participants.filter(({ hasLeft }) => !hasLeft);
  }

  protected type(text: string): void {
    this.drafts.update((drafts) => ({ ...drafts, [this.connection().selected()!]: text }));
  }

  protected enter(event: Event): void {
    if ((event as KeyboardEvent).shiftKey || (event as KeyboardEvent).isComposing) return;
    event.preventDefault();
    this.write();
  }

  protected write(): void {
    const text = this.draft().trim();
    if (!text) return;
    this.type('');
    void this.connection().write(text);
  }
}
