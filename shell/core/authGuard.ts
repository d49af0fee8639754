import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { AuthService } from './auth.ts';

/** Lets signed-in users through; the others sign in first and come back. */
export const authGuard: CanActivateFn = async (_route, { url }) => {
  const router = inject(Router);
  if (await inject(AuthService).isAuthenticated()) return true;
  return router.createUrlTree(['/login'], { queryParams: { return: url } });
};
