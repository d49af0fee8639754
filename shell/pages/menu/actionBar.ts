import { Component, computed, inject } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { FrameService } from './frameService.ts';
import { InstallationButton } from './installationButton.ts';

/** Takes the menus' place while a screen edits, or while it selects several entries. */
@Component({
  selector: 'app-action-bar',
  imports: [Icon, InstallationButton, MatButton, MatIconButton, TranslatePipe],
  templateUrl: './actionBar.html',
  styleUrl: './bar.scss',
})
export class ActionBar {
  protected readonly frame = inject(FrameService);
  protected readonly state = this.frame.state;

  private readonly savesByHand = computed(() => this.state().hasChanges && !this.state().autosave);
  protected readonly showBack = computed(() => !this.savesByHand() && !this.state().hideBackButton);
  protected readonly showSave = computed(() => this.savesByHand() && !this.state().disableSave);
}
