/*
 * Edits one screen directly in the cache that the TV pages share, so a change is there before it
 * is saved. The dialog gets only an id and looks the row up; a new template is committed at once,
 * while other edits wait for `save`, which closes the dialog only when `leave` allows it. A
 * transfer goes to the server by itself and is followed by a fresh read of the cache.
 */
import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import type { Entity } from '#domain/entities/index';
import { onPull } from '#kit/page/pull';
import { live } from '#kit/entities/live';
import { ChoiceField } from '#kit/fields/choice';
import { Field } from '#kit/fields/field';
import { Icon } from '#kit/icons/icon';
import { AlertService } from '../../../core/alert.ts';
import { AppConfig } from '../../../core/config.ts';
import { ModalService } from '../../../core/modal.ts';
import { messageOf } from '../../../core/refusal.ts';
import { ModalFrame } from '../../parts/modalFrame.ts';
import { TvService } from '../tvService.ts';
import { ZoneLook } from '../zoneLook.ts';
import { citiesOf } from './cities.ts';
import { SelectTvTemplateComponent } from './selectTvTemplate.ts';

/** One wall screen: its name, its template, its clock, and the device that it runs on. Going back saves. */
@Component({
  selector: 'app-screen',
  imports: [
    ChoiceField,
    Field,
    Icon,
    MatButton,
    MatIconButton,
    MatSlideToggle,
    ModalFrame,
    TranslatePipe,
    ZoneLook,
  ],
  templateUrl: './screen.html',
  styleUrl: './screen.scss',
})
export class ScreenComponent {
  private readonly alerts = inject(AlertService);
  protected readonly config = inject(AppConfig);
  private readonly dialog = inject(DialogRef);
  private readonly modals = inject(ModalService);
  private readonly tv = inject(TvService);
  private readonly screenId = inject<{ screenId: number }>(DIALOG_DATA).screenId;

  protected readonly screen = live(() => this.tv.getScreen(this.screenId));
  /**
   * Follows the screen's `template_id`; undefined while the screen or its template isn't in the
   * cache.
   */
  protected readonly template = live(() =>
    this.tv.getAllTemplateInCache().find(({ id }) => id === this.screen()?.template_id),
  );
  protected readonly cities = citiesOf(this.tv);
  protected readonly saving = signal(false);

  constructor() {
    // A failed refresh is ignored: the dialog goes on with the rows that it has.
    onPull(() => void this.tv.prime().catch(() => undefined));
    const screen = this.screen();
    const [first] = this.tv.getAllTemplateInCache();
    // Only a screen without a template gets the first cached one; without a screen or any template
    // there is nothing to set.
    if (!screen || screen.template_id || !first) return;
    screen.template_id = first.id;
    void this.tv.commit();
  }

  protected async save(): Promise<void> {
    if (this.saving()) return;
    this.saving.set(true);
    // False means that the save failed and the user goes on editing, so the dialog stays open with
    // the changes.
    const canClose = await this.tv.leave();
    this.saving.set(false);
    if (canClose) this.dialog.close();
  }

  protected async editTemplate(): Promise<void> {
    const chosen = await this.modals.open<Entity<'template'>>(
      SelectTvTemplateComponent,
      {},
      'add-modal-box-shadow',
    );
    // Closing the choice without a template leaves the screen as it was.
    if (!chosen) return;
    this.screen()!.template_id = chosen.id;
    await this.tv.commit();
  }

  /** A device was replaced: the new one takes over everything under its own code. */
  protected async transferScreen(): Promise<void> {
    const code = await this.alerts.askValue('WARNING', 'CONFIRMATION_NEW_REGISTER_ID', 'NEW_REGISTER_ID', {
      validate: (text) => !!text,
    });
    if (!code) return;
    // Three ends become one message key: true is a success, false a refused code, and a rejected
    // request goes through `messageOf`.
    const outcome = await this.tv
      .transfert(this.screen()!, code)
      .then((isMoved) => (isMoved ? 'CONFIGURATION_TRANSFERED' : 'NEW_REGISTER_ID_ERROR'), messageOf);
    // The screen goes on under its new code.
    if (outcome === 'CONFIGURATION_TRANSFERED') await this.tv.prime().catch(() => undefined);
    // Comes after the refresh, whose failure doesn't turn a successful transfer into an error
    // message.
    await this.alerts.messageConst(outcome);
  }
}
