import { Component } from '@angular/core';
import { MatProgressBar } from '@angular/material/progress-bar';
import { TranslatePipe } from '@ngx-translate/core';

/** Shown on the way back from a partner's sign-in, until the start-up has decided what follows. */
@Component({
  selector: 'app-loading',
  imports: [MatProgressBar, TranslatePipe],
  template: `<mat-progress-bar mode="indeterminate" [attr.aria-label]="'LOADING' | translate" />`,
})
export default class LoadingPage {}
