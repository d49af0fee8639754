import type { Routes } from '@angular/router';
import { authGuard } from './authGuard.ts';

export const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'menu/sub' },
  { path: 'login', children: [] },
  { path: 'menu', canActivate: [authGuard], children: [{ path: 'sub', children: [] }] },
  { path: 'loading', children: [] },
];
