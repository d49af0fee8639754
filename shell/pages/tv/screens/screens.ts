/*
 * Lists the cached screens and reloads them on opening, on a pull, and after a screen was added or
 * its dialog closed. `loadList` is the one path for all of these: it fills the cache, then gives
 * back changes left unsaved on this page. Adding goes on straight into the new screen's dialog,
 * while deleting works on the cache first and then saves.
 */
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { onPull } from '#kit/page/pull';
import { live } from '#kit/entities/live';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { Dots } from '#kit/loading/dots';
import { AlertService } from '../../../core/alert.ts';
import { ModalService } from '../../../core/modal.ts';
import { FrameService } from '../../menu/frameService.ts';
import type { Screen } from '../tvRules.ts';
import { TvService } from '../tvService.ts';
import { ScreenComponent } from './screen.ts';
import { ScreenEditComponent } from './screenEdit.ts';

/** The wall screens of the house: which there are, and a new one under its code. */
@Component({
  selector: 'app-screens',
  imports: [Dots, EmptyIcon, Icon, MatButton, MatIconButton, TranslatePipe],
  templateUrl: './screens.html',
  styleUrl: '../tv.scss',
  styles: `
    .list {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(20rem, 100%), 1fr));
      gap: 1rem;
    }
  `,
})
export class ScreensComponent {
  private readonly alerts = inject(AlertService);
  private readonly modals = inject(ModalService);
  private readonly page = inject(DestroyRef);
  private readonly tv = inject(TvService);

  protected readonly screens = live(() => this.tv.getAllScreenInCache());
  protected readonly state = signal<'loading' | 'ready' | 'failed'>('loading');

  constructor() {
    inject(FrameService).setTitle(this.tv.text('SCREENS'));
    // Not awaited, as a constructor can't wait; `state` tells the template how far it is.
    void this.loadList();
    onPull(() => this.loadList());
  }

  protected async loadList(): Promise<void> {
    this.state.set('loading');
    try {
      await this.tv.prime();
      this.state.set('ready');
      // Comes after `prime`, which sets the page that `giveBack` asks for and loads the rows that
      // the changes belong to. It is skipped when the user has left meanwhile.
      if (!this.page.destroyed) await this.tv.giveBack();
    } catch {
      this.state.set('failed');
    }
  }

  /** What the device has told of itself. */
  protected factsOf({ ip, ip_prive, mac_address, width, height }: Screen) {
    return [
      { key: 'PUBLIC_IP', value: ip },
      { key: 'PRIVATE_IP', value: ip_prive },
      { key: 'MAC_ADDRESS', value: mac_address },
      { key: 'SCREEN_RESOLUTION', value: width && `${width} x ${height}` },
    ].filter(({ value }) => value);
  }

  protected async screenTapped({ id }: Screen): Promise<void> {
    await this.modals.open(ScreenComponent, { screenId: id }, 'fullscreen-modal');
    await this.loadList();
  }

  protected async addScreen(): Promise<void> {
    const code = await this.modals.open<string | false>(ScreenEditComponent);
    if (!code) return;
    // The cache doesn't know the new screen before this read.
    await this.loadList();
    // Case is ignored: "ab12" as typed finds "AB12" as stored.
    const added = this.screens().find(({ register_id }) => register_id?.toUpperCase() === code.toUpperCase());
    if (added && !this.page.destroyed) await this.screenTapped(added);
  }

  protected async deleteScreen(screen: Screen): Promise<void> {
    if (!(await this.alerts.confirmWithWriteDelete('WARNING', 'DELETE_SCREEN', 'DELETE'))) return;
    // Only marks the screen and its links as deleted; the next line saves that, or rolls it back
    // so that the screen returns to the list.
    this.tv.deleteScreen(screen);
    await this.tv.commitOrUndo();
  }
}
