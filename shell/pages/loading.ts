import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** Shown on the way back from a partner's sign-in, until the start-up has decided what follows. */
@Component({
  selector: 'app-loading',
  imports: [TranslatePipe],
  template: `<div class="starting" role="progressbar" [attr.aria-label]="'LOADING' | translate"></div>`,
})
export default class LoadingPage {}
