import { inject } from '@angular/core';
import { type CanMatchFn, Router } from '@angular/router';
import { AuthService } from './auth.ts';
import { ProfileStep } from './profileStep.ts';
import { TermsStep } from './termsStep.ts';

/** Lets signed-in users through; for the others the pages behind it are not even loaded. */
export const authGuard: CanMatchFn = async (_route, segments) => {
  const router = inject(Router);
  const profileStep = inject(ProfileStep);
  const terms = inject(TermsStep);
  if (await inject(AuthService).isAuthenticated()) return (await profileStep.check()) && terms.check();
  return router.createUrlTree(['/login'], { queryParams: { return: `/${segments.join('/')}` } });
};
