import { Component, computed, inject, untracked } from '@angular/core';
import { EmptyIcon } from '#kit/icons/emptyIcon';
import { Icon } from '#kit/icons/icon';
import { Navigation } from '../../../common/navigation.ts';
import { activate } from '../../../layout/activate.ts';
import { Menus } from '../../../layout/menus.ts';
import { DesktopLink } from '../../../services/desktopLink.ts';
import { sectionMenus, sectionsOf } from './sections.ts';

/** One of the screens that list what a menu holds, under headings. */
@Component({
  selector: 'app-section-menu',
  template: `
    @if (isSettings) {
      <app-desktop-link view="ListeRappelParamView" />
    }
    <div class="sections">
      @for (section of sections(); track section.name) {
        <section [attr.aria-label]="section.name">
          <h2 [class.cdk-visually-hidden]="options.plain">{{ section.name }}</h2>
          <ul>
            @for (entry of section.entries; track $index) {
              <li>
                <button type="button" (click)="menus.openEntry(entry)">
                  <app-icon [name]="entry.config.settings.iconClass ?? 'fa-list'" />
                  <span>{{ entry.config.settings.label ?? entry.config.title }}</span>
                  <app-icon class="go" name="fa-chevron-right" />
                </button>
              </li>
            }
          </ul>
        </section>
      } @empty {
        <p class="notice">
          <app-empty-icon />
          Rien à régler ici avec vos droits. Votre direction peut en ajouter.
        </p>
      }
    </div>
  `,
  styleUrl: './sectionMenu.scss',
  imports: [DesktopLink, EmptyIcon, Icon],
})
export class SectionMenu {
  protected readonly menus = inject(Menus);
  private readonly name = untracked(inject(Navigation).current).route.name;
  protected readonly options = sectionMenus[this.name]!;
  protected readonly isSettings = this.name === 'settingsMenu';
  protected readonly sections = computed(() => {
    const group = this.menus.groups().find(({ id }) => id === this.options.group);
    return sectionsOf(group?.routes ?? [], this.options);
  });

  constructor() {
    activate({ title: this.options.title, autosave: true, showOfflineMode: false, prime: false });
  }
}
