import { Component, inject } from '@angular/core';
import { Menus } from '../../layout/menus.ts';

/** Where addresses lead that name no screen: it goes on to the first one of the menus. */
@Component({ selector: 'app-home', template: '' })
export class Home {
  constructor() {
    inject(Menus).gotoFirstAvailableMenu();
  }
}
