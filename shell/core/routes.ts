import type { Routes } from '@angular/router';
import { authGuard } from './authGuard.ts';

export const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'menu/sub' },
  { path: 'login', loadChildren: () => import('../pages/login/routes.ts') },
  { path: 'menu', canMatch: [authGuard], loadChildren: () => import('../pages/menu/routes.ts') },
  { path: 'loading', loadComponent: () => import('../pages/loading.ts') },
  { path: '**', redirectTo: 'menu/sub' },
];
