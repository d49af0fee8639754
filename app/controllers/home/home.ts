import { Component, computed, inject } from '@angular/core';
import { isForWork } from '../../common/menus.ts';
import { Menus } from '../../layout/menus.ts';

/** Where addresses lead that name no screen: it goes on to the first one of the menus. */
@Component({
  selector: 'app-home',
  template: `
    @if (hasNoWork()) {
      <p class="info-box">
        Vos rôles n'ouvrent que la messagerie. Communiquez avec la direction de votre service de garde.
      </p>
    }
  `,
})
export class Home {
  private readonly menus = inject(Menus);
  protected readonly hasNoWork = computed(() => !this.menus.groups().some(isForWork));

  constructor() {
    this.menus.gotoFirstAvailableMenu();
  }
}
