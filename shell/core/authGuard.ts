import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { AuthService } from './auth.ts';
import { ProfileStep } from './profileStep.ts';

/** Lets signed-in users through; the others sign in first. */
export const authGuard: CanActivateFn = async (_route, { url }) => {
  const router = inject(Router);
  const profileStep = inject(ProfileStep);
  if (await inject(AuthService).isAuthenticated()) return profileStep.check();
  return router.createUrlTree(['/login'], { queryParams: { return: url } });
};
