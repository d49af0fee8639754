import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatButtonToggle, MatButtonToggleGroup } from '@angular/material/button-toggle';
import { Editor } from '#kit/editor/editor';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { ModalFrame } from '../../../common/modal/frame.ts';
import { Modal } from '../../../common/modal/modal.ts';
import { working } from '../../../common/working.ts';
import { tellFailure } from '../../../services/failure.ts';
import { AlerteService } from '../service/alerteService.ts';
import { type AlerteReglage, type AlerteTemplates, frequences, notifications } from '../service/alertes.ts';

type Page = 'settings' | 'template' | 'template2';

/**
 * One alert of the client: who receives it, and what it says. Closes with true when the list has to be loaded again.
 */
@Component({
  selector: 'app-alerte-edit-modal',
  templateUrl: './alerteEditModal.html',
  styleUrl: './alerteEditModal.scss',
  imports: [ChoiceField, Editor, Field, Icon, MatButton, MatButtonToggle, MatButtonToggleGroup, ModalFrame],
})
export class AlerteEditModal {
  readonly modal =
    inject<Modal<{ readonly alerte: AlerteReglage; readonly templates: AlerteTemplates }, boolean>>(Modal);
  private readonly alerteService = inject(AlerteService);
  private readonly confirmDialog = inject(ConfirmDialog);

  protected readonly alerte = signal(this.modal.params.alerte);
  protected readonly templates = signal(this.modal.params.templates);
  /** What the server has by now: a refused save leaves the rest to be sent. */
  private readonly stored = signal(this.modal.params);
  private readonly isNeedRefresh = signal(false);
  protected readonly work = working();
  protected readonly page = signal<Page>('settings');

  protected readonly notifications = notifications(this.alerte().type);
  protected readonly frequences = frequences;
  protected readonly counts = Array.from({ length: 11 }, (_, count) => ({
    value: count,
    text: String(count),
  }));
  protected readonly hasFollowup = !!this.alerte().frequence_rappel_suivi;
  protected readonly fields = this.alerte().fields.map((name) => ({ value: name, text: name }));
  protected readonly field = signal(this.alerte().fields[0] ?? null);
  private readonly editor = viewChild(Editor);

  /** Users read another text than employees and parents. */
  protected readonly pages = computed(() => {
    const { statut } = this.alerte();
    const { template_visible, template2_visible } = this.templates();
    const both = statut === 1;
    const pages: { id: Page; text: string }[] = [{ id: 'settings', text: 'Paramètres' }];
    if (template_visible && [1, 3].includes(statut))
      pages.push({ id: 'template', text: both ? 'Modèle empl.' : 'Modèle' });
    if (template2_visible && [1, 2].includes(statut))
      pages.push({ id: 'template2', text: both ? 'Modèle util.' : 'Modèle' });
    return pages;
  });

  protected set(changes: Partial<AlerteReglage>): void {
    this.alerte.update((alerte) => ({ ...alerte, ...changes }));
  }

  protected write(page: Page, text: string | null): void {
    this.templates.update((templates) => ({ ...templates, [page]: text }));
  }

  protected insert(): void {
    this.editor()?.insert(`?{${this.field()}}`);
  }

  protected async save(): Promise<void> {
    const [alerte, templates] = [this.alerte(), this.templates()];
    if (!alerte.sujet?.trim()) return void (await this.confirmDialog.show('Le sujet est obligatoire'));
    await this.change(async () => {
      if (alerte !== this.stored().alerte) {
        if (!(await this.alerteService.update(alerte, this.stored().alerte))) return false;
        this.stored.update((stored) => ({ ...stored, alerte }));
        this.isNeedRefresh.set(true);
      }
      if (templates !== this.stored().templates) {
        if (!(await this.alerteService.updateTemplates(templates, this.stored().templates))) return false;
        this.isNeedRefresh.set(true);
      }
      return true;
    });
  }

  protected async remove(): Promise<void> {
    if (!(await this.confirmDialog.agrees('Voulez-vous vraiment supprimer cette alerte ?'))) return;
    await this.change(async () => {
      await this.alerteService.deactivate(this.alerte().rappel_id);
      this.isNeedRefresh.set(true);
      return true;
    });
  }

  /** Closes once the server has it all; after a failure, everything is still here. */
  private async change(send: () => Promise<boolean>): Promise<void> {
    await this.work(async () => {
      try {
        if (await send()) this.close();
      } catch (error) {
        await tellFailure(this.confirmDialog, "L'alerte n'a pas pu être enregistrée", error);
      }
    });
  }

  protected readonly close = (): void => this.modal.close(this.isNeedRefresh());
}
