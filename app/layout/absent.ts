import { Component, inject, untracked } from '@angular/core';
import { Navigation } from '../common/navigation.ts';
import { activate } from './activate.ts';

/** Stands where a route has no screen. */
@Component({ selector: 'app-absent', template: '<p class="notice">Cette page n\'existe pas encore.</p>' })
export class Absent {
  constructor() {
    const { config, name } = untracked(inject(Navigation).current).route;
    activate({ title: config.title ?? name, prime: false });
  }
}
