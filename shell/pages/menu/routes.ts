import type { Routes } from '@angular/router';
import { adminGuard } from './adminGuard.ts';
import { MenuPage } from './menu.ts';

const routes: Routes = [
  {
    path: '',
    component: MenuPage,
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'sub' },
      { path: 'sub', loadComponent: () => import('./sub.ts').then(({ SubPage }) => SubPage) },
      { path: 'about', loadComponent: () => import('../about.ts').then(({ AboutPage }) => AboutPage) },
      {
        path: 'feedback',
        loadComponent: () => import('../feedback.ts').then(({ FeedbackPage }) => FeedbackPage),
      },
      { path: 'help', loadComponent: () => import('../help.ts').then(({ HelpPage }) => HelpPage) },
      {
        path: 'settings',
        canActivate: [adminGuard],
        loadComponent: () => import('../settings.ts').then(({ SettingsPage }) => SettingsPage),
      },
    ],
  },
];
export default routes;
