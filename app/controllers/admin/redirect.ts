import { Component, inject } from '@angular/core';
import { Navigation, routeParams } from '../../common/navigation.ts';

/** `/redirect/parametre` leads to `/parametre`: links of letters and other programs go through it. */
@Component({ selector: 'app-redirect', template: '' })
export class Redirect {
  constructor() {
    const { page } = routeParams();
    const navigation = inject(Navigation);
    // Once this page stands: none can leave while it is drawn.
    queueMicrotask(() => navigation.go(`/${page}`, { replace: true }));
  }
}
