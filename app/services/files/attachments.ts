import { Component, booleanAttribute, computed, inject, input, model, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { Icon } from '#kit/icons/icon';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { working } from '../../common/working.ts';
import { toDoAgain } from '../networkRules.ts';
import type { AttachedFiles } from './attachedFiles.ts';
import type { AttachedFile } from './transfers.ts';

/** What attaches, opens and deletes: the service of events or of e-mails. */
type FileService = Pick<AttachedFiles, 'addAttachedFile' | 'getAttachedFile' | 'deleteAttachedFile'>;

const failed = "Une erreur est survenue, essayez à nouveau. Si l'erreur persiste, communiquez avec nous.";

/**
 * The files of an event or an e-mail: `<app-attachments [(files)]="fichiers" [service]="emailService" [owner]="owner" />`.
 * `owner` gives the key of the record, which it stores first when it is new; nothing: the file is not attached.
 */
@Component({
  selector: 'app-attachments',
  template: `
    @if (!readonly()) {
      <input #chooser type="file" hidden (change)="add(chooser)" />
      <button
        matButton="outlined"
        type="button"
        [disabled]="work.busy()"
        (click)="canAdd()() && chooser.click()"
      >
        <app-icon name="fa-plus" />
        Ajouter
      </button>
    }
    <ul role="list">
      @for (file of sorted(); track file.id) {
        <li>
          <button matButton type="button" [disabled]="work.busy()" (click)="open(file)">
            {{ file.fileName }}
          </button>
          @if (!readonly()) {
            <button
              matIconButton
              type="button"
              [attr.aria-label]="'Supprimer ' + file.fileName"
              [disabled]="work.busy()"
              (click)="remove(file)"
            >
              <app-icon name="fa-times" />
            </button>
          }
        </li>
      }
    </ul>
    @if (progress() !== null) {
      <span role="status">{{ progress() }} %</span>
    }
  `,
  styles: `
    :host,
    ul {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 8px;
    }
    ul {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      display: flex;
      align-items: center;
      max-width: 100%;
      border-radius: 22px;
      background: var(--mat-sys-surface-container);
    }
    li button:first-child {
      min-width: 0;
      overflow-wrap: anywhere;
    }
  `,
  imports: [Icon, MatButton, MatIconButton],
})
export class Attachments {
  private readonly confirmDialog = inject(ConfirmDialog);
  readonly files = model.required<readonly AttachedFile[]>();
  readonly service = input.required<FileService>();
  readonly owner = input<() => Promise<number | null>>(async () => null);
  /** They are opened alone. */
  readonly readonly = input(false, { transform: booleanAttribute });
  /** Asked before a file is chosen; it says itself what is missing. */
  readonly canAdd = input<() => boolean>(() => true);

  /** A file is on its way while it is busy. */
  readonly work = working();
  /** Files whose answer never came may have arrived: chosen again, they are attached once. */
  private readonly tries = new Map<string, string>();
  protected readonly progress = signal<number | null>(null);
  protected readonly sorted = computed(() =>
    [...this.files()].sort((a, b) => a.fileName.localeCompare(b.fileName, 'fr', { numeric: true })),
  );

  protected async add(chooser: HTMLInputElement): Promise<void> {
    const file = chooser.files?.[0];
    chooser.value = ''; // the same file can be chosen again
    if (!file) return;
    await this.work(async () => {
      const id = await this.owner()();
      if (!id) return;
      try {
        const name = [id, file.name, file.size, file.lastModified].join();
        const requestId = this.tries.get(name) ?? crypto.randomUUID();
        this.tries.set(name, requestId);
        const onProgress = (sent: number) => this.progress.set(sent);
        const added = await this.service().addAttachedFile(file, id, onProgress, requestId);
        this.tries.delete(name);
        this.files.update((files) => [...files, added]);
      } catch (error) {
        const { status, message } = error as { status?: number; message: string };
        // Sent again, it would be refused again. Not every server finds words for that.
        const refusals: Record<number, string> = {
          400: message,
          413: 'Ce fichier est trop gros. Choisissez-en un plus petit.',
        };
        void this.confirmDialog.show(refusals[status ?? 0] ?? failed);
      } finally {
        this.progress.set(null);
      }
    });
  }

  protected open(file: AttachedFile): Promise<void> {
    return this.work(async () => {
      if (!(await this.service().getAttachedFile(file.id))) void this.confirmDialog.show(failed);
    });
  }

  protected remove(file: AttachedFile): Promise<void> {
    return this.work(async () => {
      try {
        if (!(await this.service().deleteAttachedFile(file.id))) throw new Error('Not deleted');
        // Chosen again, it is a new one.
        this.tries.clear();
        this.files.update((files) => files.filter(({ id }) => id !== file.id));
      } catch (error) {
        void this.confirmDialog.show(toDoAgain('Document non-supprimé', error));
      }
    });
  }
}
