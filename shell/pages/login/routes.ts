import type { Routes } from '@angular/router';
import { LoginPage } from './login.ts';

/** The addresses below `login` open the page with the dialog that they name. */
const routes: Routes = [
  { path: '', component: LoginPage },
  { path: 'email-login-modal', component: LoginPage, data: { open: 'login' } },
  { path: 'register-modal', component: LoginPage, data: { open: 'register' } },
  { path: 'reset-password-modal', component: LoginPage, data: { open: 'reset' } },
  { path: 'select-profile-modal', component: LoginPage, data: { open: 'profile' } },
];
export default routes;
