import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { defaultUrl } from '../../core/profileStep.ts';
import { StorageService } from '../../core/storage.ts';

/** The settings are for administrators; the guard of the menu has asked for the session. */
export const adminGuard: CanActivateFn = () =>
  inject(StorageService).is_admin() || inject(Router).parseUrl(defaultUrl);
