import { DialogRef } from '@angular/cdk/dialog';
import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { defaultUrl } from '../../core/profileStep.ts';

/** For what is a dialog and also a page of its own address: closes the one, leaves the other. */
export function injectClose(): () => void {
  const dialog = inject(DialogRef, { optional: true });
  const router = inject(Router);
  return () => {
    if (dialog) dialog.close();
    else void router.navigateByUrl(defaultUrl);
  };
}
